#pragma once

#include "engine/interface/Label.h"

// What a menu answers, in one line over whatever lies behind: it brings a ground of its own, as wide as its
// words.
class FeedbackLabel : public Label {
public:
    FeedbackLabel() { set_alignment(TextAlign::CENTER, Align::CENTER); }

protected:
    void draw(Painter& painter) override;
};
