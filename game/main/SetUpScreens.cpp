/*
 * Connects the interface to the presenter and the backdrops, then sets up the pause menu, the
 * title and the settings panel inside each of them. The two screens get the same saves, settings,
 * saved servers and server trust, so both work on the same data. IdentityBackupService is looked
 * up here, so set_up_session must have added it.
 */
#include "game/main/SetUp.h"
#include "game/network/identity/IdentityBackupService.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/session/SavedServerStore.h"
#include "game/save/PlayerDataRoot.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/hud/ShopPrompt.h"
#include "game/ui/InterfaceFontController.h"
#include "game/ui/MenuBackdrop.h"
#include "game/ui/Notices.h"
#include "game/ui/pause/PauseMenu.h"
#include "game/ui/settings/SettingsPanel.h"
#include "game/ui/title/TitleBackground.h"
#include "game/ui/title/TitleScreen.h"
#include "game/ui/UIPixelationPresenter.h"

void set_up_screens(const GameParts& game) {
    auto& settings = game.get<PlayerSettingsManager>();
    auto& pause_menu = game.ui.require<PauseMenu>("PauseMenu");
    auto& title = game.ui.require<TitleScreen>("TitleScreen");

    auto& presenter = game.get<UIPixelationPresenter>();
    // These four connections come before game.ui.setup, so that whatever the interface announces
    // during its setup finds its listeners.
    game.ui.interactive_pointer_ui_changed.connect(&presenter,
                                                   &UIPixelationPresenter::set_interactive_ui_open);
    game.ui.passive_pointer_ui_changed.connect(&presenter,
                                               &UIPixelationPresenter::set_passive_pointer_ui_enabled);
    game.ui.player_menu_backdrop_visibility_changed.connect(
        &game.scene.require<MenuBackdrop>("PlayerMenuBackdrop"), &MenuBackdrop::set_shown);
    game.ui.shop_backdrop_visibility_changed.connect(&game.scene.require<MenuBackdrop>("ShopBackdrop"),
                                                     &MenuBackdrop::set_shown);
    game.ui.setup({.player = &game.player, .fishing_spot = &game.fishing_spot});
    game.ui.require<ShopPrompt>("ShopPrompt").setup_controller_mapping(game.get<ControllerMappingManager>());

    pause_menu.setup({.player = &game.player,
                      .fishing_spot = &game.fishing_spot,
                      .saves = &game.saves,
                      .settings = &settings,
                      .session = &game.session,
                      .saved_servers = &game.get<SavedServerStore>(),
                      .server_trust = &game.get<ServerTrustStore>()});
    title.setup({.background = &game.get<TitleBackground>(),
                 .saves = &game.saves,
                 .settings = &settings,
                 .session = &game.session,
                 .saved_servers = &game.get<SavedServerStore>(),
                 .server_trust = &game.get<ServerTrustStore>()});
    // The title looks for a save again whether the data root has gone or come back, as the flag
    // isn't read. While the title is hidden nothing is done.
    game.get<PlayerDataRoot>().gone_changed.connect(&title, [&title](bool) {
        if (title.is_visible()) title.look_for_save();
    });
    // The element type is written out because the two pointers differ in type, and a plain braced
    // list could deduce none from them. Each screen has its own panel under the same name, so the
    // search starts at the screen and not at game.ui.
    for (Control* screen : std::initializer_list<Control*>{&pause_menu, &title}) {
        auto& panel = screen->require<SettingsPanel>("SettingsPanel");
        panel.setup_controller_mapping(game.get<ControllerMappingManager>());
        panel.setup_data_and_identity({.data_root = &game.get<PlayerDataRoot>(),
                                       .backups = &game.get<IdentityBackupService>(),
                                       .session = &game.session,
                                       .fonts = &game.get<InterfaceFontController>()});
    }
    game.get<Notices>().follow(game.session, game.fishing_spot);
}
