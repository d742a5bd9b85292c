/*
 * Checks the look and movement of pages and their tabs: where content lies on the laptop's screen,
 * how a page fades in and out, and how far a tab stands out in each of its states. Animations
 * advance with the game's time, so the tests run it for a while and then read the opacity or
 * offset that has been reached.
 */
#include "game/ui/UtilityPageStyle.h"

#include "engine/interface/Button.h"
#include "engine/interface/Panel.h"
#include "game/ui/OrganizerTab.h"
#include "tests/ui/KitGame.h"

namespace {

using UtilityPageTest = KitGame;

TEST_F(UtilityPageTest, PutsContentIntoTheLaptopsScreen) {
    Control& screen = UtilityPageStyle::build_laptop_screen(stage);
    const Control& content = screen.add_new<Control>("content");
    step();
    EXPECT_EQ(content.layer_transform() * Vec2(0), Vec2(66 + 44, 132 + 36));
    // The content is 1060 by 442. 88 is twice the 44 on the left, while 78 leaves 42 below the 36
    // on top.
    EXPECT_EQ(content.size(), Vec2(1148 - 88, 520 - 78));
    EXPECT_EQ(stage.at<Control>("LaptopBase")->position(), Vec2(148, 646));
}

TEST_F(UtilityPageTest, PageThatLeavesWhileItComesGoesOnFromThere) {
    auto& page = stage.add_new<Control>("page");
    page.set_size({100, 100});
    UtilityPageStyle::animate_in(page);
    run(0.1);
    const float reached = page.opacity();
    EXPECT_GT(reached, 0.4f);
    int ends = 0;
    UtilityPageStyle::animate_out(page, [&] { ++ends; });
    step();
    // The fade has to start from the opacity reached so far: a start from 1 would fail here, and a
    // jump to 0 would fail on the next line.
    EXPECT_LT(page.opacity(), reached);
    EXPECT_GT(page.opacity(), reached - 0.2f);
    run(0.3);
    EXPECT_EQ(page.opacity(), 0);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(page.pointer(), Control::Pointer::IGNORE);
    UtilityPageStyle::animate_in(page);
    run(0.3);
    EXPECT_EQ(page.pointer(), Control::Pointer::PASS);
    EXPECT_EQ(page.scale(), Vec2(1));
}

TEST_F(UtilityPageTest, TabRisesSinksAndStaysSelected) {
    auto& tab = stage.add_new<OrganizerTab>("tab");
    tab.set_position({200, 0});
    tab.set_size({124, 38});
    // Called this early, it must not leave the tab at the 30 of a closing one; the tab still comes
    // to rest at 7.
    tab.settle_for_close(); // before it has ever stood anywhere
    run(0.2);
    EXPECT_EQ(tab.visual_offset(), 7);
    int presses = 0;
    tab.pressed.connect([&] { ++presses; });
    point_at({260, 20});
    run(0.2);
    EXPECT_EQ(tab.visual_offset(), 5);
    click({260, 20});
    run(0.2);
    EXPECT_EQ(tab.visual_offset(), 1);
    click({260, 20});
    EXPECT_EQ(presses, 2);
    EXPECT_TRUE(tab.is_pressed());
    EXPECT_EQ(tab.visual_offset(), 1);
    tab.settle_for_close();
    run(0.2);
    EXPECT_EQ(tab.visual_offset(), 30);
    // Without focus or selection, the pointer alone accounts for the 5. It is there without any
    // time passing, as the second argument of set_selected is false.
    tab.release_focus();
    tab.set_selected(false, false);
    EXPECT_EQ(tab.visual_offset(), 5); // the pointer is still there
    // An index outside the palette ends at the nearest one: 5 becomes 2, and -1 becomes 0.
    for (const auto& [wanted, index] : {std::pair(5, 2), {-1, 0}}) {
        tab.set_palette_index(wanted);
        EXPECT_EQ(tab.palette_index(), index);
    }
}

} // namespace
