/*
 * Runs the title background scene tick by tick and reads the child counts of its three layers to
 * tell what is swimming or rising there. One test follows fish across the window and measures the
 * gaps between them, the other switches the scene on and off and checks that nothing is left over
 * or added while it is off.
 */
#include "game/ui/title/TitleBackground.h"

#include "tests/ui/KitGame.h"

namespace {

struct TitleBackgroundTest : KitGame {
    TitleBackground& background =
        root().add(instance.make_scene<TitleBackground>("ui/title/title_background"));
    Control& fish = background.require<Control>("DecorativeFishLayer");
    Control& single_bubbles = background.require<Control>("DecorativeBubbleLayer");
    Control& flurries = background.require<Control>("TransitionBubbleLayer");

    size_t count() const {
        return fish.child_count() + single_bubbles.child_count() + flurries.child_count();
    }
};

TEST_F(TitleBackgroundTest, LetsOneFishAtATimeCrossTheWholeWindow) {
    background.set_active(true);
    double shortest_pause = 100, pause = 0;
    int crossings = 0;
    bool swims_on_pixels = true;
    std::optional<float> seen_first, seen_last;
    for (int i = 0; i < 60 * 300; ++i) {
        step();
        ASSERT_LE(fish.child_count(), 1u);
        ASSERT_LE(single_bubbles.child_count(), 6u);
        pause += Instance::TICK_SECONDS;
        if (fish.child_count() == 1) {
            const auto& swimming = dynamic_cast<const Control&>(*fish.child(0));
            const Vec2 place = swimming.position();
            // Both coordinates must be multiples of 2: 7 / 2 = 3.5 rounds to 4 and gives back 8,
            // so a fish at 7 clears the flag for good.
            swims_on_pixels &= place == glm::round(place / 2.0f) * 2.0f;
            if (!seen_first) {
                // The wait before the first fish is left out, because it began with the test and
                // not with another fish leaving.
                if (crossings > 0) shortest_pause = std::min(shortest_pause, pause);
                seen_first = place.x;
            }
            seen_last = place.x;
            pause = 0;
        } else if (seen_first) {
            ++crossings;
            // Fish may come from either side, so the smaller and larger end are compared instead
            // of first and last.
            EXPECT_TRUE(std::min(*seen_first, *seen_last) < -120 && std::max(*seen_first, *seen_last) > 1280);
            seen_first.reset();
        }
    }
    EXPECT_GT(crossings, 8);
    EXPECT_GE(shortest_pause, 5);
    EXPECT_TRUE(swims_on_pixels);
}

TEST_F(TitleBackgroundTest, IsEmptyWheneverItBegins) {
    background.emit_navigation_bubble_flurry();
    EXPECT_EQ(count(), 0u); // nobody sees it
    background.set_active(true);
    for (int i = 0; i < 20; ++i) background.emit_navigation_bubble_flurry();
    // Thirty is no multiple of twenty, so the calls cannot all have added the same number.
    EXPECT_EQ(flurries.child_count(), 30u);
    for (int i = 0; i < 60 * 12; ++i) step();
    EXPECT_GT(count(), 0u);
    background.set_active(false);
    step();
    EXPECT_EQ(count(), 0u);
    for (int i = 0; i < 60 * 20; ++i) step();
    EXPECT_EQ(count(), 0u);
}

} // namespace
