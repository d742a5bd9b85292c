#pragma once

#include <optional>

#include "engine/core/Animation.h"
#include "engine/core/Ref.h"
#include "engine/input/InputEvent.h"

class Camera;
class CameraArm;
class CharacterBody;
class ControllerMappingManager;
class Node3D;
class Player;

// How a player sees the world: from behind his animal, turned and zoomed as he likes; or through a camera
// that flies about on its own; or, while he shows a catch, from the front.
class PlayerCamera {
public:
    explicit PlayerCamera(Player& player) : _player(player) {}

    void set_controller(ControllerMappingManager* controller);
    // Finds its nodes below the avatar.
    void begin();
    void end();

    Camera* gameplay_camera() const { return _camera; }
    void set_active(bool is_active);
    // The way that "forward" means to the player.
    Quat walking_frame() const;
    float world_yaw() const;

    // Past the animal, so that this is seen too; straight on again for nothing.
    void watch(std::optional<Vec3> place);
    // As it did at first.
    void look_ahead();
    // Turns by so many radians, to the right and down.
    void turn(Vec2 by);
    void stop_dragging() { _set_dragging(false); }
    void step(double seconds);
    // Whether the event was for the camera.
    bool take(const InputEvent& event);

    bool is_free() const { return _is_free; }
    void set_free(bool is_free);
    void fly(double seconds);

    // Swings round to the animal's face. Gives the place from which it will look.
    Vec3 begin_showcase();
    // Goes back in an animation that the avatar runs, or leaves that to finish_showcase().
    void add_way_back(Animation& animation);
    void finish_showcase();
    void stop_moving();
    bool is_showing() const { return _before_showcase.has_value(); }

private:
    // What a showcase puts back.
    struct Before {
        Transform yaw;
        float pitch, length, target_zoom;
        bool is_dragging;
    };

    void _set_dragging(bool is_dragging);
    void _follow_stick(double seconds);
    void _zoom(float by);
    float _pitch() const;
    void _set_pitch(float pitch);
    void _keep_above_water();
    float _turned_pitch(float pitch, float by) const;
    float _showcase_yaw(float distance, float height) const;

    Player& _player;
    Ref<ControllerMappingManager> _controller;
    Node3D *_yaw_pivot = nullptr, *_pitch_pivot = nullptr;
    CameraArm* _arm = nullptr;
    Camera* _camera = nullptr;
    Quat _first_pitch{1, 0, 0, 0};
    float _target_zoom = 5;
    bool _is_dragging = false, _is_free = false;
    Ref<CharacterBody> _free_body;
    Ref<Camera> _free_camera;
    float _free_yaw = 0, _free_pitch = 0;
    std::optional<Before> _before_showcase;
    Animation _showcase_move;
};
