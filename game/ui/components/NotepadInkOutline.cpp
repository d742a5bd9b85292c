/*
 * Draws two uneven closed loops, one faint over one strong, inside the control's bounds. The
 * setters clamp their values and ask for a redraw, and drawing works the points out from size,
 * padding and seed. No random numbers are involved, so the loop changes only when one of these
 * does.
 */
#include "game/ui/components/NotepadInkOutline.h"

#include "engine/core/Fields.h"
#include "engine/interface/Painter.h"

namespace {

constexpr float LEAST_STRENGTH = 0.001f; // below this nothing is to be seen
constexpr int LOOP_STEPS = 26;

} // namespace

void NotepadInkOutline::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("ink_color", &NotepadInkOutline::_ink_color);
    fields.add("stroke_width", &NotepadInkOutline::set_stroke_width);
    fields.add("padding", &NotepadInkOutline::set_padding);
    fields.add("shape_seed", &NotepadInkOutline::set_shape_seed);
    fields.add("mark_strength", &NotepadInkOutline::set_mark_strength);
}

void NotepadInkOutline::set_mark_strength(float strength) {
    _mark_strength = std::clamp(strength, 0.0f, 1.0f);
    // A loop too weak to see is hidden altogether, by the same limit that draw uses.
    set_visible(_mark_strength > LEAST_STRENGTH);
    redraw();
}

void NotepadInkOutline::set_padding(float padding) {
    _padding = std::clamp(padding, 0.0f, 16.0f);
    redraw();
}

void NotepadInkOutline::set_stroke_width(float width) {
    _stroke_width = std::clamp(width, 0.5f, 6.0f);
    redraw();
}

void NotepadInkOutline::set_shape_seed(int seed) {
    _shape_seed = std::clamp(seed, 0, 1'000'000);
    redraw();
}

std::vector<Vec2> NotepadInkOutline::_rough_loop(Vec2 center, Vec2 radii, int seed_offset) const {
    const double seed = _shape_seed + seed_offset;
    std::vector<Vec2> points;
    for (int i = 0; i < LOOP_STEPS; ++i) {
        const double angle = 2 * PI * i / LOOP_STEPS;
        // The two waves add up to 1.45 at most either way, so a radius of 100 stays between 97.39
        // and 102.61.
        const double wobble = std::sin(0.73 * seed + 2.17 * i) + 0.45 * std::sin(0.31 * seed + 4.03 * i);
        points.push_back(center + radii * Vec2(std::cos(angle), std::sin(angle)) * float(1 + 0.018 * wobble));
    }
    // The first point comes again to close the loop, which makes 27 points.
    points.push_back(points[0]);
    return points;
}

void NotepadInkOutline::draw(Painter& painter) {
    if (_mark_strength <= LEAST_STRENGTH) return;
    // A large padding must not turn the loop inside out: a height of 20 with padding 16 gives 10 -
    // 16 = -6, which becomes 1.
    const Vec2 center = size() * 0.5f, radii = glm::max(center - Vec2(_padding), Vec2(1));
    painter.line(_rough_loop(center, radii, 0), _stroke_width,
                 _ink_color.with_alpha(_ink_color.a * _mark_strength));
    // The second stroke has its own wobble through the seed offset. A stroke of 2 makes it 1.24
    // wide; one of 0.5 would make 0.31 and is raised to 0.8.
    painter.line(_rough_loop(center + Vec2(0.7f, -0.45f), radii - Vec2(1.2f, 0.8f), 41),
                 std::max(0.62f * _stroke_width, 0.8f),
                 _ink_color.with_alpha(_ink_color.a * 0.36f * _mark_strength));
}
