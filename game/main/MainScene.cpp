/*
 * Puts the game together in two steps, because the second may have to wait until the player has
 * chosen his data folder.
 */
#include "game/main/MainScene.h"

#include "game/main/SetUp.h"

void MainScene::on_ready() {
    const GameParts game(*this);
    set_up_settings(game);
    find_data_folder(game, [this] { _begin(); });
}

void MainScene::_begin() {
    // Made anew, as the one in on_ready may be gone by now.
    const GameParts game(*this);
    set_up_data_folder(game);
    set_up_belongings(game);
    set_up_world(game);
    set_up_session(game);
    set_up_trade(game);
    set_up_drawing(game);
    set_up_words(game);
    set_up_fishing(game);
    set_up_shared_day(game);
    set_up_rescue(game);
    set_up_screens(game);
    set_up_player_menu(game);
    set_up_flow(game);
}
