#include "game/GameClasses.h"

#include "engine/core/Fields.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/FishSaleService.h"
#include "game/fishing/CatchController.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/progression/PlayerAppearanceStore.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/save/PlayerSaveManager.h"
#include "game/world/WorldWeatherService.h"

void add_game_classes(ClassRegistry& classes) {
    classes.add<CatchController>("CatchController");
    classes.add<CollectionLog>("CollectionLog");
    classes.add<FishInventory>("FishInventory");
    classes.add<FishSaleService>("FishSaleService");
    classes.add<PlayerAppearanceStore>("PlayerAppearanceStore");
    classes.add<PlayerArtUnlocks>("PlayerArtUnlocks");
    classes.add<PlayerAssetReservationService>("PlayerAssetReservationService");
    classes.add<PlayerBag>("PlayerBag");
    classes.add<PlayerCoolerCapacity>("PlayerCoolerCapacity");
    classes.add<PlayerExperience>("PlayerExperience");
    classes.add<PlayerFishingUpgrades>("PlayerFishingUpgrades");
    classes.add<PlayerHotbar>("PlayerHotbar");
    classes.add<PlayerItemEffects>("PlayerItemEffects");
    classes.add<PlayerJobService>("PlayerJobService");
    classes.add<PlayerSaveManager>("PlayerSaveManager");
    classes.add<PlayerWallet>("PlayerWallet");
    classes.add<WorldTimeService>("WorldTimeService");
    classes.add<WorldWeatherService>("WorldWeatherService");
}
