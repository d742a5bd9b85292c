#pragma once

#include "engine/interface/ControlLayer.h"
#include "game/settings/PlayerSettings.h"

// Whoever wants to know how large the interface is shown, as the chat does for its letters.
class ShownAtScale {
public:
    virtual ~ShownAtScale() = default;
    // Pixels of the window for one unit.
    virtual void set_output_scale(float scale) = 0;
};

// Holds the whole interface and draws it small, so that it has coarse, even pixels when it fills the window.
// Also decides who gets the pointer: the interface, the world behind it, or both.
//
// Inside stand UIViewport/GameUI/UIRoot and in that CanonicalStage, ChatUI and
// TitleScreen/ResponsiveTitleStage, each of them only if the scene has it.
class UIPixelationPresenter : public ControlLayer {
public:
    // From 1, as fine as the window, to 5. It is never finer than the window.
    void set_pixel_size(int pixel_size);

    void set_gameplay_active(bool active);
    // A screen that needs the pointer.
    void set_interactive_ui_open(bool is_open);
    // The chat, which leaves to the world what it doesn't use.
    void set_passive_pointer_ui_enabled(bool is_enabled);

protected:
    void on_ready() override;

private:
    void _resize_presentation();
    void _refresh_mouse_filter();

    int _pixel_size = PlayerSettings::DEFAULT_UI_PIXEL_SIZE;
    bool _is_gameplay_active = false, _is_interactive_ui_open = false, _is_passive_pointer_ui_enabled = false;
};
