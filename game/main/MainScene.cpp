#include "game/main/MainScene.h"

#include "engine/core/Instance.h"
#include "game/fishing/FishingSpot.h"
#include "game/jobs/PlayerJobService.h"
#include "game/main/SetUp.h"
#include "game/network/session/NetworkSession.h"
#include "game/player/Player.h"
#include "game/save/PlayerSaveManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/world/RainAmbience.h"
#include "game/world/ShorelineAmbience.h"
#include "game/world/WaterRecoveryController.h"
#include "game/world/WorldPixelationPostprocess.h"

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

    _continue_progress();
    game.session.connection_error.connect(
        this, [this](const std::string& message) { instance().log().warning("%s", message); });
    game.session.start_private_host(NetworkSession::DEFAULT_PORT,
                                    NetworkSession::DEFAULT_PRIVATE_HOST_PORT_ATTEMPTS);
    _set_gameplay_active(true);
}

void MainScene::_continue_progress() {
    auto& saves = require<PlayerSaveManager>();
    if (saves.inspect_save().has_primary_file)
        saves.load_player_data();
    else
        saves.initialize_new_game();
}

void MainScene::_set_gameplay_active(bool active) {
    const GameParts game(*this);
    game.get<ShorelineAmbience>().set_active(active);
    game.get<RainAmbience>().set_active(active);
    game.get<WorldPixelationPostprocess>().set_gameplay_active(active);
    game.get<UIPixelationPresenter>().set_gameplay_active(active);
    game.player.set_movement_enabled(active);
    game.player.set_camera_input_enabled(active);
    game.player.set_camera_active(active);
    game.fishing_spot.set_gameplay_input_enabled(active);
    game.get<WaterRecoveryController>().set_recovery_enabled(active);
    game.ui.set_gameplay_ui_enabled(active);
    game.saves.set_autosave_enabled(active);
    if (active)
        game.jobs.begin_progression_session();
    else
        game.jobs.end_progression_session();
}
