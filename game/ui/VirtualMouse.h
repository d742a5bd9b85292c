#pragma once

#include "engine/input/InputEvent.h"
#include "game/ui/ControllerVirtualCursor.h"
#include "game/ui/hud/GameOverlay.h"

class ControllerMappingManager;
class FishingSpot;
class GameUI;
class Player;

// Moves the pointer with a controller: the right stick while the modifier is held. The right bumper and the
// other trigger are its buttons. Everybody sees them as those of a mouse.
class VirtualMouse : public Control, public GameOverlay {
public:
    // The modifier begins at the one and ends below the other, so that it doesn't flicker.
    static constexpr double TRIGGER_THRESHOLD = 0.55, TRIGGER_RELEASE_THRESHOLD = 0.35;
    static constexpr float STICK_DEADZONE = 0.18f;
    static constexpr float SPEED = 720; // units a second

    VirtualMouse() { set_pointer(Pointer::IGNORE); }
    struct Collaborators {
        Player* player = nullptr;
        FishingSpot* fishing_spot = nullptr;
        const GameUI* ui = nullptr;
        ControllerMappingManager* controllers = nullptr;
    };
    void setup(const Collaborators& collaborators);

    bool is_active() const { return _is_active; }
    // Where the whole cursor can be seen.
    static Rect get_window_bounds(Vec2 window_size);

    void set_available(bool is_available) override;
    bool handle_input(InputEvent& event, bool can_open) override;

protected:
    void on_ready() override;
    void on_frame(double seconds) override;
    void on_leave() override;

private:
    double _modifier_strength() const;
    void _follow_modifier(bool can_open);
    void _begin();
    void _end();
    void _move_by(Vec2 distance);
    void _set_button(MouseButton button, bool is_pressed);

    Ref<Player> _player;
    Ref<FishingSpot> _fishing_spot;
    Ref<const GameUI> _ui;
    Ref<ControllerMappingManager> _controllers;
    ControllerVirtualCursor* _cursor = nullptr;
    bool _is_active = false;
    Vec2 _place{0, 0}; // on the window
    uint32_t _held_buttons = 0;
};
