/*
 * Draws the scene at a coarse grid of pixels and keeps two chains of timers going in it, one for
 * fish and one for bubbles. Each chain renews itself: a fish that has crossed sets the timer for
 * the next, and the last bubble of a group sets the timer for the next group. Switching the scene
 * on or off first ends both chains and removes what they brought. A resize sets the step that fish
 * and bubbles share.
 */
#include "game/ui/title/TitleBackground.h"

#include "engine/core/Instance.h"
#include "engine/interface/Interface.h"
#include "engine/interface/PictureBox.h"
#include "game/ui/components/bubble_menu/BubbleTransitionFlurry.h"
#include "game/ui/UIReferencePresentation.h"

void TitleBackground::on_ready() {
    _random.set_seed(instance().random().next());
    _view = &require<Control>("View");
    _single_bubbles = &require<BubbleTransitionFlurry>("DecorativeBubbleLayer");
    _flurries = &require<BubbleTransitionFlurry>("TransitionBubbleLayer");
    instance().interface().window_resized.connect(this, &TitleBackground::_resize);
    _resize();
}

void TitleBackground::set_world_pixelation(int pixel_size) {
    _pixel_size =
        std::clamp(pixel_size, PlayerSettings::MIN_WORLD_PIXEL_SIZE, PlayerSettings::MAX_WORLD_PIXEL_SIZE);
    // Before on_ready there is no view to size; the value is kept, and on_ready applies it.
    if (_view) _resize();
}

void TitleBackground::_resize() {
    // At least 1 by 1, so that a window without any area still gives sizes to divide by.
    const Vec2 window = glm::max(instance().interface().window_size(), Vec2(1));
    const Vec2 visible = UIReferencePresentation::get_visible_reference_size(window);
    const Vec2i grid = PlayerSettings::get_world_grid_size(_pixel_size, Vec2i(window));
    set_picture(grid, window.y / float(grid.y));
    // With 720 visible units on 180 rows the step is 4. The view then keeps its 720 units and is
    // scaled by 1/4 to fill the grid.
    _step = visible.y / float(grid.y);
    _view->set_size(visible);
    _view->set_scale(Vec2(1 / _step));
    _single_bubbles->set_step(_step);
    _flurries->set_step(_step);
}

void TitleBackground::set_active(bool is_active) {
    set_visible(is_active);
    // Done also when switching on, or a second call would leave two chains running side by side.
    _fish_timer.stop();
    _bubble_timer.stop();
    if (_fish) {
        _fish->motion.stop();
        _fish->free();
    }
    _single_bubbles->clear_flurries();
    _flurries->clear_flurries();
    if (!is_active) return;
    _await_fish(FIRST_FISH_DELAY);
    _await_bubbles();
}

// ---- One fish at a time

void TitleBackground::_await_fish(const Range& delay) {
    _fish_timer = after(_draw(delay), [this] { _release_fish(); });
}

void TitleBackground::_release_fish() {
    constexpr const char* SPECIES[] = {"bass", "bluegill", "carp", "sunfish"};
    constexpr Range LONGEST_SIDE{120, 210};
    const auto picture = instance().content().get<Picture>(
        format("art/exported/fish/%s", SPECIES[_random.integer(0, std::size(SPECIES) - 1)]));
    // A picture that can't be had costs one turn; the chain goes on with another draw later.
    if (!picture) return _await_fish(NEXT_FISH_DELAY);

    auto& fish = require<Control>("DecorativeFishLayer").add_new<PictureBox>("DecorativeFish");
    _fish = &fish;
    const Vec2 size(picture->size);
    fish.set_picture(picture);
    // The longer side gets the drawn length and the other keeps the proportion: 64 by 32 drawn at
    // 160 becomes 160 by 80.
    fish.set_size(size * float(_draw(LONGEST_SIDE)) / std::max(size.x, size.y));
    fish.set_opacity(0.46f);
    const int direction = _random.integer(0, 1) == 0 ? -1 : 1;
    fish.set_pivot_centered();
    fish.set_scale({-float(direction), 1}); // the pictures look to the left
    _swim(fish, direction);
}

void TitleBackground::_swim(PictureBox& fish, int direction) {
    constexpr Range BOB_HEIGHT{3, 8}, BOB_SPEED{0.65, 1.15}, CROSSING_DURATION{8, 16};
    constexpr float LEAST_MARGIN = 8;
    const float margin = std::max(24.0f, 0.08f * _view->size().y);
    // In a view too low for the fish and both margins, the range shrinks to the upper margin
    // alone.
    const double lowest = std::max(margin, _view->size().y - fish.size().y - margin);
    const double height = _draw({margin, lowest}), bob = _draw(BOB_HEIGHT), speed = _draw(BOB_SPEED),
                 duration = _draw(CROSSING_DURATION);
    // Height, bob, speed and duration are drawn once and copied in, so the path holds steady,
    // while the room is read anew at each step.
    const auto move = [=, this, &fish](double part) {
        const Vec2 room = _view->size(); // which may change on the way
        const Crossing way = get_decorative_fish_crossing_bounds(room.x, fish.size().x, direction);
        const float y = float(height + std::sin(part * duration * speed) * bob);
        const Vec2 place(
            glm::mix(way.start, way.end, float(part)),
            std::clamp(y, LEAST_MARGIN, std::max(LEAST_MARGIN, room.y - fish.size().y - LEAST_MARGIN)));
        // Whole steps keep the fish on the grid of coarse pixels.
        fish.set_position(glm::round(place / _step) * _step);
    };
    // Puts the fish at its start at once, before the animation first moves it.
    move(0);
    fish.motion = fish.animate().progress(duration, move).finished([this, &fish] {
        fish.free();
        _await_fish(NEXT_FISH_DELAY);
    });
}

TitleBackground::Crossing
TitleBackground::get_decorative_fish_crossing_bounds(float layer_width, float fish_width, int direction) {
    constexpr float FISH_EDGE_MARGIN = 24;
    // A layer of 1280 and a fish of 160 give -184 and 1304, so the fish is wholly outside at both
    // ends.
    const float left = -fish_width - FISH_EDGE_MARGIN, right = layer_width + FISH_EDGE_MARGIN;
    return direction > 0 ? Crossing{left, right} : Crossing{right, left};
}

// ---- Bubbles, alone or a few after each other

void TitleBackground::_await_bubbles() {
    _bubble_timer = after(_draw(BUBBLE_EVENT_DELAY), [this] {
        const double chance = _random.real();
        // Three in four events bring one bubble, one in five bring two, and one in twenty brings
        // three.
        _release_bubbles(chance < 0.75 ? 1 : chance < 0.95 ? 2 : 3);
    });
}

void TitleBackground::_release_bubbles(int count) {
    constexpr size_t MAX_DECORATIVE_BUBBLES = 6;
    // A full layer skips this bubble but not the countdown, so the chain still reaches its end and
    // begins again.
    if (_single_bubbles->child_count() < MAX_DECORATIVE_BUBBLES) _single_bubbles->release_bubble();
    if (count == 1) return _await_bubbles();
    _bubble_timer = after(_draw(BUBBLE_CLUSTER_DELAY), [=, this] { _release_bubbles(count - 1); });
}

void TitleBackground::emit_navigation_bubble_flurry() {
    if (is_visible()) _flurries->emit_flurry();
}
