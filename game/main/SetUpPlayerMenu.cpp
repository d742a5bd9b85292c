/*
 * Wires the player menu, its pages, the shop and the controller rings to the player and the
 * network services behind them. The menu itself is set up first, then its pages, and last the
 * rings, whose choices open sections of that menu. The sale, shop, profile and player list
 * services are looked up here, so set_up_session and set_up_trade have to run before.
 */
#include "game/main/SetUp.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/player/Player.h"
#include "game/player/Pose.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/hud/ActiveBaitButton.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/logbook/LogbookPage.h"
#include "game/ui/menu/BagPage.h"
#include "game/ui/menu/CoolerPage.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/menu/TackleBoxPage.h"
#include "game/ui/players/PlayersPage.h"
#include "game/ui/profile/ProfilePage.h"
#include "game/ui/rings/RadialMenu.h"
#include "game/ui/shop/FishingShop.h"
#include "game/ui/StickScrolling.h"
#include "game/ui/tidewire/TheTidewirePage.h"
#include "game/ui/VirtualMouse.h"

namespace {

// What a controller can do besides.
void set_up_rings(const GameParts& game, PlayerMenu& menu, ControllerMappingManager& controllers) {
    auto& actions = game.ui.require<RadialMenu>("QuickRadialMenu");
    actions.setup_controller_mapping(controllers);
    // The position of the name in SECTIONS is cast straight to a Section, so the list must keep
    // the order of the enum: the third entry, at index 2, opens the section with the value 2. A
    // name that isn't in the list opens nothing here; set_up_words listens to the same ring for
    // "Chat".
    actions.selected.connect(&menu, [&menu](const std::string& name) {
        const auto place = std::ranges::find(PlayerMenu::SECTIONS, name, &PlayerMenu::Place::page);
        if (place != PlayerMenu::SECTIONS.end())
            menu.open_section(PlayerMenu::Section(place - PlayerMenu::SECTIONS.begin()));
    });
    auto& emotes = game.ui.require<RadialMenu>("EmoteRadialMenu");
    emotes.setup_controller_mapping(controllers);
    // The ring gives only a name, which is compared with each gesture. The loop doesn't stop at a
    // match, so two gestures of one name would both be toggled.
    emotes.selected.connect(&game.player, [&player = game.player](const std::string& name) {
        for (const Gesture& gesture : all_gestures())
            if (name == gesture.name) player.toggle_pose(gesture.pose);
    });
    auto& pointer = game.ui.require<VirtualMouse>("VirtualMouse");
    pointer.setup({.player = &game.player,
                   .fishing_spot = &game.fishing_spot,
                   .ui = &game.ui,
                   .controllers = &controllers});
    game.ui.require<StickScrolling>("StickScrolling").setup(controllers, pointer);
}

} // namespace

void set_up_player_menu(const GameParts& game) {
    auto& controllers = game.get<ControllerMappingManager>();
    auto& menu = game.ui.require<PlayerMenu>("PlayerMenu");
    // Connected before setup, so that a change the menu reports while it is being set up already
    // reaches the interface.
    menu.menu_exit_started.connect(&game.ui, &GameUI::menu_exit_started);
    menu.inventory_hotbar_context_changed.connect(&game.ui, &GameUI::inventory_hotbar_context_changed);
    menu.setup({.player = &game.player, .fishing_spot = &game.fishing_spot, .controllers = &controllers});
    game.session.game_over.connect(&menu, &PlayerMenu::forget_game);
    // The cooler has one buyer and the shop below another. set_up_trade gives the sale service the
    // same two ids, so a change of buyer belongs in both places.
    menu.require<CoolerPage>("CoolerPage")
        .setup({.owned = game.player,
                .sales = &game.get<NetworkSaleService>(),
                .buyer = game.buyer(NetworkSaleService::PELICAN_BUYER_ID)});
    menu.require<BagPage>("BagPage").setup(game.player);
    menu.require<TackleBoxPage>("TackleBoxPage").setup(game.player);
    game.ui.require<ActiveBaitButton>("ActiveBaitButton").pressed.connect(&menu, [&menu] {
        menu.open_section(PlayerMenu::TACKLE_BOX);
    });
    menu.require<LogbookPage>("LogbookPage").setup(game.player);
    menu.require<TheTidewirePage>("TheTidewirePage").setup(game.jobs, game.get<WorldTimeService>());
    menu.require<ProfilePage>("ProfilePage")
        .setup({.profiles = &game.get<NetworkProfileService>(),
                .experience = game.player.experience,
                .reveal = &game.ui.get_typewriter_reveal(),
                .controllers = &controllers,
                .settings = &game.get<PlayerSettingsManager>()});
    menu.require<PlayersPage>("PlayersPage").setup(game.get<NetworkPlayerListService>());
    game.ui.require<FishingShop>("FishingShop")
        .setup({.player = &game.player,
                .fishing_spot = &game.fishing_spot,
                .service = &game.get<NetworkShopService>(),
                .player_menu = &menu,
                .buyer = game.buyer(NetworkSaleService::MAIN_SHOP_BUYER_ID),
                .reveal = &game.ui.get_typewriter_reveal()});
    set_up_rings(game, menu, controllers);
}
