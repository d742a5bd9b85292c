#include "game/ui/GameScreen.h"

#include "engine/interface/Interface.h"
#include "game/fishing/FishingSpot.h"
#include "game/player/Player.h"

void GameScreen::setup_game(Player& player, FishingSpot& fishing_spot) {
    _player = &player;
    _fishing_spot = &fishing_spot;
}

void GameScreen::take_over() {
    if (std::exchange(_has_taken_over, true)) return;
    set_keeps_focus(true);
    _focused_before = interface().focused();
    if (_player) {
        _player->hold_movement(_owner);
        _player->hold_camera_input(_owner);
    }
    if (_fishing_spot) _fishing_spot->set_local_menu_input_suppressed(_owner, true);
}

void GameScreen::let_go() {
    if (!std::exchange(_has_taken_over, false)) return;
    set_keeps_focus(false);
    if (_fishing_spot) _fishing_spot->set_local_menu_input_suppressed(_owner, false);
    if (_player) {
        _player->release_movement(_owner);
        _player->release_camera_input(_owner);
    }
    Control* focused = interface().focused();
    if (!focused || !focused->is_inside(*this)) return;
    interface().set_focused(nullptr);
    if (_focused_before) _focused_before->grab_focus();
}

void GameScreen::on_leave() {
    let_go();
    Control::on_leave();
}
