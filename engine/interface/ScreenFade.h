#pragma once

#include "engine/core/Animation.h"
#include "engine/interface/Control.h"

// Fades everything to black and back.
class ScreenFade : public Control {
public:
    ScreenFade();
    static void describe(Fields& fields);

    double fade_out_duration = 0.4, fade_in_duration = 0.45; // in seconds

    // The number comes back in the report.
    void fade_to_black(int64_t generation);
    void fade_from_black(int64_t generation);
    // Clear at once, without a report.
    void reset_immediately();

    // The number given, and whether it is black now. A fade that was stopped is never reported.
    Signal<int64_t, bool> transition_completed;

protected:
    void draw(Painter& painter) override;

private:
    void _fade(int64_t generation, bool to_black);

    Animation _animation;
};
