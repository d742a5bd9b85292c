/*
 * Sends one key press past a fixed row of takers: the interface, then the fishing spot, and last
 * the pause menu. The first that takes it marks the event as handled, which ends the round. While
 * no game is running, the event passes through untouched.
 */
#include "game/main/EscapeChain.h"

#include "engine/input/InputEvent.h"
#include "game/fishing/FishingSpot.h"
#include "game/main/GameFlow.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/InputOrder.h"
#include "game/ui/pause/PauseMenu.h"
#include "game/world/WaterRecoveryController.h"

EscapeChain::EscapeChain(const Collaborators& collaborators) : _with(collaborators) {
    set_first_input_enabled(true, InputOrder::MAIN_SCENE);
}

void EscapeChain::on_first_input(InputEvent& event) {
    const bool asks_for_menu = event.presses("open_system_menu");
    if (!_with.flow.is_playing() || (!asks_for_menu && !event.presses("ui_cancel"))) return;
    event.handled = _with.ui.consume_escape() || _with.fishing_spot.handle_escape_action();
    // The button that cancels on a controller only ever closes things.
    if (event.handled || (!asks_for_menu && event.type != InputEvent::Type::KEY)) return;
    // Here the press stays unhandled, so the menu keeps shut during a rescue.
    if (_with.recovery.is_recovery_active() || !_with.fishing_spot.can_open_system_menu()) return;
    _with.ui.close_screens();
    _with.pause_menu.open_menu();
    event.handled = true;
}
