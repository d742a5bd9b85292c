#include "game/main/MainScene.h"

#include "game/player/Player.h"
#include "game/ui/ScreenFade.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/RainAmbience.h"
#include "game/world/ShorelineAmbience.h"
#include "game/world/TestWorld.h"
#include "game/world/WaterRecoveryController.h"
#include "game/world/WorldPixelationPostprocess.h"
#include "game/world/WorldTimeVisualController.h"

void MainScene::on_ready() {
    _player = &require<Player>("Player");
    _world = &require<TestWorld>("TestWorld");
    require<ShorelineAmbience>("ShorelineAmbience")
        .configure(_player, _world->get_saltwater_shoreline_mesh());
    add_new<RainAmbience>("RainAmbience").configure(find<WorldWeatherService>("WorldWeatherService"));

    _player->place_at(_world->get_player_spawn_transform());
    auto& clock = require<WorldTimeService>("WorldTimeService");
    require<WorldTimeVisualController>("WorldTimeVisualController")
        .setup(&clock, _world->get_world_environment(), _world->get_sun(),
               find<WorldWeatherService>("WorldWeatherService"), _player);
    clock.begin_session();
    _world->get_fishing_shop()->setup_local_player(_player);
    require<WaterRecoveryController>("WaterRecovery")
        .setup(*_player, {}, require<ScreenFade>("ScreenFade"), _world->get_player_water_triggers(),
               _world->get_safe_respawn_points());
    set_gameplay_active(true);
}

void MainScene::set_gameplay_active(bool active) {
    _player->set_movement_enabled(active);
    _player->set_camera_input_enabled(active);
    _player->set_camera_active(active);
    require<WaterRecoveryController>("WaterRecovery").set_recovery_enabled(active);
    require<WorldPixelationPostprocess>("WorldPixelationPostprocess").set_gameplay_active(active);
    require<ShorelineAmbience>("ShorelineAmbience").set_active(active);
    require<RainAmbience>("RainAmbience").set_active(active);
}
