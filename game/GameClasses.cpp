#include "game/GameClasses.h"

#include "engine/core/Fields.h"
#include "game/ui/components/InventoryNotepad.h"
#include "game/ui/components/NotepadInkAction.h"
#include "game/ui/components/NotepadInkChoice.h"
#include "game/ui/components/NotepadInkOutline.h"

void add_game_classes(ClassRegistry& classes) {
    classes.add<InventoryNotepad>("InventoryNotepad");
    classes.add<NotepadInkAction>("NotepadInkAction");
    classes.add<NotepadInkChoice>("NotepadInkChoice");
    classes.add<NotepadInkOutline>("NotepadInkOutline");
}
