/*
 * Turns a sample into the point where a marker lies or a bobber rests, moving along the normal and
 * adding the swell only for markers on water.
 */
#include "game/fishing/FishingSurfaceSample.h"

#include "game/world/WaterSurfaceMotion.h"

Vec3 FishingSurfaceSample::get_marker_position(float vertical_offset, const Clock& clock) const {
    if (!has_surface) return position;
    const float swell = is_water_surface ? float(WaterSurfaceMotion::get_default_height_offset(clock)) : 0;
    return position + normal * (vertical_offset + swell);
}

Vec3 FishingSurfaceSample::get_bobber_position(float solid_clearance) const {
    return has_surface && !is_water_surface ? position + normal * solid_clearance : position;
}
