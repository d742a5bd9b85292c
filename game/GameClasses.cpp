#include "game/GameClasses.h"

#include "engine/core/Fields.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/FishSaleService.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/progression/PlayerAssetReservationService.h"

void add_game_classes(ClassRegistry& classes) {
    classes.add<CollectionLog>("CollectionLog");
    classes.add<FishInventory>("FishInventory");
    classes.add<FishSaleService>("FishSaleService");
    classes.add<PlayerAssetReservationService>("PlayerAssetReservationService");
    classes.add<PlayerBag>("PlayerBag");
    classes.add<PlayerHotbar>("PlayerHotbar");
    classes.add<PlayerWallet>("PlayerWallet");
}
