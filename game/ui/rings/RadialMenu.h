#pragma once

#include "game/settings/ControllerMappingManager.h"
#include "game/ui/components/bubble_menu/BubbleButton.h"
#include "game/ui/hud/GameOverlay.h"

// Bubbles in a ring, shown while a key is held. The one toward which the pointer, the right stick or the
// arrow keys point is chosen when the key is let go, or by a click. A scene brings the bubbles, clockwise
// from the one above the middle.
class RadialMenu : public Control, public GameOverlay {
public:
    static constexpr float RING_RADIUS = 172;                     // from the middle to that of each bubble
    static constexpr float CONTROLLER_SELECTION_DEADZONE = 0.35f; // of the stick
    static constexpr float POINTER_DEADZONE = 24;                 // so near the middle nothing changes

    RadialMenu() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);
    void setup_controller_mapping(ControllerMappingManager& controllers);

    // The name of the bubble, once everybody knows that the ring has closed.
    Signal<const std::string&> selected;

    bool is_open() const { return is_visible(); }
    void set_available(bool is_available) override;
    bool handle_input(InputEvent& event, bool can_open) override;

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    void _set_open(bool is_open);
    void _choose();
    // False so near the middle that it means nothing.
    bool _point_at(Vec2 pointer);
    void _point(Vec2 direction);
    void _pick(size_t sector);

    std::string _action; // that is held
    std::vector<BubbleButton*> _bubbles;
    size_t _picked = 0;
    bool _is_led_by_controller = false; // then the pointer means nothing
    Vec2 _pointer_before{0, 0};         // where it lay, which means nothing either
    Ref<ControllerMappingManager> _controllers;
};
