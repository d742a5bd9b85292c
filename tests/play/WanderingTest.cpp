/*
 * A player is driven about at random for three minutes of game time, once with the keyboard and
 * mouse and once with a controller. After each stretch of 0.4 to 3 seconds the test looks at where
 * he has ended up: above ground, visible to the camera and not stuck. Falling into the water is
 * part of the walk, so rescues are counted, and a rescue under way excuses what can't hold during
 * it.
 */
#include "engine/drawing/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "game/player/CameraArm.h"
#include "game/player/Player.h"
#include "game/world/WaterRecoveryController.h"
#include "tests/Sight.h"
#include "tests/WholeGames.h"

namespace {

// Somebody who sprints about the island, jumps, sits down and falls into the water, as chance will have it.
struct Wanderer : WholeGames {
    Instance& instance = (*this)[0].instance;
    Player& player = (*this)[0].player;
    WaterRecoveryController& rescue = (*this)[0].get<WaterRecoveryController>();
    // Counted when a rescue has finished, so one that is still under way at the end is not in it.
    int rescues = 0;

    Wanderer() {
        rescue.recovery_finished.connect(&rescue, [this] { ++rescues; });
    }

    double chance(double least, double most) { return instance.random().real(least, most); }
    void do_something(bool with_controller) {
        Input& input = instance.input();
        const bool jumps = chance(0, 1) < 0.3;
        if (with_controller) {
            const double direction = chance(0, 2 * PI);
            int axis = 0;
            // Cosine and sine tilt the first stick fully in one direction, whatever the direction
            // is. The other two axes are drawn apart from each other.
            for (const double tilt : {std::cos(direction), std::sin(direction), chance(-1, 1), chance(-1, 1)})
                input.push(InputEvent::controller_move(0, axis++, tilt));
            // Press and release come together. When he doesn't jump, both events are releases.
            for (const bool pressed : {jumps, false}) input.push(InputEvent::controller_press(0, 0, pressed));
        } else {
            const Vec2 way(chance(-500, 500), chance(-200, 200));
            // The view turns only while the right button is held, and W stays down all the time,
            // so this drag is how he changes his direction.
            input.push(InputEvent::mouse_press(MouseButton::RIGHT, {0, 0}));
            input.push(InputEvent::mouse_move({0, 0}, way));
            input.push(InputEvent::mouse_press(MouseButton::RIGHT, {0, 0}, false));
            for (const bool pressed : {jumps, false}) input.push(InputEvent::key_press(Key::SPACE, pressed));
        }
        if (chance(0, 1) < 0.04) player.toggle_sitting();
    }
    // At least beside a post or a trunk.
    bool is_animal_seen() {
        const Vec3 eye = player.get_gameplay_camera()->world_position(), head = player.position() + UP * 1.3f;
        // A step of 0.3 to either side, level and at right angles to the line of sight. One of the
        // three points in view is enough.
        const Vec3 aside = glm::normalize(glm::cross(eye - head, UP)) * 0.3f;
        return std::ranges::any_of(std::array{head, head + aside, head - aside},
                                   [&](Vec3 part) { return is_seen(instance, part, eye); });
    }
};

TEST(Wandering, AlwaysGoesOnAndIsAlwaysSeen) {
    for (const bool with_controller : {false, true}) {
        SCOPED_TRACE(with_controller ? "controller" : "keyboard and mouse");
        Wanderer game;
        Input& input = game.instance.input();
        if (with_controller) {
            // Pressed once and not released, like the two keys below, so it holds for the whole
            // walk.
            input.push(InputEvent::controller_press(0, 7));
        } else {
            input.push(InputEvent::key_press(key_of('w')));
            input.push(InputEvent::key_press(Key::LEFT_SHIFT));
        }
        double still = 0;
        for (double minutes = 0; minutes < 3;) {
            game.do_something(with_controller);
            const Vec3 start = game.player.position();
            const double seconds = game.chance(0.4, 3);
            game.run(seconds);
            minutes += seconds / 60;

            const Vec3 here = game.player.position();
            // From one above his feet to six below there must be something to stand on, so a jump
            // or a fall doesn't count as being under the ground.
            EXPECT_TRUE(game.instance.physics().ray(here + UP, here - UP * 6.0f))
                << "under the ground at " << here.x << " " << here.z;
            // The screen is black while somebody is carried ashore.
            EXPECT_TRUE(game.rescue.is_recovery_active() || game.is_animal_seen())
                << "hidden at " << here.x << " " << here.z;
            const bool has_moved = glm::distance(start, here) > 0.02f || game.player.is_sitting();
            // Time without moving adds up over the stretches and starts again at zero with the
            // first two centimetres, or when he sits. Three still stretches of 3 seconds pass with
            // 9, a fourth fails with 12.
            still = has_moved ? 0 : still + seconds;
            EXPECT_LT(still, 10) << "stuck at " << here.x << " " << here.z;
        }
        // At least six, or he has hardly been near the water and the walk has shown little about
        // rescues.
        EXPECT_GT(game.rescues, 5);
        // No rescue may leave him unable to move once it is over.
        EXPECT_TRUE(game.rescue.is_recovery_active() || game.player.is_movement_enabled());
    }
}

} // namespace
