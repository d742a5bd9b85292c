/*
 * Fills one page with what is known of a species, or shows one of two substitutes when there is
 * none to show. Each of the show methods first ends a running fade, and then exactly one of the
 * three views is made visible. show_species either fills the page at once or does so between
 * fading out and fading in. setup has to come before the first species, since filling reads the
 * catalog, the collection log and the inventory.
 */
#include "game/ui/logbook/SpeciesRecord.h"

#include "engine/core/Text.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/Rows.h"
#include "game/collection/CollectionLog.h"
#include "game/fish/FishQuality.h"
#include "game/inventory/FishInventory.h"
#include "game/ui/logbook/LogbookCatalog.h"
#include "game/ui/logbook/LogbookPortrait.h"
#include "game/ui/UIPalette.h"

namespace {

constexpr double FADE_SECONDS = 0.12;
constexpr Vec2 PORTRAIT_SIZE{160, 88};
constexpr float NAME_WIDTH = 225, NAME_SIZE = 28, LONG_NAME_SIZE = 24;

// Without availability, or with neither day nor night allowed, the answer is "unknown".
std::string time_of_day(const std::optional<FishAvailability>& availability) {
    if (!availability) return "unknown";
    if (availability->allow_day) return availability->allow_night ? "day and night" : "day";
    return availability->allow_night ? "night" : "unknown";
}

} // namespace

void SpeciesRecord::on_ready() {
    // Reads _picture at the time of the press, so it sends the picture of the species shown last.
    when_pressed("PortraitButton", [this] { portrait_pressed.emit(_picture); });
}

void SpeciesRecord::setup(const Belongings& owned, std::shared_ptr<const LogbookCatalog> catalog) {
    _owned = owned;
    _catalog = std::move(catalog);
}

// ---- Three views

void SpeciesRecord::_show_view(std::string_view name) {
    for (const char* view : {"NoSelection", "Unknown", "Species"})
        require<Control>(view).set_visible(view == name);
}

// Stopping alone could leave the page half transparent, so the opacity is restored as well. It
// also drops a filling that was still to come, so an earlier species cannot replace a later
// choice.
void SpeciesRecord::_end_fade() {
    motion.stop();
    set_opacity(1);
}

void SpeciesRecord::show_no_selection() {
    _end_fade();
    _show_view("NoSelection");
}

void SpeciesRecord::show_unknown() {
    _end_fade();
    _show_view("Unknown");
}

// With a fade, the previous view stays until the page is fully transparent. The callback holds the
// shared pointer, which keeps the fish alive until then.
void SpeciesRecord::show_species(std::shared_ptr<const FishData> fish, bool fades) {
    _end_fade();
    if (!fades) return _fill(*fish);
    motion = animate()
                 .change(*this, &Control::opacity, &Control::set_opacity, 0.0f, FADE_SECONDS / 2)
                 .call([this, fish = std::move(fish)] { _fill(*fish); })
                 .change(*this, &Control::opacity, &Control::set_opacity, 1.0f, FADE_SECONDS / 2);
}

void SpeciesRecord::focus_portrait() { require<Control>("PortraitButton").grab_focus(); }

// ---- A species

void SpeciesRecord::_fill(const FishData& fish) {
    _picture = fish.display_texture;
    auto& button = require<Button>("PortraitButton");
    button.set_visible(!_picture.empty());
    button.set_accessible_name(format("View larger artwork for %s", fish.display_name));
    require<LogbookPortrait>("Portrait").configure(_picture, PORTRAIT_SIZE);
    set_texts(*this, {{"Name", fish.display_name}, {"Facts", _catalog->facts_for(fish.id)}});
    auto& name = require<Label>("Name");
    // Back to the normal size before measuring, or a short name after a long one would keep the
    // small font. A name 240 wide at size 28 exceeds 225 and gets size 24; it is not measured
    // again.
    name.set_font_size(NAME_SIZE);
    if (name.minimum_size().x > NAME_WIDTH) name.set_font_size(LONG_NAME_SIZE);
    _show_qualities(fish.id);
    _show_statistics(fish);
    _show_view("Species");
}

void SpeciesRecord::_show_qualities(const std::string& fish_id) {
    int caught = 0;
    for (int quality = 0; quality < FishQuality::TIER_COUNT; ++quality) {
        const bool is_caught = _owned.collection_log->has_discovered_quality(fish_id, quality);
        const std::string name = FishQuality::display_name(quality);
        caught += is_caught;

        // The marks are found by position, so "Qualities" needs at least TIER_COUNT children, in
        // the order of the tiers.
        Node& mark = *require<Control>("Qualities").child(size_t(quality));
        dynamic_cast<Control&>(mark).set_tooltip(
            format(is_caught ? "%s quality collected" : "%s quality not yet collected", name));
        mark.require<Control>("Rim").set_visible(is_caught);
        auto &dot = mark.require<Label>("Dot"), &label = mark.require<Label>("Name");
        dot.set_text(is_caught ? "●" : "○");
        // Pale colours would be lost on paper.
        const Color color = UIPalette::get_quality_color(quality);
        // A missing quality keeps a hint of its own color, darker and about half transparent, so
        // that the tiers can still be told apart.
        dot.set_color(is_caught ? color : color.darkened(0.3f).with_alpha(0.48f));
        label.set_text(name);
        label.set_color(is_caught ? UIPalette::BOOK_INK : UIPalette::BOOK_INK_FAINT.with_alpha(0.58f));
    }
    require<Label>("QualityHeading")
        .set_text(format("quality collection • %d / %d", caught, FishQuality::TIER_COUNT));
}

void SpeciesRecord::_show_statistics(const FishData& fish) {
    const int number = _catalog->catalog_number(fish.id);
    // The range spans two qualities: the lowest price as BORING up to the highest price as SHINY.
    const int64_t least = FishQuality::apply_sale_value(fish.sell_value_min, FishQuality::BORING);
    const int64_t most = FishQuality::apply_sale_value(fish.sell_value_max, FishQuality::SHINY);
    struct Statistic {
        std::string heading, value;
    };
    // Number 7 is written "#007", while 0, for a species outside the catalog, becomes "unknown".
    const Statistic statistics[] = {
        {"catalog number", number ? format("#%03d", number) : "unknown"},
        {"rarity", fish.get_rarity_name()},
        {"body of water", Text::lower(WaterType::label(fish.get_primary_water_type()))},
        {"time of day", time_of_day(fish.availability)},
        {"weight range", format("%.2f–%.2f lb", fish.get_minimum_weight(), fish.get_maximum_weight())},
        {"value range", format("%d–%d fish coin", least, most)},
        {"number caught", "unknown"}, // nobody counts them
        {"number owned", format("%d", _owned.inventory->get_count(fish.id))}};
    // The heading is also the key of its row, so no two statistics should share one.
    require<Cells>("Statistics").show(statistics, &Statistic::heading, [](const Statistic& it, Control& row) {
        set_texts(row, {{"Heading", it.heading}, {"Value", it.value}});
    });
}
