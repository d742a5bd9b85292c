/*
 * Fits the stage into a window by the smaller of both ratios, and derives every other place and
 * size from that scale.
 */
#include "game/ui/UIReferencePresentation.h"

namespace UIReferencePresentation {

float get_scale(Vec2 display_size) {
    // At least one pixel, so that nobody divides by a scale of zero.
    const Vec2 scale = glm::max(display_size, Vec2(1)) / REFERENCE_SIZE;
    return std::min(scale.x, scale.y);
}

Vec2 get_offset(Vec2 display_size) {
    return (display_size - REFERENCE_SIZE * get_scale(display_size)) * 0.5f;
}

Vec2 get_visible_reference_size(Vec2 display_size) { return display_size / get_scale(display_size); }

Vec2 get_stage_position(Vec2 display_size) {
    return (get_visible_reference_size(display_size) - REFERENCE_SIZE) * 0.5f;
}

} // namespace UIReferencePresentation
