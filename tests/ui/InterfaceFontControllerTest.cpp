/*
 * Checks how file pickers are sized for the window, and the limits of two small helpers for
 * colours and durations. One picker is reopened in windows of different sizes, and its panel is
 * measured in window coordinates after a step.
 */
#include "game/ui/InterfaceFontController.h"

#include "engine/interface/FilePicker.h"
#include "engine/interface/Label.h"
#include "game/ui/UIMotion.h"
#include "game/ui/UIPalette.h"
#include "tests/ui/KitGame.h"

namespace {

struct FontControllerTest : KitGame {
    InterfaceFontController& fonts = root().add_new<InterfaceFontController>("fonts");
};

// Up to a width of 800 or a height of 600 the dialog leaves a margin of 12: 640 - 24 = 616. Above
// both it takes three quarters: 801 gives 600.75, and the left edge at 100.125 is shown at 100.
TEST_F(FontControllerTest, OpensPickersAsLargeAsTheWindowAllows) {
    auto& picker = root().add_new<FilePicker>("picker");
    struct Case {
        Vec2 window;
        Rect dialog;
        float font_size;
    };
    const Case cases[] = {{{640, 480}, {{12, 12}, {616, 456}}, 17},
                          {{800, 900}, {{12, 12}, {776, 876}}, 17},
                          {{1280, 600}, {{12, 12}, {1256, 576}}, 17},
                          {{801, 601}, {{100, 75}, {600.75f, 450.75f}}, 18}, // and the usual look again
                          {{2560, 1440}, {{320, 180}, {1920, 1080}}, 18}};
    for (const Case& wanted : cases) {
        SCOPED_TRACE(format("%d x %d", int(wanted.window.x), int(wanted.window.y)));
        interface.set_window_size(wanted.window);
        fonts.popup_file_dialog(picker);
        step();
        const Panel& panel = *picker.first<Panel>();
        const Rect shown = panel.window_transform().around(panel.rect());
        EXPECT_NEAR(glm::distance(shown.position, wanted.dialog.position), 0, 0.01);
        EXPECT_NEAR(glm::distance(shown.size, wanted.dialog.size), 0, 0.01);
        EXPECT_EQ(picker.first<Label>()->look().font_size, wanted.font_size);
    }
}

// Quality 4 still has its own colour, while 5 and -1 fall back to that of 0.
TEST(UIPalette, TakesUnknownQualitiesForBoring) {
    for (const int quality : {-1, 0, 5, 7})
        EXPECT_EQ(UIPalette::get_quality_color(quality), Color::from_hex("e8eef0")) << quality;
    EXPECT_EQ(UIPalette::get_quality_color(4), Color::from_hex("db78a7"));
}

// The sign of the way doesn't matter. 840 in 2 s are 420 a second; at that rate 20 would take
// 0.048 s, so the shortest duration of 0.08 applies.
TEST(UIMotion, SlidesBubblesByTheirWayButNeverTooFast) {
    EXPECT_EQ(UIMotion::bubble_duration(20), 0.08);
    EXPECT_EQ(UIMotion::bubble_duration(-840), 2);
}

} // namespace
