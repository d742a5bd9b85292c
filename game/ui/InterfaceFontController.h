#pragma once

#include "engine/core/Node.h"

class FilePicker;
class Theme;

// Gives the game's screens and the system's dialogs their look, and opens file pickers as large as the window
// allows.
class InterfaceFontController : public Node {
public:
    static constexpr const char* STANDARD_FONT = "fonts/standard";

    void enforce_standard_font();
    // For a control or a dialog.
    void apply_utility_theme(Node* themed_node);
    void popup_file_dialog(FilePicker* dialog);

protected:
    void on_ready() override;

private:
    const std::shared_ptr<Theme>& _get_utility_theme();

    std::shared_ptr<Theme> _utility_theme, _compact_file_dialog_theme; // made when they are needed
};
