#include "tests/TestGame.h"

#include "engine/drawing/Window.h"
#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Panel.h"

namespace {

// A small window whose pixels can be looked at.
struct PainterTest : testing::Test {
    Platform platform;
    Instance game{platform, {.seed = 1, .prints_log = false, .window = Vec2i(60, 60)}};
    Control* screen = nullptr;

    void SetUp() override {
        ASSERT_TRUE(game.window());
        screen = &game.root().add_new<ControlLayer>("layer").add_new<Control>("screen");
        screen->fill_parent();
    }
    Color pixel(int x, int y) {
        game.step(0);
        return game.window()->picture().color(x, y);
    }
};

TEST_F(PainterTest, BorderDoesNotShowThroughItsBox) {
    auto& panel = screen->add_new<Panel>("panel");
    panel.set_size({60, 60});
    Style style = Style::flat(Color(0, 0, 1, 0.5f), 20);
    style.border = Color(1, 0, 0);
    style.border_width = 5;
    panel.set_style(style);
    EXPECT_NEAR(pixel(30, 30).r, 0, 0.01);
    EXPECT_NEAR(pixel(30, 30).b, 0.5, 0.01);
    EXPECT_NEAR(pixel(30, 2).r, 1, 0.01);
    EXPECT_NEAR(pixel(0, 0).r, 0, 0.01); // round
}

TEST_F(PainterTest, FocusShowsWhileKeysLeadAndOnlyThen) {
    auto& button = screen->add_new<Button>("button");
    button.set_size({60, 60});
    button.grab_focus();
    game.step(0);
    const Picture led_by_pointer = game.window()->picture();
    game.input().push(InputEvent::key_press(Key::RIGHT));
    game.step(0);
    EXPECT_NE(game.window()->picture(), led_by_pointer);
    game.input().push(InputEvent::mouse_move({100, 100}, {1, 1}));
    game.step(0);
    EXPECT_EQ(game.window()->picture(), led_by_pointer);
}

} // namespace
