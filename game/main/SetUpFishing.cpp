/*
 * Connects the fishing spot with the rules, the network service and the use of items. Calls go
 * from the spot to the services, and their results come back as signals. The item use, showcase
 * and sale services are fetched here and have to exist already.
 */
#include "game/fishing/CastingRules.h"
#include "game/fishing/FishingSpot.h"
#include "game/jobs/PlayerJobService.h"
#include "game/main/HeldItem.h"
#include "game/main/SetUp.h"
#include "game/network/fishing/NetworkFishingService.h"
#include "game/network/items/NetworkFishShowcaseService.h"
#include "game/network/items/NetworkItemUseService.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/player/Player.h"

void set_up_fishing(const GameParts& game) {
    auto& spot = game.fishing_spot;
    auto& uses = game.get<NetworkItemUseService>();
    auto& showcase = game.get<NetworkFishShowcaseService>();
    auto& rules = game.add<CastingRules>(game.time, game.weather);
    auto& service = game.add<NetworkFishingService>({.session = game.session,
                                                     .avatars = game.avatars,
                                                     .rules = rules,
                                                     .saves = game.saves,
                                                     .owned = game.player});
    // The jobs count catches and sales by these two signals of the services, not by what the spot
    // shows.
    game.jobs.bind_authoritative_services(service.local_catch_received,
                                          game.get<NetworkSaleService>().local_sale_finished);
    spot.setup({.player = &game.player,
                .session = &game.session,
                .service = &service,
                .rules = &rules,
                .use_item = [&uses](const std::string& item_id) { uses.request_use(item_id); }});
    // The first argument is left out: whatever the outcome, its message becomes the spot's status.
    uses.local_item_use_finished.connect(
        &spot, [&spot](bool, const std::string& message) { spot.status_changed.emit(message); });
    spot.fish_showcase_toggle_requested.connect(&showcase, [&showcase] { showcase.toggle_selected_fish(); });
    // Last, because its constructor refreshes the hand at once and calls the spot, which has to be
    // set up by then.
    game.add<HeldItem>(
        {.player = game.player, .fishing_spot = spot, .item_uses = uses, .session = game.session});
}
