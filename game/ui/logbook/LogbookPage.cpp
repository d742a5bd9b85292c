/*
 * Shows the species of one water as a grid of entries, beside a record of the selected one.
 * _refresh_catalog rebuilds the grid from the catalog and the collection log: at setup, on
 * activation, when the collection changes and halfway through a change of tab. The selection is
 * kept as a key rather than a button, so that it can outlast a rebuild. on_ready has to run before
 * setup, which already uses the controls found there.
 */
#include "game/ui/logbook/LogbookPage.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "engine/interface/Rows.h"
#include "engine/interface/ScrollArea.h"
#include "game/collection/CollectionLog.h"
#include "game/inventory/FishInventory.h"
#include "game/ui/logbook/LogbookCatalog.h"
#include "game/ui/logbook/LogbookPortrait.h"
#include "game/ui/logbook/SpeciesRecord.h"
#include "game/ui/OrganizerTab.h"
#include "game/ui/UIPalette.h"

namespace {

constexpr Vec2 ENTRY_PORTRAIT_SIZE{78, 36}, LARGEST_PORTRAIT{860, 480};
// _follow_scroll rests at multiples of this, so it has to change together with the layout of the
// grid.
constexpr float ROW_STEP = 98; // from one row of species to the next
constexpr double SNAP_DELAY = 0.12, CATEGORY_FADE_SECONDS = 0.15, BETWEEN_TABS = 0.025;

// Indexed by category, so the order has to be that of the tabs.
constexpr const char* EMPTY_STATES[] = {"No freshwater catches cataloged yet.",
                                        "No saltwater catches cataloged yet.", "No entries available."};

// Number 12 gives "unknown_12", a key that does not give away the id of the species.
std::string unknown_key(int number) { return format("unknown_%d", number); }

} // namespace

void LogbookPage::on_ready() {
    _pages = &require<Control>("Pages");
    _scroll = &require<ScrollArea>("CatalogScroll");
    _record = &require<SpeciesRecord>("RightPage");
    for (const char* name : {"FreshWaterTab", "SaltWaterTab", "OtherTab"}) {
        // Read before the tab is added, so the tabs get 0, 1 and 2. The names above must therefore
        // stay in the order of the WaterType values.
        const int category = int(_tabs.size());
        _tabs.push_back(&require<OrganizerTab>(name));
        _tabs.back()->set_text(WaterType::label(category));
        _tabs.back()->pressed.connect(this, [this, category] { _select_category(category); });
    }
    // The outermost tabs are their own neighbors, so that moving further outward keeps the focus
    // where it is.
    _tabs.front()->set_neighbor(Side::LEFT, _tabs.front());
    _tabs.back()->set_neighbor(Side::RIGHT, _tabs.back());

    auto& grid = require<Cells>("Catalog");
    // Focus selects just as a press does, so the record follows a player who moves through the
    // grid without a mouse.
    for (auto* choice : {&grid.pressed, &grid.focused})
        choice->connect(this, [this](const std::string& key, Button&) { _select_entry(key); });
    _scroll->scrolled.connect(this, &LogbookPage::_follow_scroll);
    _scroll->range_changed.connect(this, &LogbookPage::_refresh_scroll_indicators);
    _record->portrait_pressed.connect(this, &LogbookPage::_show_portrait);
    require<Button>("Backdrop").pressed.connect(this, &LogbookPage::_hide_portrait);
}

void LogbookPage::setup(const Belongings& owned) {
    _owned = owned;
    _catalog = instance().content().get<LogbookCatalog>("fish/species");
    _record->setup(owned, _catalog);
    owned.collection_log->fish_discovered.connect(this, &LogbookPage::_discover);
    owned.collection_log->collection_changed.connect(this, &LogbookPage::_refresh_catalog);
    // The number owned stands only in the record, so the grid is left as it is.
    owned.inventory->catches_changed.connect(this, [this] { _refresh_details(false); });
    _refresh_catalog();
}

void LogbookPage::activate() {
    // forget_game changes the category without rebuilding the grid, and deactivate can cut off a
    // change of tab before its rebuild. Both are made up for here.
    _refresh_catalog();
    double delay = 0;
    for (OrganizerTab* tab : _tabs) {
        tab->animate_entrance(delay);
        delay += BETWEEN_TABS;
    }
}

// Ends a running fade as well, or the pages could stay half transparent and unusable.
void LogbookPage::deactivate() {
    require<Control>("PortraitOverlay").set_visible(false);
    _end_category_fade();
}

// Prefers the entry of a selected species that is already discovered, then the first entry, and
// the tab of the category if the grid is empty. A selected silhouette is not returned to. The
// lookup is dereferenced only for a discovered key, and relies on _refresh_catalog having cleared
// keys that are not listed.
bool LogbookPage::focus_initial() {
    const auto selected = std::ranges::find(_entries, _selected_key, &std::pair<std::string, Button*>::first);
    Button* entry = _owned.collection_log->has_discovered(_selected_key) ? selected->second
                    : _entries.empty()                                   ? _tabs[size_t(_category)]
                                                                         : _entries.front().second;
    entry->grab_focus();
    return true;
}

// True means that the key was used up here, to close the enlarged portrait.
bool LogbookPage::consume_escape() {
    if (!require<Control>("PortraitOverlay").is_visible()) return false;
    _hide_portrait();
    return true;
}

// ---- The species of a water

void LogbookPage::_discover(const std::string& fish_id) {
    // A discovery turns the key of an entry from its number into its id. The selection has to
    // follow before the grid is rebuilt, since the rebuild clears a key that it cannot find.
    if (_selected_key == unknown_key(_catalog->catalog_number(fish_id))) _selected_key = fish_id;
}

void LogbookPage::_refresh_catalog() {
    struct Entry {
        std::string key;
        std::shared_ptr<const FishData> fish;
        bool is_known;
    };
    std::vector<Entry> species;
    for (const auto& fish : _catalog->ordered_species(*_owned.fish_catalog)) {
        if (fish->get_primary_water_type() != _category) continue;
        const bool is_known = _owned.collection_log->has_discovered(fish->id);
        species.push_back(
            {is_known ? fish->id : unknown_key(_catalog->catalog_number(fish->id)), fish, is_known});
    }
    // The old buttons are forgotten before the grid is shown anew; show then records each button
    // with its key.
    _entries.clear();
    const auto show = [this](const Entry& entry, Button& button) {
        const std::string name = entry.is_known ? entry.fish->display_name : "";
        std::string in_two_lines = name;
        // Only the first space becomes a line break, so a name of three words has two of them on
        // the second line.
        if (const size_t space = name.find(' '); space != name.npos) in_two_lines[space] = '\n';
        auto& label = button.require<Label>("Name");
        label.set_text(entry.is_known ? in_two_lines : "???");
        label.set_color(entry.is_known ? UIPalette::BOOK_INK : UIPalette::BOOK_INK_FAINT);
        button.set_tooltip(name);
        button.set_accessible_name(entry.is_known ? name : "Unknown catalog entry");
        auto& portrait = button.require<LogbookPortrait>("Portrait");
        portrait.configure(entry.fish->display_texture, ENTRY_PORTRAIT_SIZE);
        portrait.set_silhouette(!entry.is_known);
        _entries.emplace_back(entry.key, &button);
    };
    require<Cells>("Catalog").show<Button>(species, &Entry::key, show);

    auto& empty_state = require<Label>("EmptyState");
    empty_state.set_text(EMPTY_STATES[_category]);
    empty_state.set_visible(species.empty());
    _scroll->set_visible(!species.empty());
    // Has to come before the marking and the details, which both go by the selected key.
    if (std::ranges::find(species, _selected_key, &Entry::key) == species.end()) _selected_key.clear();
    _mark_selected();
    _refresh_details(false);
    _refresh_scroll_indicators();
}

void LogbookPage::_select_entry(const std::string& key) {
    _selected_key = key;
    _mark_selected();
    if (_owned.collection_log->has_discovered(key))
        _refresh_details(true);
    else
        _record->show_unknown();
}

void LogbookPage::_mark_selected() {
    // Set quietly, because a press would lead back into _select_entry.
    for (const auto& [key, button] : _entries) button->set_pressed_quietly(key == _selected_key);
}

void LogbookPage::_refresh_details(bool fades) {
    if (_owned.collection_log->has_discovered(_selected_key))
        _record->show_species(_owned.fish_catalog->get_fish_by_id(_selected_key), fades);
    else
        _record->show_no_selection();
}

// ---- From water to water

void LogbookPage::_set_category(int category) {
    _category = category;
    _selected_key.clear();
    for (size_t i = 0; i < _tabs.size(); ++i) _tabs[i]->set_selected(int(i) == category);
}

// The category changes at once, but the grid only when the pages have faded out, so the exchange
// is not seen. Until then the old entries are still there, and set_usable(false) keeps them from
// being chosen under the new category. Choosing another tab meanwhile stops this fade and starts a
// new one from full opacity.
void LogbookPage::_select_category(int category) {
    if (category == _category) return;
    _set_category(category);
    // The tabs stay usable: whoever is in a hurry needs not wait for the page.
    _end_category_fade();
    _pages->set_usable(false);
    _pages->motion = animate()
                         .change(*_pages, &Control::opacity, &Control::set_opacity, 0.0f,
                                 CATEGORY_FADE_SECONDS / 2, Curve::SINE_IN_OUT)
                         .call([this] { _refresh_catalog(); })
                         .change(*_pages, &Control::opacity, &Control::set_opacity, 1.0f,
                                 CATEGORY_FADE_SECONDS / 2, Curve::SINE_IN_OUT)
                         .finished([this] {
                             // The pages must be usable again before an entry in them can take the
                             // focus.
                             _end_category_fade();
                             focus_initial();
                         });
}

void LogbookPage::_end_category_fade() {
    _pages->motion.stop();
    _pages->set_opacity(1);
    _pages->set_usable(true);
}

// ---- Scrolling comes to rest at a whole row

void LogbookPage::_follow_scroll() {
    _refresh_scroll_indicators();
    // Each scroll starts the wait anew, so the page settles only after a pause. An offset of 130
    // is 1.33 rows and goes back to 98; 150 is 1.53 rows and goes on to 196.
    _snap.stop();
    _snap = after(SNAP_DELAY,
                  [this] { _scroll->set_offset(std::round(_scroll->offset() / ROW_STEP) * ROW_STEP); });
}

void LogbookPage::_refresh_scroll_indicators() {
    // A hidden scroll area counts as having no range, which hides both indicators. The half unit
    // of tolerance keeps rounding from showing one at either end.
    const float offset = _scroll->offset(), most = _scroll->is_visible() ? _scroll->most_offset() : 0;
    require<Control>("CatalogScrollUpIndicator").set_visible(most > 0 && offset > 0.5f);
    require<Control>("CatalogScrollDownIndicator").set_visible(offset < most - 0.5f);
}

// ---- One fish, as large as it can be

void LogbookPage::_show_portrait(const std::string& picture) {
    require<LogbookPortrait>("EnlargedPortrait").configure_fitted(picture, LARGEST_PORTRAIT);
    require<Control>("PortraitOverlay").set_visible(true);
    // Takes the focus off the page below; _hide_portrait gives it back to the portrait in the
    // record.
    require<Control>("Backdrop").grab_focus();
}

void LogbookPage::_hide_portrait() {
    require<Control>("PortraitOverlay").set_visible(false);
    _record->focus_portrait();
}
