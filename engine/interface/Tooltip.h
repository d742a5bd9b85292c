#pragma once

#include "engine/core/Animation.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

class Control;
class Instance;

// Tells what a control is for, a moment after somebody has reached it.
class Tooltip {
public:
    explicit Tooltip(Instance& instance) : _instance(instance) {}

    // Where the pointer rests on the control, or over what the keys have reached. There may be none.
    enum class Place { POINTER, CONTROL };
    void show(Control* owner, Place place);
    void hide();
    const Control* owner() const { return _owner.get(); }

private:
    void _place(const Rect& beside); // on the window
    // What one may want to press next.
    bool _hides_any(const Rect& place) const;

    Instance& _instance;
    Ref<Control> _owner, _box;
    Animation _timer;
};
