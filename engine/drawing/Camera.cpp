/*
 * Turns a camera's place and angle of view into matrices, and converts between points of the world
 * and pixels of the window. Which camera is current is known only to the Stage, so it is asked
 * only while the node is in the tree.
 */
#include "engine/drawing/Camera.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/core/Fields.h"
#include "engine/drawing/Stage.h"

void Camera::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("field_of_view", &Camera::field_of_view);
    fields.add("nearest", &Camera::nearest);
    fields.add("farthest", &Camera::farthest);
}

void Camera::make_current() {
    if (is_in_tree()) Stage::of(*this).set_camera(this);
}

void Camera::clear_current() {
    if (is_current()) Stage::of(*this).set_camera(nullptr);
}

bool Camera::is_current() const { return is_in_tree() && Stage::of(*this).camera() == this; }

// The camera looks along -Z, so what lies ahead is negative. Zero counts as behind, where
// project() would divide by zero.
bool Camera::is_behind(Vec3 point) const { return (view_matrix() * Vec4(point, 1)).z >= 0; }

Vec2 Camera::_seen_size() const { return is_in_tree() ? Stage::of(*this).seen_size() : Stage::UNSEEN_SIZE; }

Vec2 Camera::project(Vec3 point) const {
    const Vec2 size = _seen_size();
    const Vec4 seen = projection_matrix(size.x / size.y) * view_matrix() * Vec4(point, 1);
    // Dividing by w gives -1 to 1 with y upwards, while pixels count downwards. The centre of a
    // 1280 by 720 window becomes 640, 360.
    return Vec2(seen.x / seen.w + 1, 1 - seen.y / seen.w) * 0.5f * size;
}

Vec3 Camera::ray_direction(Vec2 place) const {
    const Vec2 size = _seen_size();
    const float height = std::tan(glm::radians(field_of_view) / 2);
    // Undoes the last step of project(): pixels become -1 to 1 again.
    const Vec2 part = place / size * 2.0f - 1.0f;
    return drawn_world_transform().rotation *
           glm::normalize(Vec3(part.x * height * size.x / size.y, -part.y * height, -1));
}

Mat4 Camera::view_matrix() const {
    const Transform place = drawn_world_transform();
    // The scale is left out, so that a scaled parent doesn't distort the picture.
    return glm::inverse(Transform{place.position, place.rotation, {1, 1, 1}}.matrix());
}

Mat4 Camera::projection_matrix(float width_to_height) const {
    return glm::perspective(glm::radians(field_of_view), width_to_height, nearest, farthest);
}
