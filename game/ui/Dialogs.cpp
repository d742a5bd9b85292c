/*
 * Opens dialogs as children of a host and frees them once they are answered, so callers must not
 * keep a reference beyond that.
 */
#include "game/ui/Dialogs.h"

#include "game/ui/InterfaceFontController.h"

namespace Dialogs {

Dialog& open(Node& host, const Said& said) {
    auto& dialog = host.add_new<Dialog>("Dialog");
    dialog.set_title(said.title);
    dialog.set_text(said.text);
    dialog.set_confirm_text(said.confirm);
    dialog.set_cancel_text(said.cancel);
    // Either answer ends the dialog, whatever else the caller connects to it.
    for (Signal<>* answer : {&dialog.confirmed, &dialog.cancelled})
        answer->connect(&host, [&dialog] { dialog.free(); });
    dialog.open(said.size);
    return dialog;
}

void pick_path(Node& host, InterfaceFontController& fonts, const Wanted& wanted,
               std::function<void(const std::string&)> chosen, std::function<void()> cancelled) {
    auto& picker = host.add_new<FilePicker>("FilePicker");
    picker.set_mode(wanted.mode);
    picker.set_ending(wanted.ending);
    picker.set_folder(wanted.folder);
    picker.set_file_name(wanted.file_name);
    // The function passed as chosen is called unchecked, so it must not be empty.
    picker.path_chosen.connect(&host, [&picker, chosen = std::move(chosen)](const FilePicker::Path& path) {
        picker.free();
        chosen(path.string());
    });
    picker.cancelled.connect(&host, [&picker, cancelled = std::move(cancelled)] {
        picker.free();
        // Empty by default, and calling an empty std::function would throw.
        if (cancelled) cancelled();
    });
    fonts.popup_file_dialog(picker);
}

} // namespace Dialogs
