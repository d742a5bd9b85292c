/*
 * Runs the same seeded scene twice, once alone and once in turns with a neighbour on the same
 * Platform, and demands identical results. The scene draws from its instance's random numbers for
 * heights, moves and removals, so one number drawn out of turn would change what follows. Halfway
 * through, the neighbour is destroyed, which must not be felt either.
 */
#include "tests/TestGame.h"

#include "engine/core/Node3D.h"

namespace {

// Drops rise, fall, tell where they fell, and are gone; now and then one moves to a sibling or starts anew.
struct Fountain : Node {
    struct Drop : Node3D {
        Signal<float> fell;
        void on_ready() override {
            const float height = float(instance().random().real(1, 4));
            animate()
                .change(*this, &Node3D::position, &Node3D::set_position, Vec3(0, height, 0), 0.4,
                        Curve::SINE_OUT)
                .change(*this, &Node3D::position, &Node3D::set_position, Vec3(height, 0, 0), 0.3,
                        Curve::QUADRATIC_IN)
                .finished([this] {
                    // The node is not destroyed within this call but later in the step, so
                    // emitting and reading the position below still work. By then x equals the
                    // height, the target of the second move.
                    free();
                    fell.emit(position().x);
                });
        }
    };

    double sum = 0;
    size_t count = 0;

    Fountain() { set_frame_enabled(true); }
    void on_frame(double) override {
        Drop& drop = add_new<Drop>("Drop");
        // Connected with the fountain as listener, so the connection ends when either of the two
        // goes.
        drop.fell.connect(this, [this](float place) {
            // The place is weighted by its rank, so the sum notices a changed order as well as a
            // changed value: 2 then 3 gives 2*1 + 3*2 = 8, but 3 then 2 gives 7.
            sum += place * ++count;
            if (count % 7 == 0) after(0.05, [this] { sum += instance().random().real(0, 1); });
        });
        // The random number is drawn only with more than three children, so the tree's shape also
        // steers the sequence. The new drop stands last and thus is not child(1) itself.
        if (child_count() > 3 && instance().random().real(0, 1) < 0.2) drop.move_to(*child(1));
        if (instance().random().real(0, 1) < 0.05) child(child_count() / 2)->free();
    }
};

TEST(Instance, NeverFeelsWhoRunsBesideIt) {
    constexpr int STEPS = 10'000;
    Platform platform;
    const auto start = [&](uint64_t seed) {
        return std::make_unique<Instance>(platform, Instance::Options{.seed = seed, .prints_log = false});
    };
    const auto alone = start(5), watched = start(5);
    auto neighbour = start(6);
    auto &expected = alone->root().add_new<Fountain>("Fountain"),
         &fountain = watched->root().add_new<Fountain>("Fountain"),
         &other = neighbour->root().add_new<Fountain>("Fountain");
    for (int i = 0; i < STEPS; ++i) alone->step(Instance::TICK_SECONDS);
    for (int i = 0; i < STEPS; ++i) {
        watched->step(Instance::TICK_SECONDS);
        if (neighbour) neighbour->step(Instance::TICK_SECONDS);
        // Ends the neighbour while it has animations and delayed calls under way; the platform
        // must serve the other instance as before.
        if (i == STEPS / 2) {
            EXPECT_GT(other.count, 100u);
            neighbour.reset();
        }
    }
    EXPECT_GT(fountain.count, 1000u);
    EXPECT_EQ(fountain.count, expected.count);
    // Compared exactly, without tolerance, since equal seeds and equal steps must give the same
    // bits.
    EXPECT_EQ(fountain.sum, expected.sum);
    EXPECT_EQ(watched->root().child_count(), 1u);
}

} // namespace
