/*
 * Turns, zooms and swaps the view of one avatar by way of a yaw pivot, a pitch pivot and an arm
 * whose length is the zoom. Events enter through take() and held sticks or keys through step(),
 * and both end in turn() and _zoom(), which keep to the player's limits. set_free() swaps in a
 * second camera on a body of its own, which turn() then steers and fly() moves. begin_showcase()
 * saves the view before it swings round, add_way_back() can animate the return, and
 * finish_showcase() restores what was saved. begin() has to find the nodes first.
 */
#include "game/player/PlayerCamera.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Window.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/Physics.h"
#include "game/player/CameraArm.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/world/FishableWaterRegion.h"
#include "game/world/Layers.h"

namespace {

constexpr int RIGHT_STICK_X = 2, RIGHT_STICK_Y = 3, CONTROLLER_ZOOM_TRIGGER_AXIS = 4;

// Stretches what lies past the dead zone over the whole range, so that motion starts from nothing
// and not with a jump. With a dead zone of 0.2, a value of 0.6 gives (0.6 - 0.2) / 0.8 = 0.5, and
// -0.6 gives -0.5. The dead zone has to be below 1.
float beyond(float value, float dead_zone) {
    return std::abs(value) <= dead_zone
               ? 0
               : std::copysign((std::abs(value) - dead_zone) / (1 - dead_zone), value);
}

Quat pitch_rotation(float pitch) { return glm::angleAxis(pitch, Vec3(1, 0, 0)); }

} // namespace

void PlayerCamera::set_controller(ControllerMappingManager* controller) { _controller = controller; }

void PlayerCamera::begin() {
    _yaw_pivot = _player.find<Node3D>("CameraYaw");
    _pitch_pivot = _player.find<Node3D>("CameraPitch");
    if (!_yaw_pivot || !_pitch_pivot) return;
    _first_pitch = _pitch_pivot->rotation();
    _arm = _pitch_pivot->first<CameraArm>();
    _camera = _pitch_pivot->first<Camera>();
    if (!_arm) return;
    // Target and arm start out equal, so step() has nothing to ease through at first.
    _target_zoom = std::clamp(_arm->length, _player.minimum_zoom, _player.maximum_zoom);
    _arm->length = _target_zoom;
}

// Undoes what reaches beyond this object: the window's endless drag and the body that flies beside
// the avatar.
void PlayerCamera::end() {
    stop_dragging();
    set_free(false);
}

void PlayerCamera::set_active(bool is_active) {
    Camera* camera = _is_free && _free_camera ? _free_camera.get() : _camera;
    if (!camera) return;
    if (is_active)
        camera->make_current();
    else
        camera->clear_current();
}

Quat PlayerCamera::walking_frame() const {
    return _yaw_pivot ? _yaw_pivot->world_transform().rotation : _player.world_transform().rotation;
}

float PlayerCamera::world_yaw() const { return yaw_of(walking_frame()); }

float PlayerCamera::_pitch() const {
    // The height of the turned forward vector is the sine of the pitch. Rounding can push it
    // slightly past 1, where asin would give NaN, hence the clamp.
    return std::asin(std::clamp((_pitch_pivot->rotation() * FORWARD).y, -1.0f, 1.0f));
}
void PlayerCamera::_set_pitch(float pitch) { _pitch_pivot->set_rotation(pitch_rotation(pitch)); }

// A positive amount looks down: from 0.3, turning by 0.1 gives 0.2, or 0.4 when the player inverts
// the axis. The limits apply after the turn.
float PlayerCamera::_turned_pitch(float pitch, float by) const {
    return std::clamp(pitch - (_player.invert_camera_y ? -by : by),
                      glm::radians(_player.minimum_pitch_degrees),
                      glm::radians(_player.maximum_pitch_degrees));
}

void PlayerCamera::watch(std::optional<Vec3> place) {
    if (_arm) _arm->watched = place;
}

void PlayerCamera::look_ahead() {
    _yaw_pivot->set_yaw(0);
    _pitch_pivot->set_rotation(_first_pitch);
}

void PlayerCamera::turn(Vec2 by) {
    if (_is_free && _free_camera) {
        _free_yaw -= by.x;
        _free_pitch = _turned_pitch(_free_pitch, by.y);
        // Rebuilt from both angles instead of multiplied on, so that no roll builds up. Yaw stands
        // on the left, so the pitch tilts about the axis that yaw has already turned.
        _free_camera->set_rotation(yaw_rotation(_free_yaw) * pitch_rotation(_free_pitch));
    } else if (_yaw_pivot && _pitch_pivot) {
        _yaw_pivot->set_yaw(_yaw_pivot->yaw() - by.x);
        _set_pitch(_turned_pitch(_pitch(), by.y));
    }
}

// Moves only the target, and step() draws the arm after it. A positive amount leads away from the
// animal.
void PlayerCamera::_zoom(float by) {
    _target_zoom = std::clamp(_target_zoom + by, _player.minimum_zoom, _player.maximum_zoom);
}

void PlayerCamera::_set_dragging(bool is_dragging) {
    // The window hears of changes only, so step() can call stop_dragging() over and over.
    if (std::exchange(_is_dragging, is_dragging) == is_dragging) return;
    if (Window* window = _player.instance().window()) window->set_drag_endless(is_dragging);
}

void PlayerCamera::step(double seconds) {
    // Asks for the held state, so a drag ends even if its release never came to take(). It stands
    // before the return below to cover free flight too.
    if (!_player.instance().input().is_pressed("camera_drag")) stop_dragging();
    if (_is_free || !_player.is_camera_input_enabled()) return;
    _follow_stick(seconds);
    // The exponential makes the easing independent of the frame rate: two half steps cover as much
    // as one whole step. With a smoothing of 10, a step of 0.1 seconds covers about 63% of the
    // gap.
    if (_arm)
        _arm->length +=
            (_target_zoom - _arm->length) * float(1 - std::exp(-_player.zoom_smoothing * seconds));
}

void PlayerCamera::_follow_stick(double seconds) {
    const Input& input = _player.instance().input();
    Vec2 stick(input.axis(0, RIGHT_STICK_X), input.axis(0, RIGHT_STICK_Y));
    double zoom_trigger = input.axis(0, CONTROLLER_ZOOM_TRIGGER_AXIS);
    // A mapping replaces the axes read above and does not add to them.
    if (_controller) {
        stick = {_controller->get_role_axis(ControllerRoles::ROLE_RIGHT_STICK_X),
                 _controller->get_role_axis(ControllerRoles::ROLE_RIGHT_STICK_Y)};
        zoom_trigger = _controller->get_role_strength(ControllerRoles::ROLE_CAMERA_ZOOM);
    }
    if (!_player.instance().interface().focused()) // whose arrows they are then
        stick += input.direction("camera_left", "camera_right", "camera_up", "camera_down");
    const float dead_zone = _player.controller_camera_deadzone, tilt = glm::length(stick);
    // The dead zone measures both axes together, so a slanting tilt is not cut down to one axis.
    // Past this line tilt is above zero, which the division below needs.
    if (tilt <= dead_zone) return;
    // The tilt may have passed on x alone, so y goes through beyond() by itself and zooms nothing
    // within its own dead zone.
    if (zoom_trigger >= _player.controller_trigger_threshold)
        _zoom(beyond(stick.y, dead_zone) * _player.controller_zoom_speed * float(seconds));
    else
        turn(stick / tilt * beyond(tilt, dead_zone) * _player.controller_camera_speed * float(seconds));
}

bool PlayerCamera::take(const InputEvent& event) {
    using Type = InputEvent::Type;
    if (event.presses("toggle_free_camera")) {
        set_free(!_is_free);
        return true;
    }
    if (event.presses("camera_drag") || event.releases("camera_drag")) {
        _set_dragging(event.presses("camera_drag"));
        return true;
    }
    if (event.type == Type::MOUSE_MOTION && _is_dragging) {
        turn(event.relative * _player.mouse_sensitivity);
        return true;
    }
    // The wheel alone chooses an item.
    const bool may_zoom =
        (event.type == Type::MOUSE_BUTTON && event.shift) || event.type == Type::CONTROLLER_BUTTON;
    if (_is_free || !may_zoom) return false;
    // Out gives 1 and in gives -1. An event that is neither, or both, gives 0, leaves the target
    // alone and is not taken.
    const int direction = int(event.presses("camera_zoom_out")) - int(event.presses("camera_zoom_in"));
    _zoom(float(direction) * _player.zoom_step);
    return direction != 0;
}

void PlayerCamera::set_free(bool is_free) {
    // Flying needs a camera to copy and a shape to collide with, so without them the usual view
    // stays. Asking for the present state changes nothing, and no second body is made.
    if (_is_free == is_free || (is_free && (!_camera || !_player.shape()))) return;
    // Has to change before set_active() below, which chooses its camera by this flag.
    _is_free = is_free;
    stop_dragging();
    if (!is_free) {
        if (_free_camera) _free_camera->clear_current();
        if (_free_body) _free_body->free();
        _free_camera = nullptr;
        _free_body = nullptr;
        return set_active(_player.is_local_control_enabled());
    }
    // Beside the avatar and not below it, so that it stays where it is when the avatar falls.
    const Transform place = _camera->world_transform();
    auto body = std::make_unique<CharacterBody>();
    body->set_name("FreeCameraBody");
    // On no layer of its own, yet with the avatar's mask, so it is stopped by what stops the
    // avatar without being found by layer itself.
    body->layer = 0;
    body->mask = _player.mask;
    body->is_floating = true;
    body->set_position(place.position);
    body->add_new<CollisionShape>("FreeCameraCollision").set_shape(_player.shape()->shape());
    Camera& camera = body->add_new<Camera>("FreeCamera");
    camera.field_of_view = _camera->field_of_view;
    camera.nearest = _camera->nearest;
    camera.farthest = _camera->farthest;
    camera.set_rotation(place.rotation);
    // Read from the present view, so that the first turn() goes on from there.
    _free_yaw = yaw_of(place.rotation);
    _free_pitch = std::asin(std::clamp(place.forward().y, -1.0f, 1.0f));
    // Only the owning pointer moves into the parent below, so the address of the camera inside the
    // body stays good.
    _free_camera = &camera;
    _free_body = &_player.parent()->add(std::move(body));
    _camera->clear_current();
    camera.make_current();
}

void PlayerCamera::fly(double seconds) {
    // Also covers a call while not flying, since set_free(false) then returns at once.
    if (!_free_body || !_free_camera) return set_free(false);
    if (!_player.is_movement_enabled()) return;
    const Input& input = _player.instance().input();
    const Vec2 axis = _player.movement_axis();
    const Quat turned = _free_camera->rotation();
    // Forward follows the pitch, so looking up and going forward climbs, while jump and sneak work
    // along the world's own up.
    Vec3 way =
        turned * Vec3(axis.x, 0, axis.y) + UP * float(input.strength("jump") - input.strength("sneak"));
    // Only too long a way is cut: forward and jump together on a level view make 1.41 and become
    // 1, while a half-tilted stick stays at 0.5.
    if (glm::length(way) > 1) way = glm::normalize(way);
    const float faster = input.is_pressed("sprint") ? _player.free_camera_sprint_multiplier : 1;
    _free_body->velocity = way * _player.free_camera_speed * faster;
    _free_body->move(seconds);
    _keep_above_water();
}

// From below one would look into the void.
void PlayerCamera::_keep_above_water() {
    constexpr float LOWEST = 0.4f;
    Vec3 place = _free_body->world_position();
    const Vec3 foot = place - UP * (LOWEST / 2);
    for (const Area* area : _player.instance().physics().areas_in_column(foot, 0.1f, LOWEST, Layers::WATER))
        if (const auto* water = dynamic_cast<const FishableWaterRegion*>(area))
            place.y = std::max(place.y, water->get_surface_height() + LOWEST);
    // The body is raised if need be but not lowered. Over a surface at 2.0, a body at 2.1 goes to
    // 2.4 and one at 2.5 stays.
    _free_body->set_world_position(place);
}

// From before the animal's face, or as near to that as nothing hides it or its fish.
float PlayerCamera::_showcase_yaw(float distance, float height) const {
    constexpr int STEPS = 24;                                                        // of a turn
    constexpr Vec3 FEET(0.25f, 0.1f, 0), FISH(1.05f, 0.3f, 0.45f), EARS(0.2f, 2, 0); // the right end of each
    constexpr float THIN = 0.02f;
    const float size = float(_player.get_character_visual_scale());
    const Vec3 facing = _player.get_facing_direction(), feet = _player.world_position();
    const Vec3 middle = feet + UP * height;
    const Vec3 back = pitch_rotation(glm::radians(_player.showcase_camera_pitch)) * Vec3(0, 0, distance);
    // Without the offset this yaw would put the eye behind the way the animal faces; an offset of
    // 180 degrees puts it in front.
    const float straight =
        std::atan2(-facing.x, -facing.z) + glm::radians(_player.showcase_camera_yaw_offset);
    float best = straight;
    int least = std::numeric_limits<int>::max();
    // Ends at the first yaw that hides nothing. As the tries move outwards from the wanted yaw, an
    // equally good one further off does not replace an earlier one.
    for (int i = 0; i < STEPS && least > 0; ++i) {
        // Goes out to both sides in turn: 0, 15, -15, 30, -30 degrees and so on up to 180, which
        // covers the circle once.
        const float yaw = straight + float((i + 1) / 2 * (i % 2 ? 1 : -1)) * 2 * float(PI) / STEPS;
        const Quat turned = yaw_rotation(yaw);
        const Vec3 eye = middle + turned * back;
        // If the way to the eye is blocked at every yaw, the wanted one is the answer after all.
        if (!_arm->is_free(middle, eye)) continue;
        int hidden = 0;
        // Nine points across each part, from its left end to its right. They turn with the eye, so
        // x runs across the picture and z towards the eye.
        for (const Vec3 part : {FEET, FISH, EARS})
            for (float side = -1; side <= 1; side += 0.25f)
                hidden += !_arm->is_free(eye, feet + turned * (part * Vec3(side, 1, 1) * size), THIN);
        if (hidden < least) least = hidden, best = yaw;
    }
    return best;
}

Vec3 PlayerCamera::begin_showcase() {
    if (!_yaw_pivot || !_pitch_pivot || !_arm) return _player.world_position();
    set_free(false); // or nobody would see it
    _showcase_move.stop();
    // A second call during a showcase keeps the first saved view, so that the end leads back to
    // play, and holds the input only once.
    if (!_before_showcase) {
        _before_showcase = {_yaw_pivot->transform(), _pitch(), _arm->length, _target_zoom, _is_dragging};
        _player.hold_camera_input("showcase");
    }
    // The pivot counts its yaw from the body, so this comes off the world yaw: 90 degrees wanted
    // with the body at 30 leaves 60.
    const float body_yaw = yaw_of(_player.world_transform().rotation);
    // A small animal fills as much of the picture as a large one.
    const float size = float(_player.get_character_visual_scale());
    // In a high window the interface keeps to its middle, and so does the animal.
    const Vec2 window = Stage::of(_player).seen_size();
    // A window of 16 to 9 or wider gives 1, and a square one gives 1.78, so the camera stands that
    // much further away.
    const float room = std::max(window.y / window.x * 16 / 9, 1.0f);
    const float distance = std::max(_player.showcase_camera_zoom_distance * size * room, 0.1f);
    const float shown_height = _player.showcase_camera_target_height * size;
    const float world_yaw = _showcase_yaw(distance, shown_height);
    const float yaw = _yaw_pivot->yaw(), turn = float(angle_between(yaw, world_yaw - body_yaw));
    const float pitch = _pitch(), length = _arm->length, height = _yaw_pivot->position().y;
    _arm->is_way_free = true;
    // The start values are copied into the function, which still runs after this call has
    // returned.
    _showcase_move = _player.animate().progress(
        std::max(_player.showcase_camera_transition_duration, 0.05),
        [=, this](double part) {
            const float done = float(part);
            Vec3 place = _yaw_pivot->position();
            place.y = glm::mix(height, shown_height, done);
            _yaw_pivot->set_transform({place, yaw_rotation(yaw + turn * done), _yaw_pivot->scale()});
            _set_pitch(glm::mix(pitch, glm::radians(_player.showcase_camera_pitch), done));
            _arm->length = glm::mix(length, distance, done);
        },
        Curve::QUADRATIC_IN_OUT);
    // Worked out for the end of the swing, because the pivots have yet to get there.
    Vec3 pivot = _yaw_pivot->position();
    pivot.y = shown_height;
    return _player.world_position() + pivot + yaw_rotation(world_yaw) * Vec3(0, 0, distance);
}

void PlayerCamera::stop_moving() {
    _showcase_move.stop();
    // finish_showcase() leaves this flag as it is, so the one set by begin_showcase() lasts until
    // this call.
    if (_arm) _arm->is_way_free = false;
}

void PlayerCamera::add_way_back(Animation& animation) {
    if (!_before_showcase) return;
    // A copy, so that the animation keeps its goal even after finish_showcase() has emptied the
    // member.
    const Before before = *_before_showcase;
    const Vec3 place = _yaw_pivot->position();
    const float yaw = _yaw_pivot->yaw(), turn = float(angle_between(yaw, yaw_of(before.yaw.rotation)));
    const float pitch = _pitch(), length = _arm->length;
    animation.also().progress(
        std::max(_player.showcase_camera_transition_duration, 0.05),
        [=, this](double part) {
            const float done = float(part);
            _yaw_pivot->set_transform({glm::mix(place, before.yaw.position, done),
                                       yaw_rotation(yaw + turn * done), before.yaw.scale});
            _set_pitch(glm::mix(pitch, before.pitch, done));
            _arm->length = glm::mix(length, before.length, done);
        },
        Curve::QUADRATIC_IN_OUT);
}

void PlayerCamera::finish_showcase() {
    if (!_before_showcase) return;
    // Emptied at once, so a second call does nothing and the input hold is released once for the
    // one time it was taken.
    const Before before = *std::exchange(_before_showcase, std::nullopt);
    _yaw_pivot->set_transform(before.yaw);
    _set_pitch(before.pitch);
    _arm->length = before.length;
    _target_zoom = before.target_zoom;
    // If the button was let go in the meantime, the next step() ends the drag again.
    _set_dragging(before.is_dragging);
    _player.release_camera_input("showcase");
}
