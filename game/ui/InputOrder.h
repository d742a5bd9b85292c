#pragma once

// Who hears input before the controls do, the first one first; see Node::set_first_input_enabled. Dialogs and
// open lists come before all of these (Interface). Among equals it is the innermost, drawn last.
namespace InputOrder {

constexpr int SCREEN = 400; // that is open: the title, the pause menu, the shop
constexpr int PLAYER_MENU = 300;
constexpr int GAME_UI = 200;
constexpr int MAIN_SCENE = 100; // and whom it offers Escape

} // namespace InputOrder
