#include "game/ui/InterfaceFontController.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/interface/FilePicker.h"
#include "engine/interface/Interface.h"

// Before there is anything that would have to be laid out again.
void InterfaceFontController::on_enter() {
    if (const auto look = instance().content().get<Theme::Look>("ui/theme"))
        instance().interface().theme()->set_look(*look);
}

void InterfaceFontController::popup_file_dialog(FilePicker& dialog) {
    // On a window this wide or this high, or smaller, a file picker takes all the room.
    constexpr Vec2 COMPACT_FILE_DIALOG_LIMIT(800, 600), COMPACT_FILE_DIALOG_MARGIN(12);
    constexpr float COMPACT_FILE_DIALOG_FONT_SIZE = 17;
    constexpr float FILE_DIALOG_SHARE = 0.75f; // of a larger one
    const Vec2 host = instance().interface().window_size();
    const bool is_compact = host.x <= COMPACT_FILE_DIALOG_LIMIT.x || host.y <= COMPACT_FILE_DIALOG_LIMIT.y;
    Theme::Look look = instance().interface().theme()->look();
    if (is_compact) look.font_size = COMPACT_FILE_DIALOG_FONT_SIZE;
    dialog.set_theme(std::make_shared<Theme>(std::move(look)));
    dialog.open((is_compact ? host - 2.0f * COMPACT_FILE_DIALOG_MARGIN : host * FILE_DIALOG_SHARE) /
                dialog.scale());
}
