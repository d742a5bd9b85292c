#pragma once

#include <memory>
#include <optional>

#include "engine/core/Animation.h"
#include "engine/core/Ref.h"
#include "engine/core/Signal.h"
#include "engine/core/Value.h"

class Control;
class Instance;
struct InputEvent;

// A small dictionary on its way from one control to another, and what shows it under the pointer.
class DragAndDrop {
public:
    explicit DragAndDrop(Instance& instance);
    ~DragAndDrop();

    bool is_running() const { return _drag.has_value(); }
    const Value* data() const { return _drag ? &_drag->data : nullptr; }
    const Control* source() const { return _drag ? _drag->source.get() : nullptr; }
    // What follows the pointer; only from within Control::drag_data().
    void set_preview(std::unique_ptr<Control> preview);

    // Takes what this control gives, or one around it. False when none gives anything.
    bool begin(Control& pressed, Vec2 window_point);
    void take(const InputEvent& event);
    void end(bool dropped);
    Signal<bool> ended; // whether it was dropped

private:
    struct Drag {
        Value data;
        Ref<Control> source;
    };

    bool _drop_at(Vec2 window_point);
    void _scroll(double seconds);

    Instance& _instance;
    std::optional<Drag> _drag;
    std::unique_ptr<Control> _next_preview;
    Ref<Control> _preview;
    Animation _scrolling;
};
