
/*
 * Checks the notepad's ink controls: the mark that shows hover, press and focus, the drop-down
 * choice with pointer and with keys, and the sheet's geometry and handwriting. Controls are placed
 * on the stage and reached through their middle in window coordinates. The mark is read as a
 * number from the outline inside a control, and choices are gathered in a list, so silent changes
 * and double signals show up.
 */
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "game/ui/components/InventoryNotepad.h"
#include "game/ui/components/NotepadInkAction.h"
#include "game/ui/components/NotepadInkChoice.h"
#include "game/ui/components/NotepadInkOutline.h"
#include "tests/ui/KitGame.h"

namespace {

struct NotepadTest : KitGame {
    static Vec2 middle_of(const Control& control) {
        return control.window_transform() * control.rect().center();
    }
    void move_to(const Control& control, Vec2 beside = {0, 0}) { point_at(middle_of(control) + beside); }
    // Sends only one half of a click, so that a test can look at the control while it is held.
    void press_pointer(const Control& control, bool pressed) {
        instance.input().push(InputEvent::mouse_press(MouseButton::LEFT, middle_of(control), pressed));
        step();
    }
    void click_on(const Control& control) { click(middle_of(control)); }
    template <class T>
    T& add_at(const char* path, Vec2 place) {
        T& added = add_scene<T>(path);
        added.set_position(place);
        return added;
    }

    // 0 is no mark, 0.78 a standing one, 0.92 hover or focus, and 1 a held press.
    float mark_on(Control& control) {
        return control.require<NotepadInkOutline>("InkOutline").mark_strength();
    }

    // Four items are offered but three can be chosen, with the ids 0 to 2.
    NotepadInkChoice& sorting() {
        auto& choice = add_at<NotepadInkChoice>("ui/components/notepad_ink_choice", {100, 100});
        for (const char* item : {"catch order", "name", "rarity", "weight"})
            choice.add_item(item); // no room for the last
        choice.item_selected.connect([this](int id) { chosen.push_back(id); });
        step();
        return choice;
    }
    std::vector<int> chosen;
};

TEST_F(NotepadTest, InkShowsWhoIsNearAndClicksLeaveNone) {
    auto& action = add_at<NotepadInkAction>("ui/components/notepad_ink_action", {100, 100});
    int presses = 0;
    action.pressed.connect([&] { ++presses; });
    EXPECT_EQ(mark_on(action), 0);
    move_to(action);
    EXPECT_FLOAT_EQ(mark_on(action), 0.92f);
    press_pointer(action, true);
    EXPECT_EQ(mark_on(action), 1);
    press_pointer(action, false);
    // If the click left the focus here, the mark would stay after the pointer has gone.
    EXPECT_FALSE(action.has_focus());
    move_to(action, {300, 0});
    EXPECT_EQ(mark_on(action), 0);

    // The pointer is far away by now, so the mark can come only from the focus. The second press
    // is the one by Enter.
    action.grab_focus();
    press(Key::ENTER);
    EXPECT_FLOAT_EQ(mark_on(action), 0.92f);
    EXPECT_EQ(presses, 2);
    action.set_disabled(true);
    action.refresh_ink_state();
    EXPECT_EQ(mark_on(action), 0);
}

// Taking back the leave also clears the mark itself, not just its drawing.
TEST_F(NotepadTest, StandingMarkNeedsLeave) {
    auto& favorite = add_scene<NotepadInkAction>("ui/components/notepad_ink_action");
    favorite.set_persistent_mark(true);
    EXPECT_EQ(mark_on(favorite), 0);
    favorite.set_allow_persistent_mark(true);
    favorite.set_persistent_mark(true);
    EXPECT_FLOAT_EQ(mark_on(favorite), 0.78f);
    favorite.set_allow_persistent_mark(false);
    EXPECT_FALSE(favorite.persistent_mark());
}

TEST_F(NotepadTest, ChoiceIsMadeWithKeysAlone) {
    NotepadInkChoice& choice = sorting();
    // Neither 3, the item without room, nor -1 is a valid id. Both are ignored, and the first item
    // stays selected.
    choice.select(3);
    choice.select(-1);
    EXPECT_EQ(choice.get_selected_id(), 0);
    choice.grab_focus();
    press(Key::ENTER);
    ASSERT_TRUE(choice.is_open());
    press(Key::UP); // round to the last
    EXPECT_TRUE(choice.require<Button>("RarityChoice").has_focus());
    // From the last item, Down goes round to the first and then to the second. Left does nothing
    // in the list, so Enter takes id 1, "name".
    press(Key::DOWN);
    press(Key::DOWN);
    press(Key::LEFT);
    press(Key::ENTER);
    EXPECT_EQ(chosen, std::vector{1});
    EXPECT_EQ(choice.require<Label>("DisplayedValue").text(), "name");
    EXPECT_TRUE(choice.has_focus()); // and goes on from there

    // Escape closes the list, gives the focus back and chooses nothing.
    press(Key::ENTER);
    press(Key::ESCAPE);
    EXPECT_FALSE(choice.is_open());
    EXPECT_TRUE(choice.has_focus());
    EXPECT_EQ(chosen.size(), 1u);
}

// The press that closes the list must also reach the button under it, so one click does both.
TEST_F(NotepadTest, PressBesideAnOpenListClosesItAndStillCounts) {
    NotepadInkChoice& choice = sorting();
    auto& beside = stage.add_new<Button>("beside");
    beside.set_position({500, 100});
    beside.set_size({100, 40});
    int presses = 0;
    beside.pressed.connect([&] { ++presses; });

    click_on(choice);
    click_on(choice); // on the value itself it stays open
    EXPECT_TRUE(choice.is_open());
    click_on(beside);
    EXPECT_FALSE(choice.is_open());
    EXPECT_EQ(presses, 1);

    // Chosen with the pointer, the item leaves no focus behind, while a choice by key returns it
    // to the control.
    click_on(choice);
    click_on(choice.require<Button>("RarityChoice"));
    EXPECT_EQ(chosen, std::vector{2});
    EXPECT_EQ(interface.focused(), nullptr);
}

TEST_F(NotepadTest, ListNeverOutlivesWhatItBelongsTo) {
    NotepadInkChoice& choice = sorting();
    // Says whether a click opens the list, which a disabled choice must refuse.
    const auto opened = [&] {
        click_on(choice);
        return choice.is_open();
    };
    ASSERT_TRUE(opened());
    choice.set_disabled(true);
    EXPECT_FALSE(choice.is_open());
    EXPECT_FALSE(opened());
    choice.set_disabled(false);
    ASSERT_TRUE(opened());
    // Only an ancestor is hidden here; the choice must notice this too.
    stage.set_visible(false);
    EXPECT_FALSE(choice.is_open()); // else it would still swallow Escape
}

TEST_F(NotepadTest, SheetOverhangsItsHostAndWritesByHand) {
    auto& notepad = add_scene<InventoryNotepad>("ui/components/inventory_notepad");
    // The art is 1.2 times as high as its host, 484 * 1.2 = 580.8, and as wide as its proportions
    // 135:256 demand, 306.28125. Its centre (149, 262) lies 10 right of and 20 below the host's.
    // The left edge is thus 149 - 153.14 = -4.14, outside the host.
    const Rect art = InventoryNotepad::get_art_rect_for_host({278, 484}, {135, 256});
    EXPECT_LT(glm::distance(art.position, Vec2(-4.140625f, -28.4f)), 1e-3f);
    EXPECT_LT(glm::distance(art.size, Vec2(306.28125f, 580.8f)), 1e-3f);
    EXPECT_LT(glm::distance(notepad.get_art_rect().center(), Vec2(149, 262)), 1e-3f);
    // A host without height gives an empty rectangle.
    EXPECT_EQ(InventoryNotepad::get_art_rect_for_host({278, 0}, {135, 256}), Rect());

    // The label is added after the scene was made and lies two levels deep, so the handwriting
    // must be applied to the whole tree below the notepad.
    auto& label = notepad.add_new<Control>("page").add_new<Label>("later");
    EXPECT_NE(label.color(), InventoryNotepad::INK_COLOR);
    InventoryNotepad::apply_handwritten_to(notepad);
    EXPECT_EQ(label.color(), InventoryNotepad::INK_COLOR);
    EXPECT_EQ(label.font(), instance.content().get<Font>(InventoryNotepad::HANDWRITTEN_FONT));
}

} // namespace
