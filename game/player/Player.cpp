#include "game/player/Player.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/input/Input.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/ArtShopStock.h"
#include "game/economy/FishSaleService.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/player/CharacterCustomizationCatalog.h"
#include "game/player/PlayerVisualPresenter.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/progression/PlayerItemEffects.h"

namespace {

constexpr float GRAVITY = 9.8f;                     // units per second, per second
constexpr double TELEPORT_PATIENCE = 2;             // seconds
constexpr int JUMP_PATIENCE = 15;                   // ticks
constexpr double POSITION_RATE = 12, YAW_RATE = 14; // per second, toward a snapshot

float weight(double rate, double seconds) { return float(1 - std::exp(-rate * seconds)); }
Vec3 level(Vec3 vector) { return {vector.x, 0, vector.z}; }
float yaw_along(Vec3 direction) { return std::atan2(-direction.x, -direction.z); }

} // namespace

Player::Player() {
    layer = 2;
    set_tick_enabled(true);
    set_frame_enabled(true);
    set_unused_input_enabled(true);
}

void Player::describe(Fields& fields) {
    CharacterBody::describe(fields);
    fields.add("walk_speed", &Player::walk_speed);
    fields.add("sprint_speed", &Player::sprint_speed);
    fields.add("sneak_speed", &Player::sneak_speed);
    fields.add("slow_walk_speed", &Player::slow_walk_speed);
    fields.add("jump_velocity", &Player::jump_velocity);
    fields.add("upward_gravity_multiplier", &Player::upward_gravity_multiplier);
    fields.add("fall_gravity_multiplier", &Player::fall_gravity_multiplier);
    fields.add("body_center_height", &Player::body_center_height);
    fields.add("body_rotation_speed", &Player::body_rotation_speed);
    fields.add("local_control_enabled", &Player::local_control_enabled);
    fields.add("mouse_sensitivity", &Player::mouse_sensitivity);
    fields.add("controller_camera_speed", &Player::controller_camera_speed);
    fields.add("controller_camera_deadzone", &Player::controller_camera_deadzone);
    fields.add("invert_camera_y", &Player::invert_camera_y);
    fields.add("minimum_pitch_degrees", &Player::minimum_pitch_degrees);
    fields.add("maximum_pitch_degrees", &Player::maximum_pitch_degrees);
    fields.add("minimum_zoom", &Player::minimum_zoom);
    fields.add("maximum_zoom", &Player::maximum_zoom);
    fields.add("zoom_step", &Player::zoom_step);
    fields.add("zoom_smoothing", &Player::zoom_smoothing);
    fields.add("controller_zoom_speed", &Player::controller_zoom_speed);
    fields.add("controller_trigger_threshold", &Player::controller_trigger_threshold);
    fields.add("free_camera_speed", &Player::free_camera_speed);
    fields.add("free_camera_sprint_multiplier", &Player::free_camera_sprint_multiplier);
    fields.add("reel_speed", &Player::reel_speed);
    fields.add("showcase_turn_duration", &Player::showcase_turn_duration);
    fields.add("showcase_restore_duration", &Player::showcase_restore_duration);
    fields.add("showcase_camera_transition_duration", &Player::showcase_camera_transition_duration);
    fields.add("showcase_camera_yaw_offset", &Player::showcase_camera_yaw_offset);
    fields.add("showcase_camera_pitch", &Player::showcase_camera_pitch);
    fields.add("showcase_camera_zoom_distance", &Player::showcase_camera_zoom_distance);
    fields.add("showcase_camera_target_height", &Player::showcase_camera_target_height);
    fields.add("catch_presentation_base_scale", &Player::catch_presentation_base_scale);
}

void Player::on_ready() {
    inventory = find<FishInventory>("Inventory");
    collection_log = find<CollectionLog>("CollectionLog");
    wallet = find<PlayerWallet>("Wallet");
    fish_sale_service = find<FishSaleService>("FishSaleService");
    bag = find<PlayerBag>("Bag");
    hotbar = find<PlayerHotbar>("Hotbar");
    fishing_upgrades = find<PlayerFishingUpgrades>("FishingUpgrades");
    item_effects = find<PlayerItemEffects>("ItemEffects");
    cooler_capacity = find<PlayerCoolerCapacity>("CoolerCapacity");
    art_unlocks = find<PlayerArtUnlocks>("ArtUnlocks");
    experience = find<PlayerExperience>("Experience");
    if (bag) bag->contents_changed.connect(this, &Player::_unequip_missing_bait);

    _look.begin();
    if (appearance_snapshot.empty())
        appearance_snapshot = PlayerVisualPresenter::catalog(instance()).default_snapshot();
    _present_appearance();
    _camera.begin();
    _camera.set_active(local_control_enabled);
}

void Player::on_frame(double seconds) {
    if (local_control_enabled) _camera.step(seconds);
    _look.step(seconds);
}

void Player::on_unused_input(InputEvent& event) {
    if (local_control_enabled && is_camera_input_enabled()) event.handled |= _camera.take(event);
}

// ---- Walking

void Player::on_tick(double seconds) {
    if (_network_interpolation_enabled) return _follow_snapshots(seconds);
    _correct_position();
    const bool jumps = _take_jump_request();
    const bool is_flying = local_control_enabled && _camera.is_free();
    if (is_flying) _camera.fly(seconds);

    if (_sitting && jumps) _set_sitting(false, local_control_enabled);
    if (_sitting || _water_recovery_active) return _stand_still();

    if (is_flying) {
        if (!is_on_floor()) _fall(seconds, fall_gravity_multiplier);
    } else if (!is_on_floor()) {
        _fall(seconds, velocity.y > 0 ? upward_gravity_multiplier : fall_gravity_multiplier);
    } else if (jumps) {
        velocity.y = jump_velocity;
    }
    if (is_flying || !is_movement_enabled()) {
        velocity.x = velocity.z = 0;
        return move(seconds);
    }
    if (local_control_enabled || _network_authoritative_simulation)
        _walk(_steering(), seconds);
    else
        velocity.x = velocity.z = 0;
}

void Player::_walk(const Steering& steering, double seconds) {
    const Vec3 wish = level(steering.frame * Vec3(steering.axis.x, 0, steering.axis.y));
    const bool is_steered = glm::length(wish) > 1e-6f;
    const Vec3 direction = is_steered ? glm::normalize(wish) : Vec3(0);
    const float effect = item_effects ? float(item_effects->get_movement_multiplier()) : 1;
    const Vec3 walking =
        direction * _gait_speed(steering) * effect * std::min(glm::length(steering.axis), 1.0f);
    velocity = {walking.x, velocity.y, walking.z};
    if (is_steered) _turn_visuals_toward(direction, weight(body_rotation_speed, seconds));
    move(seconds);
}

void Player::_fall(double seconds, float multiplier) { velocity.y -= GRAVITY * multiplier * float(seconds); }

bool Player::_take_jump_request() {
    const bool is_sent = is_on_floor() && _network_jump_patience > 0;
    _network_jump_patience = is_sent ? 0 : std::max(_network_jump_patience - 1, 0);
    const bool is_pressed = local_control_enabled && instance().input().was_pressed("jump");
    // The press that closes a menu isn't a jump as well.
    const bool could_jump = std::exchange(_can_jump, is_movement_enabled() && !_camera.is_free());
    if (!_can_jump || !could_jump) return false;
    _jump_to_send |= is_pressed && is_on_floor() && !_water_recovery_active;
    return is_pressed || (_network_authoritative_simulation && is_sent);
}

Vec2 Player::movement_axis() const {
    return instance().input().direction("move_left", "move_right", "move_forward", "move_backward");
}

Player::Steering Player::_steering() const {
    if (!local_control_enabled) return _network_steering;
    const Input& input = instance().input();
    return {movement_axis(), _camera.walking_frame(), input.is_pressed("sprint"), input.is_pressed("sneak"),
            input.is_pressed("slow_walk")};
}

float Player::_gait_speed(const Steering& steering) const {
    if (steering.sneak) return sneak_speed;
    if (steering.slow_walk) return slow_walk_speed;
    return steering.sprint ? sprint_speed : walk_speed;
}

void Player::set_movement_enabled(bool enabled) {
    _movement.set_base(enabled);
    if (!enabled) velocity.x = velocity.z = 0;
}

void Player::hold_movement(std::string_view name) {
    _movement.hold(name);
    velocity.x = velocity.z = 0;
}

void Player::set_water_recovery_active(bool active) {
    _water_recovery_active = active;
    _stand_still();
}

void Player::toggle_sitting() {
    if (_sitting || _look.can_sit()) _set_sitting(!_sitting, local_control_enabled);
}

void Player::_set_sitting(bool sitting, bool is_local_intent) {
    if (std::exchange(_sitting, sitting) == sitting) return;
    if (sitting) _stand_still();
    if (is_local_intent) {
        _sitting_intent_pending = true;
        _sitting_intent_sequence = -1;
    }
    _look.restart_animation();
}

Vec3 Player::get_facing_direction() const {
    const Node3D* visuals = _look.visuals();
    for (const Node3D* node : {visuals, static_cast<const Node3D*>(this)}) {
        const Vec3 ahead = node ? level(node->world_transform().forward()) : Vec3(0);
        if (glm::length(ahead) > 1e-4f) return glm::normalize(ahead);
    }
    return FORWARD;
}

void Player::_turn_visuals_toward(Vec3 direction, float weight) {
    const float yaw = _visual_yaw(), wanted = yaw_along(direction) - yaw_of(world_transform().rotation);
    _set_visual_yaw(yaw + float(angle_between(yaw, wanted)) * weight);
}

float Player::_visual_yaw() const { return _look.visuals() ? _look.visuals()->yaw() : 0; }
void Player::_set_visual_yaw(float yaw) {
    if (_look.visuals()) _look.visuals()->set_yaw(yaw);
}

void Player::place_at(const Transform& place) {
    set_world_transform(place);
    end_interpolation();
    leave_floor();
    _stand_still();
}

void Player::set_local_control(bool enabled) {
    if (!enabled) {
        _camera.set_free(false);
        _camera.stop_dragging();
    }
    local_control_enabled = enabled;
    _jump_to_send = false; // a new host isn't told of old jumps
    _camera.set_active(enabled);
}

// ---- Camera

void Player::set_camera_input_enabled(bool enabled) {
    _camera_input.set_base(enabled);
    if (!enabled) _camera.stop_dragging();
}

void Player::hold_camera_input(std::string_view name) {
    _camera_input.hold(name);
    _camera.stop_dragging();
}

void Player::apply_camera_settings(double new_mouse_sensitivity, double new_controller_sensitivity,
                                   bool invert_vertical) {
    mouse_sensitivity = float(std::clamp(new_mouse_sensitivity, 0.001, 0.012));
    controller_camera_speed = float(std::clamp(new_controller_sensitivity, 0.5, 5.0));
    invert_camera_y = invert_vertical;
}

// ---- Between machines

void Player::configure_network_remote(bool authoritative_simulation) {
    set_local_control(false);
    _network_authoritative_simulation = authoritative_simulation;
    _network_interpolation_enabled = !authoritative_simulation;
    _network_target.reset();
}

MovementInput Player::capture_network_input(int64_t sequence) {
    if (_sitting_intent_pending && _sitting_intent_sequence < 0) _sitting_intent_sequence = sequence;
    _predicted_path.add(sequence, world_position());
    const bool is_neutral = !is_movement_enabled() || _water_recovery_active || _camera.is_free();
    const Steering steering = is_neutral ? Steering() : _steering();
    // Records get lost. So the next ones tell of the jump again, by the number of the first.
    constexpr int64_t TIMES_TOLD = 8;
    if (std::exchange(_jump_to_send, false)) _last_jump = sequence;
    const bool jumps = _last_jump > 0 && sequence < _last_jump + TIMES_TOLD && !is_neutral;
    return {.sequence = sequence,
            .axis = steering.axis,
            .camera_yaw = _camera.world_yaw(),
            .jump = jumps,
            .sprint = steering.sprint,
            .sneak = steering.sneak,
            .slow_walk = steering.slow_walk,
            .sitting = _sitting,
            .jump_sequence = jumps ? std::optional(_last_jump) : std::nullopt};
}

void Player::apply_authoritative_network_input(const MovementInput& input) {
    if (input.sequence <= _last_network_input_sequence) return;
    _last_network_input_sequence = input.sequence;
    const Vec2 way = glm::length(input.axis) > 1 ? glm::normalize(input.axis) : input.axis;
    _network_steering = {way, yaw_rotation(float(input.camera_yaw)), input.sprint, input.sneak,
                         input.slow_walk};
    const int64_t jump = input.jump ? input.jump_sequence.value_or(input.sequence) : 0;
    if (jump > _last_jump) {
        _last_jump = jump;
        _network_jump_patience = JUMP_PATIENCE;
    }
    _set_sitting(input.sitting, false);
}

MovementSnapshot Player::make_network_snapshot(int64_t peer_id) const {
    return {peer_id, _last_network_input_sequence, world_position(), velocity, _visual_yaw(), is_on_floor(),
            _sitting};
}

void Player::_take_snapshot_place(const MovementSnapshot& snapshot) {
    set_world_position(snapshot.position);
    end_interpolation();
    leave_floor();
    velocity = snapshot.velocity;
    _set_visual_yaw(snapshot.visual_yaw);
    if (_look.visuals()) _look.visuals()->end_interpolation();
}

void Player::push_network_snapshot(const MovementSnapshot& snapshot) {
    if (!_network_target) _take_snapshot_place(snapshot);
    _network_target = snapshot;
    _set_sitting(snapshot.sitting, false);
}

void Player::_follow_snapshots(double seconds) {
    if (!_network_target) return;
    set_world_position(glm::mix(world_position(), _network_target->position, weight(POSITION_RATE, seconds)));
    velocity = _network_target->velocity;
    const float yaw = _visual_yaw();
    _set_visual_yaw(yaw + float(angle_between(yaw, _network_target->visual_yaw)) * weight(YAW_RATE, seconds));
}

void Player::apply_local_prediction_correction(const MovementSnapshot& snapshot) {
    if (_sitting_intent_pending && _sitting_intent_sequence >= 0 &&
        snapshot.acknowledged_input >= _sitting_intent_sequence) {
        _sitting_intent_pending = false;
        _sitting_intent_sequence = -1;
    }
    if (!_sitting_intent_pending) _set_sitting(snapshot.sitting, false);
    // The host's view is older than a rescue that runs here or has just put the avatar ashore.
    if (_water_recovery_active || instance().clock().seconds() < _teleport_expected_until) return;
    _correction = _predicted_path.error(snapshot.acknowledged_input, snapshot.position, world_position());
}

// In the tick, so that it isn't seen as a jerk.
void Player::_correct_position() {
    constexpr float TOO_FAR = 2, CLOSE_ENOUGH = 0.05f, PULL = 0.18f;
    const Vec3 way = std::exchange(_correction, std::nullopt).value_or(Vec3(0));
    const float distance = glm::length(way);
    if (distance <= CLOSE_ENOUGH) return;
    const Vec3 step = way * (distance > TOO_FAR ? 1 : PULL);
    set_world_position(world_position() + step);
    _predicted_path.shift(step);
    if (distance > TOO_FAR) end_interpolation();
}

void Player::apply_network_teleport(const MovementSnapshot& snapshot) {
    _take_snapshot_place(snapshot);
    _network_target = snapshot;
    _correction.reset();
    _predicted_path.leap(snapshot.position);
    _teleport_expected_until = 0;
    _set_sitting(snapshot.sitting, false);
}

void Player::expect_teleport() {
    _correction.reset();
    _teleport_expected_until = instance().clock().seconds() + TELEPORT_PATIENCE;
}

// ---- Look

void Player::apply_appearance_snapshot(const Value& snapshot) {
    if (!game() || !PlayerVisualPresenter::catalog(*game()).validate_snapshot(snapshot)) return;
    appearance_snapshot = *snapshot.to_dictionary();
    _present_appearance();
}

void Player::_present_appearance() { _look.present(appearance_snapshot, _fighting_visual_active); }

double Player::get_character_visual_scale() const {
    const Value* scale = appearance_snapshot.find(CharacterCustomizationCatalog::SCALE_CATEGORY_ID);
    return CharacterCustomizationCatalog::character_scale(scale ? *scale : Value());
}

void Player::set_fighting_visual(bool active) {
    if (std::exchange(_fighting_visual_active, active) != active) _present_appearance();
}

void Player::set_remote_presentation_visible(bool value) {
    if (local_control_enabled) return;
    _remote_presentation_visible = value;
    if (_look.visuals()) _look.visuals()->set_visible(value);
}

void Player::set_remote_recovery_presentation(bool active) {
    if (!local_control_enabled) _look.set_bobbing(active);
}

Vec3 Player::get_cast_origin_position() const {
    const auto* origin = find<Node3D>("CastOrigin");
    return origin ? origin->world_position() : get_body_center_position();
}

void Player::hold_item(const ItemData* item) {
    set_active_item_is_rod(item && item->category == ItemData::ROD);
    set_active_art_kit(item ? item->icon : "", item && item->item_id == ArtShopStock::ART_KIT_ITEM_ID);
}

// ---- Bait

bool Player::equip_bait(const ItemData* item) {
    if (!item || !item->is_bait() || !bag || !bag->owns_item(item->item_id)) return false;
    active_bait_id = item->item_id;
    active_bait_changed.emit(active_bait_id);
    return true;
}

void Player::unequip_bait() {
    if (active_bait_id.empty()) return;
    active_bait_id.clear();
    active_bait_changed.emit(active_bait_id);
}

void Player::_unequip_missing_bait() {
    if (!active_bait_id.empty() && !bag->owns_item(active_bait_id)) unequip_bait();
}

// ---- Showing a catch

void Player::begin_catch_showcase(const FishCatch* fish_catch) {
    if (!fish_catch || !fish_catch->is_valid()) return;
    _showcase_restore.stop();
    if (!_rotation_before_showcase && _look.visuals())
        _rotation_before_showcase = _look.visuals()->rotation();
    _turn_to_camera(_camera.begin_showcase());
    _look.show_catch(*fish_catch);
}

void Player::_turn_to_camera(Vec3 point) {
    _showcase_turn.stop();
    Node3D* visuals = _look.visuals();
    if (!visuals) return;
    const Vec3 direction = level(point - visuals->world_position());
    if (glm::length(direction) < 1e-4f) return;
    const float yaw = _visual_yaw(), wanted = yaw_along(direction) - yaw_of(world_transform().rotation);
    const float turn = float(angle_between(yaw, wanted));
    _showcase_turn = animate().progress(
        std::max(showcase_turn_duration, 0.05),
        [=, this](double part) { _set_visual_yaw(yaw + turn * float(part)); }, Curve::QUADRATIC_IN_OUT);
}

void Player::begin_remote_catch_showcase(const FishCatch* fish_catch) {
    if (local_control_enabled || !fish_catch || !fish_catch->is_valid()) return;
    end_catch_showcase({}, true);
    _look.show_catch(*fish_catch);
}

void Player::end_catch_showcase(std::function<void()> restored_callback, bool immediate) {
    _showcase_turn.stop();
    _camera.stop_moving();
    _showcase_restore.stop();
    _look.hide_catch();
    const auto finish = [this, restored_callback = std::move(restored_callback)] {
        _finish_restore();
        if (restored_callback) restored_callback();
    };
    if (immediate || (!_rotation_before_showcase && !_camera.is_showing())) return finish();

    _showcase_restore = animate();
    if (_rotation_before_showcase) {
        const float yaw = _visual_yaw(), turn = float(angle_between(yaw, yaw_of(*_rotation_before_showcase)));
        _showcase_restore.progress(
            std::max(showcase_restore_duration, 0.05),
            [=, this](double part) { _set_visual_yaw(yaw + turn * float(part)); }, Curve::QUADRATIC_IN_OUT);
    }
    _camera.add_way_back(_showcase_restore);
    _showcase_restore.finished(finish);
}

void Player::_finish_restore() {
    if (_rotation_before_showcase) _look.visuals()->set_rotation(*_rotation_before_showcase);
    _rotation_before_showcase.reset();
    _camera.finish_showcase();
}

void Player::_stand_upright() {
    end_catch_showcase({}, true);
    _set_visual_yaw(_visual_yaw());
}
