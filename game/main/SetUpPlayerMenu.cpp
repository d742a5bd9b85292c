#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "game/main/SetUp.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/menu/BagPage.h"
#include "game/ui/menu/CoolerPage.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/menu/TackleBoxPage.h"

void set_up_player_menu(const GameParts& game) {
    auto& menu = game.ui.require<PlayerMenu>("PlayerMenu");
    menu.menu_exit_started.connect(&game.ui, &GameUI::menu_exit_started);
    menu.inventory_hotbar_context_changed.connect(&game.ui, &GameUI::inventory_hotbar_context_changed);
    menu.setup({.player = &game.player,
                .fishing_spot = &game.fishing_spot,
                .controllers = &game.get<ControllerMappingManager>()});
    menu.require<CoolerPage>("CoolerPage")
        .setup({.owned = game.player,
                .sales = &game.get<NetworkSaleService>(),
                .buyer = game.scene.instance().content().get<FishBuyerProfile>("economy/buyers/pelicans")});
    menu.require<BagPage>("BagPage").setup(game.player);
    menu.require<TackleBoxPage>("TackleBoxPage").setup(game.player);
}
