#pragma once

#include "engine/interface/Control.h"

// Who hears the keys, and where they lead from there.
class Focus {
public:
    explicit Focus(Instance& instance) : _instance(instance) {}

    Control* control() const { return _control.get(); }
    void set(Control* control);

    // A control goes. If the focus is in it, another one takes it: whoever stands near by, inside the same
    // Control that keeps the focus.
    void lose(const Control& going);
    // That one may only come with the rest of the frame, so this finds it at the end.
    void pass_on();

    // ---- Keys

    // A click may leave the focus nowhere. Keys then go on from there, as long as a screen is open that keeps
    // them.
    void take_up(InputEvent& event);
    // A keyboard repeats its keys by itself; a controller's stick and buttons don't.
    void repeat_while_held(const InputEvent& event);
    // By the ui_ actions.
    void follow(InputEvent& event);

private:
    void _move(Side side);
    Control* _in_order(bool forward) const;
    Control* _nearest(Side side) const;

    Instance& _instance;
    Ref<Control> _control;
    Ref<Control> _let_go;                   // who had it before nobody did
    std::vector<Ref<Control>> _lost_inside; // until another one takes it; the innermost first
    Rect _lost_at;                          // on the window
    Animation _repeating;
    int _repeats = 0;
};
