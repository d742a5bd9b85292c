/*
 * Puts the player at the spawn place and gives the shop, the daylight, the shoreline and the rain
 * what they depend on: the player, the time or the weather.
 */
#include "game/main/SetUp.h"
#include "game/player/Player.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/RainAmbience.h"
#include "game/world/ShorelineAmbience.h"
#include "game/world/TestWorld.h"
#include "game/world/WorldTimeVisualController.h"

void set_up_world(const GameParts& game) {
    game.player.place_at(game.world.get_player_spawn_transform());
    // ShopVisit asks the shop whether the local player is in range, so the shop has to know him.
    game.world.get_fishing_shop()->setup_local_player(&game.player);
    game.get<WorldTimeVisualController>().setup(&game.time, game.world.get_world_environment(),
                                                game.world.get_sun(), &game.weather, &game.player);
    game.get<ShorelineAmbience>().configure(&game.player, game.world.get_saltwater_shoreline_mesh());
    game.get<RainAmbience>().configure(&game.weather);
}
