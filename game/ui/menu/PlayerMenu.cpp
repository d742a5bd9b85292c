/*
 * Shows one page of the menu at a time over the running game and leads from page to page with a
 * cross-fade. _section names the page in charge, and _enter shows it, marks its tab and tells
 * whether the hotbar belongs with it. Two animations carry the changes: the stage's motion when
 * the menu comes or goes, and _fade between two pages, where both stay visible until _end_fade
 * puts the old one away. While either runs, show_section refuses. Each way out ends in _close,
 * which also cuts short what is still running.
 */
#include "game/ui/menu/PlayerMenu.h"

#include "engine/core/Text.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "game/fishing/FishingSpot.h"
#include "game/ui/menu/CoolerPage.h"
#include "game/ui/menu/MenuShortcuts.h"
#include "game/ui/menu/NavigationRing.h"
#include "game/ui/OrganizerTab.h"
#include "game/ui/UIMotion.h"

void PlayerMenu::on_ready() {
    _stage = &require<Control>("PlayerMenuPresentationScaleRoot");
    _inventory_tabs = &require<Control>("InventorySubTabs");
    _ring = &require<NavigationRing>("NavigationCluster");
    _cooler = &require<CoolerPage>("CoolerPage");
    for (size_t i = 0; i < SECTIONS.size(); ++i) {
        const auto section = Section(i);
        _pages[i] = &require<MenuPage>(SECTIONS[i].page);
        // Hidden directly and not through _set_shown, so that no page is deactivated which was
        // never activated.
        _pages[i]->set_visible(false);
        _tabs[i] = &require<Button>(SECTIONS[i].tab);
        _tabs[i]->pressed.connect(this, [this, section] { show_section(section); });
    }
    auto& inventory = require<Button>("InventoryTab");
    // One bubble stands for three sections, so it leads back to the one used last.
    inventory.pressed.connect(this, [this] { show_section(_last_inventory_section); });
    require<Button>("CloseButton").pressed.connect(this, &PlayerMenu::leave_menu);
    for (const Section section : {COOLER, BAG, TACKLE_BOX})
        _tabs[size_t(section)]->set_neighbor(Side::TOP, &inventory);
    // Its own neighbor: the key to the right stays on this tab and doesn't wander off.
    _tabs[BAG]->set_neighbor(Side::RIGHT, _tabs[BAG]);
    // To the first thing there and back: which one is nearest changes, as they swim.
    for (const auto& [section, first] :
         {std::pair(COOLER, "FishField"), {BAG, "BagItemField"}, {TACKLE_BOX, "BaitFilter"}}) {
        auto& below = _pages[section]->require<Control>(first);
        _tabs[section]->set_neighbor(Side::BOTTOM, &below);
        below.set_neighbor(Side::TOP, _tabs[section]);
    }
    _cooler->require<Button>("SellBubble").set_neighbor(Side::RIGHT, &require<Button>("CloseButton"));
    show_unread_mail(0);
    set_visible(false);
}

void PlayerMenu::setup(const Collaborators& collaborators) {
    setup_game(*collaborators.player, *collaborators.fishing_spot);
    _fishing_spot = collaborators.fishing_spot;
    require<MenuShortcuts>("Shortcuts").setup(*this, *collaborators.controllers);
}

void PlayerMenu::show_unread_mail(int64_t count) {
    require<Control>("MailUnreadBadge").set_visible(count > 0);
    // 99 is still written out, 100 becomes "99+".
    require<Label>("MailUnreadCount").set_text(count > 99 ? "99+" : format("%d", count));
}

// ---- Opening

bool PlayerMenu::_may_open() const {
    // Before setup there is no fishing spot, and so the menu can't open yet.
    return !is_visible() && !_is_cooler_lent && _fishing_spot && _fishing_spot->can_open_player_menu();
}

bool PlayerMenu::open_section(Section section) {
    // Asking for the section already shown counts as success, though show_section itself would
    // answer false to it.
    if (is_visible()) return section == _section || show_section(section);
    if (!_may_open()) return false;
    // open_menu enters whatever _section names, so this has to come first.
    _section = section;
    open_menu();
    return true;
}

void PlayerMenu::open_menu() {
    if (!_may_open()) return;
    set_visible(true);
    // Lets _begin_exit announce the next leaving again.
    _is_leaving = false;
    _enter(_section); // first, for the hotbar comes along to some pages
    take_over();
    if (is_inventory_section(_section)) _raise_tabs();
    // Nothing can be used until the stage has arrived. The focus waits for that as well, and is
    // given after the stage is usable again.
    _stage->set_usable(false);
    _stage->set_opacity(0);
    _stage->set_scale(Vec2(UIMotion::PLAYER_MENU_ENTER_SCALE));
    _move_stage(1, 1, UIMotion::PLAYER_MENU_ENTER_DURATION, Curve::QUADRATIC_OUT, [this] {
        _stage->set_usable(true);
        _focus_page();
    });
    set_frame_enabled(true);
}

void PlayerMenu::_move_stage(float opacity, float scale, double seconds, Curve curve,
                             std::function<void()> finished) {
    // The old motion is stopped before it is replaced, so that coming and going don't pull at the
    // stage together. Opacity and scale then change side by side, and finished is called at the
    // end.
    _stage->motion.stop();
    _stage->motion = animate();
    _stage->motion.change(*_stage, &Control::opacity, &Control::set_opacity, opacity, seconds, curve)
        .also()
        .change(*_stage, &Control::scale, &Control::set_scale, Vec2(scale), seconds, curve)
        .finished(std::move(finished));
}

void PlayerMenu::_raise_tabs() {
    constexpr double BETWEEN_TABS = 0.025;
    double delay = 0;
    // Each child has to be an OrganizerTab, or the cast throws. They rise one after the other: the
    // third starts 0.05 seconds after the first.
    for (Node* tab : _inventory_tabs->children()) {
        dynamic_cast<OrganizerTab&>(*tab).animate_entrance(delay);
        delay += BETWEEN_TABS;
    }
}

void PlayerMenu::on_frame(double seconds) { _ring->advance(seconds); }

bool PlayerMenu::is_moving() const { return _stage->motion.is_running() || _fade.is_running(); }

// ---- Closing

void PlayerMenu::leave_menu() {
    // The page is asked last, so that it hears nothing of a press that would be ignored anyway. A
    // running fade between pages doesn't hold up leaving, for _close ends it.
    if (!is_visible() || _stage->motion.is_running() || current_page().request_close_confirmation()) return;
    _begin_exit();
    _stage->set_usable(false);
    _stage->for_each<OrganizerTab>([](OrganizerTab& tab) { tab.settle_for_close(); });
    _move_stage(0, UIMotion::PLAYER_MENU_EXIT_SCALE, UIMotion::PLAYER_MENU_EXIT_DURATION, Curve::QUADRATIC_IN,
                [this] { _close(); });
}

// At once and without asking the page. It may also come in the middle of leave_menu's motion,
// which _close then stops.
void PlayerMenu::close_menu() {
    if (!is_visible()) return;
    _cooler->clear_selection();
    _close();
}

void PlayerMenu::_begin_exit() {
    // An exit that begins in leave_menu passes here again in _close; the listeners hear of it
    // once.
    if (std::exchange(_is_leaving, true)) return;
    interface().cancel_drag();
    menu_exit_started.emit();
}

void PlayerMenu::_close() {
    _begin_exit();
    _stage->motion.stop();
    // Before the current page is hidden: this deactivates a page still fading out and gives
    // opacity and use back to both, so that the next opening finds them whole.
    _end_fade();
    _set_shown(current_page(), false);
    set_visible(false);
    set_frame_enabled(false);
    let_go();
}

bool PlayerMenu::consume_escape() {
    if (!is_visible()) return false;
    // In motion the key is taken but does nothing. Otherwise the page may use it first, and the
    // menu goes only when the page has no use for it.
    if (!is_moving() && !current_page().consume_escape()) leave_menu();
    return true;
}

void PlayerMenu::forget_game() {
    // First, while _section still names the page shown; otherwise _close would deactivate the
    // wrong one.
    close_menu();
    _section = _last_inventory_section = COOLER;
    for (MenuPage* page : _pages) page->forget_game();
}

// ---- From page to page

void PlayerMenu::_set_shown(MenuPage& page, bool is_shown) {
    // Keeps activate and deactivate in pairs, however often the same state is asked for.
    if (page.is_visible() == is_shown) return;
    page.set_visible(is_shown);
    is_shown ? page.activate() : page.deactivate();
}

// Leaves the page before as it is. When one was shown, _fade_from has to follow to put it away.
void PlayerMenu::_enter(Section section) {
    _section = section;
    if (is_inventory_section(section)) _last_inventory_section = section;
    if (section != COOLER) _cooler->clear_selection();
    _set_shown(current_page(), true);
    _mark();
    inventory_hotbar_context_changed.emit(section == COOLER || section == BAG);
}

void PlayerMenu::_mark() {
    const bool is_inventory = is_inventory_section(_section);
    Button& tab = *_tabs[size_t(_section)];
    _inventory_tabs->set_visible(is_inventory);
    for (Node* other : _inventory_tabs->children())
        dynamic_cast<OrganizerTab&>(*other).set_selected(other == &tab);
    _ring->mark(is_inventory ? "InventoryTab" : tab.name(), is_inventory ? &tab : nullptr);
    // Whoever goes up from a page may press again, and must not close it or open another one.
    for (Control* tabs : {static_cast<Control*>(_ring), _inventory_tabs}) tabs->set_entrance(&tab);
}

bool PlayerMenu::show_section(Section section) {
    const auto stays = [&] {
        // The order counts: the page is asked for a confirmation only when nothing else already
        // holds the player back.
        return section == _section || is_moving() || interface().is_dragging() ||
               current_page().has_modal_confirmation() || current_page().request_close_confirmation();
    };
    if (stays()) {
        _mark(); // a tab that was pressed has marked itself
        return false;
    }
    // _enter overwrites _section, and the fade needs to know where it came from.
    const Section before = _section;
    _enter(section);
    _fade_from(before);
    return true;
}

void PlayerMenu::turn_page(int direction) {
    constexpr int BUBBLES = int(SECTIONS.size()) - TACKLE_BOX; // the first three sections share one
    // Eight sections make six places, with 0 for the whole inventory. Back from BAG: (0 + 5) % 6 =
    // 5, which is PLAYERS; on from PLAYERS: (5 + 1) % 6 = 0, the inventory again. Adding 5 instead
    // of taking 1 away keeps the sum from going below zero.
    const int place = std::max(_section - TACKLE_BOX, 0);
    const int next = (place + (direction < 0 ? BUBBLES - 1 : 1)) % BUBBLES;
    show_section(next == 0 ? _last_inventory_section : Section(TACKLE_BOX + next));
}

void PlayerMenu::_fade_from(Section before) {
    const bool was_inventory = is_inventory_section(before), is_inventory = is_inventory_section(_section);
    _fading_page = _pages[size_t(before)];
    _fading_page->set_usable(false);
    current_page().set_usable(false);
    current_page().set_opacity(0);
    _inventory_tabs->set_usable(false);
    // _mark has already hidden the tabs when the new page has none. They come back here to fade
    // out with the old page, and _end_fade settles whether they stay.
    _inventory_tabs->set_visible(was_inventory || is_inventory);
    if (is_inventory && !was_inventory) _raise_tabs();
    const double duration = was_inventory && is_inventory ? UIMotion::PLAYER_MENU_INVENTORY_DURATION
                                                          : UIMotion::PLAYER_MENU_PAGE_DURATION;
    const auto fade = [this, was_inventory, is_inventory](double part) {
        _fading_page->set_opacity(float(1 - part));
        current_page().set_opacity(float(part));
        if (was_inventory != is_inventory)
            _inventory_tabs->set_opacity(float(is_inventory ? part : 1 - part));
    };
    _fade = animate().progress(duration, fade, Curve::SINE_IN_OUT).finished([this] {
        _end_fade();
        _focus_page();
    });
}

void PlayerMenu::_end_fade() {
    _fade.stop();
    // _close calls this without a fade too; then no page is left to put away, and the rest only
    // sets the values of a menu at rest.
    if (MenuPage* gone = std::exchange(_fading_page, nullptr)) {
        _set_shown(*gone, false);
        gone->set_opacity(1);
        gone->set_usable(true);
    }
    current_page().set_opacity(1);
    current_page().set_usable(true);
    _inventory_tabs->set_opacity(1);
    _inventory_tabs->set_usable(true);
    _inventory_tabs->set_visible(is_inventory_section(_section));
}

void PlayerMenu::_focus_page() {
    // A page without anything to focus leaves it to its tab, so that keys have somewhere to start.
    if (!current_page().focus_initial()) _tabs[size_t(_section)]->grab_focus();
}

// ---- The fishing shop

void PlayerMenu::mount_shop_cooler(Control& host, std::shared_ptr<const FishBuyerProfile> buyer) {
    // The menu lets go of the cooler page first, so that it is deactivated there before it is
    // activated for the shop.
    close_menu();
    _is_cooler_lent = true;
    _section = _last_inventory_section = COOLER;
    // Read before the move, as the page must return to the same place among its siblings.
    _cooler_place = _cooler->index();
    _cooler->move_to(host);
    // The buyer is set before the page is activated, and taken away only after it is deactivated.
    _cooler->set_shop_buyer(std::move(buyer));
    _set_shown(*_cooler, true);
}

void PlayerMenu::unmount_shop_cooler() {
    if (!std::exchange(_is_cooler_lent, false)) return;
    _set_shown(*_cooler, false);
    _cooler->set_shop_buyer(nullptr);
    _cooler->move_to(*_stage, _cooler_place);
}
