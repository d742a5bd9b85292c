#pragma once

#include <optional>

#include "engine/interface/Control.h"

// Shows a part of what is higher than itself. Keys scroll it to whatever they reach inside; where there is
// only a long text, let it take the focus itself.
class ScrollArea : public Control {
public:
    ScrollArea() {
        set_clips(true);
        set_pointer(Pointer::PASS);
    }
    static void describe(Fields& fields);

    Signal<> scrolled;      // to another offset, by whomever
    Signal<> range_changed; // another most_offset() or page_height()

    float offset() const { return _offset; }
    void set_offset(float offset); // kept within what there is to see
    float most_offset() const;
    float page_height() const { return size().y; }
    bool is_scrolling_enabled() const { return _is_enabled; }
    void set_scrolling_enabled(bool enabled) { _is_enabled = enabled; }
    // How far the wheel and the arrows go.
    void set_step(float step) { _step = step; }
    void set_bar_width(float width); // without one there is no bar
    float room_of_bar() const;       // beside what is in it, while there is more than can be seen
    // Stays at the end while there comes more, as a chat does, unless somebody has scrolled away from it.
    void set_follows_end(bool follows) { _follows_end = follows; }
    // Moves as little as it takes to show a control inside, or a part of it.
    void show(const Control& control) { show(control, control.rect()); }
    void show(const Control& control, const Rect& part);

    // For the interface: whoever pulls at what is in it moves it; false when there is nothing more to see.
    bool grab(Vec2 point);
    // Moves on while something that is dragged is held at its upper or lower edge.
    void scroll_at_edge(Vec2 point, double seconds);

protected:
    void draw(Painter& painter) override;
    void draw_focus(Painter& painter) override;
    void on_enter() override;
    void on_leave() override;
    void on_input(InputEvent& event) override;
    void on_key_inside(InputEvent& event) override;
    void on_press_cancelled() override;
    bool follows_pointer() const override { return _grabbed_at || _pulled_from; }
    bool arranges_children() const override { return true; }
    void arrange_children() override;

private:
    // Without looks of its own it has those of the theme.
    struct Bar {
        float width = 8;
        std::optional<Style> trough, handle, handle_held;
    };

    void _show_focused();
    void _tell();
    float _way_of(const InputEvent& event) const; // 0 for keys that turn no page
    Rect _handle() const;
    void _press(Vec2 point);
    void _draw_bar(Painter& painter, const Style& trough, const Style& handle) const;

    float _offset = 0, _step = 48;
    bool _is_enabled = true, _follows_end = false, _is_at_end = true;
    Bar _bar;
    std::optional<float> _grabbed_at;  // where on the handle
    std::optional<float> _pulled_from; // the offset and the pointer together, when the pull began
    float _told_offset = 0;
    Vec2 _told_range{0, 0};
};
