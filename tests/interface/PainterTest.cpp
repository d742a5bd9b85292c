/*
 * Draws controls into a real window and judges them by the colours of its pixels. The fixture lays
 * one control, screen, over the whole window, and the tests hang what they need below it. Nothing
 * is drawn until the game is stepped, so the tests change a control, step by no time and only then
 * read the picture. Most pictures are compared with each other, such as the world without controls
 * against the world with them, so few exact colours need to be known.
 */
#include "tests/TestGame.h"

#include "engine/core/Text.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Window.h"
#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/Stack.h"

namespace {

// A small window whose pixels can be looked at.
struct PainterTest : testing::Test {
    Platform platform;
    // Takes the platform by reference, so the platform must be declared first: members are made in
    // the order in which they stand.
    Instance game{platform, {.seed = 1, .prints_log = false, .window = Vec2i(60, 60)}};
    Control* screen = nullptr;

    // Not a constructor, since ASSERT_TRUE can't be used in one. If there is no window, the test
    // body is not run, so the tests may use game.window() without asking again.
    void SetUp() override {
        ASSERT_TRUE(game.window());
        screen = &game.root().add_new<ControlLayer>("layer").add_new<Control>("screen");
        screen->fill_parent();
    }
    // Steps a frame on each call, so it shows whatever was changed since the last one.
    Color pixel(int x, int y) {
        game.step(0);
        return game.window()->picture().color(x, y);
    }
    // A world that is bright everywhere.
    Picture look_at_wall() {
        auto& camera = game.root().add_new<Camera>("Camera");
        camera.make_current();
        auto& wall = camera.add_new<MeshNode>("Wall");
        wall.set_mesh(Mesh::make_screen({20, 20}));
        // The wall is a child of the camera, so this puts it 5 in front of it.
        wall.set_position({0, 0, -5});
        const auto paint = std::make_shared<Material>();
        paint->shader = "flat";
        wall.set_override_material(paint);
        game.step(0);
        return game.window()->picture();
    }
};

// The box is half transparent. Were the border painted as a whole red box below it, the middle
// would be about half red. Without a world behind, blue is 1 * 0.5 there.
TEST_F(PainterTest, BorderDoesNotShowThroughItsBox) {
    auto& panel = screen->add_new<Panel>("panel");
    panel.set_size({60, 60});
    Style style = Style::flat(Color(0, 0, 1, 0.5f), 20);
    style.border = Color(1, 0, 0);
    style.border_width = 5;
    panel.set_style(style);
    EXPECT_NEAR(pixel(30, 30).r, 0, 0.01);
    EXPECT_NEAR(pixel(30, 30).b, 0.5, 0.01);
    // Two pixels from the top is inside the border, which is 5 wide and opaque.
    EXPECT_NEAR(pixel(30, 2).r, 1, 0.01);
    EXPECT_NEAR(pixel(0, 0).r, 0, 0.01); // round
}

// Follows red through the layers. Half of a red box over the world gives (1 + world) / 2, an
// opaque blue page over that gives 0, and half of that page gives (1 + world) / 4. When the page
// leaves the right half free, the first value must be back there.
TEST_F(PainterTest, WhatAScreenHidesIsThereAgainWhenItGoes) {
    const auto add_box = [](Control& parent, const Color& color) -> Control& {
        auto& box = parent.add_new<Panel>("box");
        box.set_style(Style::flat(color));
        box.fill_parent();
        return box;
    };
    game.root().add_new<Camera>("Camera").make_current();
    const Color world = pixel(30, 30);
    add_box(*screen, Color(1, 0, 0)).set_opacity(0.5f);
    EXPECT_NEAR(pixel(30, 30).r, (1 + world.r) / 2, 0.02);
    Control& page =
        add_box(game.root().add_new<ControlLayer>("menu").add_new<Control>("page"), Color(0, 0, 1));
    // The box fills its parent, but that parent has just been made and doesn't fill the layer yet.
    static_cast<Control*>(page.parent())->fill_parent();
    EXPECT_NEAR(pixel(30, 30).r, 0, 0.01);
    page.set_opacity(0.5f);
    EXPECT_NEAR(pixel(30, 30).r, (1 + world.r) / 4, 0.02);
    page.fill_parent(Sides(0, 0, 30, 0)); // covers only the left half
    page.set_opacity(1);
    EXPECT_NEAR(pixel(50, 30).r, (1 + world.r) / 2, 0.02);
}

// The world isn't painted behind a box, but wherever the box has round corners.
TEST_F(PainterTest, RoundBoxLeavesTheWorldBesideItAlone) {
    const Picture world = look_at_wall();
    // The wall must be seen, or the comparison below would say nothing about the world.
    EXPECT_GT(world.color(30, 30).g, 0.5f);
    auto& panel = screen->add_new<Panel>("panel");
    panel.set_position({3, 2});
    // Square, slightly round, and nearly as round as a width of 53 allows, which is 26.5.
    for (const float radius : {0.0f, 9.0f, 26.0f}) {
        panel.set_style(Style::flat(Color(1, 0, 0), radius));
        panel.set_size({53, 55});
        game.step(0);
        const Picture both = game.window()->picture();
        int boxed = 0;
        for (int y = 0; y < 60; ++y)
            for (int x = 0; x < 60; ++x) {
                const bool is_box = both.color(x, y) == Color(1, 0, 0);
                boxed += is_box;
                // A pixel is either red or the same as in the world without the panel. One that is
                // neither fails, and so does a corner where the world was left out.
                if (!is_box) {
                    EXPECT_EQ(both.color(x, y), world.color(x, y)) << x << " " << y;
                }
            }
        // The box has 53 * 55 = 2915 pixels. Corners of radius 26 take away about 580 of them,
        // which leaves some 2300.
        EXPECT_GT(boxed, 2000);
    }
}

// Shows texts one after another in the same label. Going back to the first one must give the very
// same picture, so nothing of the words between may remain.
TEST_F(PainterTest, NewWordsReplaceTheOldOnesAndNothingElse) {
    Theme::Look look = game.interface().theme()->look();
    look.font_size = 14;
    game.interface().theme()->set_look(look);
    auto& panel = screen->add_new<Panel>("panel");
    panel.set_style(Style::flat(Color(0, 0, 0.5f), 6, 4));
    panel.set_position({4, 4});
    auto& label = panel.add_new<Label>("label");
    const auto show = [&](const char* text) {
        label.set_text(text);
        game.step(0);
        return game.window()->picture();
    };
    const Picture first = show("1234");
    EXPECT_NE(show("5678"), first);
    EXPECT_EQ(show("1234"), first);
    // If the last two digits stayed where they were, this would look like the first picture.
    EXPECT_NE(show("12"), first); // which is narrower
    EXPECT_EQ(show("1234"), first);
}

TEST_F(PainterTest, PaperIsAsLargeAsItsWordsAndGoesWithThem) {
    const Picture world = look_at_wall();
    auto& column = screen->add_new<Column>("column");
    column.set_position({1, 1});
    column.set_size({56, 58});
    auto& label = column.add_new<Label>("label");
    label.set_wraps(true);
    label.set_grow(1);
    // The side margins of 6 keep letters away from x = 3, so the pixel read there is ground and
    // not a glyph.
    label.set_ground(Style::flat(Color(1, 0, 0), 0, {6, 0}));
    label.set_text("one word after another");
    EXPECT_EQ(pixel(3, 30), Color(1, 0, 0));
    // The column ends at 1 + 56 = 57, so this is just beside it.
    EXPECT_EQ(pixel(58, 30), world.color(58, 30));
    label.set_text("word");
    // One word needs only one line, but the label grows to the height of the column, so its ground
    // still reaches y = 30.
    EXPECT_EQ(pixel(3, 30), Color(1, 0, 0));
    label.set_text("");
    game.step(0);
    // A label without words paints no ground either, although it still has a size to grow into.
    EXPECT_EQ(game.window()->picture(), world);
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
    // Lies outside the window of 60, so the button can't look different because the pointer is
    // over it.
    game.input().push(InputEvent::mouse_move({100, 100}, {1, 1}));
    game.step(0);
    EXPECT_EQ(game.window()->picture(), led_by_pointer);
}

// On a large display with fine pixels, in a script of many characters.
TEST(Letters, FullPageLeavesRoomForTheCaptionBesideIt) {
    Platform platform;
    Instance game(platform, {.seed = 1, .prints_log = false, .window = Vec2i(1920, 1080)});
    ASSERT_TRUE(game.window());
    auto& screen = game.root().add_new<ControlLayer>("layer").add_new<Control>("screen");
    std::u32string characters;
    // All are different, so no glyph serves twice.
    for (char32_t character = 0x4E00; character < 0x4E00 + 500; ++character) characters += character;
    const auto write = [&](std::string text, Vec2 position) {
        auto& label = screen.add_new<Label>("label");
        label.set_font_size(54);
        label.set_wraps(true);
        label.set_position(position);
        label.set_size({1920, 64});
        label.set_text(std::move(text));
    };
    write(Text::from_code_points(characters), {0, 64});
    write("reply", {0, 0});
    game.step(0);
    game.step(0);
    const Picture picture = game.window()->picture();
    int lit = 0;
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 200; ++x) lit += picture.at(x, y)[0] > 128;
    EXPECT_GT(lit, 200);
}

} // namespace
