#pragma once

#include "engine/core/Node3D.h"

// Looks along its -Z. A stage is seen through the camera that was made current last, or not at all.
class Camera : public Node3D {
public:
    static void describe(Fields& fields);

    float field_of_view = 55; // from the top of the picture to its bottom, in degrees
    float nearest = 0.08f, farthest = 400;

    void make_current();
    // Leaves the stage without a camera, unless another one has taken over.
    void clear_current();
    bool is_current() const;

    // Where a point of the world is seen, in pixels of the window. Of a point behind the camera it says
    // nonsense, so ask is_behind() first.
    Vec2 project(Vec3 point) const;
    bool is_behind(Vec3 point) const;
    // From the camera through a place in the window, with a length of 1.
    Vec3 ray_direction(Vec2 place) const;

    Mat4 view_matrix() const; // from the world to the camera, as drawn
    Mat4 projection_matrix(float width_to_height) const;

private:
    Vec2 _seen_size() const;
};
