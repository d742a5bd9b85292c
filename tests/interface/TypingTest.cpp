/*
 * Sends keys, finished text, clicks and controller presses to a focused text field and checks what
 * it writes, selects or submits. A listening node stands on both sides of the field: it notes the
 * actions that are heard before all controls and counts the presses that nobody used. A key event
 * carries the character on the key and, apart from it, the place of the key, and much here depends
 * on which of the two counts.
 */
#include "tests/interface/InterfaceGame.h"

#include "engine/interface/ScreenKeyboard.h"
#include "engine/interface/TextField.h"

namespace {

struct TypingTest : InterfaceGame {
    // Hears what a field leaves to the game, and whoever listens before all controls.
    struct Game : Node {
        Game() {
            set_first_input_enabled(true);
            set_unused_input_enabled(true);
        }
        void on_first_input(InputEvent& event) override {
            // Doesn't ask whether the key goes down or up, so one stroke of a bound key is heard
            // twice.
            for (const InputEvent::Action& action : event.actions) heard += action.name + " ";
        }
        // Counts only keys that go down, since releasing one adds 0.
        void on_unused_input(InputEvent& event) override { unused += event.pressed; }
        std::string heard;
        int unused = 0;
    };
    Game& game = root().add_new<Game>("game");
    TextField& field = screen.add_new<TextField>("field");

    TypingTest() {
        field.set_size({300, 40});
        field.grab_focus();
    }
    // One whole stroke, down and up with the same modifiers.
    void press_with(InputEvent key) {
        for (const bool pressed : {true, false}) {
            key.pressed = pressed;
            input.push(key);
        }
        step();
    }
    // A key that bears one character and lies in the place of another, such as a Cyrillic letter
    // where B is on a Latin keyboard.
    InputEvent key(int on_it, Key place) {
        InputEvent event = InputEvent::key_press(Key(on_it));
        event.physical_key = place;
        return event;
    }
};

// The places of most of these keys are bound to an action. While the field can be written in, none
// of them may set it off, or typing a word would open the bag.
TEST_F(TypingTest, NoKeyThatWritesMeansAnythingElse) {
    std::string error;
    ASSERT_TRUE(input.load_actions("bag: key B, key Q, key 2, key 7, key [, key Space", error)) << error;
    constexpr int CODE = 1 << 30; // of keys without a character
    InputEvent at_sign = key('q', key_of('q')), windows_at_sign = at_sign;
    at_sign.alt = true; // AltGr
    // The same stroke as it arrives where AltGr is told as Ctrl with Alt. It writes a sign and
    // isn't a shortcut.
    windows_at_sign.alt = windows_at_sign.ctrl = true;
    const std::vector<InputEvent> keys{key('b', key_of('b')),
                                       key(U'и', key_of('b')),
                                       key(U'נ', key_of('b')),
                                       key(U'é', key_of('2')),
                                       key(CODE, key_of('[')), // an accent that waits for its letter
                                       key(CODE | 95, Key(CODE | 95)),
                                       key('<', Key(CODE | 100)),
                                       key(' ', Key::SPACE),
                                       at_sign,
                                       windows_at_sign};
    for (const InputEvent& typed : keys) press_with(typed);
    EXPECT_EQ(game.heard, "");
    EXPECT_EQ(game.unused, 0);
    EXPECT_FALSE(input.is_pressed("bag"));

    // A field that takes no text lets the key through. It is found by its place, B, though it
    // bears another letter, and is heard going down and up.
    field.set_editable(false);
    press_with(keys[1]);
    EXPECT_EQ(game.heard, "bag bag ");
    EXPECT_EQ(game.unused, 1);
}

// Until the composed text is finished, Enter, Escape and the arrows serve the input method. They
// must neither submit the field nor reach the game.
TEST_F(TypingTest, UntilAnInputMethodIsDoneEveryKeyIsItsOwn) {
    InputEvent composed = InputEvent::typed("に");
    composed.type = InputEvent::Type::COMPOSITION;
    input.push(composed);
    int sent = 0;
    field.submitted.connect([&] { ++sent; });
    for (const Key key : {Key::ENTER, Key::ESCAPE, Key::LEFT}) press(key);
    EXPECT_EQ(sent, 0);
    EXPECT_EQ(game.heard, "");
    // Finished text ends the composition and takes its place, so the next Enter submits and only
    // this character is in the field.
    input.push(InputEvent::typed("日"));
    press(Key::ENTER);
    EXPECT_EQ(sent, 1);
    EXPECT_EQ(field.text(), "日");
}

TEST_F(TypingTest, ShortcutsLieWhereTheLatinLettersAre) {
    field.set_text("привет");
    // Ctrl with a key. A Latin letter on the key decides which shortcut it is. If there is none,
    // the letter that has this place on a Latin keyboard does.
    const auto shortcut = [&](int on_it, char place) {
        InputEvent event = key(on_it, key_of(place));
        event.ctrl = true;
        press_with(event);
    };
    shortcut(U'ф', 'a');
    EXPECT_EQ(field.selected_text(), "привет");
    press(Key::DELETE);
    // Undoes the deletion, by the key in the place of Z.
    shortcut(U'я', 'z');
    EXPECT_EQ(field.text(), "привет");
    // The key bears A but lies where Q would be, so here the letter has to win over the place.
    shortcut('a', 'q'); // on a French keyboard
    EXPECT_EQ(field.selected_text(), "привет");
}

TEST_F(TypingTest, WhatPartsWordsElsewherePartsThemHere) {
    // The field has a single line, so a tab becomes a space, and a line end of two characters
    // becomes one space and not two.
    input.push(InputEvent::typed("a\tfew\r\nwords"));
    step();
    EXPECT_EQ(field.text(), "a few words");
}

TEST_F(TypingTest, HeldEnterSubmitsOnce) {
    int sent = 0;
    field.submitted.connect([&] { ++sent; });
    InputEvent enter = InputEvent::key_press(Key::ENTER);
    input.push(enter);
    enter.repeated = true;
    for (int i = 0; i < 5; ++i) input.push(enter);
    step();
    EXPECT_EQ(sent, 1);
    // The repeats submit nothing, but they are still used up, or the game could take them for a
    // new Enter.
    EXPECT_EQ(game.unused, 0);
}

// It may be the one that opened the chat.
TEST_F(TypingTest, AKeyHeldDownOnTheWayHereTypesNothing) {
    InputEvent held = InputEvent::key_press(key_of('t'));
    held.text = "t";
    // The first two repeats come before any press that this field has seen and write nothing. The
    // press writes "t", and so does the repeat after it, which gives "tt".
    for (const bool is_repeated : {true, true, false, true}) {
        held.repeated = is_repeated;
        input.push(held);
    }
    step();
    EXPECT_EQ(field.text(), "tt");

    input.push(InputEvent::key_press(Key::LEFT_SHIFT));
    held.text = "T";
    // Still a repeat of the key pressed here, so pressing Shift in between doesn't stop it.
    input.push(held);
    step();
    EXPECT_EQ(field.text(), "ttT");

    // Losing the focus makes the field forget which keys went down in it, so a repeated Backspace
    // erases nothing afterwards.
    interface.set_focused(nullptr);
    field.grab_focus();
    InputEvent erases = InputEvent::key_press(Key::BACKSPACE);
    erases.repeated = true;
    input.push(erases);
    step();
    EXPECT_EQ(field.text(), "ttT");
}

TEST_F(TypingTest, DoubleClickTakesTheWordUnderThePointer) {
    field.set_size({600, 40});
    field.set_text("small warm island");
    step();
    // Laid out like the field's own text, to learn where the letters are. "warm" has the
    // characters 6 to 9, so the points lie just inside its left end, in the middle and just inside
    // its right end.
    const TextLayout text(field.text(), field.font(), field.font_size());
    const float left = field.styles().normal.margins.left;
    for (const float x : {text.caret(6).x + 1, text.caret(8).x, text.caret(10).x - 1}) {
        InputEvent second = InputEvent::mouse_press(MouseButton::LEFT, {left + x, 20});
        second.is_double_click = true;
        input.push(second);
        // A hand moves a little with the button still down. That must not cut the word down to the
        // letters between the two points.
        input.push(InputEvent::mouse_move({left + x + 1, 20}, {1, 0}, 1 << int(MouseButton::LEFT)));
        step();
        EXPECT_EQ(field.selected_text(), "warm");
    }
}

// Tries a field of 20 at each height of three windows. Wherever it is, the keyboard has to find a
// place above or below it without leaving the window.
TEST_F(TypingTest, LettersOnTheScreenLeaveTheirFieldInSight) {
    std::string error;
    ASSERT_TRUE(input.load_actions("ui_accept: button 0", error)) << error;
    for (const Vec2 window : {Vec2(640, 480), Vec2(1280, 720), Vec2(480, 320)}) {
        interface.set_window_size(window);
        for (float y = 0; y + 20 <= window.y; y += 20) {
            field.set_size({300, 20});
            field.set_position({10, y});
            field.release_focus();
            field.grab_focus();
            press_with(InputEvent::controller_press(0, 0));
            auto* keyboard = root().at<Control>("KeyboardLayer/Keyboard");
            ASSERT_TRUE(keyboard);
            const Rect place = keyboard->window_transform().around(keyboard->rect());
            // Overlap gives a height of 0 or less where the two don't meet.
            EXPECT_LE(overlap(place, {field.position(), field.size()}).size.y, 0) << y;
            EXPECT_GE(place.position.y, 0);
            EXPECT_LE(place.end().y, window.y);
            interface.hide_keyboard();
            step();
        }
    }
}

TEST_F(TypingTest, LettersOnTheScreenHaveOtherScriptsAndMoveTheCaret) {
    field.set_text("no");
    field.set_caret(2);
    interface.show_keyboard({{0, 0}, {300, 40}});
    auto& keyboard = root().require_at<Control>("KeyboardLayer/Keyboard");
    const auto press_key = [&](int column, int row) {
        // Keys lie 52 apart across and 50 down, from (16, 14) on, and the click goes 20 into the
        // key. Column 6 in row 4 is at (348, 234).
        click(keyboard.window_transform() * Vec2(16 + 52 * column + 20, 14 + 50 * row + 20));
    };
    // Takes the caret from 2 to 1, between the two letters, so the new letter lands there.
    press_key(6, 4); // back
    press_key(3, 4); // to the next script
    press_key(0, 1);
    EXPECT_EQ(field.text(), "nйo");
    interface.hide_keyboard();
    step();
    interface.show_keyboard({{0, 0}, {300, 40}}); // which remembers it
    // No pointer chooses a key this time. The controller presses the one that was used last, in
    // the script that was used last, and so writes the same letter again.
    input.push(InputEvent::controller_press(0, 0));
    step();
    EXPECT_EQ(field.text(), "nййo");
}

} // namespace
