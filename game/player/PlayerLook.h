#pragma once

#include <map>

#include "engine/core/Animation.h"
#include "engine/core/Value.h"
#include "engine/drawing/Mesh.h"

class Model;
class Node3D;
class PictureNode;
class Player;
enum class Pose : int;
struct FishCatch;
struct FishData;

// What others see of an avatar: its pose, its face, and what it has in its hand.
class PlayerLook {
public:
    explicit PlayerLook(Player& player) : _player(player) {}

    // Finds the rig and puts a rod and what can be held into its hand.
    void begin();
    void step(double seconds);

    Node3D* visuals() const { return _visuals; }
    // As seen from the body, which never turns.
    float yaw() const;
    void set_yaw(float yaw);
    bool can_take(Pose pose) const;
    // The clip that fits what the avatar does now. Another pose begins it anew.
    void choose_animation();
    void restart_animation();

    void present(const Dictionary& appearance, bool is_fighting);
    Vec3 chat_anchor();

    Node3D* rod() const { return _rod; }
    Node3D* rod_tip() const { return _rod_tip; }
    void show_rod(bool is_visible);
    void hide_rod_for_showcase();
    void give_back_rod();

    void show_art_kit(const std::string& icon, bool is_visible);
    void hold_up(const FishData* fish, double display_scale);
    void show_catch(const FishCatch& fish_catch);
    void hide_catch();

    void set_bobbing(bool is_bobbing);

private:
    // A picture that follows the hand but stays upright.
    struct Display {
        Node3D* node = nullptr;
        PictureNode* picture = nullptr;
        Vec3 offset{0, 0, 0}; // in the hand

        void show(Player& player, const std::string& picture_path, double scale);
        void hide();
    };

    Node3D* _attach(const std::string& scene, const char* missing_skeleton, const char* broken);
    Display _find_display(std::string_view path, std::string_view picture);
    void _place(const Display& display);
    // An animal that the camera nearly touches would fill the picture with its inside, and a friend may stand
    // before one's own.
    void _make_room_for_camera(double seconds);

    Player& _player;
    Node3D *_visuals = nullptr, *_rig_root = nullptr;
    Model* _rig = nullptr;
    Node3D *_rod = nullptr, *_rod_tip = nullptr, *_hand = nullptr;
    Display _held_fish, _catch;
    PictureNode* _art_kit = nullptr;
    std::string _animation;
    float _transparency = 0;
    bool _is_holding_fish = false, _is_showing_catch = false;
    std::optional<bool> _rod_before_showcase;
    std::map<std::shared_ptr<const Mesh>, Bounds> _bounds;

    bool _is_bobbing = false;
    double _bob_seconds = 0;
    Vec3 _place_before_bob{0, 0, 0};
};
