#pragma once

#include "engine/interface/ControlLayer.h"

class Button;
class Control;

// One button above the interface, always sharp, that gives world and interface their usual pixels again.
// Whoever has made them too coarse to read anything finds it while the settings are open.
class PixelationResetOverlay : public ControlLayer {
public:
    static constexpr float SCREEN_MARGIN = 16; // units of the stage
    static constexpr double FADE_DURATION = 0.55;

    Signal<> reset_requested;
    // Somebody left the button upwards.
    Signal<> return_to_settings_requested;

    void set_settings_open(bool is_open);
    void focus_reset_button();

protected:
    void on_ready() override;

private:
    void _update_responsive_layout();
    void _set_interactive(bool is_interactive);
    void _finish_fade();
    void _on_button_input(InputEvent& event);

    Control* _root = nullptr;
    Button* _button = nullptr;
    bool _is_settings_open = false;
    Animation _fade;
};
