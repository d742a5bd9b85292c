/*
 * Checks three small widgets on the bare stage: the text reveal, the weather icon's tooltip and
 * the cursor moved by a controller.
 */
#include "engine/interface/Label.h"
#include "game/ui/ControllerVirtualCursor.h"
#include "game/ui/TypewriterReveal.h"
#include "game/ui/WeatherIcon.h"
#include "tests/ui/KitGame.h"

namespace {

using SmallWidgetsTest = KitGame;

TEST_F(SmallWidgetsTest, TextAppearsAtTheRateOfItsReader) {
    TypewriterReveal reveal;
    auto& label = stage.add_new<Label>("label");
    EXPECT_EQ(reveal.start(nullptr), 0);
    EXPECT_EQ(reveal.start(&label), 0);
    EXPECT_EQ(label.visible_characters(), -1);
    // 56 characters at 112 a second take 0.5 s. A rate of 0 means the reveal's own, here 28 a
    // second, so 2 s.
    label.set_text(std::string(56, 'a'));
    EXPECT_EQ(reveal.start(&label, 112), 0.5); // faster than anybody reads, but asked for
    EXPECT_EQ(reveal.start(&label, 0), 2);     // the first one stops
    run(1);
    EXPECT_NEAR(label.visible_characters(), 28, 1);
    run(1.1);
    EXPECT_EQ(label.visible_characters(), -1); // all, also of the next text
    // The reveal's own rate is kept between 12 and 60, a limit that the rate given to start does
    // not have.
    for (const auto& [wanted, rate] : {std::pair(5.0, 12.0), {100, 60}, {34, 34}}) {
        reveal.set_characters_per_second(wanted);
        EXPECT_EQ(reveal.get_characters_per_second(), rate);
    }
}

TEST_F(SmallWidgetsTest, WeatherIsNamed) {
    auto& icon = stage.add_new<WeatherIcon>("icon");
    EXPECT_EQ(icon.tooltip(), "clear");
    icon.set_nighttime(true);
    EXPECT_EQ(icon.tooltip(), "clear");
    icon.set_weather(WorldWeatherService::FOGGY);
    EXPECT_EQ(icon.tooltip(), "foggy");
}

TEST_F(SmallWidgetsTest, CursorIsCentredOnItsPointAndLetsThePointerThrough) {
    auto& cursor = stage.add_new<ControllerVirtualCursor>("cursor");
    EXPECT_FALSE(cursor.is_visible());
    cursor.set_visible(true);
    // The cursor's corner lies 14 left of and above its point.
    cursor.set_pointer_position({100, 50});
    EXPECT_EQ(cursor.position(), Vec2(86, 36));
    EXPECT_EQ(interface.control_at({100, 50}), nullptr);
}

} // namespace
