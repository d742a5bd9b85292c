/*
 * Checks that bubble menus lay out, move, answer clicks and slide as expected, and that the flurry
 * of transition bubbles starts and ends by its limits. The first fixture builds bubbles by hand:
 * each is placed by its anchor, then lay_out hands the whole list to the cluster, and only after
 * that is motion advanced or a click sent. The second fixture loads a finished confirmation page
 * and counts its completed slides. Motion is driven with explicit times, so the expected positions
 * are exact numbers and not samples of a running clock.
 */
#include "engine/interface/Label.h"
#include "engine/interface/PictureBox.h"
#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/components/bubble_menu/BubbleTransitionFlurry.h"
#include "tests/ui/KitGame.h"

namespace {

struct BubbleMenuTest : KitGame {
    BubbleCluster& cluster = stage.add_new<BubbleCluster>("cluster");
    // Plain pointers to bubbles that were added to the cluster. The order is the order of
    // creation, which the tests use as index.
    std::vector<BubbleButton*> bubbles;

    BubbleMenuTest() { cluster.profile = std::make_shared<BubbleMenuProfile>(); }
    BubbleButton& bubble(Vec2 anchor, Vec2 size = {120, 116}) {
        auto& made = cluster.add_new<BubbleButton>("bubble");
        made.desktop_anchor = anchor;
        made.neutral_size = size;
        bubbles.push_back(&made);
        return made;
    }
    // Has to run again after an anchor or the field changes, since it passes both the list and the
    // size to the cluster. The default field is the one in which anchors and neutral sizes hold
    // unscaled.
    void lay_out(Vec2 field = {396, 318}) {
        cluster.configure(bubbles);
        cluster.set_size(field);
        cluster.apply_layout(field);
    }
};

// The smaller ratio of the field to 396x318 scales everything, and what is left over is split
// evenly. For 396x159 the scale is 0.5, the used width 198 and the margin 99, so the anchor 100
// lands at 99 + 50 = 149. Captions follow only within limits: doubling gives 32 and not 40,
// halving gives 14 and not 10.
TEST_F(BubbleMenuTest, BubblesGrowWithTheirFieldAndCaptionsWithTheBubbles) {
    BubbleButton& plain = bubble({100, 100});
    BubbleButton& pictured = bubble({250, 100});
    plain.set_text("a caption that is much wider than its bubble");
    pictured.set_icon(platform.content().get<Picture>("ui/icons/pictograms/cooler"));
    struct Case {
        Vec2 field, center, size;
        float font_size;
    };
    for (const Case& wanted :
         {Case{{396, 318}, {100, 100}, {120, 116}, 20}, Case{{792, 636}, {200, 200}, {240, 232}, 32},
          Case{{396, 159}, {99 + 50, 50}, {60, 58}, 14}}) {
        lay_out(wanted.field);
        EXPECT_EQ(plain.size(), wanted.size);
        EXPECT_EQ(plain.position() + plain.size() * 0.5f, wanted.center);
        EXPECT_EQ(plain.font_size(), wanted.font_size);
        EXPECT_EQ(pictured.size(), Vec2(wanted.size.x)); // a circle
    }
    // A bubble with a picture keeps its shape at a moment when a plain one is deformed.
    EXPECT_EQ(pictured.calculate_visual_scale(1.5, 1), Vec2(1));
    EXPECT_NE(plain.calculate_visual_scale(1.5, 1), Vec2(1));
}

// Two circles of 120 with centres 108 apart overlap by 12. They settle 6 further apart, 3 for
// each. The amplitudes are zero because drifting would blur these numbers.
TEST_F(BubbleMenuTest, OverlappingBubblesPartALittleInEachFrame) {
    for (const Vec2 anchor : {Vec2(100, 100), Vec2(208, 100)}) {
        BubbleButton& made = bubble(anchor, {120, 120});
        made.horizontal_amplitude = made.vertical_amplitude = made.deformation_amplitude = 0;
    }
    lay_out();
    cluster.advance_motion(1000); // long enough to arrive where they want to be
    EXPECT_NEAR(bubbles[0]->position().x, 40 - 3, 0.001);
    EXPECT_NEAR(bubbles[1]->position().x, 148 + 3, 0.001);
    // Laying out again starts from the anchors, so the next frame is measured from 40 and not from
    // 37. In 1/60 s a bubble covers 0.1248 of its way, which is 1 - exp(-8/60).
    lay_out();
    cluster.advance_motion(1 / 60.0);
    EXPECT_NEAR(bubbles[0]->position().x, 40 - 3 * 0.1248, 0.001);

    // With equal centres there is no direction between the two, yet they must end 6 apart, as far
    // as the slight overlap moved them.
    bubbles[1]->desktop_anchor = {100, 100}; // in one place they still part
    lay_out();
    cluster.advance_motion(1000);
    EXPECT_NEAR(glm::distance(bubbles[0]->position(), bubbles[1]->position()), 6, 0.001);
}

// The rectangle runs from (40, 42) to (160, 158). The point (43, 45) lies inside it but outside
// the ellipse, so it must not press.
TEST_F(BubbleMenuTest, BubbleIsPressedInsideItsRoundAndSwellsUnderThePointer) {
    BubbleButton& only = bubble({100, 100});
    only.horizontal_amplitude = only.vertical_amplitude = only.deformation_amplitude = 0;
    lay_out();
    int presses = 0;
    only.pressed.connect([&] { ++presses; });
    click({43, 45}); // a corner of its rectangle
    EXPECT_EQ(presses, 0);
    click({100, 100});
    EXPECT_EQ(presses, 1);
    // The click left the pointer on the bubble, and 0.12 s are enough for full emphasis. This
    // enlarges it by 3.5 percent and lifts its target by 2 from the resting top at 42.
    for (int i = 0; i < 3; ++i) cluster.advance_motion(0.04);
    EXPECT_EQ(only.emphasis(), 1);
    EXPECT_NEAR(only.scale().x, 1.035, 1e-4);
    EXPECT_NEAR(only.calculate_target(0, 1, 1).y, 42 - 2, 1e-4);
}

// The page is declared first because the references below are looked up in it while the members
// are initialized.
struct ConfirmationTest : KitGame {
    BubbleConfirmationPage& page =
        add_scene<BubbleConfirmationPage>("ui/components/bubble_menu/bubble_confirmation_page");
    Control& cluster = page.require_at<Control>("BubbleCluster");
    Control& confirm = page.require_at<Control>("BubbleCluster/ConfirmButton");
    Control& cancel = page.require_at<Control>("BubbleCluster/CancelButton");
    int completions = 0;
    BubbleConfirmationPage::Completed count = [this] { ++completions; };

    ConfirmationTest() { step(); }
};

// While the page slides in, neither a call to slide out nor a click has an effect: one completion
// is counted, and no answer is recorded for the click. Afterwards the focus is on the button that
// configure asked for.
TEST_F(ConfirmationTest, SlidesInTakesAnAnswerAndSlidesOut) {
    std::string answers;
    page.confirmed.connect([&] { answers += "yes "; });
    page.cancelled.connect([&] { answers += "no "; });
    page.configure("return to title?", "return", "cancel", BubbleConfirmationPage::InitialFocus::CANCEL);
    page.transition_in(0.2, count);
    EXPECT_EQ(cluster.position(), Vec2(280, 744));
    page.transition_out(0, count); // not while it comes
    click({640, 500});
    run(0.3);
    EXPECT_EQ(cluster.position(), Vec2(280, 100));
    EXPECT_EQ(completions, 1);
    EXPECT_TRUE(cancel.has_focus());
    press(Key::ENTER);
    for (const Key key : {Key::UP, Key::DOWN, Key::LEFT}) press(key);
    EXPECT_TRUE(confirm.has_focus());
    press(Key::ENTER);
    EXPECT_EQ(answers, "no yes ");

    // A duration of 0 still finishes in the next step, so callers can rely on the callback coming
    // after the call has returned. The focus is given up at once. Sliding out a page that is
    // already hidden completes nothing.
    page.transition_out(0, count);
    EXPECT_TRUE(page.is_transitioning()); // never within the call
    EXPECT_EQ(interface.focused(), nullptr);
    step();
    EXPECT_FALSE(page.is_visible());
    EXPECT_EQ(completions, 2);
    page.transition_out(0, count);
    step();
    EXPECT_EQ(completions, 2);
}

// Hiding breaks off the slide and drops its callback, even when more than the 0.2 s pass.
TEST_F(ConfirmationTest, HiddenSlideNeverArrivesAndSmallPagesAreFilled) {
    page.transition_in(0.2, count);
    step();
    page.hide_page();
    run(0.3);
    EXPECT_EQ(completions, 0);
    EXPECT_FALSE(page.is_visible());
    interface.set_window_size({600, 400});
    step();
    EXPECT_EQ(cluster.size(), Vec2(600, 400));
    EXPECT_EQ(cluster.position(), Vec2(0, 0));
}

// A burst needs an area and a visible flurry, otherwise it adds nothing. Further bursts stop
// exactly at the maximum, and 15 s without a new one leave no bubble behind.
TEST_F(BubbleMenuTest, FlurryRisesUntilItIsGone) {
    auto& flurry = stage.add_new<BubbleTransitionFlurry>("flurry");
    flurry.emit_flurry(); // it has no size yet
    EXPECT_EQ(flurry.child_count(), 0u);
    flurry.fill_parent();
    flurry.emit_flurry();
    const size_t first_burst = flurry.child_count();
    EXPECT_GE(first_burst, 4u);
    EXPECT_LE(first_burst, 5u);
    // Valid only until the flurry removes this child, so it is not used after clear_flurries.
    const auto& bubble = static_cast<const Control&>(*flurry.child(0));
    const float start = bubble.position().y;
    run(1);
    EXPECT_LT(bubble.position().y, start - 20);
    for (int i = 0; i < 10; ++i) flurry.emit_flurry();
    EXPECT_EQ(flurry.child_count(), size_t(BubbleTransitionFlurry::MAX_ACTIVE_BUBBLES));
    flurry.clear_flurries();
    EXPECT_EQ(flurry.child_count(), 0u);
    flurry.emit_flurry();
    for (int i = 0; i < 150; ++i) step(0.1);
    EXPECT_EQ(flurry.child_count(), 0u);
    flurry.set_visible(false);
    flurry.emit_flurry();
    EXPECT_EQ(flurry.child_count(), 0u);
}

} // namespace
