/*
 * Steps a test game by hand and reads a lamp's values between the steps to check animations,
 * delayed calls and deferred calls. Nothing moves or reports until step is called, so the
 * expectations follow from the sum of the seconds stepped. The last test needs no game and calls
 * the easing curves directly.
 */
#include "tests/TestGame.h"

#include "engine/core/Node3D.h"

namespace {

struct Lamp : Node3D {
    float light() const { return _light; }
    void set_light(float light) { _light = light; }
    float _light = 0.5f;
};

struct AnimationTest : testing::Test, TestGame {
    // TestGame is a base class and so is built before this member, which is why root() can be used
    // here.
    Lamp& lamp = root().add_new<Lamp>("lamp");
    // Gives no start value: the fade sets out from the light found when its turn comes, 0.5 for a
    // new lamp.
    Animation fade(float target, double seconds) {
        return lamp.animate().change(lamp, &Lamp::light, &Lamp::set_light, target, seconds);
    }
};

TEST_F(AnimationTest, RunsTracksInTurnAndSideBySide) {
    int ends = 0;
    // The fade of 1 second and the move of 2 run together because of also(). The wait begins when
    // the longer one ends, at 2 seconds, and the fade to 0 runs from 2.5 to 3.5.
    Animation animation = fade(1.5f, 1)
                              .also()
                              .change(lamp, &Node3D::position, &Node3D::set_position, Vec3(4, 0, 0), 2)
                              .wait(0.5)
                              .change(lamp, &Lamp::light, &Lamp::set_light, 0.0f, 1)
                              .finished([&] { ++ends; });
    // Light is halfway from 0.5 to 1.5, and x is a quarter of the way to 4.
    step(0.5);
    EXPECT_FLOAT_EQ(lamp.light(), 1);
    EXPECT_FLOAT_EQ(lamp.position().x, 1);
    step(1.5);
    EXPECT_FLOAT_EQ(lamp.light(), 1.5f);
    EXPECT_FLOAT_EQ(lamp.position().x, 4);
    step(1); // half a second of waiting, then half of the way down, from the value that is there
    EXPECT_FLOAT_EQ(lamp.light(), 0.75f);
    step(10);
    EXPECT_EQ(lamp.light(), 0);
    // Stepping on after the end must not report a second time.
    step(10);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(animation.is_running());
}

TEST_F(AnimationTest, ReportsNeverInsideTheCallAndNeverWhenStopped) {
    std::string ends;
    // Even an animation of no length waits for a step before it reports, so the caller can finish
    // its own work first.
    fade(1, 0).finished([&] { ends += "quick "; });
    EXPECT_EQ(ends, "");
    Animation stopped = fade(1, 1).finished([&] { ends += "stopped "; });
    step(0.5);
    stopped.stop();
    const float left = lamp.light();
    step(1);
    EXPECT_EQ(lamp.light(), left);
    // Freeing the lamp cancels what it still has waiting: the deferred call made just before, and
    // the delayed call that falls due in this same step.
    lamp.after(0.1, [&] {
        ends += "freed ";
        lamp.later([&] { ends += "too late "; });
        lamp.free(); // by its own end
    });
    lamp.after(0.3, [&] { ends += "too late "; });
    step(1); // a slow frame, in which both are due
    EXPECT_EQ(ends, "quick freed ");
}

TEST_F(AnimationTest, DeferredCallsRunInTheSameFrameAfterAllElse) {
    std::string order;
    struct Worker : Node {
        explicit Worker(std::string& order) : order(order) { set_frame_enabled(true); }
        void on_frame(double) override {
            // A call deferred from within a deferred call still runs in this frame, but behind
            // those already waiting. Hence both workers say "later" before either says "last".
            later([this] {
                order += "later ";
                later([this] { order += "last "; });
            });
            order += "frame ";
        }
        std::string& order;
    };
    root().add_new<Worker>("a", order);
    root().add_new<Worker>("b", order);
    step();
    EXPECT_EQ(order, "frame frame later later last last ");
}

TEST(Curves, BeginAtZeroEndAtOneAndAreMirrored) {
    // Goes through the enumerators by number, so a curve placed after BACK_IN_OUT would not be
    // tested.
    for (int i = 0; i <= int(Curve::BACK_IN_OUT); ++i) {
        const Curve curve = Curve(i);
        EXPECT_NEAR(ease(curve, 0), 0, 1e-12) << i;
        EXPECT_NEAR(ease(curve, 1), 1, 1e-12) << i;
    }
    EXPECT_DOUBLE_EQ(ease(Curve::QUADRATIC_IN, 0.5), 0.25);
    EXPECT_DOUBLE_EQ(ease(Curve::QUADRATIC_OUT, 0.5), 0.75);
    // Before the middle this curve is 4t³: 4 * 0.25³ = 0.0625.
    EXPECT_DOUBLE_EQ(ease(Curve::CUBIC_IN_OUT, 0.25), 0.0625);
    // This curve overshoots its target before it settles, so callers must bear values above 1.
    EXPECT_GT(ease(Curve::BACK_OUT, 0.7), 1);
}

} // namespace
