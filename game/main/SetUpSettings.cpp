#include "game/fishing/FishingSpot.h"
#include "game/main/SetUp.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/title/TitleBackground.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/world/WorldPixelationPostprocess.h"

void set_up_settings(const GameParts& game) {
    auto& settings = game.get<PlayerSettingsManager>();
    settings.settings_changed.connect(&game.player, [game](const PlayerSettings& wanted) {
        game.get<WorldPixelationPostprocess>().set_pixel_size(wanted.world_pixel_size);
        game.get<UIPixelationPresenter>().set_pixel_size(wanted.ui_pixel_size);
        game.get<TitleBackground>().set_world_pixelation(wanted.world_pixel_size);
        game.player.apply_camera_settings(wanted.mouse_camera_sensitivity,
                                          wanted.controller_camera_sensitivity, wanted.invert_camera_y);
        game.fishing_spot.configure_accessibility_auto_click(wanted.auto_click_enabled,
                                                             wanted.auto_click_interval);
    });
    settings.load_settings();
    game.player.set_controller_mapping_manager(&game.get<ControllerMappingManager>());
}
