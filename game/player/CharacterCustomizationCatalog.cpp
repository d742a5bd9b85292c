/*
 * Gathers the options for an animal's look in load, and afterwards answers questions about them:
 * labels, colors, pictures, families and whole looks. Species, fur, ears and tail come from
 * tables, parts of the face from the pictures found in their folders, and the size is a number
 * without options. After loading, options are looked up by id through _find, which translates
 * earlier names first, so that checking a look, repairing it and fetching its pictures agree on
 * what an id means.
 */
#include "game/player/CharacterCustomizationCatalog.h"

#include "engine/core/Json.h"
#include "engine/core/Table.h"

namespace {

using Catalog = CharacterCustomizationCatalog;
using Options = std::vector<Catalog::Option>;

struct Feature {
    std::string_view category_id, folder, preferred_id;
};
// A category listed here takes its options from its folder instead of a table. The last entry is
// the part that a new animal gets if its picture was found.
constexpr Feature FEATURE_CATEGORIES[] = {{"eyes", "art/exported/characters/faces/eyes", "simple_shine"},
                                          {"nose", "art/exported/characters/faces/noses", "dog_round"},
                                          {"mouth", "art/exported/characters/faces/mouth", "three"}};

struct Alias {
    std::string_view category_id, earlier, current;
};
// Bound to a category, since "default" stands for something else in each. An option that is
// renamed needs a line here, or looks saved with its earlier id lose it.
constexpr Alias LEGACY_OPTION_ALIASES[] = {
    {"species", "default", "round"}, {"fur_pattern", "solid", "white"},   {"ears", "default", "none"},
    {"tail", "default", "none"},     {"eyes", "default", "simple_shine"}, {"nose", "default", "dog_round"},
    {"mouth", "default", "three"},
};

// Null for a category that isn't part of the face, which is how load and feature_option_groups
// tell the two kinds apart.
const Feature* feature(std::string_view category_id) {
    const auto found = std::ranges::find(FEATURE_CATEGORIES, category_id, &Feature::category_id);
    return found == std::end(FEATURE_CATEGORIES) ? nullptr : found;
}

// "eyes_Big--blue.png" of the eyes is "big_blue".
std::string feature_id_from_filename(std::string_view filename, std::string_view category_id) {
    const std::string name = Text::lower(filename.substr(0, filename.rfind('.')));
    const std::string prefix = std::string(category_id) + "_";
    std::string id;
    // Gaps at the start are dropped and a run of them becomes one underscore, so at most one is
    // left to remove at the end. A name of nothing but gaps gives an empty id.
    for (const char c : std::string_view(name).substr(name.starts_with(prefix) ? prefix.size() : 0)) {
        const bool is_gap = c == '_' || c == '-' || c == ' ' || c == '.';
        if (!is_gap)
            id += c;
        else if (!id.empty() && id.back() != '_')
            id += '_';
    }
    if (id.ends_with('_')) id.pop_back();
    return id;
}

Options find_features(Content& content, const Feature& feature,
                      const std::map<std::string, std::string>& labels) {
    // "none" has to stay first: default_snapshot takes the option after it as the first real
    // picture. Being there already, it also keeps out a file whose id would be "none".
    Options options{{"none", "none", {}, ""}};
    for (const std::string& filename : content.list(feature.folder, "")) {
        if (!Text::lower(filename).ends_with(".png")) continue;
        const std::string id = feature_id_from_filename(filename, feature.category_id);
        // Different filenames can give the same id, such as "eyes_big-blue.png" and
        // "big_blue.png". The first that loads keeps it.
        if (id.empty() || std::ranges::find(options, id, &Catalog::Option::id) != options.end()) continue;
        const std::string path = format("%s/%s", feature.folder, filename);
        const std::optional<std::string> bytes = content.read(path);
        // Decoded only to see that it can be; the result is dropped, and texture_for decodes it
        // again when it is needed.
        if (!bytes || !Picture::decode(*bytes)) {
            content.log().warning("Ignoring facial feature without a loadable texture: %s", path);
            continue;
        }
        std::string label = id;
        std::ranges::replace(label, '_', ' ');
        if (const auto found = labels.find(id); found != labels.end()) label = found->second;
        options.push_back({id, label, {}, path});
    }
    return options;
}

// The family of variants that an option belongs to: the shortest option that it extends, or else the first
// word that it shares with another.
std::string feature_variant_root(const Options& options, const std::string& id) {
    // The underscore keeps "star" from counting "starry" as its variant.
    const auto count_variants = [&](const std::string& root) {
        return std::ranges::count_if(options,
                                     [&](const auto& option) { return option.id.starts_with(root + "_"); });
    };
    if (id == "none") return id;
    std::string root;
    for (const auto& option : options) {
        const bool is_root = option.id == id || id.starts_with(option.id + "_");
        // An option that nothing extends is no root, not even for itself. With "star", "star_blue"
        // and "star_blue_big", the last matches both others, and the shorter "star" wins.
        if (option.id == "none" || !is_root || count_variants(option.id) == 0) continue;
        if (root.empty() || option.id.size() < root.size()) root = option.id;
    }
    if (!root.empty()) return root;
    const std::string first_word = id.substr(0, id.find('_'));
    // Here the count includes the id itself, so two means that there is another. "cat_big" and
    // "cat_small" meet under "cat" though no such option exists, while a lone "dog_round" stays
    // its own root.
    return !first_word.empty() && count_variants(first_word) >= 2 ? first_word : id;
}

} // namespace

std::shared_ptr<const Catalog> Catalog::load(Content& content, const std::string& path) {
    auto catalog = std::make_shared<Catalog>();
    // Only borrowed, and read again by texture_for, so the content has to outlive the catalog.
    catalog->_content = &content;
    std::map<std::string, std::string> labels;
    Table label_table(content, path + "/face_labels");
    for (Table::Row& row : label_table.rows())
        labels[row.get<std::string>("id")] = row.get<std::string>("label");

    for (const std::string_view category_id : CATEGORY_IDS) {
        // Without an entry in the map, the size gets the empty list from options_for.
        if (category_id == SCALE_CATEGORY_ID) continue;
        Options& options = catalog->_options[std::string(category_id)];
        if (const Feature* found = feature(category_id)) {
            options = find_features(content, *found, labels);
            continue;
        }
        Table table(content, format("%s/%s", path, category_id));
        for (Table::Row& row : table.rows()) {
            Option option{row.get<std::string>("id"), row.get<std::string>("label"), {}, ""};
            if (category_id == "fur_pattern") option.color = row.get<Color>("color");
            if (row.is_good()) options.push_back(std::move(option));
        }
    }
    return catalog;
}

const Options& Catalog::options_for(std::string_view category_id) const {
    static const Options nothing;
    const auto found = _options.find(category_id);
    return found == _options.end() ? nothing : found->second;
}

std::vector<Catalog::OptionGroup> Catalog::feature_option_groups(std::string_view category_id) const {
    std::vector<OptionGroup> groups;
    if (!feature(category_id)) return groups;
    const Options& options = options_for(category_id);
    for (const Option& option : options) {
        const std::string root = feature_variant_root(options, option.id);
        auto group = std::ranges::find(groups, root, &OptionGroup::id);
        if (group == groups.end()) group = groups.insert(groups.end(), {root, {}});
        group->options.push_back(option);
    }
    return groups;
}

// The pointer leads into the catalog's own lists, which don't change after load, so it holds as
// long as the catalog does.
const Catalog::Option* Catalog::_find(std::string_view category_id, std::string_view option_id) const {
    const Options& options = options_for(category_id);
    const auto found = std::ranges::find(options, canonical_option_id(category_id, option_id), &Option::id);
    return found == options.end() ? nullptr : &*found;
}

bool Catalog::is_valid_option(std::string_view category_id, std::string_view option_id) const {
    return _find(category_id, option_id);
}

Color Catalog::option_color(std::string_view category_id, std::string_view option_id) const {
    const Option* option = _find(category_id, option_id);
    return option && option->color ? *option->color : Color();
}

std::shared_ptr<const Picture> Catalog::texture_for(std::string_view category_id,
                                                    std::string_view option_id) const {
    const Option* option = _find(category_id, option_id);
    if (!option || option->picture.empty()) return nullptr;
    // Makes an empty entry for a file not seen yet. If reading fails it stays empty, and the next
    // call tries again.
    std::shared_ptr<const Picture>& picture = _seen[option->picture];
    if (picture) return picture;
    const std::optional<std::string> bytes = _content->read(option->picture);
    if (std::optional<Picture> read = bytes ? Picture::decode(*bytes) : std::nullopt)
        picture = std::make_shared<const Picture>(std::move(*read));
    return picture;
}

// The fixed ids of species, fur, ears and tail must exist in their tables, or the default look
// wouldn't pass validate_snapshot.
Dictionary Catalog::default_snapshot() const {
    Dictionary snapshot{{"species", "round"},     {"scale", DEFAULT_CHARACTER_SCALE},
                        {"fur_pattern", "white"}, {"ears", "none"},
                        {"eyes", "none"},         {"nose", "none"},
                        {"mouth", "none"},        {"tail", "none"}};
    for (const Feature& found : FEATURE_CATEGORIES) {
        const Options& options = options_for(found.category_id);
        if (_find(found.category_id, found.preferred_id))
            snapshot.set(found.category_id, found.preferred_id);
        else if (options.size() > 1)
            snapshot.set(found.category_id, options[1].id);
    }
    return snapshot;
}

bool Catalog::validate_snapshot(const Value& snapshot) const {
    const Dictionary* entries = snapshot.to_dictionary();
    // With as many entries as categories, and each category checked below, there is no room for a
    // foreign key.
    if (!entries || entries->size() != CATEGORY_IDS.size()) return false;
    return std::ranges::all_of(CATEGORY_IDS, [&](std::string_view category_id) {
        const Value& value = snapshot[category_id];
        if (category_id == SCALE_CATEGORY_ID) return is_valid_character_scale(value);
        // Earlier names pass too, as _find translates them.
        return value.to_text() && is_valid_option(category_id, *value.to_text());
    });
}

Dictionary Catalog::sanitized_snapshot(const Value& snapshot) const {
    // Starts from a complete look and replaces only what is recognized, so an unknown option
    // leaves the default in place.
    Dictionary sound = default_snapshot();
    for (const std::string_view category_id : CATEGORY_IDS) {
        const Value& value = snapshot[category_id];
        if (category_id == SCALE_CATEGORY_ID)
            sound.set(category_id, character_scale(value));
        else if (const Option* option = _find(category_id, Json::text_of(value)))
            sound.set(category_id, option->id);
    }
    return sound;
}

std::string Catalog::category_label(std::string_view category_id) {
    // The labels are matched by position, so both arrays must keep the same order. An unknown
    // category is its own label.
    const auto found = std::ranges::find(CATEGORY_IDS, category_id);
    return std::string(found == CATEGORY_IDS.end() ? category_id
                                                   : CATEGORY_LABELS[size_t(found - CATEGORY_IDS.begin())]);
}

// The result points either into the table or at the caller's own text, which must then live as
// long as the result is used.
std::string_view Catalog::canonical_option_id(std::string_view category_id, std::string_view option_id) {
    for (const Alias& alias : LEGACY_OPTION_ALIASES)
        if (alias.category_id == category_id && alias.earlier == option_id) return alias.current;
    return option_id;
}

double Catalog::character_scale(const Value& value) {
    const std::optional<double> number = value.to_number();
    if (!number) return DEFAULT_CHARACTER_SCALE;
    // To the nearest step, halves upward: 1.13 is 22.6 steps, becomes 23, and gives 1.15. Clamping
    // comes last, so 3 ends at 1.5.
    const double stepped = std::floor(*number / CHARACTER_SCALE_STEP + 0.5) * CHARACTER_SCALE_STEP;
    return std::clamp(stepped, MIN_CHARACTER_SCALE, MAX_CHARACTER_SCALE);
}

bool Catalog::is_valid_character_scale(const Value& value) {
    const std::optional<double> number = value.to_number();
    // Within the range, a size must also lie on a step: 1.13 is refused because it would become
    // 1.15. Compared loosely, since multiples of 0.05 are rarely exact in binary.
    return number && *number >= MIN_CHARACTER_SCALE && *number <= MAX_CHARACTER_SCALE &&
           is_about(*number, character_scale(value));
}

int Catalog::character_scale_percent(const Value& value) {
    // Rounded before the cast, which would otherwise cut a product just below a whole number down
    // to the percent beneath.
    return int(round_to_integer(character_scale(value) * 100));
}
