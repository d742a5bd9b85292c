/*
 * Gives the player his catalogues and reservations, and then hands him to the jobs and the saves
 * as the owner of what they work on. The catalogues are assigned before his own set_up runs.
 */
#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "game/fish/FishSpecies.h"
#include "game/jobs/PlayerJobService.h"
#include "game/main/SetUp.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/save/PlayerSaveManager.h"

void set_up_belongings(const GameParts& game) {
    Content& content = game.scene.instance().content();
    game.player.item_catalog = content.get<ItemCatalog>("items/items");
    game.player.fish_catalog = content.get<FishSpecies>("fish/species");
    game.player.reservations = &game.add<PlayerAssetReservationService>();
    game.player.set_up();

    game.jobs.setup({.owned = game.player, .world_time = &game.time, .world_weather = &game.weather});
    // Jobs and saves need each other, so each is told of the other after both exist.
    game.jobs.set_save_manager(&game.saves);
    game.saves.setup(
        {.owned = game.player, .world_time = &game.time, .world_weather = &game.weather, .jobs = &game.jobs});
}
