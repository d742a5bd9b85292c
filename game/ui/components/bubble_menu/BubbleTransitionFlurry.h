#pragma once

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
    void clear_flurries();

protected:
    void on_ready() override;
    void on_leave() override;

private:
    // False when there is no room for another one. The place is a share of the layer.
    bool _release_bubble(Vec2 place);
    void _rise(PictureBox& bubble, Vec2 place);

    Random _random;
    std::vector<std::shared_ptr<const Picture>> _pictures;
};
