#pragma once

#include <optional>

#include "engine/core/Random.h"
#include "engine/interface/Control.h"

class PictureBox;
struct Picture;

// Lets a few bubbles rise whenever a menu changes its page.
class BubbleTransitionFlurry : public Control {
public:
    static constexpr int MAX_ACTIVE_BUBBLES = 30;

    BubbleTransitionFlurry() { set_pointer(Pointer::IGNORE); }

    void emit_flurry();
    // One that comes from below. False when there is no room for another one.
    bool release_bubble();
    void clear_flurries();
    // Bubbles stand on multiples of this, as in a picture with such coarse pixels.
    void set_step(float step) { _step = step; }

protected:
    void on_ready() override;
    void on_leave() override;

private:
    // From a share of the layer's width, and of its height unless it comes from below.
    struct Start {
        double x;
        std::optional<double> y;
    };
    bool _release_bubble(const Start& start);
    void _rise(PictureBox& bubble, const Start& start);

    Random _random;
    float _step = 0;
    std::vector<std::shared_ptr<const Picture>> _pictures;
};
