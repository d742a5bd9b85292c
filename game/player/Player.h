#pragma once

#include "engine/core/Animation.h"
#include "engine/core/Value.h"
#include "engine/physics/CharacterBody.h"
#include "game/player/Belongings.h"
#include "game/player/HeldSwitch.h"

class Camera;
class ControllerMappingManager;
class GuestSteering;
class PlayerCamera;
class PlayerLook;
class PlayerReplication;
enum class Pose : int;
struct FishCatch;
struct FishData;
struct ItemData;
struct MovementInput;
struct MovementSnapshot;

// An animal on the island and everything that its player owns. How he sees the world, what others see of him
// and what goes between machines are parts of their own.
class Player : public CharacterBody, public Belongings {
public:
    Player();
    ~Player() override;
    static void describe(Fields& fields);

    // Who moves it on this machine: the one who sits here; on the host a joined player, by what his game
    // sends; and for a joined player the host, by what it tells of everybody else.
    enum class Mover : int { NOBODY, PLAYER, GUEST, HOST };

    static constexpr std::string_view CHARACTER_IDLE_ANIMATION = "idle",
                                      CHARACTER_IDLE_SHOW_ANIMATION = "idle_show",
                                      CHARACTER_IDLE_SIT_ANIMATION = "idle_sit",
                                      CHARACTER_IDLE_SIT_SHOW_ANIMATION = "idle_sit_show",
                                      CHARACTER_WALKING_ANIMATION = "walking",
                                      CHARACTER_WALKING_SHOW_ANIMATION = "walking_show";
    static constexpr std::string_view FIGHTING_EYES_ID = "alligator_eyes";
    static constexpr double BASE_REEL_SPEED = 0.16;

    double reel_speed = BASE_REEL_SPEED;

    std::string active_bait_id; // empty when there is none
    Signal<const std::string&> active_bait_changed;
    // False when the bag doesn't hold such a bait.
    bool equip_bait(const ItemData* item);
    void unequip_bait();

    // ---- Walking

    float walk_speed = 2.25f, sprint_speed = 7.2f, sneak_speed = 1.8f,
          slow_walk_speed = 2.9f; // units per second
    float jump_velocity = 4.6f;
    float upward_gravity_multiplier = 1.35f, fall_gravity_multiplier = 2.35f;
    float body_center_height = 0.9f;
    float body_rotation_speed = 12; // per second, toward where it walks

    // Walks and turns the camera while this is on and nobody holds it. Only entering and leaving the game
    // sets it.
    void set_movement_enabled(bool enabled);
    void hold_movement(std::string_view name);
    void release_movement(std::string_view name) { _movement.release(name); }
    bool is_movement_enabled() const { return _movement.is_on(); }

    // While it is rescued it stays exactly where the rescue puts it.
    void set_water_recovery_active(bool active);
    bool is_water_recovery_active() const { return _water_recovery_active; }
    // Takes a pose that the animal knows, or stands up from it.
    void toggle_pose(Pose pose);
    void toggle_sitting();
    bool is_sitting() const;
    Pose pose() const { return _pose; }
    void set_pose(Pose pose); // as its player's own game says

    // Level, of length 1. The body itself never turns.
    Vec3 get_facing_direction() const;
    Vec3 get_body_center_position() const { return world_position() + UP * body_center_height; }
    float get_body_center_height() const { return body_center_height; }
    // In units per second, with what he has drunk.
    float gait_speed(const MovementInput& steering) const;
    // To another place, at rest.
    void place_at(const Transform& place);
    // Out of the water. His own machine does so at once, the host when it hears of it.
    void rescue_to(const Transform& place);
    // To another place, and it looks straight ahead, as does its player.
    void begin_at(const Transform& place);
    // To the right and backward, as the player of this machine steers now.
    Vec2 movement_axis() const;

    bool is_local_control_enabled() const { return _mover == Mover::PLAYER; }
    void set_local_control(bool enabled);

    // ---- The camera of this machine's player

    float mouse_sensitivity = 0.005f;     // radians per pixel
    float controller_camera_speed = 2.5f; // radians per second
    float controller_camera_deadzone = 0.2f;
    bool invert_camera_y = false;
    float minimum_pitch_degrees = -65, maximum_pitch_degrees = 45;
    float minimum_zoom = 2, maximum_zoom = 8, zoom_step = 0.75f, zoom_smoothing = 12;
    float controller_zoom_speed = 4, controller_trigger_threshold = 0.55f;
    float free_camera_speed = 10, free_camera_sprint_multiplier = 3;

    void set_camera_input_enabled(bool enabled);
    void hold_camera_input(std::string_view name);
    void release_camera_input(std::string_view name) { _camera_input.release(name); }
    bool is_camera_input_enabled() const { return _camera_input.is_on(); }
    void set_camera_active(bool active);
    void apply_camera_settings(double new_mouse_sensitivity, double new_controller_sensitivity,
                               bool invert_vertical);
    // Whose stick turns the camera. Without one it is that of the first controller.
    void set_controller_mapping_manager(ControllerMappingManager* mapping_manager);
    // While something there matters, which the animal itself would hide.
    void watch(std::optional<Vec3> place);
    Camera* get_gameplay_camera() const;

    // ---- Between machines

    void set_network_peer_id(int64_t peer_id) { _network_peer_id = peer_id; }
    int64_t get_network_peer_id() const { return _network_peer_id; }
    // Another machine's player: simulated here on the host, and shown as the host tells everywhere else.
    void configure_network_remote(bool authoritative_simulation);
    // What this machine's player does, for the host.
    MovementInput capture_network_input(int64_t sequence);
    void apply_authoritative_network_input(const MovementInput& input);
    MovementSnapshot make_network_snapshot(int64_t peer_id) const;
    // How the host sees another player's avatar, and this machine's own.
    void push_network_snapshot(const MovementSnapshot& snapshot);
    void apply_local_prediction_correction(const MovementSnapshot& snapshot);
    void apply_network_teleport(const MovementSnapshot& snapshot);

    // ---- Look and voice

    Dictionary appearance_snapshot;
    std::string animalese_voice_id = "natural";
    // One that isn't sound changes nothing.
    void apply_appearance_snapshot(const Value& snapshot);
    double get_character_visual_scale() const;
    // The face of somebody who fights a fish.
    void set_fighting_visual(bool active);
    void apply_animalese_voice_id(std::string voice_id) { animalese_voice_id = std::move(voice_id); }
    const std::string& get_animalese_voice_id() const { return animalese_voice_id; }
    // Above its head.
    Vec3 get_chat_anchor_position();

    // Others can be hidden, and bob while they are rescued.
    void set_remote_presentation_visible(bool value);
    bool is_remote_presentation_visible() const { return _remote_presentation_visible; }
    void set_remote_recovery_presentation(bool active);

    // ---- In its hand

    Node3D* get_fishing_rod() const;
    Node3D* get_fishing_rod_tip() const;
    Vec3 get_cast_origin_position() const;
    void set_active_item_is_rod(bool active_is_rod);
    void set_active_art_kit(const std::string& icon, bool should_show);
    // What the hotbar has selected; none for an empty hand.
    void hold_item(const ItemData* item);
    void set_held_fish(const FishData* fish, double display_scale, bool should_show);

    // ---- Showing a catch

    double showcase_turn_duration = 0.28, showcase_restore_duration = 0.24,
           showcase_camera_transition_duration = 0.42;
    float showcase_camera_yaw_offset = 180, showcase_camera_pitch = -8; // in degrees
    float showcase_camera_zoom_distance = 3.6f, showcase_camera_target_height = 1.45f;
    double catch_presentation_base_scale = 0.1;

    // Holds it up while the camera comes round to look.
    void begin_catch_showcase(const FishCatch* fish_catch);
    // The same on another player's avatar, without a camera.
    void begin_remote_catch_showcase(const FishCatch* fish_catch);
    // Calls back once everything is as before, unless a newer showcase begins or ends meanwhile.
    void end_catch_showcase(std::function<void()> restored_callback = {}, bool immediate = false);
    void prepare_for_water_recovery() { _stand_upright(); }
    void restore_gameplay_orientation_after_recovery() { _stand_upright(); }

protected:
    void on_ready() override;
    void on_leave() override;
    void on_frame(double seconds) override;
    void on_tick(double seconds) override;
    void on_unused_input(InputEvent& event) override;

private:
    // What its player wants of it now.
    MovementInput _steering() const;
    void _walk(const MovementInput& steering, double seconds);
    void _fall(double seconds, float multiplier);
    bool _take_jump_request();
    void _stand_still() { velocity = {0, 0, 0}; }
    float _turn_toward(Vec3 direction) const;

    void _present_appearance();
    void _stand_upright();
    void _turn_to_camera(Vec3 point);
    void _finish_restore();
    void _unequip_missing_bait();

    Mover _mover = Mover::PLAYER;
    HeldSwitch _movement, _camera_input;
    bool _water_recovery_active = false;
    bool _can_jump = true; // as of the last tick
    Pose _pose{};
    int64_t _network_peer_id = 0;
    const std::unique_ptr<PlayerCamera> _camera;
    const std::unique_ptr<PlayerLook> _look;
    const std::unique_ptr<GuestSteering> _guest_steering;
    const std::unique_ptr<PlayerReplication> _replication;

    bool _fighting_visual_active = false, _remote_presentation_visible = true;
    std::optional<Quat> _rotation_before_showcase;
    Animation _showcase_turn, _showcase_restore;
};
