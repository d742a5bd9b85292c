/*
 * Lets pictures of bubbles rise through a layer and removes each at the top. emit_flurry releases
 * a group from the lower middle, release_bubble a single one from below the edge; both go through
 * _release_bubble, which checks the limit and draws the looks, and _rise, which moves the bubble.
 * Every bubble is a child of the layer, so the count of children is the count of bubbles on their
 * way.
 */
#include "game/ui/components/bubble_menu/BubbleTransitionFlurry.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/interface/PictureBox.h"

namespace {

struct Range {
    double least, most;
    double draw(Random& random) const { return random.real(least, most); }
};

constexpr int BUBBLE_COUNT_MIN = 4, BUBBLE_COUNT_MAX = 5;
constexpr Range BURST_X{0.36, 0.64}, BURST_Y{0.6, 0.78}, SINGLE_X{0.08, 0.92}; // shares of the layer
constexpr Range BUBBLE_SCALE{0.65, 1.15}, BUBBLE_OPACITY{0.55, 0.9};
constexpr Range BUBBLE_DRIFT{10, 45}; // to one side, over the whole rise
constexpr Range BUBBLE_WOBBLE{3, 9}, WOBBLE_CYCLES{0.8, 1.6}, WOBBLE_PHASE{0, 2 * PI};
constexpr Range BUBBLE_TRAVEL_DURATION{7, 14}; // seconds from the lower edge to the upper one
constexpr float BUBBLE_EDGE_MARGIN = 16;

} // namespace

void BubbleTransitionFlurry::on_ready() {
    _random.set_seed(instance().random().next());
    // A picture that can't be had is left out. With none at all, nothing is released.
    for (const char* name : {"bubble1", "bubble2", "bubble3"})
        if (auto picture = instance().content().get<Picture>(format("ui/assets/title/%s", name)))
            _pictures.push_back(std::move(picture));
}

void BubbleTransitionFlurry::on_leave() {
    clear_flurries();
    Control::on_leave();
}

void BubbleTransitionFlurry::emit_flurry() {
    if (!is_visible() || _pictures.empty()) return;
    const int64_t count = _random.integer(BUBBLE_COUNT_MIN, BUBBLE_COUNT_MAX);
    for (int64_t i = 0; i < count; ++i) {
        const double x = BURST_X.draw(_random), y = BURST_Y.draw(_random);
        // No room for this one means none for the rest.
        if (!_release_bubble({x, y})) return;
    }
}

// The empty height makes it start below the lower edge.
bool BubbleTransitionFlurry::release_bubble() { return _release_bubble({SINGLE_X.draw(_random), {}}); }

bool BubbleTransitionFlurry::_release_bubble(const Start& start) {
    // A layer of no size, as before its first layout, gives no place to rise through.
    if (_pictures.empty() || child_count() >= MAX_ACTIVE_BUBBLES || size().x <= 1 || size().y <= 1)
        return false;
    auto& bubble = add_new<PictureBox>("TransitionBubble");
    const auto& picture = _pictures[size_t(_random.integer(0, int64_t(_pictures.size()) - 1))];
    bubble.set_picture(picture);
    bubble.set_size(Vec2(picture->size) * float(BUBBLE_SCALE.draw(_random)));
    bubble.set_opacity(float(BUBBLE_OPACITY.draw(_random)));
    _rise(bubble, start);
    return true;
}

// The random values are drawn once and kept by the step function, so a bubble holds its own path
// to the end.
void BubbleTransitionFlurry::_rise(PictureBox& bubble, const Start& start) {
    const double side = _random.integer(0, 1) == 0 ? -1 : 1;
    const double drift = side * BUBBLE_DRIFT.draw(_random), wobble = BUBBLE_WOBBLE.draw(_random);
    const double cycles = WOBBLE_CYCLES.draw(_random), phase = WOBBLE_PHASE.draw(_random);

    // The layer may change its size on the way.
    const auto end_height = [&bubble] { return -bubble.size().y - BUBBLE_EDGE_MARGIN; };
    const auto lowest_height = [this, &bubble] { return size().y + bubble.size().y + BUBBLE_EDGE_MARGIN; };
    const auto start_height = [=, this, &bubble] {
        return start.y ? float(*start.y) * size().y - bubble.size().y / 2 : lowest_height();
    };
    // The part runs from 0 to 1. Drift grows evenly with it while the wobble swings about that
    // line, and the random phase keeps bubbles from swinging alike.
    const auto move = [=, this, &bubble](double part) {
        const double sway = drift * part + std::sin(phase + part * 2 * PI * cycles) * wobble;
        const Vec2 place(float(start.x * double(size().x) + sway) - bubble.size().x / 2,
                         glm::mix(start_height(), end_height(), float(part)));
        // With a step of 4, a place at 11 goes to 12. A step of 0 leaves places as they are, and
        // also avoids dividing by it.
        bubble.set_position(_step > 0 ? glm::round(place / _step) * _step : place);
    };
    // Puts it in place before the animation's first step, so that it isn't seen in the corner.
    move(0);

    const float whole_way = lowest_height() - end_height();
    const float way = start_height() - end_height();
    // Scales the time by the way left, so a bubble starting higher isn't slower. In a layer 600
    // high, a bubble of 40 has 712 to go from below, but 396 from a share of 0.6: a draw of 10
    // seconds becomes about 5.6.
    const double duration =
        BUBBLE_TRAVEL_DURATION.draw(_random) * std::max(way, 1.0f) / std::max(whole_way, 1.0f);
    bubble.motion = bubble.animate().progress(duration, move).finished([&bubble] { bubble.free(); });
}

void BubbleTransitionFlurry::clear_flurries() {
    for (Node* bubble : children()) take(*bubble);
}
