#include "game/GameClasses.h"

#include "engine/core/Fields.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/FishSaleService.h"
#include "game/fishing/CatchController.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/components/bubble_menu/BubbleTransitionFlurry.h"
#include "game/ui/ControllerVirtualCursor.h"
#include "game/ui/InterfaceFontController.h"
#include "game/ui/OrganizerTab.h"
#include "game/ui/PixelationResetOverlay.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/ui/WeatherIcon.h"
#include "game/world/WorldWeatherService.h"

void add_game_classes(ClassRegistry& classes) {
    classes.add<BubbleButton>("BubbleButton");
    classes.add<BubbleCluster>("BubbleCluster");
    classes.add<BubbleConfirmationPage>("BubbleConfirmationPage");
    classes.add<BubbleTransitionFlurry>("BubbleTransitionFlurry");
    classes.add<CatchController>("CatchController");
    classes.add<CollectionLog>("CollectionLog");
    classes.add<ControllerVirtualCursor>("ControllerVirtualCursor");
    classes.add<FishInventory>("FishInventory");
    classes.add<FishSaleService>("FishSaleService");
    classes.add<InterfaceFontController>("InterfaceFontController");
    classes.add<OrganizerTab>("OrganizerTab");
    classes.add<PixelationResetOverlay>("PixelationResetOverlay");
    classes.add<PlayerArtUnlocks>("PlayerArtUnlocks");
    classes.add<PlayerAssetReservationService>("PlayerAssetReservationService");
    classes.add<PlayerBag>("PlayerBag");
    classes.add<PlayerCoolerCapacity>("PlayerCoolerCapacity");
    classes.add<PlayerExperience>("PlayerExperience");
    classes.add<PlayerFishingUpgrades>("PlayerFishingUpgrades");
    classes.add<PlayerHotbar>("PlayerHotbar");
    classes.add<PlayerItemEffects>("PlayerItemEffects");
    classes.add<PlayerWallet>("PlayerWallet");
    classes.add<UIPixelationPresenter>("UIPixelationPresenter");
    classes.add<WeatherIcon>("WeatherIcon");
    classes.add<WorldTimeService>("WorldTimeService");
    classes.add<WorldWeatherService>("WorldWeatherService");
}
