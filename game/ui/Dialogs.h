#pragma once

#include <functional>

#include "engine/interface/FilePicker.h"

class InterfaceFontController;

// Dialogs that are opened for one answer, and go with it.
namespace Dialogs {

struct Said {
    std::string title, text;
    std::string confirm = "OK", cancel{}; // without one there is nothing to decide
    Vec2 size{480, 240};
};
// Connect to its answers.
Dialog& open(Node& host, const Said& said);

struct Wanted {
    FilePicker::Mode mode = FilePicker::Mode::CHOOSE_FOLDER;
    FilePicker::Path folder{}; // where it starts
    std::string ending{}, file_name{};
};
void pick_path(Node& host, InterfaceFontController& fonts, const Wanted& wanted,
               std::function<void(const std::string&)> chosen, std::function<void()> cancelled = {});

} // namespace Dialogs
