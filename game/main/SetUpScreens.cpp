#include "game/main/EscapeChain.h"
#include "game/main/GameFlow.h"
#include "game/main/SetUp.h"
#include "game/main/ShopVisit.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/session/SavedServerStore.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/MenuBackdrop.h"
#include "game/ui/pause/PauseMenu.h"
#include "game/ui/title/TitleBackground.h"
#include "game/ui/title/TitleScreen.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/world/TestWorld.h"
#include "game/world/WaterRecoveryController.h"

void set_up_screens(const GameParts& game) {
    auto& flow = game.get<GameFlow>();
    auto& recovery = game.get<WaterRecoveryController>();
    auto& settings = game.get<PlayerSettingsManager>();
    auto& pause_menu = game.ui.require<PauseMenu>("PauseMenu");

    auto& presenter = game.get<UIPixelationPresenter>();
    game.ui.interactive_pointer_ui_changed.connect(&presenter,
                                                   &UIPixelationPresenter::set_interactive_ui_open);
    game.ui.passive_pointer_ui_changed.connect(&presenter,
                                               &UIPixelationPresenter::set_passive_pointer_ui_enabled);
    game.ui.player_menu_backdrop_visibility_changed.connect(
        &game.scene.require<MenuBackdrop>("PlayerMenuBackdrop"), &MenuBackdrop::set_shown);
    game.ui.shop_backdrop_visibility_changed.connect(&game.scene.require<MenuBackdrop>("ShopBackdrop"),
                                                     &MenuBackdrop::set_shown);
    game.ui.setup({.player = &game.player, .fishing_spot = &game.fishing_spot});

    pause_menu.setup({.player = &game.player,
                      .fishing_spot = &game.fishing_spot,
                      .saves = &game.saves,
                      .settings = &settings,
                      .session = &game.session,
                      .saved_servers = &game.get<SavedServerStore>(),
                      .server_trust = &game.get<ServerTrustStore>()});
    game.ui.require<TitleScreen>("TitleScreen")
        .setup({.background = &game.get<TitleBackground>(), .saves = &game.saves, .settings = &settings});
    game.get<EscapeChain>().setup({.flow = &flow,
                                   .ui = &game.ui,
                                   .pause_menu = &pause_menu,
                                   .fishing_spot = &game.fishing_spot,
                                   .recovery = &recovery});
    game.get<ShopVisit>().setup({.flow = &flow,
                                 .ui = &game.ui,
                                 .shop = game.ui.find<GameScreen>("FishingShop"),
                                 .ground = game.world.get_fishing_shop(),
                                 .fishing_spot = &game.fishing_spot,
                                 .recovery = &recovery});
}
