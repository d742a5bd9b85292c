#include "game/GameClasses.h"

#include "engine/core/Fields.h"
#include "game/ui/components/BagItemSprite.h"
#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/components/bubble_menu/BubbleTransitionFlurry.h"
#include "game/ui/components/CoolerFishSprite.h"
#include "game/ui/components/InventoryNotepad.h"
#include "game/ui/components/NotepadInkAction.h"
#include "game/ui/components/NotepadInkChoice.h"
#include "game/ui/components/NotepadInkOutline.h"
#include "game/ui/ControllerVirtualCursor.h"
#include "game/ui/InterfaceFontController.h"
#include "game/ui/OrganizerTab.h"
#include "game/ui/PixelationResetOverlay.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/ui/WeatherIcon.h"

void add_game_classes(ClassRegistry& classes) {
    classes.add<BagItemSprite>("BagItemSprite");
    classes.add<BubbleButton>("BubbleButton");
    classes.add<BubbleCluster>("BubbleCluster");
    classes.add<BubbleConfirmationPage>("BubbleConfirmationPage");
    classes.add<BubbleTransitionFlurry>("BubbleTransitionFlurry");
    classes.add<ControllerVirtualCursor>("ControllerVirtualCursor");
    classes.add<CoolerFishSprite>("CoolerFishSprite");
    classes.add<InterfaceFontController>("InterfaceFontController");
    classes.add<InventoryNotepad>("InventoryNotepad");
    classes.add<NotepadInkAction>("NotepadInkAction");
    classes.add<NotepadInkChoice>("NotepadInkChoice");
    classes.add<NotepadInkOutline>("NotepadInkOutline");
    classes.add<OrganizerTab>("OrganizerTab");
    classes.add<PixelationResetOverlay>("PixelationResetOverlay");
    classes.add<UIPixelationPresenter>("UIPixelationPresenter");
    classes.add<WeatherIcon>("WeatherIcon");
}
