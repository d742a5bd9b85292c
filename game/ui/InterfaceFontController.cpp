#include "game/ui/InterfaceFontController.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/interface/FilePicker.h"
#include "engine/interface/Font.h"
#include "engine/interface/Interface.h"

namespace {

// On a window this wide or this high, or smaller, a file picker takes all the room.
constexpr Vec2 COMPACT_FILE_DIALOG_LIMIT(800, 600), COMPACT_FILE_DIALOG_MARGIN(12);
constexpr float COMPACT_FILE_DIALOG_FONT_SIZE = 17;
constexpr float FILE_DIALOG_SHARE = 0.75f; // of a larger one

void set_standard_font(Theme& theme, Content& content) {
    Theme::Look look = theme.look();
    look.font = content.get<Font>(InterfaceFontController::STANDARD_FONT);
    theme.set_look(std::move(look));
}

} // namespace

void InterfaceFontController::on_ready() {
    if (const auto look = instance().content().get<Theme::Look>("ui/theme"))
        instance().interface().theme()->set_look(*look);
    enforce_standard_font();
    _get_utility_theme();
}

void InterfaceFontController::enforce_standard_font() {
    set_standard_font(*instance().interface().theme(), instance().content());
    if (_utility_theme) set_standard_font(*_utility_theme, instance().content());
}

const std::shared_ptr<Theme>& InterfaceFontController::_get_utility_theme() {
    if (!_utility_theme) {
        _utility_theme = instance().interface().theme()->copy();
        set_standard_font(*_utility_theme, instance().content());
    }
    return _utility_theme;
}

void InterfaceFontController::apply_utility_theme(Node* themed_node) {
    if (auto* control = dynamic_cast<Control*>(themed_node)) control->set_theme(_get_utility_theme());
    if (auto* dialog = dynamic_cast<Dialog*>(themed_node)) dialog->set_theme(_get_utility_theme());
}

void InterfaceFontController::popup_file_dialog(FilePicker* dialog) {
    if (!dialog || !dialog->is_in_tree()) return;
    const Vec2 host = instance().interface().window_size();
    if (host.x > COMPACT_FILE_DIALOG_LIMIT.x && host.y > COMPACT_FILE_DIALOG_LIMIT.y) {
        apply_utility_theme(dialog);
        return dialog->open(host * FILE_DIALOG_SHARE / dialog->scale());
    }
    if (!_compact_file_dialog_theme) {
        Theme::Look look = _get_utility_theme()->look();
        look.font_size = COMPACT_FILE_DIALOG_FONT_SIZE;
        _compact_file_dialog_theme = std::make_shared<Theme>(std::move(look));
    }
    dialog->set_theme(_compact_file_dialog_theme);
    dialog->open(glm::max(host - 2.0f * COMPACT_FILE_DIALOG_MARGIN, Vec2(1)) / dialog->scale());
}
