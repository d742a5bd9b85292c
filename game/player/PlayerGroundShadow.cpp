/*
 * Looks for ground with a ray each tick, lays the shadow on the point it hits, and fades and
 * shrinks it with the avatar's height above that point. It needs a Player as its parent and the
 * three nodes that on_ready() looks up. Opacity and size are kept between ticks and move towards
 * their goals at a limited speed.
 */
#include "game/player/PlayerGroundShadow.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/MeshNode.h"
#include "engine/physics/Physics.h"
#include "game/player/Player.h"
#include "game/world/Layers.h"
#include "game/world/PlayerWaterTrigger.h"

void PlayerGroundShadow::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("probe_length", &PlayerGroundShadow::probe_length);
    fields.add("surface_offset", &PlayerGroundShadow::surface_offset);
    fields.add("full_opacity_height", &PlayerGroundShadow::full_opacity_height);
    fields.add("fade_end_height", &PlayerGroundShadow::fade_end_height);
    fields.add("fade_speed", &PlayerGroundShadow::fade_speed);
    fields.add("airborne_scale", &PlayerGroundShadow::airborne_scale);
}

void PlayerGroundShadow::on_ready() {
    _probe = at<Node3D>("GroundProbe");
    _placement = at<Node3D>("GroundShadowPlacement");
    _visual = at<MeshNode>("GroundShadowPlacement/GroundShadowVisual");
    if (!_visual) return;
    _visual->set_visible(false);
    _visual_scale = _visual->scale();
}

void PlayerGroundShadow::on_tick(double seconds) {
    const auto* player = dynamic_cast<Player*>(parent());
    if (!_placement || !_visual || !_probe || !player) return;
    const Vec3 here = world_position(), from = _probe->world_position();
    const auto ground = instance().physics().ray(from, from - UP * probe_length,
                                                 {.mask = Layers::SOLID | Layers::RECOVERY, .areas = true});

    float opacity = 0;
    // In these cases the goal stays 0 and _place() is not called, so the shadow fades out where it
    // last lay.
    if (ground && player->is_remote_presentation_visible() && !player->is_water_recovery_active() &&
        !dynamic_cast<PlayerWaterTrigger*>(ground->node)) {
        const float height = std::max(here.y - ground->point.y, 0.0f);
        // With the default heights, 1.06 is halfway and gives an opacity of 0.5, hence a size of
        // 0.72 + 0.28 * 0.5 = 0.86.
        opacity = 1 - glm::smoothstep(full_opacity_height, fade_end_height, height);
        _place(ground->point, ground->normal);
    }
    const float size = airborne_scale + (1 - airborne_scale) * opacity;
    _opacity = float(move_toward(_opacity, opacity, fade_speed * seconds));
    _size = float(move_toward(_size, size, fade_speed * 0.35 * seconds));
    _placement->set_scale(Vec3(_size));
    _visual->set_visible(_opacity > 0.001f);
    _visual->set_transparency(1 - _opacity);
    _visual->set_scale(_visual_scale * float(player->get_character_visual_scale()));
}

void PlayerGroundShadow::_place(Vec3 point, Vec3 normal) {
    const auto along_ground = [&](Vec3 axis) { return axis - normal * glm::dot(axis, normal); };
    Vec3 tangent = along_ground({1, 0, 0});
    // Ground that faces along x leaves nothing of the x axis, and normalizing a zero vector would
    // give NaN.
    if (glm::dot(tangent, tangent) < 0.001f) tangent = along_ground(FORWARD);
    tangent = glm::normalize(tangent);
    // The normal becomes the shadow's up, and the cross product completes a right-handed frame,
    // which quat_cast needs.
    const Quat rotation = glm::quat_cast(Mat3(tangent, normal, glm::normalize(glm::cross(tangent, normal))));
    _placement->set_world_transform({point + normal * surface_offset, rotation, Vec3(_size)});
}
