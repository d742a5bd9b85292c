/*
 * Moves a player's avatar each tick and passes camera, look, guest input and replication on to
 * four parts that it owns. _mover decides where the motion comes from: this machine's input, a
 * guest's records, or the host's snapshots, which bypass the walking code altogether. On the first
 * two ways a tick takes the jump, settles pose and gravity, and then walks, so that velocity.y is
 * final before the body moves. on_ready() must have run before the belongings and the look are
 * used. A catch showcase borrows the avatar's yaw and the camera and gives both back when it ends.
 */
#include "game/player/Player.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/input/Input.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/ArtShopStock.h"
#include "game/economy/FishSaleService.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/player/CharacterCustomizationCatalog.h"
#include "game/player/GuestSteering.h"
#include "game/player/PlayerCamera.h"
#include "game/player/PlayerLook.h"
#include "game/player/PlayerReplication.h"
#include "game/player/PlayerVisualPresenter.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/progression/PlayerItemEffects.h"

namespace {

constexpr float GRAVITY = 9.8f; // units per second, per second

// Yaw 0 looks along -Z, hence the two minus signs: (0, 0, -1) gives 0 and (-1, 0, 0) gives a
// quarter turn, PI / 2.
float yaw_along(Vec3 direction) { return std::atan2(-direction.x, -direction.z); }

} // namespace

// The last two parts take *_look, so _look must stay declared before them in the class: members
// are built in that order, whatever the order here.
Player::Player()
    : _camera(std::make_unique<PlayerCamera>(*this)), _look(std::make_unique<PlayerLook>(*this)),
      _guest_steering(std::make_unique<GuestSteering>(*this, *_look)),
      _replication(std::make_unique<PlayerReplication>(*this, *_look)) {
    layer = 2;
    set_tick_enabled(true);
    set_frame_enabled(true);
    set_unused_input_enabled(true);
}

// Defined here because the header only declares the parts, and unique_ptr needs their full types
// to delete them.
Player::~Player() = default;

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
    // Goes through the setter and not straight to a member, so a loaded value also resets pose,
    // camera and replication.
    fields.add("local_control_enabled", &Player::set_local_control);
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
    // Each of these is looked up by its name among the nodes, so renaming a node there means
    // renaming it here too.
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
    // Bait can leave the bag by any way, so the equipped one is checked whenever the contents
    // change.
    if (bag) bag->contents_changed.connect(this, &Player::_unequip_missing_bait);

    _look->begin();
    // An appearance that was set before this point is kept; only an empty one gets the default.
    if (appearance_snapshot.empty())
        appearance_snapshot = PlayerVisualPresenter::catalog(instance()).default_snapshot();
    _present_appearance();
    _camera->begin();
    _camera->set_active(is_local_control_enabled());
}

void Player::on_leave() { _camera->end(); }

void Player::on_frame(double seconds) {
    // Another player's avatar has its look stepped too, but the camera follows only the player of
    // this machine.
    if (is_local_control_enabled()) _camera->step(seconds);
    _look->step(seconds);
}

void Player::on_unused_input(InputEvent& event) {
    // |= keeps a mark that the event already carries, even when the camera has no use for it.
    if (is_local_control_enabled() && is_camera_input_enabled()) event.handled |= _camera->take(event);
}

// ---- Walking

void Player::on_tick(double seconds) {
    // With nobody in charge the body isn't moved at all, so it doesn't fall either.
    if (_mover == Mover::NOBODY) return _stand_still();
    // The host's word replaces the simulation here: no gravity, no jump and no walking of its own
    // is added.
    if (_mover == Mover::HOST) return _replication->follow(seconds);
    if (_mover == Mover::GUEST) _guest_steering->wait_for_news();
    _replication->correct();
    // Asked before any of the returns below, so that a guest's request is taken and _can_jump is
    // brought up to date even on ticks in which the avatar sits or is being rescued.
    const bool jumps = _take_jump_request();
    const bool is_flying = is_local_control_enabled() && _camera->is_free();
    if (is_flying) _camera->fly(seconds);

    // A jump also gets it up: standing first lets the same tick go on to the jump below instead of
    // ending at the next line.
    if (jumps) set_pose(Pose::STANDING);
    // Returns without move(), so a posed or rescued avatar stays where it is even when there is no
    // floor under it.
    if (_pose != Pose::STANDING || _water_recovery_active) return _stand_still();

    if (is_flying) {
        if (!is_on_floor()) _fall(seconds, fall_gravity_multiplier);
    } else if (!is_on_floor()) {
        // It rises under 9.8 * 1.35 = 13.23 and falls under 9.8 * 2.35 = 23.03. Starting at 4.6, a
        // jump gets about 4.6 * 4.6 / (2 * 13.23) = 0.8 units high. A jump asked for in the air
        // ends up in this branch and has no effect on the speed.
        _fall(seconds, velocity.y > 0 ? upward_gravity_multiplier : fall_gravity_multiplier);
    } else if (jumps) {
        velocity.y = jump_velocity;
    }
    // Only the level part of the speed is dropped. move() still runs, so an avatar whose player
    // opens a menu in mid-air comes down.
    if (is_flying || !is_movement_enabled()) {
        velocity.x = velocity.z = 0;
        return move(seconds);
    }
    _walk(_steering(), seconds);
}

// Turns the axis by the camera's yaw into a direction in the world, and sets the level speed anew
// from it each tick, without any momentum. velocity.y is left as on_tick() made it.
void Player::_walk(const MovementInput& steering, double seconds) {
    const Vec3 wish = yaw_rotation(float(steering.camera_yaw)) * Vec3(steering.axis.x, 0, steering.axis.y);
    // normalize() divides by the length, so a resting stick must not get there: it would give no
    // number.
    const bool is_steered = glm::length(wish) > 1e-6f;
    const Vec3 direction = is_steered ? glm::normalize(wish) : Vec3(0);
    // The cap at 1 keeps a diagonal from being faster: (1, 1) has length 1.41 and counts as 1. A
    // stick pushed halfway walks at half speed, 1.125 of 2.25.
    const Vec3 walking = direction * gait_speed(steering) * std::min(glm::length(steering.axis), 1.0f);
    velocity = {walking.x, velocity.y, walking.z};
    // Turns by a share of what is left, and the exponential makes that share fit the length of the
    // tick: at 12 per second, a tick of 1/60 second covers 1 - exp(-0.2), about 18 percent.
    if (is_steered)
        _look->set_yaw(_look->yaw() +
                       _turn_toward(direction) * float(1 - std::exp(-body_rotation_speed * seconds)));
    move(seconds);
}

void Player::_fall(double seconds, float multiplier) { velocity.y -= GRAVITY * multiplier * float(seconds); }

bool Player::_take_jump_request() {
    // Taken even when the jump is refused below, so that an old request doesn't go off later.
    const bool is_sent = _guest_steering->take_jump();
    const bool is_pressed = is_local_control_enabled() && instance().input().was_pressed("jump");
    // The press that closes a menu isn't a jump as well.
    const bool could_jump = std::exchange(_can_jump, is_movement_enabled() && !_camera->is_free());
    if (!_can_jump || !could_jump) return false;
    // Told only when the press really lifts the avatar off, that is from the floor and not during
    // a rescue. A guest's jump isn't told again.
    if (is_pressed && is_on_floor() && !_water_recovery_active) _replication->tell_of_jump();
    return is_pressed || is_sent;
}

Vec2 Player::movement_axis() const {
    return instance().input().direction("move_left", "move_right", "move_forward", "move_backward");
}

// For a guest this is the input that its steering part holds at the moment. For the local player
// only the steering itself is filled in; capture_network_input() adds sequence, pose and position.
MovementInput Player::_steering() const {
    if (!is_local_control_enabled()) return _guest_steering->input();
    const Input& input = instance().input();
    return {.axis = movement_axis(),
            .camera_yaw = _camera->world_yaw(),
            .sprint = input.is_pressed("sprint"),
            .sneak = input.is_pressed("sneak"),
            .slow_walk = input.is_pressed("slow_walk")};
}

float Player::gait_speed(const MovementInput& steering) const {
    const float effect = item_effects ? float(item_effects->get_movement_multiplier()) : 1;
    // The slower gait wins when several keys are held: sneak and sprint together give 1.8 and not
    // 7.2. The effect multiplies whichever is chosen.
    return effect * (steering.sneak       ? sneak_speed
                     : steering.slow_walk ? slow_walk_speed
                     : steering.sprint    ? sprint_speed
                                          : walk_speed);
}

void Player::set_movement_enabled(bool enabled) {
    _movement.set_base(enabled);
    // The vertical speed stays, or switching movement off during a jump would stop the avatar in
    // the air for a moment.
    if (!enabled) velocity.x = velocity.z = 0;
}

void Player::hold_movement(std::string_view name) {
    _movement.hold(name);
    velocity.x = velocity.z = 0;
}

void Player::set_water_recovery_active(bool active) {
    _water_recovery_active = active;
    // Done on both switches, so that no speed from before the rescue is left over when it ends.
    _stand_still();
}

void Player::toggle_sitting() { toggle_pose(Pose::SITTING); }
bool Player::is_sitting() const { return _pose == Pose::SITTING; }

// The same pose twice means getting up. Only taking a pose asks the look, so standing up can't be
// refused.
void Player::toggle_pose(Pose pose) {
    if (_pose == pose)
        set_pose(Pose::STANDING);
    else if (_look->can_take(pose))
        set_pose(pose);
}

void Player::set_pose(Pose pose) {
    // Setting the pose it already has must change nothing, or the animation would start afresh
    // each time.
    if (std::exchange(_pose, pose) == pose) return;
    // Standing up keeps the velocity, since on_tick() does so in the middle of a jump.
    if (pose != Pose::STANDING) _stand_still();
    _look->restart_animation();
}

// Prefers where the visuals look, then the body. Either can be missing or point straight up or
// down, which leaves no level direction; FORWARD is the last resort, so the result has length 1 in
// any case.
Vec3 Player::get_facing_direction() const {
    const Node3D* visuals = _look->visuals();
    for (const Node3D* node : {visuals, static_cast<const Node3D*>(this)}) {
        const Vec3 ahead = node ? level(node->world_transform().forward()) : Vec3(0);
        if (glm::length(ahead) > 1e-4f) return glm::normalize(ahead);
    }
    return FORWARD;
}

float Player::_turn_toward(Vec3 direction) const {
    // The look's yaw counts from the body while the direction is in the world, so the body's yaw
    // is taken off first: with the body at 0.5, a direction at 0.7 asks for a look yaw of 0.2.
    return float(angle_between(_look->yaw(), yaw_along(direction) - yaw_of(world_transform().rotation)));
}

void Player::place_at(const Transform& place) {
    set_world_transform(place);
    // What belongs to the old place has to go along with it: the interpolation, the contact with
    // the floor, the speed, and how long a guest has been silent.
    end_interpolation();
    leave_floor();
    _stand_still();
    _guest_steering->forget_silence();
}

void Player::rescue_to(const Transform& place) {
    // For an avatar that isn't steered here the place is handed to the guest steering, and nothing
    // is moved in this call.
    if (!is_local_control_enabled()) return _guest_steering->rescue(place);
    place_at(place);
    _replication->expect_rescue();
}

void Player::begin_at(const Transform& place) {
    place_at(place);
    // Relative to the body, so 0 means straight along the rotation that place_at() has just given
    // it.
    _look->set_yaw(0);
    _camera->look_ahead();
}

// A new host gets it on its feet, with its camera behind it, and isn't told of old jumps.
void Player::set_local_control(bool enabled) {
    // Free flight and dragging end before the mover changes, so neither carries over to whoever
    // gets control next.
    _camera->set_free(false);
    _camera->stop_dragging();
    _mover = enabled ? Mover::PLAYER : Mover::NOBODY;
    set_pose(Pose::STANDING);
    _replication->forget_last_game();
    _camera->set_active(enabled);
}

// ---- Camera

void Player::set_camera_active(bool active) { _camera->set_active(active); }
void Player::watch(std::optional<Vec3> place) { _camera->watch(place); }
Camera* Player::get_gameplay_camera() const { return _camera->gameplay_camera(); }
void Player::set_controller_mapping_manager(ControllerMappingManager* mapping_manager) {
    _camera->set_controller(mapping_manager);
}

void Player::set_camera_input_enabled(bool enabled) {
    _camera_input.set_base(enabled);
    // A drag under way would otherwise outlast the moment in which input was still wanted.
    if (!enabled) _camera->stop_dragging();
}

void Player::hold_camera_input(std::string_view name) {
    _camera_input.hold(name);
    _camera->stop_dragging();
}

void Player::apply_camera_settings(double new_mouse_sensitivity, double new_controller_sensitivity,
                                   bool invert_vertical) {
    // Settings can hold any number, so both are brought into a usable range: 0.05 becomes 0.012
    // and 0 becomes 0.001.
    mouse_sensitivity = float(std::clamp(new_mouse_sensitivity, 0.001, 0.012));
    controller_camera_speed = float(std::clamp(new_controller_sensitivity, 0.5, 5.0));
    invert_camera_y = invert_vertical;
}

// ---- Between machines

void Player::configure_network_remote(bool authoritative_simulation) {
    // Must come first, as it sets the mover to NOBODY and clears what the last game left; the real
    // mover is put in after it.
    set_local_control(false);
    _mover = authoritative_simulation ? Mover::GUEST : Mover::HOST;
    _replication->forget_aim();
}

MovementInput Player::capture_network_input(int64_t sequence) {
    const bool may_walk = is_movement_enabled() && !_water_recovery_active && !_camera->is_free();
    // An avatar that may not walk still sends where the camera looks, but with an empty axis, so
    // the host lets it stand.
    MovementInput now = may_walk ? _steering() : MovementInput{.camera_yaw = _camera->world_yaw()};
    now.sequence = sequence;
    now.pose = _pose;
    now.position = world_position();
    // Left out while it walks, as the turn then follows from axis and camera, and during a
    // showcase, when the avatar faces the camera only for its own player's sake.
    if (now.axis == Vec2(0) && !_rotation_before_showcase) now.yaw = _look->yaw();
    return _replication->capture(now, may_walk);
}

MovementSnapshot Player::make_network_snapshot(int64_t peer_id) const {
    // The values are given by position, so their order must match the members of MovementSnapshot.
    // The sequence of the guest's present input serves as the acknowledgement.
    return {
        peer_id, _guest_steering->input().sequence, world_position(), velocity, _look->yaw(), is_on_floor(),
        _pose};
}

void Player::apply_authoritative_network_input(const MovementInput& input) { _guest_steering->hear(input); }
void Player::push_network_snapshot(const MovementSnapshot& snapshot) { _replication->aim(snapshot); }
void Player::apply_local_prediction_correction(const MovementSnapshot& snapshot) {
    _replication->compare(snapshot);
}
void Player::apply_network_teleport(const MovementSnapshot& snapshot) { _replication->teleport(snapshot); }

// ---- Look

void Player::apply_appearance_snapshot(const Value& snapshot) {
    // Validation comes before to_dictionary() is dereferenced below. Outside a game there is no
    // catalog to check against, so the call does nothing.
    if (!game() || !PlayerVisualPresenter::catalog(*game()).validate_snapshot(snapshot)) return;
    appearance_snapshot = *snapshot.to_dictionary();
    _present_appearance();
}

Vec3 Player::get_chat_anchor_position() { return _look->chat_anchor(); }

void Player::_present_appearance() { _look->present(appearance_snapshot, _fighting_visual_active); }

double Player::get_character_visual_scale() const {
    const Value* scale = appearance_snapshot.find(CharacterCustomizationCatalog::SCALE_CATEGORY_ID);
    // Without a scale entry an empty Value goes in, and character_scale() decides what that means.
    return CharacterCustomizationCatalog::character_scale(scale ? *scale : Value());
}

void Player::set_fighting_visual(bool active) {
    // Presents anew only on a real change, so callers may repeat the same value.
    if (std::exchange(_fighting_visual_active, active) != active) _present_appearance();
}

void Player::set_remote_presentation_visible(bool value) {
    // The player's own avatar can't be hidden this way. For others the wish is stored even when
    // there are no visuals yet.
    if (is_local_control_enabled()) return;
    _remote_presentation_visible = value;
    if (_look->visuals()) _look->visuals()->set_visible(value);
}

void Player::set_remote_recovery_presentation(bool active) {
    if (!is_local_control_enabled()) _look->set_bobbing(active);
}

// ---- In its hand

Node3D* Player::get_fishing_rod() const { return _look->rod(); }
Node3D* Player::get_fishing_rod_tip() const { return _look->rod_tip(); }
void Player::set_active_item_is_rod(bool active_is_rod) { _look->show_rod(active_is_rod); }
void Player::set_active_art_kit(const std::string& icon, bool should_show) {
    _look->show_art_kit(icon, should_show);
}
void Player::set_held_fish(const FishData* fish, double display_scale, bool should_show) {
    _look->hold_up(should_show ? fish : nullptr, display_scale);
}

Vec3 Player::get_cast_origin_position() const {
    const auto* origin = find<Node3D>("CastOrigin");
    return origin ? origin->world_position() : get_body_center_position();
}

void Player::hold_item(const ItemData* item) {
    // Both are set each time, so choosing one puts the other away, and null puts away both.
    set_active_item_is_rod(item && item->category == ItemData::ROD);
    set_active_art_kit(item ? item->icon : "", item && item->item_id == ArtShopStock::ART_KIT_ITEM_ID);
}

// ---- Bait

bool Player::equip_bait(const ItemData* item) {
    // A refusal leaves the bait equipped so far as it is and tells nobody.
    if (!item || !item->is_bait() || !bag || !bag->owns_item(item->item_id)) return false;
    active_bait_id = item->item_id;
    active_bait_changed.emit(active_bait_id);
    return true;
}

void Player::unequip_bait() {
    // Nothing is emitted when there was no bait, so listeners hear only of real changes.
    if (active_bait_id.empty()) return;
    active_bait_id.clear();
    active_bait_changed.emit(active_bait_id);
}

void Player::_unequip_missing_bait() {
    // Runs only from the bag's own signal, so bag is there.
    if (!active_bait_id.empty() && !bag->owns_item(active_bait_id)) unequip_bait();
}

// ---- Showing a catch

void Player::begin_catch_showcase(const FishCatch* fish_catch) {
    if (!fish_catch || !fish_catch->is_valid()) return;
    _showcase_restore.stop();
    // A second showcase can begin before the first is undone. The rotation from before the first
    // is then kept, not the one already turned to the camera.
    if (!_rotation_before_showcase && _look->visuals())
        _rotation_before_showcase = _look->visuals()->rotation();
    _turn_to_camera(_camera->begin_showcase());
    _look->show_catch(*fish_catch);
}

void Player::_turn_to_camera(Vec3 point) {
    _showcase_turn.stop();
    Node3D* visuals = _look->visuals();
    if (!visuals) return;
    const Vec3 direction = level(point - visuals->world_position());
    // A point right above or below gives no direction to turn to, so the avatar stays as it is.
    if (glm::length(direction) < 1e-4f) return;
    // Start and turn are fixed once and copied into the animation, so each step counts from the
    // start: from 0.2 with a turn of 1, part 0.5 gives 0.7.
    const float yaw = _look->yaw(), turn = _turn_toward(direction);
    _showcase_turn = animate().progress(
        std::max(showcase_turn_duration, 0.05),
        [=, this](double part) { _look->set_yaw(yaw + turn * float(part)); }, Curve::QUADRATIC_IN_OUT);
}

void Player::begin_remote_catch_showcase(const FishCatch* fish_catch) {
    if (is_local_control_enabled() || !fish_catch || !fish_catch->is_valid()) return;
    // Clears a catch still on show at once, before the new one is held up.
    end_catch_showcase({}, true);
    _look->show_catch(*fish_catch);
}

void Player::end_catch_showcase(std::function<void()> restored_callback, bool immediate) {
    // The turn and the restoring both set the yaw, so the old animations must stop before a new
    // one starts.
    _showcase_turn.stop();
    _camera->stop_moving();
    _showcase_restore.stop();
    _look->hide_catch();
    // Restores first and calls back after, so the callback finds the avatar and camera back to
    // normal and may begin another showcase.
    const auto finish = [this, restored_callback = std::move(restored_callback)] {
        _finish_restore();
        if (restored_callback) restored_callback();
    };
    // With nothing to bring back, the callback runs within this very call and not some frames
    // later.
    if (immediate || (!_rotation_before_showcase && !_camera->is_showing())) return finish();

    _showcase_restore = animate();
    if (_rotation_before_showcase) {
        const float yaw = _look->yaw(), turn = float(angle_between(yaw, yaw_of(*_rotation_before_showcase)));
        _showcase_restore.progress(
            std::max(showcase_restore_duration, 0.05),
            [=, this](double part) { _look->set_yaw(yaw + turn * float(part)); }, Curve::QUADRATIC_IN_OUT);
    }
    // The camera's way joins the same animation as the turn, so finish waits for both.
    _camera->add_way_back(_showcase_restore);
    _showcase_restore.finished(finish);
}

void Player::_finish_restore() {
    // Puts back the whole rotation, where the animation only set the yaw. It was stored only when
    // there were visuals, which is why they aren't tested here.
    if (_rotation_before_showcase) _look->visuals()->set_rotation(*_rotation_before_showcase);
    _rotation_before_showcase.reset();
    _camera->finish_showcase();
}

void Player::_stand_upright() {
    // Ends at once, so the stored rotation is back before the yaw is read below.
    end_catch_showcase({}, true);
    _look->set_yaw(_look->yaw());
}
