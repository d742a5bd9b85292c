/*
 * Carries the player's settings to whatever they affect: the pixel size of the world and the
 * interface, the drawing toolbar, the camera and the automatic click. One listener applies the
 * whole set on each change. Once it is connected the stored settings are loaded, and then the
 * reset of the pixels is wired to the settings panels.
 */
#include "game/fishing/FishingSpot.h"
#include "game/main/SetUp.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/paint/SurfaceDrawingToolbar.h"
#include "game/ui/PixelationResetOverlay.h"
#include "game/ui/settings/SettingsPanel.h"
#include "game/ui/title/TitleBackground.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/world/WorldPixelationPostprocess.h"

namespace {

// Wherever the settings are open, a button that is always sharp gives the usual pixels back.
void offer_usual_pixels(const GameParts& game, PlayerSettingsManager& settings) {
    auto& offer = game.get<PixelationResetOverlay>();
    // Connected before the panels, so that the usual sizes are already applied when the panels
    // refresh.
    offer.reset_requested.connect(&settings, [&settings] {
        settings.apply_pixelation(PlayerSettings::DEFAULT_WORLD_PIXEL_SIZE,
                                  PlayerSettings::DEFAULT_UI_PIXEL_SIZE);
    });
    game.ui.for_each<SettingsPanel>([&](SettingsPanel& panel) {
        panel.panel_visibility_changed.connect(&offer, &PixelationResetOverlay::set_settings_open);
        panel.crisp_reset_focus_requested.connect(&offer, &PixelationResetOverlay::focus_reset_button);
        offer.reset_requested.connect(&panel, &SettingsPanel::refresh_open_panel);
        // The pause menu and the title each have a panel, and both hear this signal. Only a panel
        // that is on view may take the focus.
        offer.return_to_settings_requested.connect(&panel, [&panel] {
            if (panel.is_visible_in_tree()) panel.focus_back_button();
        });
    });
}

} // namespace

void set_up_settings(const GameParts& game) {
    auto& settings = game.get<PlayerSettingsManager>();
    // GameParts is copied into the listener, which outlives this call, while the parameter might
    // not. The listener must be connected before load_settings, or whatever the loading announces
    // would go unheard.
    settings.settings_changed.connect(&game.player, [game](const PlayerSettings& wanted) {
        game.get<WorldPixelationPostprocess>().set_pixel_size(wanted.world_pixel_size);
        game.get<UIPixelationPresenter>().set_pixel_size(wanted.ui_pixel_size);
        game.ui.require<SurfaceDrawingToolbar>().set_dock_right(wanted.paint_dock_right);
        game.get<TitleBackground>().set_world_pixelation(wanted.world_pixel_size);
        game.player.apply_camera_settings(wanted.mouse_camera_sensitivity,
                                          wanted.controller_camera_sensitivity, wanted.invert_camera_y);
        game.fishing_spot.configure_accessibility_auto_click(wanted.auto_click_enabled,
                                                             wanted.auto_click_interval);
    });
    settings.load_settings();
    offer_usual_pixels(game, settings);
    game.player.set_controller_mapping_manager(&game.get<ControllerMappingManager>());
}
