/*
 * Opens and closes a screen that holds back the player and the fishing while it is up. take_over()
 * and _release() mirror each other: what one holds under _owner, the other lets go under the same
 * _owner. The exchange on _is_open makes repeated calls harmless, so holds are not taken or
 * released twice.
 */
#include "game/ui/GameScreen.h"

#include "engine/interface/Interface.h"
#include "game/fishing/FishingSpot.h"
#include "game/player/Player.h"

void GameScreen::setup_game(Player& player, FishingSpot& fishing_spot) {
    _player = &player;
    _fishing_spot = &fishing_spot;
    // A bite closes the menu by itself.
    fishing_spot.bite_activated.connect(this, &GameScreen::close_menu);
}

void GameScreen::open_menu() {
    if (_is_open || (_fishing_spot && !_fishing_spot->can_open_player_menu())) return;
    set_visible(true);
    take_over();
}

void GameScreen::close_menu() {
    let_go();
    set_visible(false);
}

bool GameScreen::consume_escape() {
    if (!_is_open) return false;
    close_menu();
    return true;
}

void GameScreen::take_over() {
    if (std::exchange(_is_open, true)) return;
    set_keeps_focus(true);
    // Remembered before anything in this screen takes the focus, for _release() to give back.
    _focused_before = interface().focused();
    if (_player) {
        _player->hold_movement(_owner);
        _player->hold_camera_input(_owner);
    }
    if (_fishing_spot) _fishing_spot->set_local_menu_input_suppressed(_owner, true);
    menu_visibility_changed.emit(true);
}

void GameScreen::let_go() {
    if (!_is_open) return;
    _release();
    menu_visibility_changed.emit(false);
}

void GameScreen::_release() {
    if (!std::exchange(_is_open, false)) return;
    set_keeps_focus(false);
    if (_fishing_spot) _fishing_spot->set_local_menu_input_suppressed(_owner, false);
    if (_player) {
        _player->release_movement(_owner);
        _player->release_camera_input(_owner);
    }
    Control* focused = interface().focused();
    // If the focus has already moved elsewhere, it stays there.
    if (!focused || !focused->is_inside(*this)) return;
    interface().set_focused(nullptr);
    if (_focused_before) _focused_before->grab_focus();
}

void GameScreen::on_leave() {
    _release(); // and tells nobody, who may be leaving too
    Control::on_leave();
}
