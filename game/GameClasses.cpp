#include "game/GameClasses.h"

#include "engine/core/Fields.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/FishSaleService.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/network/PlayerDataRoot.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"

void add_game_classes(ClassRegistry& classes) {
    classes.add<CollectionLog>("CollectionLog");
    classes.add<ControllerMappingManager>("ControllerMappingManager");
    classes.add<FishInventory>("FishInventory");
    classes.add<FishSaleService>("FishSaleService");
    classes.add<PlayerAssetReservationService>("PlayerAssetReservationService");
    classes.add<PlayerBag>("PlayerBag");
    classes.add<PlayerDataRoot>("PlayerDataRoot");
    classes.add<PlayerHotbar>("PlayerHotbar");
    classes.add<PlayerSettingsManager>("PlayerSettingsManager");
    classes.add<PlayerWallet>("PlayerWallet");
}
