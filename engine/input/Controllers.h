#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Ref.h"

class Input;
class Platform;
struct _SDL_GameController;
struct _SDL_Joystick;
union SDL_Event;

// The game controllers that are plugged in, for all games of the process. All speak of the standard buttons
// and axes; where SDL doesn't know the layout, the buttons are what they are on most such controllers.
class Controllers : public Tracked {
public:
    explicit Controllers(Platform& platform);
    ~Controllers();

    // From now on this game hears of them, of those that are there already at once.
    void add_listener(Input& input);
    void remove_listener(Input& input) { std::erase(_listeners, &input); }

private:
    struct Device {
        _SDL_Joystick* joystick = nullptr;
        _SDL_GameController* controller = nullptr; // only with a known layout
        std::map<int, int> hats;                   // what each points to
    };

    void _take(const SDL_Event& event);
    void _open(int index);
    void _close(int id);
    void _announce(int id, Input& input) const;
    void _learn_layout(const std::string& mapping);
    void _press(int id, int button, bool pressed);
    void _press_unknown(int id, int button, bool pressed);
    void _move(int id, int axis, int value);
    void _turn_hat(int id, int hat, int directions);

    std::map<int, Device> _devices; // in the order in which they came
    std::vector<Input*> _listeners;
};
