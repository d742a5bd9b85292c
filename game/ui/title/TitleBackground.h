#pragma once

#include "engine/core/Random.h"
#include "engine/interface/ControlLayer.h"
#include "game/settings/PlayerSettings.h"

class BubbleTransitionFlurry;
class PictureBox;

// What lies behind the title: a wood of kelp, through which a fish comes now and then, and bubbles. Its
// pixels are as coarse as those of the world.
class TitleBackground : public ControlLayer {
public:
    void set_world_pixelation(int pixel_size);
    // Shows it, and lets life pass by. Whoever was there before is gone.
    void set_active(bool is_active);
    // Whenever a page comes or goes.
    void emit_navigation_bubble_flurry();

    // Where a fish begins and ends its way, out of sight; to the right when the direction is above 0.
    struct Crossing {
        float start, end;
    };
    static Crossing get_decorative_fish_crossing_bounds(float layer_width, float fish_width, int direction);

protected:
    void on_ready() override;

private:
    struct Range {
        double least, most;
    };
    static constexpr Range FIRST_FISH_DELAY{2, 5}, NEXT_FISH_DELAY{5, 12}; // seconds
    static constexpr Range BUBBLE_EVENT_DELAY{4, 10}, BUBBLE_CLUSTER_DELAY{0.25, 0.65};

    double _draw(const Range& range) { return _random.real(range.least, range.most); }
    void _resize();
    void _await_fish(const Range& delay);
    void _release_fish();
    void _swim(PictureBox& fish, int direction);
    void _await_bubbles();
    void _release_bubbles(int count);

    Random _random;
    int _pixel_size = PlayerSettings::DEFAULT_WORLD_PIXEL_SIZE;
    float _step = 1; // one of its pixels, in units of the interface
    Control* _view = nullptr;
    BubbleTransitionFlurry *_single_bubbles = nullptr, *_flurries = nullptr;
    Ref<PictureBox> _fish;
    Animation _fish_timer, _bubble_timer;
};
