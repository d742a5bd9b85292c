#include "game/main/MainScene.h"

#include "engine/core/Instance.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/FishSaleService.h"
#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/main/SharedRescue.h"
#include "game/network/fishing/NetworkFishingService.h"
#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/IdentityBackupService.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/players/NetworkProfileService.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/network/session/SavedServerStore.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAppearanceStore.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/ScreenFade.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/RainAmbience.h"
#include "game/world/ShorelineAmbience.h"
#include "game/world/TestWorld.h"
#include "game/world/WaterRecoveryController.h"
#include "game/world/WorldPixelationPostprocess.h"
#include "game/world/WorldTimeVisualController.h"

void MainScene::on_ready() {
    _player = &require<Player>();
    _world = &require<TestWorld>();
    _follow_settings();
    require<ShorelineAmbience>().configure(_player, _world->get_saltwater_shoreline_mesh());
    add_new<RainAmbience>("RainAmbience").configure(&require<WorldWeatherService>());

    _player->place_at(_world->get_player_spawn_transform());
    require<WorldTimeVisualController>().setup(&require<WorldTimeService>(), _world->get_world_environment(),
                                               _world->get_sun(), &require<WorldWeatherService>(), _player);
    _world->get_fishing_shop()->setup_local_player(_player);
    const auto pause_fishing = [&spot = require<FishingSpot>()](bool is_rescued) {
        is_rescued ? spot.begin_water_recovery() : spot.end_water_recovery();
    };
    require<WaterRecoveryController>().setup(*_player, pause_fishing, require<ScreenFade>(),
                                             _world->get_player_water_triggers(),
                                             _world->get_safe_respawn_points());
    _set_up_belongings();
    _open_data_folder();
    _continue_progress();
    _start_private_game();
    set_gameplay_active(true);
}

void MainScene::_follow_settings() {
    _player->set_controller_mapping_manager(&require<ControllerMappingManager>());
    auto& settings = require<PlayerSettingsManager>();
    settings.settings_changed.connect(this, [this](const PlayerSettings& wanted) {
        _player->apply_camera_settings(wanted.mouse_camera_sensitivity, wanted.controller_camera_sensitivity,
                                       wanted.invert_camera_y);
        require<WorldPixelationPostprocess>().set_pixel_size(wanted.world_pixel_size);
        require<FishingSpot>().configure_accessibility_auto_click(wanted.auto_click_enabled,
                                                                  wanted.auto_click_interval);
    });
    settings.load_settings();
}

void MainScene::_open_data_folder() {
    auto& folder = require<PlayerDataRoot>();
    folder.status_changed.connect(
        this, [this](const std::string& message) { instance().log().info("%s", message); });
    const bool is_first_start = !folder.resolve() && folder.error_message().empty();
    if (is_first_start) folder.select_new_root("", true);
    if (folder.root_path().empty())
        return instance().log().error("Nothing will be saved. %s", folder.error_message());
    require<PlayerSaveManager>().configure_storage(folder.path_for("player_save"), folder);
}

void MainScene::_set_up_belongings() {
    _player->item_catalog = instance().content().get<ItemCatalog>("items/items");
    _player->fish_catalog = instance().content().get<FishPool>("fish/pools/fish_catalog");
    _player->reservations = &require<PlayerAssetReservationService>();
    _player->set_up();

    auto& saves = require<PlayerSaveManager>();
    auto& jobs = require<PlayerJobService>();
    auto& clock = require<WorldTimeService>();
    auto& weather = require<WorldWeatherService>();
    jobs.setup({.owned = *_player, .world_time = &clock, .world_weather = &weather});
    jobs.set_save_manager(&saves);
    saves.setup({.owned = *_player, .world_time = &clock, .world_weather = &weather, .jobs = &jobs});
}

void MainScene::_continue_progress() {
    auto& saves = require<PlayerSaveManager>();
    if (saves.inspect_save().has_primary_file)
        saves.load_player_data();
    else
        saves.initialize_new_game();

    auto& clock = require<WorldTimeService>();
    clock.set_persistence_tracking_enabled(true);
    clock.begin_session(clock.get_persistent_time_hours());
    auto& weather = require<WorldWeatherService>();
    weather.set_persistence_tracking_enabled(true);
    weather.begin_authoritative_session(instance().random().next());
}

void MainScene::_start_private_game() {
    auto& folder = require<PlayerDataRoot>();
    const auto open = [&]<class Store>(Store& store, std::string_view owner) -> Store& {
        store.configure_storage(folder.path_for(owner), folder);
        return store;
    };
    auto& profile = open(require<NetworkProfilePreferences>(), "network_profile");
    auto& look = open(require<PlayerAppearanceStore>(), "player_appearance");
    auto& known_players = open(require<KnownPlayerStore>(), "known_players");
    auto& relationships = open(require<PlayerRelationshipStore>(), "player_relationships");
    auto& server_trust = open(require<ServerTrustStore>(), "server_trust");
    auto& host_bans = open(require<HostBanStore>(), "host_bans");
    open(require<SavedServerStore>(), "saved_servers");

    auto& avatars = require<PlayerSpawnService>();
    avatars.setup(require<Node3D>("Players"), *_player, _world->get_player_spawn_transform());
    auto& session = require<NetworkSession>();
    auto& player_identity = require<PlayerIdentityStore>();
    auto& host_identity = require<HostIdentityStore>();
    session.setup({.profile = &profile,
                   .spawn_service = &avatars,
                   .player_identity = &player_identity,
                   .host_identity = &host_identity,
                   .known_players = &known_players,
                   .server_trust = &server_trust,
                   .host_bans = &host_bans});
    require<IdentityBackupService>().setup(folder, player_identity, host_identity);
    require<NetworkProfileService>().setup(session, profile, look, avatars);
    require<NetworkPlayerListService>().setup({.session = &session,
                                               .relationships = &relationships,
                                               .host_bans = &host_bans,
                                               .spawn_service = &avatars});
    const auto buyer = [&](std::string_view id) {
        return instance().content().get<FishBuyerProfile>(format("economy/buyers/%s", id));
    };
    require<NetworkSaleService>().setup(
        {.session = &session,
         .saves = &require<PlayerSaveManager>(),
         .owned = *_player,
         .counter = {.avatars = &avatars, .ground = _world->get_fishing_shop()},
         .buyers = {buyer(NetworkSaleService::PELICAN_BUYER_ID),
                    buyer(NetworkSaleService::MAIN_SHOP_BUYER_ID)}});
    _set_up_fishing();
    add_new<SharedRescue>("SharedRescue")
        .setup({.session = &session,
                .avatars = &avatars,
                .recovery = &require<WaterRecoveryController>(),
                .safe_points = _world->get_safe_respawn_points(),
                .spawn_place = _world->get_player_spawn_transform().position});
    _player->apply_appearance_snapshot(look.get_snapshot());
    session.set_local_appearance_snapshot(look.get_snapshot());
    session.connection_error.connect(
        this, [this](const std::string& message) { instance().log().warning("%s", message); });
    auto& jobs = require<PlayerJobService>();
    session.state_changed.connect(&jobs,
                                  [&](NetworkSession::State) { jobs.follow_session(session.is_host()); });
    session.start_private_host(NetworkSession::DEFAULT_PORT,
                               NetworkSession::DEFAULT_PRIVATE_HOST_PORT_ATTEMPTS);
}

void MainScene::_set_up_fishing() {
    auto& session = require<NetworkSession>();
    auto& service = require<NetworkFishingService>();
    auto& spot = require<FishingSpot>();
    service.setup({.session = &session,
                   .avatars = &require<PlayerSpawnService>(),
                   .fishing_spot = &spot,
                   .saves = &require<PlayerSaveManager>(),
                   .owned = *_player});
    spot.setup({.player = _player,
                .session = &session,
                .service = &service,
                .world_time = &require<WorldTimeService>(),
                .world_weather = &require<WorldWeatherService>()});
    session.remote_recovery_requested.connect(&service, [&service](int peer, const Vec3&) {
        service.cancel_peer_attempt(peer, "Fishing attempt ended.");
    });
    const auto show_rod = [this, &spot] {
        if (spot.state == FishingSpot::READY) _player->set_active_item_is_rod(spot.has_active_fishing_rod());
    };
    spot.ready_for_equipment_refresh.connect(this, show_rod);
    _player->hotbar->selected_slot_changed.connect(this, [=](int, const std::string&) { show_rod(); });
    show_rod();
}

void MainScene::set_gameplay_active(bool active) {
    _player->set_movement_enabled(active);
    _player->set_camera_input_enabled(active);
    _player->set_camera_active(active);
    require<FishingSpot>().set_gameplay_input_enabled(active);
    require<WaterRecoveryController>().set_recovery_enabled(active);
    require<WorldPixelationPostprocess>().set_gameplay_active(active);
    require<ShorelineAmbience>().set_active(active);
    require<RainAmbience>().set_active(active);
    require<PlayerSaveManager>().set_autosave_enabled(active);
    auto& jobs = require<PlayerJobService>();
    if (active)
        jobs.begin_progression_session();
    else
        jobs.end_progression_session();
}
