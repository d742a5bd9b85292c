/*
 * Draws the choices of one category at a time and reports presses through the chosen signal,
 * without touching its copy of the draft. A new choice therefore becomes visible when the owner
 * answers with show, which stores the draft and runs _refresh; that picks the panel by
 * _category_id and fills it. Eyes, noses and mouths are grouped in families that fold out like
 * drawers, and which one is open is remembered here per category, outside the draft. Pictures and
 * their widths are kept once worked out, so that frequent redraws stay cheap.
 */
#include "game/ui/profile/ProfileChoices.h"

#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/PictureBox.h"
#include "engine/interface/Rows.h"
#include "engine/interface/Slider.h"
#include "game/player/PlayerVisualPresenter.h"
#include "game/ui/UIPalette.h"

using Catalog = CharacterCustomizationCatalog;
namespace Voices = AnimaleseVoiceProfiles;

namespace {

constexpr double FEATURE_DRAWER_ANIMATION_SECONDS = 0.16;
constexpr const char* NONE = "×";

// The voice is no category of the catalog and is appended as the last one. The list is built on
// the first call and lives on, so returning a reference is sound.
const std::vector<std::string>& categories() {
    static const std::vector<std::string> all = [] {
        std::vector<std::string> ids(Catalog::CATEGORY_IDS.begin(), Catalog::CATEGORY_IDS.end());
        ids.emplace_back(ProfileChoices::VOICE_CATEGORY_ID);
        return ids;
    }();
    return all;
}

// The catalog has no label for the voice, so its id serves as one.
std::string label_of(const std::string& category) {
    return category == ProfileChoices::VOICE_CATEGORY_ID ? category : Catalog::category_label(category);
}

bool is_feature(std::string_view category) {
    return category == "eyes" || category == "nose" || category == "mouth";
}

// As any button of the page, round and in this colour.
ButtonStyles fur_styles(const Color& color, bool is_selected) {
    // Hover and marked start as copies of plain, so changing them leaves plain alone. Pressed and
    // focused share the marked style: a fur that merely has the focus gets a border of 2, the
    // selected one a border of 3.
    StateStyle plain{Style::flat(color, 32), UIPalette::WHITE}, hover = plain, marked = plain;
    hover.box.fill = color.lightened(0.12f);
    marked.box.border = UIPalette::OCEAN_TEXT_PRIMARY;
    marked.box.border_width = is_selected ? 3 : 2;
    return {.normal = plain, .hover = hover, .pressed = marked, .focus = marked, .disabled = plain};
}

} // namespace

void ProfileChoices::on_ready() {
    require<Rows>("Categories").pressed.connect(this, [this](const std::string& id, Button&) {
        _category_id = id;
        _refresh();
    });
    // The category is read at the time of the press, not when this is connected. That suits the
    // voices too, because their panel is visible only while the voice is the current category.
    const auto choose = [this](const std::string& id, Button&) { chosen.emit(_category_id, id); };
    for (const char* list : {"Options", "Furs"}) require<Cells>(list).pressed.connect(this, choose);
    require<Cells>("Voices").pressed.connect(this, choose);
    // Speeds stand in the same panel as the voices, so the current category would be the wrong one
    // to report; they name their own.
    require<Cells>("Speeds").pressed.connect(this, [this](const std::string& id, Button&) {
        chosen.emit(std::string(SPEECH_SPEED_CATEGORY_ID), id);
    });
    require<Cells>("FeatureOptions").pressed.connect(this, [this](const std::string& id, Button&) {
        _on_feature_pressed(id);
    });
    require<Slider>("CharacterScaleSlider").value_changed.connect(this, [this](double value) {
        chosen.emit(std::string(Catalog::SCALE_CATEGORY_ID), Catalog::character_scale(value));
    });
}

const Catalog& ProfileChoices::_catalog() const { return PlayerVisualPresenter::catalog(instance()); }

// Brought to the catalog's canonical form, so that it can be compared with the ids of the options.
// Voice and speed do not pass through here, as the draft keeps them in fields of their own.
std::string ProfileChoices::_selected() const {
    return std::string(
        Catalog::canonical_option_id(_category_id, _draft.appearance[_category_id].text_or("")));
}

void ProfileChoices::show(const ProfileDraft& draft) {
    _draft = draft;
    _refresh();
}

void ProfileChoices::_refresh() {
    require<Rows>("Categories")
        .show<Button>(categories(), std::identity(), [this](const std::string& id, Button& button) {
            button.set_text(label_of(id));
            button.set_pressed_quietly(id == _category_id);
        });
    require<Label>("Title").set_text(label_of(_category_id));

    const std::vector<Option>& options = _catalog().options_for(_category_id);
    const bool is_size = _category_id == Catalog::SCALE_CATEGORY_ID,
               is_voice = _category_id == VOICE_CATEGORY_ID;
    const bool is_fur = _category_id == "fur_pattern", has_features = is_feature(_category_id);
    // Size and voice have controls of their own, so a lack of catalog options does not make them
    // empty.
    const bool is_empty = options.empty() && !is_size && !is_voice;
    require<Control>("Nothing").set_visible(is_empty);
    require<Control>("Size").set_visible(is_size);
    require<Control>("Voice").set_visible(is_voice);
    require<Control>("Furs").set_visible(is_fur);
    require<Control>("Features").set_visible(has_features);
    // Takes every category that has no panel of its own, so exactly one of the five panels is
    // visible. "Nothing" may appear in addition to it.
    require<Control>("Options").set_visible(!is_size && !is_voice && !is_fur && !has_features);
    if (is_size)
        _show_size();
    else if (is_voice)
        _show_voices();
    else if (is_fur)
        _show_furs(options);
    else if (has_features)
        _show_features();
    else
        _show_options(options);
}

// ---- The simple ones

void ProfileChoices::_show_options(const std::vector<Option>& options) {
    require<Cells>("Options").show<Button>(options, &Option::id,
                                           [this](const Option& option, Button& button) {
                                               // The option "none" is drawn as a larger cross
                                               // instead of its label, which the tooltip still
                                               // gives.
                                               const bool is_none = option.id == "none";
                                               button.set_text(is_none ? NONE : option.label);
                                               button.set_font_size(is_none ? 26 : 18);
                                               button.set_tooltip(option.label);
                                               button.set_pressed_quietly(option.id == _selected());
                                           });
}

void ProfileChoices::_show_furs(const std::vector<Option>& options) {
    // A draft without a fur counts as white, so that one is marked from the start.
    const std::string selected = _selected().empty() ? "white" : _selected();
    require<Cells>("Furs").show<Button>(options, &Option::id, [&](const Option& option, Button& button) {
        const bool is_selected = option.id == selected;
        // Set at each redraw, because the styles hold both the fur's own colour and the border
        // that depends on the selection.
        button.set_styles(fur_styles(_catalog().option_color(_category_id, option.id), is_selected));
        button.set_tooltip(option.label);
        button.set_pressed_quietly(is_selected);
    });
}

void ProfileChoices::_show_size() {
    const Value& value = _draft.appearance[Catalog::SCALE_CATEGORY_ID];
    // The quiet setter is needed because value_changed emits chosen, and drawing the draft is no
    // choice of the player.
    require<Slider>("CharacterScaleSlider").set_value_quietly(Catalog::character_scale(value));
    require<Label>("SizeValue").set_text(format("%d%%", Catalog::character_scale_percent(value)));
}

void ProfileChoices::_show_voices() {
    // Both lists are drawn alike, except that speeds explain themselves in a tooltip. Their value
    // is rounded there to a whole number, so 12.5 would read as 13 characters per second.
    const auto show = [this](const char* list, const auto& options, const std::string& selected,
                             bool are_speeds) {
        require<Cells>(list).show<Button>(
            options, &Voices::Option::id, [&](const Voices::Option& option, Button& button) {
                button.set_text(std::string(option.label));
                button.set_pressed_quietly(option.id == selected);
                if (are_speeds)
                    button.set_tooltip(format("%d characters per second", int(std::lround(option.value))));
            });
    };
    show("Voices", Voices::OPTIONS, _draft.voice_id, false);
    show("Speeds", Voices::SPEED_OPTIONS, _draft.speech_speed_id, true);
}

// ---- Eyes, noses and mouths

void ProfileChoices::_show_features() {
    // The first option of a family is always shown, so the search for the selected one begins at
    // the second. If it is found there, its family becomes the open one, in place of another, as a
    // category has room for one open drawer.
    const std::vector<Catalog::OptionGroup> families = _catalog().feature_option_groups(_category_id);
    const std::string selected = _selected();
    // What the player has is never out of sight.
    for (const Catalog::OptionGroup& family : families)
        for (size_t i = 1; i < family.options.size(); ++i)
            if (family.options[i].id == selected) _open_drawers[_category_id] = family.id;

    // Flattens the families into the cells to be shown. With one family of a single option and one
    // of four, there are two cells while the drawer is closed and five while it is open.
    _features.clear();
    for (const Catalog::OptionGroup& family : families)
        for (size_t i = 0; i < family.options.size(); ++i)
            if (i == 0 || _open_drawers[_category_id] == family.id)
                _features.push_back({family.options[i], family.id, family.options.size() > 1, i == 0});
    // Three categories share these cells, and an id such as "none" may occur in more than one, so
    // the key carries the category in front. _on_feature_pressed searches by the same form; the
    // two must stay alike.
    require<Cells>("FeatureOptions")
        .show<Button>(
            _features, [this](const Feature& feature) { return _category_id + ":" + feature.option.id; },
            [this](const Feature& feature, Button& button) { _show_feature(feature, button); });
    // Forgotten once drawn, so that the drawer unfolds a single time and not at every later
    // redraw.
    _opening_drawer.clear();
}

void ProfileChoices::_show_feature(const Feature& feature, Button& button) {
    const bool is_none = feature.option.id == "none", is_drawer = feature.has_variants && feature.is_first;
    const bool is_open = _open_drawers[_category_id] == feature.family;
    button.set_pressed_quietly(feature.option.id == _selected());
    button.set_text(is_none ? NONE : "");
    button.set_tooltip(feature.option.label + (!is_drawer ? ""
                                               : is_open  ? " (hide variants)"
                                                          : " (show variants)"));
    button.require<Label>("Sign").set_text(!is_drawer ? "" : is_open ? "<" : ">");
    auto& picture = button.require<PictureBox>("Picture");
    const float width = _width_of_pictures();
    // Centres the picture in the button: with a minimum width of 90 and a picture of 50 it begins
    // at 20. Its height and vertical place are left as they were.
    picture.set_position({(button.own_minimum_size().x - width) / 2, picture.position().y});
    picture.set_size({width, picture.size().y});
    picture.set_picture(_picture_of(feature.option));

    // What follows is for the variants of the drawer that was just opened. Its first option was
    // visible before and stays still.
    if (feature.is_first || feature.family != _opening_drawer) return;
    // The button starts invisible and at a twentieth of its width, then widens about its middle
    // while it fades in.
    button.set_pivot_centered();
    button.set_scale({0.05f, 1});
    button.set_opacity(0);
    button.motion = button.animate()
                        .change(button, &Control::scale, &Control::set_scale, Vec2(1),
                                FEATURE_DRAWER_ANIMATION_SECONDS, Curve::QUADRATIC_OUT)
                        .also()
                        .change(button, &Control::opacity, &Control::set_opacity, 1.0f,
                                FEATURE_DRAWER_ANIMATION_SECONDS, Curve::QUADRATIC_OUT);
}

void ProfileChoices::_on_feature_pressed(const std::string& id) {
    const auto feature = std::ranges::find(
        _features, id, [this](const Feature& feature) { return _category_id + ":" + feature.option.id; });
    // The press may name a cell that is no longer among those shown.
    if (feature == _features.end()) return;
    if (feature->is_first && feature->has_variants) {
        // A reference into the map, so the assignment below changes the stored state. Pressing the
        // first option of the open family leaves it empty, and then _opening_drawer is empty too
        // and nothing unfolds.
        std::string& open = _open_drawers[_category_id];
        open = open == feature->family ? "" : feature->family;
        _opening_drawer = open;
    }
    // Comes last, because a listener that answers with show redraws at once and needs the drawer's
    // new state. The first option is chosen even when its drawer closes; otherwise a selected
    // variant would make _show_features open it again. The id is copied, since such a redraw
    // clears _features and this entry with it.
    chosen.emit(_category_id, std::string(feature->option.id));
}

std::shared_ptr<const Picture> ProfileChoices::_picture_of(const Option& option) {
    constexpr int MARGIN = 12;
    // The reference points into the cache, so filling it below stores the picture. An option
    // without a texture leaves a null pointer, which is returned and looked up again next time.
    std::shared_ptr<const Picture>& picture = _pictures[_category_id + ":" + option.id];
    if (picture) return picture;
    if (const auto whole = _catalog().texture_for(_category_id, option.id))
        picture = std::make_shared<Picture>(whole->without_margins(MARGIN));
    return picture;
}

float ProfileChoices::_width_of_pictures() {
    constexpr float HEIGHT = 50, LEAST = 32, MOST = 74;
    // Inserts an entry only if the category has none yet, and is_new tells whether the width must
    // still be worked out. An aspect of 1.2 gives 60, while 0.5 would give 25 and is raised to 32,
    // and 2 would give 100 and is cut to 74.
    const auto [width, is_new] = _widths.try_emplace(_category_id);
    if (is_new)
        width->second = std::clamp(
            HEIGHT * float(PlayerVisualPresenter::feature_uv_aspect(instance(), _category_id)), LEAST, MOST);
    return width->second;
}
