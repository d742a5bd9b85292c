/*
 * Animates the avatar's body and looks after what it holds. begin() comes first and hangs the rod
 * and the hand's displays on the skeleton. step() then picks a clip by pose and speed, keeps the
 * fish pictures at the hand, fades the body where it blocks the camera, and bobs it. hold_up() and
 * show_catch() set flags that choose_animation() reads, so each sets its flag before calling it.
 * During a showcase the rod stays hidden, and its visibility is only remembered.
 */
#include "game/player/PlayerLook.h"

#include "engine/core/Instance.h"
#include "engine/drawing/BoneAttachment.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/PictureNode.h"
#include "engine/drawing/Skeleton.h"
#include "engine/drawing/Stage.h"
#include "game/fish/FishCatch.h"
#include "game/player/CameraArm.h"
#include "game/player/Player.h"
#include "game/player/PlayerVisualPresenter.h"
#include "game/player/Pose.h"
#include "game/world/Thinness.h"

namespace {

// In each of these lists the first name that the rig has a clip for wins, so the order is one of
// preference.
constexpr std::string_view SHOW_ANIMATIONS[] = {Player::CHARACTER_IDLE_SHOW_ANIMATION, "idle_show_loop",
                                                "show", "show_loop"};
constexpr std::string_view WALKING_SHOW_ANIMATIONS[] = {Player::CHARACTER_WALKING_SHOW_ANIMATION,
                                                        "walking_show_loop"};
constexpr std::string_view WALKING_ANIMATIONS[] = {Player::CHARACTER_WALKING_ANIMATION, "walking_loop"};
constexpr std::string_view IDLE_ANIMATIONS[] = {Player::CHARACTER_IDLE_ANIMATION, "idle_loop"};

} // namespace

void PlayerLook::begin() {
    _visuals = _player.find<Node3D>("Visuals");
    _rig = _player.at<Model>("Visuals/CharacterRig");
    _rig_root = _player.at<Node3D>("Visuals/CharacterRig/CharacterRig");
    if (!_visuals) return;

    _rod = _attach("player/fishing_rod_attachment", "Player character skeleton is unavailable.",
                   "Fishing rod attachment could not be instantiated.");
    // The member first holds the whole attachment and from here on the rod within it. If that is
    // missing it becomes null, and the rod methods leave it alone.
    if (_rod) _rod = _rod->at<Node3D>("FishingRod");
    if (_rod) _rod_tip = _rod->at<Node3D>("FishingRodTip");
    _hand = _attach("player/held_item_attachment", "Player character skeleton is unavailable for held items.",
                    "Held item attachment could not be instantiated.");
    // Without a hand the displays stay empty, and their show() and hide() return at once.
    if (!_hand) return;
    _held_fish = _find_display("HeldFishDisplay", "HeldFishSprite");
    _catch = _find_display("CatchDisplay", "CatchSprite");
    _art_kit = _hand->at<PictureNode>("HeldArtKitDisplay/HeldArtKitSprite");
}

Node3D* PlayerLook::_attach(const std::string& scene, const char* missing_skeleton, const char* broken) {
    Instance& game = _player.instance();
    Skeleton* skeleton = _rig_root ? PlayerVisualPresenter::find_skeleton(*_rig_root) : nullptr;
    if (!skeleton) {
        game.log().error("%s", missing_skeleton);
        return nullptr;
    }
    std::unique_ptr<Node> made = game.make_scene(scene);
    auto* attachment = dynamic_cast<BoneAttachment*>(made.get());
    if (!attachment) {
        game.log().error("%s", broken);
        return nullptr;
    }
    // The skeleton owns the attachment from here on. Until then an early return destroys the scene
    // along with its pointer.
    skeleton->add(std::move(made));
    return attachment;
}

PlayerLook::Display PlayerLook::_find_display(std::string_view path, std::string_view picture) {
    Display display;
    display.node = _hand->at<Node3D>(path);
    if (!display.node) return display;
    display.picture = display.node->at<PictureNode>(picture);
    // Has to be read now, since _place() later overwrites the node's transform.
    display.offset = display.node->position();
    display.node->set_visible(false);
    return display;
}

void PlayerLook::Display::show(Player& player, const std::string& picture_path, double scale) {
    if (!node || !picture) return;
    picture->set_picture(player.instance().content().get<Picture>(picture_path));
    node->set_scale(Vec3(float(scale * player.catch_presentation_base_scale)));
    // A picture that did not load leaves the display hidden.
    node->set_visible(picture->picture() != nullptr);
}

void PlayerLook::Display::hide() {
    if (!node || !picture) return;
    picture->set_picture(nullptr);
    node->set_scale(Vec3(1));
    node->set_visible(false);
}

// ---- Pose

float PlayerLook::yaw() const { return _visuals ? _visuals->yaw() : 0; }
void PlayerLook::set_yaw(float yaw) {
    if (_visuals) _visuals->set_yaw(yaw);
}

bool PlayerLook::can_take(Pose pose) const {
    const Gesture* gesture = find_gesture(pose);
    return _rig && gesture &&
           std::ranges::any_of(gesture->clips, [&](std::string_view name) { return _rig->has_clip(name); });
}

// With the name forgotten, even the clip that is already running counts as new and starts from its
// beginning.
void PlayerLook::restart_animation() {
    _animation.clear();
    choose_animation();
}

void PlayerLook::choose_animation() {
    if (!_rig) return;
    // Height is left out, so that falling straight down does not count as walking.
    const float speed = glm::length(Vec2(_player.velocity.x, _player.velocity.z));
    const bool is_walking = speed > 0.05f, is_fish_up = _is_showing_catch || _is_holding_fish;
    using Clips = std::span<const std::string_view>;
    const auto pick = [&](Clips usual, Clips with_fish) { return is_fish_up ? with_fish : usual; };
    const Gesture* gesture = find_gesture(_player.pose());
    // A gesture comes before walking and standing. While a catch is shown the animal takes a
    // standing clip even if it moves, but with a fish merely held up it may walk.
    const Clips candidates = gesture ? pick(gesture->clips, gesture->clips_with_fish)
                             : is_walking && !_is_showing_catch
                                 ? pick(WALKING_ANIMATIONS, WALKING_SHOW_ANIMATIONS)
                                 : pick(IDLE_ANIMATIONS, SHOW_ANIMATIONS);
    // Feet keep to the ground at any speed.
    constexpr float SPEED_OF_CLIP = 4;
    // The address tells which list was chosen, so gestures and standing clips run at their normal
    // speed.
    const bool is_striding =
        candidates.data() == WALKING_ANIMATIONS || candidates.data() == WALKING_SHOW_ANIMATIONS;
    // A speed of 6 plays the clip at 1.5. A speed of 1 would give 0.25 and is raised to 0.5.
    _rig->set_speed(is_striding ? std::clamp(speed / SPEED_OF_CLIP, 0.5f, 1.9f) : 1);

    const auto found =
        std::ranges::find_if(candidates, [&](std::string_view name) { return _rig->has_clip(name); });
    // This runs at every step, so restarting the same clip would hold it at its first frame. If
    // the rig has none of the names, the present clip goes on.
    if (found == candidates.end() || *found == _animation) return;
    _animation = *found;
    _rig->restart(_animation);
}

void PlayerLook::step(double seconds) {
    choose_animation();
    _place(_held_fish);
    _place(_catch);
    _make_room_for_camera(seconds);
    if (!_is_bobbing) return;
    _bob_seconds += seconds;
    // Two swings a second, 0.08 up and down. Each is measured from the place kept by
    // set_bobbing(), so that no error adds up.
    _visuals->set_position(_place_before_bob + UP * float(std::sin(_bob_seconds * 2 * 2 * PI) * 0.08));
}

void PlayerLook::_make_room_for_camera(double seconds) {
    constexpr float HEAD_HEIGHT = 1.1f, HEAD_TO_BELLY = 0.9f, GONE = 0.85f, WHOLE = 1.4f;
    constexpr double SPEED = 3.5; // per second
    constexpr Bounds FRIEND{{-0.6f, 0, -0.6f}, {0.6f, 1.9f, 0.6f}};
    const Camera* camera = _player.instance().stage().camera();
    if (!_visuals || !camera) return;
    const Vec3 head = _visuals->world_transform().to_world(UP * HEAD_HEIGHT);
    // Measured in sizes of the animal: at a scale of 2, a camera 2.8 away counts as 1.4 and leaves
    // the body whole.
    const float distance = glm::distance(camera->world_position(), head) / _visuals->scale().y;
    float transparency = 1 - glm::smoothstep(GONE, WHOLE, distance);
    const auto* arm = dynamic_cast<const CameraArm*>(camera->parent());
    // Here the body also fades when it hides the player's own animal or the watched place, and the
    // stronger fade wins. The change is eased, about 0.29 seconds from whole to gone, while in
    // other cases it applies at once.
    if (arm && !arm->is_inside(_player)) {
        const auto hiding = [&](Vec3 place) {
            return Thinness::of_egg(_visuals->world_transform(), FRIEND, camera->world_position(), place);
        };
        float wanted = hiding(arm->world_position() - UP * HEAD_TO_BELLY);
        if (arm->watched) wanted = std::max(wanted, hiding(*arm->watched));
        transparency = float(move_toward(_transparency, std::max(wanted, transparency), SPEED * seconds));
    }
    // The parts are visited only when the value has changed.
    if (std::exchange(_transparency, transparency) == transparency) return;
    _visuals->for_each<Visual>([&](Visual& part) { part.set_transparency(transparency); });
}

void PlayerLook::_place(const Display& display) {
    if (!display.node || !display.node->is_visible()) return;
    Transform place = display.node->world_transform();
    // The picture follows the hand's place but the rig's rotation, so it does not tilt with the
    // bone.
    place.position = _hand->world_transform().to_world(display.offset);
    place.rotation = _rig_root->world_transform().rotation;
    display.node->set_world_transform(place);
}

void PlayerLook::set_bobbing(bool is_bobbing) {
    if (!_visuals || std::exchange(_is_bobbing, is_bobbing) == is_bobbing) return;
    // Each bobbing starts at the middle of a swing, and its end puts the body back exactly where
    // it was.
    _bob_seconds = 0;
    if (is_bobbing)
        _place_before_bob = _visuals->position();
    else
        _visuals->set_position(_place_before_bob);
}

void PlayerLook::present(const Dictionary& appearance, bool is_fighting) {
    if (!_visuals) return;
    // Changed in a copy, so that the fighting eyes do not stay in the caller's appearance.
    Dictionary presented = appearance;
    if (is_fighting) presented.set("eyes", Player::FIGHTING_EYES_ID);
    PlayerVisualPresenter::apply_appearance(*_visuals, presented);
}

Vec3 PlayerLook::chat_anchor() {
    constexpr float GAP = 0.22f;
    float top = -INFINITY;
    if (_visuals)
        _visuals->for_each<MeshNode>([&](MeshNode& node) {
            if (!node.mesh() || !node.is_visible_in_tree()) return;
            // Bounds are worked out once for each mesh and kept, as this goes through all the
            // visible ones.
            const auto [found, is_new] = _bounds.try_emplace(node.mesh());
            if (is_new) found->second = node.mesh()->bounds();
            const Bounds& box = found->second;
            const Transform place = node.world_transform();
            // The bits of the number choose the corner: 5 takes the most of x and z and the least
            // of y. All eight are tried, because in a turned box a different one may be the
            // highest.
            for (int corner = 0; corner < 8 && !box.is_empty(); ++corner)
                top = std::max(top, place
                                        .to_world({corner & 1 ? box.most.x : box.least.x,
                                                   corner & 2 ? box.most.y : box.least.y,
                                                   corner & 4 ? box.most.z : box.least.z})
                                        .y);
        });
    // With no visible mesh top is still minus infinity, and the height of the body stands in for
    // it.
    if (!std::isfinite(top)) top = _player.get_body_center_position().y + _player.body_center_height;
    const Vec3 body = _player.world_position();
    return {body.x, top + GAP, body.z};
}

// ---- In the hand

void PlayerLook::show_rod(bool is_visible) {
    // During a showcase the wish is only noted, and give_back_rod() carries it out.
    if (_rod_before_showcase)
        *_rod_before_showcase = is_visible;
    else if (_rod)
        _rod->set_visible(is_visible);
}

void PlayerLook::hide_rod_for_showcase() {
    // Only the first call notes the state; a second one would find the rod already hidden and lose
    // it.
    if (!_rod_before_showcase) _rod_before_showcase = !_rod || _rod->is_visible();
    if (_rod) _rod->set_visible(false);
}

void PlayerLook::give_back_rod() {
    if (!_rod_before_showcase) return;
    if (_rod) _rod->set_visible(*_rod_before_showcase);
    _rod_before_showcase.reset();
}

void PlayerLook::show_art_kit(const std::string& icon, bool is_visible) {
    if (!_art_kit) return;
    _art_kit->set_picture(is_visible && !icon.empty() ? _player.instance().content().get<Picture>(icon)
                                                      : nullptr);
    _art_kit->set_visible(_art_kit->picture() != nullptr);
}

void PlayerLook::hold_up(const FishData* fish, double display_scale) {
    // No fish, or one without a picture, empties the hand and brings back the usual clips.
    _is_holding_fish = fish && !fish->display_texture.empty();
    if (_is_holding_fish)
        _held_fish.show(_player, fish->display_texture, std::max(display_scale, 0.01));
    else
        _held_fish.hide();
    choose_animation();
}

void PlayerLook::show_catch(const FishCatch& fish_catch) {
    _is_showing_catch = true;
    choose_animation();
    hide_rod_for_showcase();
    if (fish_catch.fish->display_texture.empty())
        _catch.hide();
    else
        _catch.show(_player, fish_catch.fish->display_texture, fish_catch.display_scale);
}

void PlayerLook::hide_catch() {
    _is_showing_catch = false;
    choose_animation();
    _catch.hide();
    // Restores the last wish given to show_rod(), which may differ from how the rod was before the
    // catch.
    give_back_rod();
}
