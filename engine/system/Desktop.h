#pragma once

#include <filesystem>
#include <optional>

struct SDL_Window;
union SDL_Event;

// What the operating system does for a program besides keeping its files.
namespace Desktop {

// Shows a folder in the user's file manager. False when there is none to ask.
bool open_folder(const std::filesystem::path& folder);

// Lets a terminal that is closed end the program as if somebody had asked it to, with time to save.
void end_with_terminal();

// The same when the display is lost in which this window stands.
void end_with_display(SDL_Window* window);

// Ends the program after so many seconds, also when it waits for a disk that never answers. 0: no longer.
void end_within(int seconds);

// Which of the layouts between which somebody switches his keyboard, when this event tells. 0 is the first.
std::optional<int> keyboard_layout(const SDL_Event& event);

} // namespace Desktop
