/*
 * Adds the services through which items are sold, bought, used and shown. Selling and buying get
 * the same ShopCounter, made of the avatars, the shop and a check for fishing. set_up_player_menu
 * looks up the sale and shop services, so this has to run before it.
 */
#include "game/main/SetUp.h"
#include "game/network/fishing/NetworkFishingService.h"
#include "game/network/items/NetworkFishShowcaseService.h"
#include "game/network/items/NetworkItemUseService.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/network/trade/NetworkShopService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/world/TestWorld.h"

void set_up_trade(const GameParts& game) {
    // NetworkFishingService is looked up when the check is called and not here, so it may be added
    // later. The copy of GameParts keeps the check usable after this function returns.
    const auto is_fishing = [game](int peer) {
        return game.get<NetworkFishingService>().has_peer_attempt(peer);
    };
    const ShopCounter counter{
        .avatars = &game.avatars, .ground = game.world.get_fishing_shop(), .is_fishing = is_fishing};
    game.add<NetworkSaleService>({.session = game.session,
                                  .saves = game.saves,
                                  .owned = game.player,
                                  .counter = counter,
                                  .buyers = {game.buyer(NetworkSaleService::PELICAN_BUYER_ID),
                                             game.buyer(NetworkSaleService::MAIN_SHOP_BUYER_ID)}});
    game.add<NetworkShopService>(
        {.session = game.session, .saves = game.saves, .owned = game.player, .counter = counter});
    game.add<NetworkItemUseService>(
        {.session = game.session, .avatars = game.avatars, .saves = game.saves, .owned = game.player});
    // Another host knows nothing of what still works in him.
    game.session.game_over.connect(game.player.item_effects, &PlayerItemEffects::reset_all);
    game.add<NetworkFishShowcaseService>(game.session, game.avatars, game.player);
}
