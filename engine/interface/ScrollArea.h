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

    float offset() const { return _offset; }
    void set_offset(float offset); // kept within what there is to see
    float most_offset() const;
    bool is_scrolling_enabled() const { return _is_enabled; }
    void set_scrolling_enabled(bool enabled) { _is_enabled = enabled; }
    // Stays at the end while there comes more, as a chat does, unless somebody has scrolled away from it.
    void set_follows_end(bool follows) { _follows_end = follows; }
    // Moves as little as it takes to show a control inside, or a part of it.
    void show(const Control& control) { show(control, control.rect()); }
    void show(const Control& control, const Rect& part);

protected:
    void draw(Painter& painter) override;
    void draw_focus(Painter& painter) override;
    void on_enter() override;
    void on_leave() override;
    void on_input(InputEvent& event) override;
    bool arranges_children() const override { return true; }
    void arrange_children() override;

private:
    void _show_focused();
    Rect _handle() const;
    void _draw_bar(Painter& painter, const Color& trough, const Color& handle) const;

    float _offset = 0;
    bool _is_enabled = true, _follows_end = false, _is_at_end = true;
    std::optional<float> _grabbed_at; // where on the handle
};
