#pragma once

#include "engine/interface/Control.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/DragAndDrop.h"
#include "engine/interface/Focus.h"
#include "engine/interface/ScreenKeyboard.h"
#include "engine/interface/Tooltip.h"

// The control that another one lies in; none for the first of a layer.
Control* control_above(const Control& control);
// Around a control, in pixels of the window.
Rect on_window(const Control& control);

// Everything that the controls of one game share: who has the focus, what the pointer is over, what is being
// dragged, and when to lay out and draw again.
class Interface : public Tracked {
public:
    // Who hears input first, see Node::set_first_input_enabled: an open list before the dialog that it may
    // stand in, and dialogs before every screen.
    static constexpr int DIALOG_PRIORITY = 1000, LIST_PRIORITY = 1100, KEYBOARD_PRIORITY = 1200;

    explicit Interface(Instance& instance);
    ~Interface();

    // Pixels of the window, or of the one that a test imagines.
    Vec2 window_size() const { return _window_size; }
    void set_window_size(Vec2 size);
    Signal<> window_resized;

    // What controls look like where nobody says otherwise.
    const std::shared_ptr<Theme>& theme() const { return _theme; }

    Control* focused() const { return _focus.control(); }
    void set_focused(Control* control);
    Focus::Place focus_place() const { return _focus.place(); }
    // Also when it is lost. What had it may have gone; then another one inside the same Control that keeps
    // the focus takes it before the next picture.
    Signal<> focus_changed;
    // Gives a key to whoever has the focus, and moves the focus by the ui_ actions.
    void take_key(InputEvent& event);

    // Whether somebody last used a keyboard or a controller, and must see where the focus is.
    bool is_led_by_keys() const { return _is_led_by_keys; }

    // For what comes up by itself: until the player's hands have rested for a moment, nobody hears what he
    // presses, which was meant for something else.
    void wait_for_rest();

    // Letters on the screen for a field that has the focus, until it loses it. They don't cover the place on
    // the window where it writes; call again when that moves.
    void show_keyboard(const Rect& writes_at);
    void hide_keyboard();
    bool is_keyboard_shown() const { return bool(_keyboard); }

    Control* hovered() const { return _hovered.get(); }
    // The control under a point of the window that the pointer would meet.
    Control* control_at(Vec2 window_point) const;

    // ---- Drag and drop

    bool is_dragging() const { return _drag.is_running(); }
    const Value* drag_data() const { return _drag.data(); }
    // What follows the pointer; only from within Control::drag_data().
    void set_drag_preview(std::unique_ptr<Control> preview) { _drag.set_preview(std::move(preview)); }
    void cancel_drag() { _drag.end(false); }

    // ---- What lies over everything, on a stage as large as it fits into the window

    static constexpr Vec2 STAGE{1280, 720};

    Control& top();
    float top_scale() const;

    // ---- Each frame

    void layout();
    Painter& painter(Window& window);
    const std::vector<ControlLayer*>& layers() const { return _layers; } // from the lowest

private:
    friend class Control;
    friend class ControlLayer;

    void _see_arrival(InputEvent& event);
    void _take(InputEvent& event);
    void _notice_leader(const InputEvent& event);
    void _take_pointer(InputEvent& event);
    // Gives an event to a control and on to those around it; true when one of them takes it.
    bool _give(Control& control, InputEvent& event);
    static void _deliver(Control& control, InputEvent& event);
    Control* _hit(Control& control, const Transform2D& above, Vec2 window_point) const;
    Control* _hit_in(const ControlLayer& layer, Vec2 window_point) const;
    void _update_hovered(Vec2 window_point);
    void _take_while_dragging(InputEvent& event);
    void _begin_scrolling();
    void _control_left(Control& control);
    void _control_hidden(Control& control);
    void _control_ignores_pointer(Control& control);
    void _layer_resized(ControlLayer& layer);
    void _show_tooltip();

    Instance& _instance;
    Vec2 _window_size = STAGE;
    std::shared_ptr<Theme> _theme;
    std::vector<ControlLayer*> _layers;
    std::vector<Ref<Control>> _to_arrange;
    Ref<Control> _hovered, _pressed;
    bool _is_led_by_keys = false;
    bool _may_have_moved = true; // something that the pointer could now meet
    Animation _rest;
    Vec2 _pressed_at{0, 0};
    bool _may_drag = false;
    Focus _focus;
    DragAndDrop _drag;
    Tooltip _tooltip;
    std::unique_ptr<Painter> _painter;
    Ref<Control> _top_root; // tooltips and drag previews
    Ref<ScreenKeyboard> _keyboard;
    int _keyboard_script = 0; // that somebody chose last
};
