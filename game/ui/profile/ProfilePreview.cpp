/*
 * Shows the animal on a small stage, with a camera that circles it and a picture as coarse as the
 * world's. Mouse, keys and stick all end in _turn, or in a new distance, and _place_camera works
 * out the camera from yaw, pitch and distance. Each visible frame also drives the blinking, which
 * puts a changed copy of the look on the model and leaves _appearance as it was chosen. Where the
 * model or the camera is absent, the steps that need it are skipped.
 */
#include "game/ui/profile/ProfilePreview.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/core/Random.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Model.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "game/player/PlayerVisualPresenter.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/ui/UIReferencePresentation.h"

namespace {

constexpr double BLINK_SECONDS = 0.12, LEAST_SECONDS_OPEN = 1.5, MOST_SECONDS_OPEN = 5;

}

// Keys and stick turn the animal only while it has the focus, so it must be able to take it.
ProfilePreview::ProfilePreview() { set_can_focus(true); }

void ProfilePreview::describe(Fields& fields) {
    StageBox::describe(fields);
    fields.add("drag_sensitivity", &ProfilePreview::drag_sensitivity);
    fields.add("keyboard_speed", &ProfilePreview::keyboard_speed);
    fields.add("closed_eyes", &ProfilePreview::closed_eyes);
    fields.add("blinking_eyes", &ProfilePreview::blinking_eyes);
}

void ProfilePreview::on_ready() {
    StageBox::on_ready();
    _camera = first<Camera>();
    // These turn the animal, and lead nowhere else.
    for (const Side side : {Side::LEFT, Side::RIGHT}) set_neighbor(side, this);
    if (auto visuals = PlayerVisualPresenter::instantiate_visuals(instance())) {
        // PreviewRoot owns the model from here on; _visuals merely points to it.
        _visuals = &require<Node3D>("PreviewRoot").add(std::move(visuals));
        if (auto* rig = _visuals->first<Model>()) rig->play("idle");
    }
    // The size of a pixel depends on the window too, so on_resized alone would not be enough.
    instance().interface().window_resized.connect(this, &ProfilePreview::_refresh_pixels);
    _refresh_pixels();
    reset_view();
}

void ProfilePreview::setup_controller_mapping(const ControllerMappingManager& controllers) {
    _controllers = &controllers;
}

// ---- Its look

void ProfilePreview::apply_appearance_profile(const Dictionary& appearance) {
    _appearance = appearance;
    _has_closed_eyes = false;
    _until_blink = MOST_SECONDS_OPEN; // whoever tries out eyes wants to see them
    if (_visuals) PlayerVisualPresenter::apply_appearance(*_visuals, appearance);
    // Must follow apply_appearance, because it reads the scale that the new look gave the model.
    _fit_into_view();
}

// The largest animals have their ears in the picture too.
void ProfilePreview::_fit_into_view() {
    constexpr float FIELD_OF_VIEW = 76, MORE_FOR_LARGE = 56;
    if (!_visuals || !_camera) return;
    // At scale 1.25 this is 0.25: the view widens to 76 + 56 * 0.25 = 90 degrees and the root
    // sinks by 0.95 * 0.25 = 0.2375. What stood 0.95 above the animal's own origin rises to 1.1875
    // and so comes back to 0.95, where the camera aims. Smaller animals count as 0 and change
    // nothing.
    const float larger = std::max(_visuals->scale().y - 1, 0.0f);
    _camera->field_of_view = FIELD_OF_VIEW + MORE_FOR_LARGE * larger;
    require<Node3D>("PreviewRoot").set_position(UP * (-float(CAMERA_TARGET_HEIGHT) * larger));
}

// Counts down and then swaps between open and closed: closed for 0.12 seconds, open for a random
// 1.5 to 5. Eyes not listed in blinking_eyes stay open and merely get a new waiting time.
void ProfilePreview::_blink(double seconds) {
    _until_blink -= seconds;
    if (_until_blink > 0 || !_visuals) return;
    const bool can_blink =
        std::ranges::find(blinking_eyes, _appearance["eyes"].text_or("")) != blinking_eyes.end();
    _has_closed_eyes = can_blink && !_has_closed_eyes;
    _until_blink =
        _has_closed_eyes ? BLINK_SECONDS : instance().random().real(LEAST_SECONDS_OPEN, MOST_SECONDS_OPEN);
    // A copy, so that opening the eyes again just means applying _appearance unchanged.
    Dictionary look = _appearance;
    if (_has_closed_eyes) look.set("eyes", closed_eyes);
    PlayerVisualPresenter::apply_appearance(*_visuals, look);
}

void ProfilePreview::set_world_pixel_size(int pixel_size) {
    _world_pixel_size =
        std::clamp(pixel_size, PlayerSettings::MIN_WORLD_PIXEL_SIZE, PlayerSettings::MAX_WORLD_PIXEL_SIZE);
    _refresh_pixels();
}

void ProfilePreview::_refresh_pixels() {
    // The window is reached through the tree, and a size may be set before the stage is in it.
    // on_ready calls this again.
    if (is_in_tree())
        set_picture_size(
            calculate_pixelated_grid_size(size(), instance().interface().window_size(), _world_pixel_size));
}

Vec2i ProfilePreview::calculate_pixelated_grid_size(Vec2 control_size, Vec2 window_size, int pixel_size) {
    const Vec2 window = glm::max(window_size, Vec2(1));
    const Vec2i world = PlayerSettings::get_world_grid_size(pixel_size, Vec2i(glm::round(window)));
    const float world_pixel = window.y / float(std::max(world.y, 1));
    const Vec2 on_window = control_size * UIReferencePresentation::get_scale(window);
    return glm::max(Vec2i(glm::round(on_window / std::max(world_pixel, 0.001f))), Vec2i(1));
}

// ---- From where it is seen

void ProfilePreview::reset_view() {
    // The root may be absent, which leaves the camera values to be reset all the same.
    if (auto* root = find<Node3D>("PreviewRoot")) root->set_yaw(float(FRONT_FACING_YAW));
    _yaw = 0;
    _pitch = DEFAULT_CAMERA_PITCH;
    _distance = DEFAULT_CAMERA_DISTANCE;
    _place_camera();
}

void ProfilePreview::_turn(double yaw, double pitch) {
    // fmod keeps the sign of its input, so a full turn is added first: from 0.1 a turn of -0.3
    // gives about 6.08 and not -0.2. The pitch is limited instead, which keeps the camera from
    // going over the top.
    _yaw = std::fmod(_yaw + yaw + 2 * PI, 2 * PI);
    _pitch = std::clamp(_pitch + pitch, -MOST_CAMERA_PITCH, MOST_CAMERA_PITCH);
    _place_camera();
}

void ProfilePreview::_place_camera() {
    if (!_camera) return;
    const Quat turn = yaw_rotation(float(_yaw)) * glm::angleAxis(float(-_pitch), Vec3(1, 0, 0));
    _camera->set_rotation(turn);
    // The turned offset sets the camera on a sphere around the target, and the same turn makes it
    // face inwards. With the default pitch 0.12 and distance 1.9 it sits about 0.23 above the
    // target.
    _camera->set_position(UP * float(CAMERA_TARGET_HEIGHT) + turn * Vec3(0, 0, float(_distance)));
}

void ProfilePreview::on_frame(double seconds) {
    StageBox::on_frame(seconds);
    // A drag must end when the stage is hidden, or it would go on taking every mouse movement.
    if (!is_visible_in_tree()) return _set_dragging(false);
    _blink(seconds);
    const double turn = _wanted_turn();
    // Multiplied by the time passed, so the speed does not depend on the frame rate: at 1.8
    // radians a second, half a second turns by 0.9.
    if (has_focus() && std::abs(turn) > 0.1) _turn(turn * keyboard_speed * seconds);
}

double ProfilePreview::_wanted_turn() const {
    constexpr double STICK_REST = 0.2;
    const Input& input = instance().input();
    const double stick =
        _controllers ? _controllers->get_role_axis(ControllerMappingManager::ROLE_RIGHT_STICK_X) : 0;
    // Beyond its rest zone the stick wins over the keys. Left and right held together cancel out.
    return std::abs(stick) > STICK_REST ? stick : input.strength("ui_right") - input.strength("ui_left");
}

void ProfilePreview::on_input(InputEvent& event) {
    if (event.type != InputEvent::Type::MOUSE_BUTTON || !event.pressed) return;
    const bool nearer = event.button == MouseButton::WHEEL_UP,
               farther = event.button == MouseButton::WHEEL_DOWN;
    if (event.button == MouseButton::RIGHT) {
        _set_dragging(true);
    } else if (event.shift && (nearer || farther)) {
        // From 1.9 six steps nearer lead to 1.06, and the seventh stops at the limit of 1.05.
        _distance = std::clamp(_distance + (nearer ? -CAMERA_ZOOM_STEP : CAMERA_ZOOM_STEP),
                               MIN_CAMERA_DISTANCE, MAX_CAMERA_DISTANCE);
        _place_camera();
    } else {
        // A wheel without shift stays unhandled and is left to others.
        return;
    }
    grab_focus();
    event.handled = true;
}

// While the button is held, the pointer may leave.
void ProfilePreview::_set_dragging(bool is_dragging) {
    // Switches the early input only on a real change, so on_frame may call this in every hidden
    // frame.
    if (std::exchange(_is_dragging, is_dragging) != is_dragging) set_first_input_enabled(is_dragging);
}

void ProfilePreview::on_first_input(InputEvent& event) {
    if (event.type == InputEvent::Type::MOUSE_BUTTON && event.button == MouseButton::RIGHT && !event.pressed)
        return _set_dragging(false);
    if (event.type != InputEvent::Type::MOUSE_MOTION) return;
    _turn(double(event.relative.x) * drag_sensitivity, double(event.relative.y) * drag_sensitivity);
    event.handled = true;
}
