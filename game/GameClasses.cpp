/*
 * Enters the game's own classes in a ClassRegistry that the caller owns, each with a word that is
 * the same as its C++ name. It is one flat list without conditions, so every call enters the same
 * classes. The includes are there for this list: a type has to be declared before it can be
 * entered.
 */
#include "game/GameClasses.h"

#include "engine/core/Fields.h"
#include "game/collection/CollectionLog.h"
#include "game/drawing/SurfaceDrawings.h"
#include "game/economy/FishSaleService.h"
#include "game/fishing/CatchController.h"
#include "game/fishing/FishingPresentation.h"
#include "game/fishing/FishingRod.h"
#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/main/EscapeChain.h"
#include "game/main/GameFlow.h"
#include "game/main/HeldItem.h"
#include "game/main/MainScene.h"
#include "game/main/SharedRescue.h"
#include "game/main/ShopVisit.h"
#include "game/main/TitleMusic.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/network/drawing/NetworkSurfaceDrawingService.h"
#include "game/network/fishing/NetworkFishingService.h"
#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/IdentityBackupService.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/items/NetworkFishShowcaseService.h"
#include "game/network/items/NetworkItemUseService.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/players/NetworkProfileService.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/network/session/SavedServerStore.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/network/trade/NetworkShopService.h"
#include "game/network/world/NetworkJobService.h"
#include "game/network/world/NetworkWorldTimeService.h"
#include "game/network/world/NetworkWorldWeatherService.h"
#include "game/player/CameraArm.h"
#include "game/player/Player.h"
#include "game/player/PlayerGroundShadow.h"
#include "game/progression/PlayerAppearanceStore.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/chat/ChatUI.h"
#include "game/ui/chat/SpeechBubbles.h"
#include "game/ui/components/BagItemSprite.h"
#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/components/bubble_menu/BubbleTransitionFlurry.h"
#include "game/ui/components/CoolerFishSprite.h"
#include "game/ui/components/InventoryNotepad.h"
#include "game/ui/components/NotepadInkAction.h"
#include "game/ui/components/NotepadInkChoice.h"
#include "game/ui/components/NotepadInkOutline.h"
#include "game/ui/ControllerVirtualCursor.h"
#include "game/ui/hud/ActiveBaitButton.h"
#include "game/ui/hud/BarrierMarkers.h"
#include "game/ui/hud/BubbleHotbarSlot.h"
#include "game/ui/hud/EffectStatus.h"
#include "game/ui/hud/ExperiencePresentation.h"
#include "game/ui/hud/FishingPanel.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/hud/HotbarUI.h"
#include "game/ui/hud/ShopPrompt.h"
#include "game/ui/InterfaceFontController.h"
#include "game/ui/join/JoinGamePage.h"
#include "game/ui/logbook/LogbookPage.h"
#include "game/ui/logbook/LogbookPortrait.h"
#include "game/ui/logbook/SpeciesRecord.h"
#include "game/ui/mail/LetterView.h"
#include "game/ui/mail/LetterWriter.h"
#include "game/ui/mail/MailPage.h"
#include "game/ui/menu/BagPage.h"
#include "game/ui/menu/BatchSale.h"
#include "game/ui/menu/CoolerPage.h"
#include "game/ui/menu/LooseGrid.h"
#include "game/ui/menu/MenuShortcuts.h"
#include "game/ui/menu/NavigationRing.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/menu/Stitches.h"
#include "game/ui/menu/TackleBoxPage.h"
#include "game/ui/MenuBackdrop.h"
#include "game/ui/Notices.h"
#include "game/ui/OrganizerTab.h"
#include "game/ui/paint/SurfaceDrawingToolbar.h"
#include "game/ui/pause/PauseMenu.h"
#include "game/ui/PixelationResetOverlay.h"
#include "game/ui/players/PlayersPage.h"
#include "game/ui/profile/ProfileChoices.h"
#include "game/ui/profile/ProfilePage.h"
#include "game/ui/profile/ProfilePreview.h"
#include "game/ui/rings/RadialMenu.h"
#include "game/ui/settings/ControllerMappingPanel.h"
#include "game/ui/settings/DataFolderSetup.h"
#include "game/ui/settings/SettingsPanel.h"
#include "game/ui/shop/FishingShop.h"
#include "game/ui/shop/ShopBuyPage.h"
#include "game/ui/StickScrolling.h"
#include "game/ui/tidewire/TheTidewirePage.h"
#include "game/ui/tidewire/WeatherForecast.h"
#include "game/ui/title/TitleBackground.h"
#include "game/ui/title/TitleScreen.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/ui/VirtualMouse.h"
#include "game/ui/WeatherIcon.h"
#include "game/world/BelowWorldFailsafe.h"
#include "game/world/Building.h"
#include "game/world/Campfire.h"
#include "game/world/FishableWaterRegion.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/Gull.h"
#include "game/world/NightSparks.h"
#include "game/world/NoticeBoard.h"
#include "game/world/RainAmbience.h"
#include "game/world/SafeRespawnPoint.h"
#include "game/world/ShorelineAmbience.h"
#include "game/world/StarterIslandRegion.h"
#include "game/world/TestWorld.h"
#include "game/world/Tree.h"
#include "game/world/WaterBodyAuthoring.h"
#include "game/world/WaterRecoveryController.h"
#include "game/world/WaterSurfaceMotion.h"
#include "game/world/WorldCharacterDisplay.h"
#include "game/world/WorldPixelationPostprocess.h"
#include "game/world/WorldProp.h"
#include "game/world/WorldTimeVisualController.h"
#include "game/world/WorldWeatherService.h"

// A new class needs two things here: a header that declares it, and a line with its type and its
// word. The compiler doesn't compare the two. Renaming a class in C++ leaves the word as it was,
// and a word copied from the line above compiles as well, so both have to be checked by eye.
void add_game_classes(ClassRegistry& classes) {
    classes.add<ActiveBaitButton>("ActiveBaitButton");
    classes.add<BagItemSprite>("BagItemSprite");
    classes.add<BagPage>("BagPage");
    classes.add<BarrierMarkers>("BarrierMarkers");
    classes.add<BatchSale>("BatchSale");
    classes.add<BelowWorldFailsafe>("BelowWorldFailsafe");
    // No header above bears the name of BubbleButton or of BubbleCluster; their declarations come
    // in through one of the others. So an include that seems to serve a single class may be needed
    // by a second one.
    classes.add<BubbleButton>("BubbleButton");
    classes.add<BubbleCluster>("BubbleCluster");
    classes.add<BubbleConfirmationPage>("BubbleConfirmationPage");
    classes.add<BubbleHotbarSlot>("BubbleHotbarSlot");
    classes.add<BubbleTransitionFlurry>("BubbleTransitionFlurry");
    classes.add<Building>("Building");
    classes.add<CameraArm>("CameraArm");
    classes.add<CatchController>("CatchController");
    classes.add<ChatUI>("ChatUI");
    classes.add<CollectionLog>("CollectionLog");
    classes.add<ControllerMappingManager>("ControllerMappingManager");
    classes.add<ControllerMappingPanel>("ControllerMappingPanel");
    classes.add<ControllerVirtualCursor>("ControllerVirtualCursor");
    classes.add<CoolerFishSprite>("CoolerFishSprite");
    classes.add<DataFolderSetup>("DataFolderSetup");
    // DataPage has no include of its own name either.
    classes.add<DataPage>("DataPage");
    // The list follows the alphabet only roughly: CoolerPage stands after DataPage, and GameFlow
    // after NightSparks. Search for a class before adding it, as it may not stand where its name
    // would put it.
    classes.add<CoolerPage>("CoolerPage");
    classes.add<EffectStatus>("EffectStatus");
    classes.add<ExperiencePresentation>("ExperiencePresentation");
    classes.add<EscapeChain>("EscapeChain");
    classes.add<FishableWaterRegion>("FishableWaterRegion");
    classes.add<FishingPanel>("FishingPanel");
    classes.add<FishingRod>("FishingRod");
    classes.add<FishingShop>("FishingShop");
    classes.add<FishingShopInteraction>("FishingShopInteraction");
    classes.add<FishingPresentation>("FishingPresentation");
    classes.add<FishingSpot>("FishingSpot");
    // FishInventory is declared by a header with another name.
    classes.add<FishInventory>("FishInventory");
    // Not the same class as NetworkSaleService further down; each has its own line and word.
    classes.add<FishSaleService>("FishSaleService");
    classes.add<GameUI>("GameUI");
    classes.add<Gull>("Gull");
    classes.add<NightSparks>("NightSparks");
    classes.add<GameFlow>("GameFlow");
    classes.add<HeldItem>("HeldItem");
    classes.add<HostBanStore>("HostBanStore");
    classes.add<HostIdentityStore>("HostIdentityStore");
    classes.add<IdentityBackupService>("IdentityBackupService");
    classes.add<HotbarUI>("HotbarUI");
    classes.add<InterfaceFontController>("InterfaceFontController");
    classes.add<InventoryNotepad>("InventoryNotepad");
    classes.add<JoinGamePage>("JoinGamePage");
    classes.add<KnownPlayerStore>("KnownPlayerStore");
    classes.add<LetterView>("LetterView");
    classes.add<LetterWriter>("LetterWriter");
    classes.add<MailPage>("MailPage");
    classes.add<LogbookPage>("LogbookPage");
    classes.add<LogbookPortrait>("LogbookPortrait");
    classes.add<LooseGrid>("LooseGrid");
    classes.add<MainScene>("MainScene");
    classes.add<MenuShortcuts>("MenuShortcuts");
    classes.add<NavigationRing>("NavigationRing");
    classes.add<MenuBackdrop>("MenuBackdrop");
    classes.add<NetworkChatService>("NetworkChatService");
    classes.add<NetworkFishingService>("NetworkFishingService");
    classes.add<NetworkFishShowcaseService>("NetworkFishShowcaseService");
    classes.add<NetworkItemUseService>("NetworkItemUseService");
    classes.add<NetworkJobService>("NetworkJobService");
    classes.add<NetworkMailService>("NetworkMailService");
    classes.add<NetworkPlayerListService>("NetworkPlayerListService");
    classes.add<NetworkProfilePreferences>("NetworkProfilePreferences");
    classes.add<NetworkProfileService>("NetworkProfileService");
    classes.add<NetworkSaleService>("NetworkSaleService");
    classes.add<NetworkSession>("NetworkSession");
    classes.add<NetworkShopService>("NetworkShopService");
    classes.add<NetworkSurfaceDrawingService>("NetworkSurfaceDrawingService");
    // This and the next one are entered besides WorldTimeService and WorldWeatherService at the
    // end of the list. The words differ by their beginning, so neither line can stand in for the
    // other.
    classes.add<NetworkWorldTimeService>("NetworkWorldTimeService");
    classes.add<NetworkWorldWeatherService>("NetworkWorldWeatherService");
    classes.add<NotepadInkAction>("NotepadInkAction");
    classes.add<NotepadInkChoice>("NotepadInkChoice");
    classes.add<NotepadInkOutline>("NotepadInkOutline");
    classes.add<Notices>("Notices");
    classes.add<OrganizerTab>("OrganizerTab");
    classes.add<PauseMenu>("PauseMenu");
    classes.add<PixelationResetOverlay>("PixelationResetOverlay");
    classes.add<Player>("Player");
    classes.add<PlayerAppearanceStore>("PlayerAppearanceStore");
    classes.add<PlayerArtUnlocks>("PlayerArtUnlocks");
    classes.add<PlayerAssetReservationService>("PlayerAssetReservationService");
    // PlayerBag comes in through a header of another name, as PlayerWallet and PlayerWaterTrigger
    // do below.
    classes.add<PlayerBag>("PlayerBag");
    classes.add<PlayerCoolerCapacity>("PlayerCoolerCapacity");
    classes.add<PlayerDataRoot>("PlayerDataRoot");
    classes.add<PlayerExperience>("PlayerExperience");
    classes.add<PlayerFishingUpgrades>("PlayerFishingUpgrades");
    classes.add<PlayerGroundShadow>("PlayerGroundShadow");
    classes.add<PlayerHotbar>("PlayerHotbar");
    classes.add<PlayerIdentityStore>("PlayerIdentityStore");
    classes.add<PlayerItemEffects>("PlayerItemEffects");
    classes.add<PlayerMenu>("PlayerMenu");
    classes.add<PlayerJobService>("PlayerJobService");
    classes.add<PlayerRelationshipStore>("PlayerRelationshipStore");
    classes.add<PlayerSaveManager>("PlayerSaveManager");
    classes.add<PlayerSettingsManager>("PlayerSettingsManager");
    classes.add<PlayersPage>("PlayersPage");
    classes.add<PlayerSpawnService>("PlayerSpawnService");
    classes.add<PlayerWallet>("PlayerWallet");
    classes.add<PlayerWaterTrigger>("PlayerWaterTrigger");
    classes.add<ProfileChoices>("ProfileChoices");
    classes.add<ProfilePage>("ProfilePage");
    classes.add<ProfilePreview>("ProfilePreview");
    classes.add<RadialMenu>("RadialMenu");
    classes.add<RainAmbience>("RainAmbience");
    classes.add<SafeRespawnPoint>("SafeRespawnPoint");
    classes.add<SavedServerStore>("SavedServerStore");
    // ScreenGrid has no include of its own name, and neither has SettingsBubblePage two lines on.
    classes.add<ScreenGrid>("ScreenGrid");
    classes.add<ServerTrustStore>("ServerTrustStore");
    classes.add<SettingsBubblePage>("SettingsBubblePage");
    classes.add<SettingsPanel>("SettingsPanel");
    classes.add<SharedRescue>("SharedRescue");
    classes.add<ShopBuyPage>("ShopBuyPage");
    classes.add<ShopPrompt>("ShopPrompt");
    classes.add<ShopVisit>("ShopVisit");
    classes.add<ShorelineAmbience>("ShorelineAmbience");
    classes.add<SpeciesRecord>("SpeciesRecord");
    classes.add<SpeechBubbles>("SpeechBubbles");
    classes.add<StarterIslandRegion>("StarterIslandRegion");
    classes.add<StickScrolling>("StickScrolling");
    classes.add<Stitches>("Stitches");
    classes.add<TackleBoxPage>("TackleBoxPage");
    classes.add<SurfaceDrawings>("SurfaceDrawings");
    // Three types with nearly the same name stand together here, and a mix-up of type and word
    // would compile. SurfaceDrawingTool is also the one of them without an include of its own
    // name.
    classes.add<SurfaceDrawingTool>("SurfaceDrawingTool");
    classes.add<SurfaceDrawingToolbar>("SurfaceDrawingToolbar");
    classes.add<TestWorld>("TestWorld");
    classes.add<TheTidewirePage>("TheTidewirePage");
    classes.add<TitleBackground>("TitleBackground");
    classes.add<TitleMusic>("TitleMusic");
    classes.add<TitleScreen>("TitleScreen");
    classes.add<Tree>("Tree");
    classes.add<UIPixelationPresenter>("UIPixelationPresenter");
    classes.add<VirtualMouse>("VirtualMouse");
    classes.add<WaterBodyAuthoring>("WaterBodyAuthoring");
    classes.add<WaterRecoveryController>("WaterRecoveryController");
    classes.add<WaterSurfaceMotion>("WaterSurfaceMotion");
    classes.add<WeatherForecast>("WeatherForecast");
    classes.add<WeatherIcon>("WeatherIcon");
    classes.add<WorldCharacterDisplay>("WorldCharacterDisplay");
    classes.add<WorldPixelationPostprocess>("WorldPixelationPostprocess");
    classes.add<WorldProp>("WorldProp");
    // WorldRegion and WorldTimeService are the last two that depend on a header with another name.
    // Removing the include that declares them stops the build here and not at the include.
    classes.add<WorldRegion>("WorldRegion");
    classes.add<WorldTimeService>("WorldTimeService");
    classes.add<WorldTimeVisualController>("WorldTimeVisualController");
    classes.add<WorldWeatherService>("WorldWeatherService");
}
