/*
 * Decides which parts of the game's interface may be seen and used. Gameplay, showcase, screens
 * and overlays report to flags of one gate, mostly through _set(), which then applies the gate's
 * rules to the parts. setup() has to come first, as it finds the parts that _set() uses. The
 * hotbar follows extra steps, because it can also stand over the player menu and changes its
 * context there.
 */
#include "game/ui/hud/GameUI.h"

#include "engine/input/InputEvent.h"
#include "engine/interface/ScreenFade.h"
#include "game/fishing/FishingSpot.h"
#include "game/player/Player.h"
#include "game/ui/chat/SpeechBubbles.h"
#include "game/ui/GameScreen.h"
#include "game/ui/hud/ActiveBaitButton.h"
#include "game/ui/hud/EffectStatus.h"
#include "game/ui/hud/ExperiencePresentation.h"
#include "game/ui/hud/FishingPanel.h"
#include "game/ui/hud/GameOverlay.h"
#include "game/ui/hud/HotbarUI.h"
#include "game/ui/hud/ShopPrompt.h"
#include "game/ui/InputOrder.h"
#include "game/ui/UIMotion.h"

using Gate = OverlayGate;

void GameUI::setup(const Collaborators& collaborators) {
    _with = collaborators;
    Player& player = *_with.player;
    FishingSpot& fishing_spot = *_with.fishing_spot;
    require<FishingPanel>("FishingPanel").setup(fishing_spot);
    if (auto* effects = first<EffectStatus>()) effects->setup(*player.item_effects);
    require<ActiveBaitButton>("ActiveBaitButton").setup(player, &fishing_spot);
    _shop_prompt = &require<ShopPrompt>("ShopPrompt");
    _shop_prompt->setup(player, _typewriter_reveal);
    _experience = &require<ExperiencePresentation>("ExperiencePresentation");
    _experience->setup(player);
    _hotbar = &require<HotbarUI>("Hotbar");
    _hotbar->setup(player, fishing_spot);
    _hotbar->presentation_transition_finished.connect(this, [this](bool is_shown) {
        // Drags wait for the end of the transition, and the gate is asked at that moment because
        // it may have changed meanwhile.
        _hotbar->set_drag_enabled(is_shown && _gate.allows(Gate::HOTBAR_DRAGS));
    });
    fishing_spot.catch_display_changed.connect(this, [&, this](const FightDisplay& fight) {
        _hotbar->set_item_name_suppressed(fight.visible && fishing_spot.is_fighting());
    });
    fishing_spot.showcase_changed.connect(this, [this](const ShownCatch& shown) {
        _set(Gate::SHOWCASE, shown.visible);
        _experience->set_showcase_active(shown.visible);
    });
    // Screens and overlays are collected before the first _set(), which set_gameplay_ui_enabled()
    // makes below; so each overlay learns at once whether it is available.
    _find_screens();
    _find_overlays();
    set_gameplay_ui_enabled(false);
    set_first_input_enabled(true, InputOrder::GAME_UI);
}

ScreenFade& GameUI::get_screen_fade() const { return require<ScreenFade>("ScreenFade"); }

// ---- What stands in the scene

void GameUI::_find_screens() {
    for_each<GameScreen>([this](GameScreen& screen) {
        // Put in front, so the screen found last is the first to be closed and to be asked about
        // escape.
        _screens.insert(_screens.begin(), &screen);
        screen.menu_visibility_changed.connect(
            this, [this, kind = screen.kind()](bool) { _on_screen_changed(kind); });
    });
}

// In the order in which they hear input.
void GameUI::_find_overlays() {
    // The only overlay with one rule for opening and another for staying open.
    _find_overlay("VirtualMouse", Gate::POINTER_BEGINS, Gate::POINTER_GOES_ON, Gate::POINTER,
                  &FishingSpot::can_open_system_menu);
    _find_overlay("ChatUI", Gate::CHAT, Gate::CHAT);
    _find_overlay("EmoteRadialMenu", Gate::EMOTES, Gate::EMOTES, Gate::EMOTE_RING);
    _find_overlay("SurfaceDrawingToolbar", Gate::DRAWING, Gate::DRAWING, {},
                  &FishingSpot::can_use_surface_drawing);
    _find_overlay("QuickRadialMenu", Gate::QUICK_ACTIONS, Gate::QUICK_ACTIONS, Gate::QUICK_RING);
}

void GameUI::_find_overlay(const char* name, const Gate::Rule& may_open, const Gate::Rule& may_stay,
                           Gate::Flag while_open, bool (FishingSpot::*asks)() const) {
    auto* overlay = find<GameOverlay>(name);
    // An overlay that the scene does not have is left out, unlike the parts fetched with
    // require().
    if (!overlay) return;
    _overlays.push_back({overlay, may_open, may_stay, asks});
    overlay->open_changed.connect(this, [=, this](bool is_open) { _set(while_open, is_open); });
}

bool GameUI::can_open(const GameOverlay& overlay) const {
    const auto hosted = std::ranges::find(_overlays, &overlay, &HostedOverlay::overlay);
    // Three things must agree: the overlay is hosted here, the gate allows it to open, and the
    // fishing spot consents where it is to be asked. For an unknown overlay the answer is no.
    return hosted != _overlays.end() && _gate.allows(hosted->may_open) &&
           (!hosted->asks || (_with.fishing_spot->*hosted->asks)());
}

void GameUI::on_first_input(InputEvent& event) {
    for (const HostedOverlay& hosted : _overlays) {
        // Ends the round without marking the event as handled, so that it can still reach the
        // overlay's own controls and no later overlay takes it.
        if (hosted.overlay->owns_pointer_event(event)) return;
        // An overlay that may not open hears the event too; it is only told so.
        event.handled = hosted.overlay->handle_input(event, can_open(*hosted.overlay));
        if (event.handled) return;
    }
}

// ---- What is open

void GameUI::_set(Gate::Flag flag, bool is_set) {
    // Comes first, as everything below reads the gate. Nothing is skipped when the flag was
    // already set, so a repeated call applies all rules again.
    _gate.set(flag, is_set);
    require<Control>("GameplayTransientHUD").set_visible(_gate.allows(Gate::HUD));
    if (auto* speech = first<SpeechBubbles>()) speech->set_visible(_gate.allows(Gate::CHAT));
    require<Control>("LineAndBait").set_visible(_gate.allows(Gate::HOTBAR)); // above and beside it
    _experience->set_player_menu_open(_gate.is_set(Gate::PLAYER_MENU));
    _hotbar->set_gameplay_input_enabled(_gate.allows(Gate::HOTBAR));
    // Only takes the prompt away. To bring it back, someone has to call
    // set_shop_prompt_visible(true) again.
    if (!_gate.allows(Gate::SHOP_PROMPT)) set_shop_prompt_visible(false);
    // Hold and release use the same name, and both may run many times in a row, once for each call
    // of _set().
    if (_gate.is_any_set(Gate::RINGS))
        _with.player->hold_camera_input("radial_menu");
    else
        _with.player->release_camera_input("radial_menu");
    // An overlay that closes here emits open_changed, which leads back into _set() before this
    // loop has ended. Therefore the gate is asked anew for each overlay and no answer is kept from
    // before.
    for (const HostedOverlay& hosted : _overlays)
        hosted.overlay->set_available(_gate.allows(hosted.may_stay));
    passive_pointer_ui_changed.emit(_gate.allows(Gate::CHAT) && !_overlays.empty());
    interactive_pointer_ui_changed.emit(_gate.is_any_set(Gate::SCREENS | Gate::CHAT_ENTRY));
}

void GameUI::set_gameplay_ui_enabled(bool is_enabled) {
    // The flag has to be set before _apply_hotbar_rule(), which reads it from the gate.
    _set(Gate::GAMEPLAY, is_enabled);
    if (is_enabled)
        _apply_hotbar_rule();
    else
        _hotbar->set_presentation_visible(false, false);
    _experience->set_gameplay_enabled(is_enabled);
}

void GameUI::close_screens() {
    for (GameScreen* screen : _screens) screen->close_menu();
}

// Stops at the first screen that takes the escape, so one press does not go through several.
bool GameUI::consume_escape() { return std::ranges::any_of(_screens, &GameScreen::consume_escape); }

void GameUI::set_shop_prompt_visible(bool is_visible, Vec3 world_anchor) {
    _shop_prompt->present(is_visible && _gate.allows(Gate::SHOP_PROMPT), world_anchor);
}

void GameUI::_on_screen_changed(Gate::Flag kind) {
    // One may lead to another of its kind.
    const bool is_open = std::ranges::any_of(
        _screens, [kind](const GameScreen* screen) { return screen->kind() == kind && screen->is_open(); });
    // The flag belongs to the kind and not to one screen: when one shop closes while another is
    // open, it stays set.
    _set(kind, is_open);
    // The player menu handles the hotbar and its backdrop by itself, so the rules below are not
    // for it.
    if (kind == Gate::PLAYER_MENU) return _on_player_menu_visibility_changed(is_open);
    if (kind == Gate::SHOP) shop_backdrop_visibility_changed.emit(is_open);
    _apply_hotbar_rule();
    _hotbar->set_drag_enabled(_gate.allows(Gate::HOTBAR_DRAGS));
}

// ---- The hotbar, also over the player menu

void GameUI::_apply_hotbar_rule() {
    _hotbar->set_presentation_visible(_gate.allows(Gate::HOTBAR) || _gate.allows(Gate::HOTBAR_IN_MENU),
                                      _gate.is_set(Gate::PLAYER_MENU));
}

void GameUI::_bring_hotbar_to_menu(double seconds) {
    _hotbar->set_presentation_visible(false, false);
    // Changed between hiding and showing, so that the hotbar comes up already in its new context.
    _hotbar->set_player_menu_context(true);
    _hotbar->set_presentation_visible(true, true, seconds);
}

void GameUI::_on_player_menu_visibility_changed(bool is_open) {
    // Off during the change; presentation_transition_finished turns them on again if the gate
    // allows it.
    _hotbar->set_drag_enabled(false);
    _hotbar->set_presentation_visible(false, false);
    if (is_open) {
        if (_gate.is_set(Gate::INVENTORY)) _bring_hotbar_to_menu(UIMotion::PLAYER_MENU_ENTER_DURATION);
        // The matching false comes from menu_exit_started(), when the menu begins to leave.
        return player_menu_backdrop_visibility_changed.emit(true);
    }
    // Cleared before _apply_hotbar_rule() asks the gate, so that the rule no longer counts the
    // inventory as open.
    _gate.set(Gate::INVENTORY, false);
    _hotbar->set_player_menu_context(false);
    _apply_hotbar_rule();
}

void GameUI::menu_exit_started() {
    // Works only while the menu still counts as open, thus before _on_screen_changed() has cleared
    // the flag.
    if (!_gate.is_set(Gate::PLAYER_MENU)) return;
    _hotbar->set_drag_enabled(false);
    _hotbar->set_presentation_visible(false, true, UIMotion::PLAYER_MENU_EXIT_DURATION);
    player_menu_backdrop_visibility_changed.emit(false);
}

void GameUI::inventory_hotbar_context_changed(bool show_hotbar) {
    const bool has_changed = _gate.is_set(Gate::INVENTORY) != show_hotbar;
    // Kept even while the menu is closed: when it opens, _on_player_menu_visibility_changed()
    // reads this flag to bring the hotbar along.
    _gate.set(Gate::INVENTORY, show_hotbar);
    if (!_gate.is_set(Gate::PLAYER_MENU)) {
        if (has_changed) _apply_hotbar_rule();
        return;
    }
    // From the cooler to the bag and back it simply stays.
    _hotbar->set_drag_enabled(!has_changed && _gate.allows(Gate::HOTBAR_DRAGS));
    // After a change drags are off for now, and the end of the hotbar's transition decides about
    // them.
    if (!has_changed) return;
    if (show_hotbar)
        _bring_hotbar_to_menu(UIMotion::PLAYER_MENU_INVENTORY_DURATION);
    else
        _hotbar->set_presentation_visible(false, true, UIMotion::PLAYER_MENU_INVENTORY_DURATION);
}
