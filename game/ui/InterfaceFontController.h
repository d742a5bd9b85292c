#pragma once

#include "engine/core/Node.h"

class FilePicker;

// Gives the game's screens and dialogs their look, and opens file pickers as large as the window allows.
class InterfaceFontController : public Node {
public:
    void popup_file_dialog(FilePicker& dialog);

protected:
    void on_enter() override;
};
