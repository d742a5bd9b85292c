#pragma once

#include "engine/interface/Control.h"

// Who hears the keys, and where they lead from there.
class Focus {
public:
    explicit Focus(Instance& instance) : _instance(instance) {}

    Control* control() const { return _control.get(); }
    void set(Control* control);

    // Where it is, for whoever takes it for a while and gives it back.
    struct Place {
        Ref<Control> control;
        std::vector<Ref<Control>> around; // as far as keys lead from there, the innermost first
        Rect at;                          // on the window
    };
    Place place() const { return _control ? _place_without(*_control) : Place(); }
    // To the same control or, when that has gone, to whoever stands near by.
    static void return_to(const Place& place);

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
    Place _place_without(const Control& going) const;
    void _move(Side side);
    Control* _in_order(bool forward) const;
    Control* _nearest(Side side) const;

    Instance& _instance;
    Ref<Control> _control;
    Ref<Control> _let_go; // who had it before nobody did
    Place _lost;          // until another one takes it
    Animation _repeating;
    int _repeats = 0;
};
