/*
 * Shows a character in the world, dressed by its ids, and can turn its head toward a target.
 * on_ready applies the look, starts the idle animation and then, if wanted, prepares the head.
 * That last step makes the node looked at and the modifier on the skeleton, and on_frame steers
 * both.
 */
#include "game/world/WorldCharacterDisplay.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/LookAt.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Skeleton.h"
#include "game/player/CharacterCustomizationCatalog.h"
#include "game/player/PlayerVisualPresenter.h"

void WorldCharacterDisplay::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("species_id", &WorldCharacterDisplay::species_id);
    fields.add("fur_color_id", &WorldCharacterDisplay::fur_color_id);
    fields.add("ears_id", &WorldCharacterDisplay::ears_id);
    fields.add("tail_id", &WorldCharacterDisplay::tail_id);
    fields.add("eyes_id", &WorldCharacterDisplay::eyes_id);
    fields.add("nose_id", &WorldCharacterDisplay::nose_id);
    fields.add("mouth_id", &WorldCharacterDisplay::mouth_id);
    fields.add("head_look_enabled", &WorldCharacterDisplay::head_look_enabled);
    fields.add("look_target_height", &WorldCharacterDisplay::look_target_height);
    fields.add("head_yaw_limit", &WorldCharacterDisplay::head_yaw_limit);
    fields.add("head_pitch_limit", &WorldCharacterDisplay::head_pitch_limit);
    fields.add("head_blend_seconds", &WorldCharacterDisplay::head_blend_seconds);
}

void WorldCharacterDisplay::on_ready() {
    // Starts from the catalog's defaults, so that parts of a look that have no id here are filled
    // in too.
    Dictionary look = PlayerVisualPresenter::catalog(instance()).default_snapshot();
    look.set("species", species_id);
    look.set("fur_pattern", fur_color_id);
    look.set("ears", ears_id);
    look.set("tail", tail_id);
    look.set("eyes", eyes_id);
    look.set("nose", nose_id);
    look.set("mouth", mouth_id);
    PlayerVisualPresenter::apply_appearance(*this, look);
    // The model is sought after the appearance has been applied; without one, no animation is
    // played.
    if (auto* rig = first<Model>()) rig->play("idle");
    if (head_look_enabled) _prepare_head_look();
}

void WorldCharacterDisplay::_prepare_head_look() {
    Skeleton* skeleton = PlayerVisualPresenter::find_skeleton(*this);
    // A negative index means that there is no such bone. Returning here leaves frames unasked for
    // and _skeleton unset.
    if (!skeleton || skeleton->bone("head") < 0)
        return instance().log().warning("World character head-look requires a head bone.");
    _skeleton = skeleton;
    // A node of its own is looked at, because the point lies look_target_height above the target's
    // position.
    _look_target = &add_new<Node3D>("HeadLookTarget");
    _look_modifier = &skeleton->add_new<LookAt>("HeadLookModifier");
    _look_modifier->bone = "head";
    _look_modifier->target = _look_target;
    // The limits are set in degrees, but the modifier gets radians.
    _look_modifier->yaw_limit = glm::radians(head_yaw_limit);
    _look_modifier->pitch_limit = glm::radians(head_pitch_limit);
    // Asked for last, since on_frame uses the target node and the modifier without checking them.
    set_frame_enabled(true);
}

void WorldCharacterDisplay::on_frame(double seconds) {
    // Without a target the point stays where it last was, so the head eases back from there and
    // doesn't swing elsewhere first.
    if (_target) _look_target->set_world_position(_target->world_position() + UP * look_target_height);
    const double wanted = _is_looking && _target ? 1 : 0;
    // A whole blend takes head_blend_seconds: at 0.5, a frame of 0.1 seconds moves the influence
    // by 0.2. The minimum avoids dividing by zero and makes a setting of 0 practically instant.
    _look_modifier->influence = float(move_toward(_look_modifier->influence, wanted,
                                                  seconds / std::max(double(head_blend_seconds), 0.001)));
}

Vec3 WorldCharacterDisplay::get_head_anchor_position() const {
    // _skeleton is set while preparing the head look, so a character without that gets this fixed
    // height above its own place.
    if (!_skeleton) return world_position() + UP * 1.8f;
    return _skeleton->bone_world_transform(_skeleton->bone("head")).position + UP * 0.85f;
}
