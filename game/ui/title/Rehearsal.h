#pragma once

#include "engine/drawing/Target.h"
#include "engine/interface/Control.h"

// Draws behind the title in all the ways that the game's screens do, out of sight and one a frame, and then
// goes. Drivers make a shader anew for each way of blending and each kind of picture, and a menu that is
// opened in the middle of a fight should not wait for that.
class Rehearsal : public Control {
public:
    Rehearsal() { set_frame_enabled(true); }

protected:
    void on_frame(double seconds) override;
    void draw(Painter& painter) override;

private:
    size_t _frame = 0;
    std::unique_ptr<Target> _mirror; // as in the profile
};
