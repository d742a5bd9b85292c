#include "game/main/MainScene.h"

#include "game/main/GameFlow.h"
#include "game/main/SetUp.h"

void MainScene::on_ready() {
    const GameParts game(*this);
    set_up_settings(game);
    set_up_data_folder(game);
    set_up_belongings(game);
    set_up_world(game);
    set_up_session(game);
    set_up_trade(game);
    set_up_words(game);
    set_up_fishing(game);
    set_up_shared_day(game);
    set_up_rescue(game);
    set_up_screens(game);
    game.get<GameFlow>().setup(game);
}
