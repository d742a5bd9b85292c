/*
 * Drives the interface with queued input and whole steps, and checks what a player would notice:
 * which button answers, where the focus goes, what is drawn. Most tests add controls to the
 * fixture's screen or dialogs to the root, send clicks, keys or controller buttons, and then ask
 * the controls or the interface. Input takes effect in a step, and layout, hovering and tooltips
 * are settled there too, so checks on them follow step() or run(). The last two tests build an
 * instance with a window of its own, because they count calls of draw().
 */
#include "tests/interface/InterfaceGame.h"

#include "engine/interface/Dialog.h"
#include "engine/interface/DropDown.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/Stack.h"
#include "engine/interface/TextField.h"

namespace {

using InterfaceTest = InterfaceGame;

// The three buttons stand in one line at x 100, 200 and 300, so the arrow would lead from the
// second to the one outside if the page did not keep the focus.
TEST_F(InterfaceTest, KeepsTheFocusInAndTheHandsOffWhereItIsTold) {
    Button& outside = button("outside", {300, 100});
    auto& page = screen.add_new<Control>("page");
    page.fill_parent();
    page.set_pointer(Control::Pointer::IGNORE);
    page.set_keeps_focus(true);
    button("first", {100, 100}).move_to(page);
    button("second", {200, 100}).move_to(page);
    auto &first = page.require<Button>("first"), &second = page.require<Button>("second");
    int pressed = 0;
    first.pressed.connect([&] { ++pressed; });
    first.grab_focus();
    press(Key::RIGHT);
    // This second press has nowhere to go within the page and leaves the focus on the second
    // button. Tab, in contrast, wraps round from the last to the first.
    press(Key::RIGHT);
    EXPECT_TRUE(second.has_focus());
    press(Key::TAB);
    EXPECT_TRUE(first.has_focus());

    // An unusable page drops the focus that lies in it, refuses a new one, and its buttons ignore
    // clicks. It is no target for arrows either: the one to the left from outside finds nothing.
    page.set_usable(false);
    EXPECT_EQ(interface.focused(), nullptr);
    first.grab_focus();
    click({110, 110});
    EXPECT_EQ(pressed, 0);
    EXPECT_EQ(interface.focused(), nullptr);
    outside.grab_focus();
    press(Key::LEFT);
    EXPECT_TRUE(outside.has_focus());
    page.set_usable(true);
    click({110, 110});
    EXPECT_EQ(pressed, 1);
}

// Both buttons cover the same place. Without a difference in z the one added later lies on top, so
// the first click goes to "above".
TEST_F(InterfaceTest, PointerMeetsWhatIsDrawnThere) {
    std::string heard;
    Button& below = button("below", {100, 100});
    Button& above = button("above", {100, 100});
    below.pressed.connect([&] { heard += "below "; });
    above.pressed.connect([&] { heard += "above "; });
    click({110, 110});
    below.set_z(1); // now drawn over the other
    click({110, 110});
    below.set_visible(false);
    // The size of 100 by 40 becomes 200 by 80, so the point (290, 170) lies just inside the far
    // corner at (300, 180).
    above.set_scale({2, 2}); // about its corner: it covers 100 to 300 now
    click({290, 170});
    // Half a turn about the corner at (100, 100) moves the area to x -100 to 100 and y 20 to 100.
    // The click at (290, 170) now misses, and the one at (50, 90) hits.
    above.set_rotation(float(PI)); // and lies on the other side
    click({290, 170});
    click({-50 + 100, 90});
    EXPECT_EQ(heard, "above below above above ");
}

// A release elsewhere and a release_all() both end the hold without counting as a press. The node
// in the world counts the accept actions that no control has used.
TEST_F(InterfaceTest, PressMustBeginAndEndOnTheButton) {
    struct World : Node {
        World() { set_unused_input_enabled(true); }
        void on_unused_input(InputEvent& event) override { presses += event.presses("ui_accept"); }
        int presses = 0;
    };
    auto& world = root().add_new<World>("world");
    int presses = 0;
    Button& only = button("only", {0, 0});
    only.pressed.connect([&] { ++presses; });
    input.push(InputEvent::mouse_press(MouseButton::LEFT, {10, 10}));
    input.push(InputEvent::mouse_press(MouseButton::LEFT, {500, 10}, false));
    step();
    input.push(InputEvent::mouse_press(MouseButton::LEFT, {10, 10}));
    step();
    input.release_all(); // for another window
    step();
    EXPECT_EQ(presses, 0);
    EXPECT_FALSE(only.is_held());
    only.grab_focus();
    press(Key::ENTER);
    // A disabled button that still has the focus swallows Enter: it does not count a press, but
    // the world does not hear the key either. Once the focus is released, the same key gets
    // through.
    only.set_disabled(true);
    press(Key::ENTER);
    click({10, 10});
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(world.presses, 0);
    only.release_focus();
    press(Key::ENTER);
    EXPECT_EQ(world.presses, 1);
}

// Whoever runs on while something comes up answers it with his other hand.
TEST_F(InterfaceTest, HandsRestAlsoOnAKeyThatTheyHold) {
    // After wait_for_rest() the first click is dropped. Repeats of a held key must not count as
    // fresh input that prolongs the wait, or the button would stay deaf for as long as somebody
    // walks.
    int answers = 0;
    button("ok", {0, 0}).pressed.connect([&] { ++answers; });
    interface.wait_for_rest();
    click({50, 20});
    EXPECT_EQ(answers, 0);
    InputEvent held = InputEvent::key_press(key_of('w'));
    held.repeated = true;
    // Each round sends one more repeat and lets one step pass, so the key is reported as held
    // during the whole wait.
    for (int i = 0; i < 60; ++i) {
        input.push(held);
        step();
    }
    click({50, 20});
    EXPECT_EQ(answers, 1);
}

// The button's own signal is still being sent when the handler frees the button and adds three new
// ones, so neither the signal nor the interface may depend on the button afterwards.
TEST_F(InterfaceTest, HandlerMayRebuildTheListThatItsButtonIsIn) {
    auto& list = screen.add_new<Column>("list");
    // A lambda cannot name itself, so it receives itself as an argument. The handlers keep a
    // reference to fill, which lives until the end of the test and thus outlasts the clicks.
    const auto fill = [&](const auto& self) -> void {
        for (Node* old : list.children()) old->free();
        for (int i = 0; i < 3; ++i) list.add_new<Button>("new").pressed.connect([&self] { self(self); });
    };
    fill(fill);
    step();
    // The Ref turns false once its button is destroyed, where a plain pointer would dangle.
    const Ref<Control> first = static_cast<Control*>(list.child(0));
    first->grab_focus();
    press(Key::ENTER);
    step();
    EXPECT_FALSE(first);
    EXPECT_EQ(interface.focused(), nullptr);
    EXPECT_EQ(list.child_count(), 3u);

    const Ref<Control> card = &screen.add_new<Control>("card");
    card->set_position({300, 0});
    card->set_size({50, 50});
    card->set_pointer(Control::Pointer::PASS);
    card->input_received.connect([&](InputEvent&) { screen.take(*card); }); // which destroys it at once
    // The click queues two events. The first one destroys the card in the middle of its own
    // signal, and the release then has to cope with a target that is gone.
    click({310, 10});
    EXPECT_FALSE(card);
}

// Without a set neighbor, the position of the buttons decides where an arrow leads. A set neighbor
// takes precedence, and one that names the button itself pins the focus there.
TEST_F(InterfaceTest, FocusGoesWhereTheArrowPointsUnlessToldOtherwise) {
    Button &left = button("left", {0, 0}), &right = button("right", {200, 10}),
           &low = button("low", {10, 200});
    press(Key::DOWN);
    EXPECT_EQ(interface.focused(), nullptr); // arrows belong to the game until something has the focus
    left.grab_focus();
    press(Key::RIGHT);
    EXPECT_EQ(interface.focused(), &right);
    press(Key::LEFT);
    press(Key::DOWN);
    EXPECT_EQ(interface.focused(), &low);
    low.set_neighbor(Side::TOP, &low);
    press(Key::UP);
    EXPECT_EQ(interface.focused(), &low);

    // The way up from low leads to left, which is hidden, and from there by left's own neighbor to
    // right. A control that cannot take the focus is thus a stop on the way and not the end of it.
    low.set_neighbor(Side::TOP, &left);
    left.set_neighbor(Side::TOP, &right);
    left.set_visible(false); // so the focus goes past it
    press(Key::UP);
    EXPECT_EQ(interface.focused(), &right);
    // Here the way down leads to the hidden left, which names itself. The search has to notice the
    // circle and give up, leaving the focus where it is, instead of running forever.
    right.set_neighbor(Side::BOTTOM, &left);
    left.set_neighbor(Side::BOTTOM, &left);
    press(Key::DOWN);
    EXPECT_EQ(interface.focused(), &right);

    // The handler hides the whole screen while the focused button is handling the key. The focus
    // must be gone afterwards, and a button under a hidden parent cannot get it back.
    right.input_received.connect([&](InputEvent&) { screen.set_visible(false); });
    press(Key::LEFT);
    EXPECT_EQ(interface.focused(), nullptr);
    low.grab_focus();
    EXPECT_EQ(interface.focused(), nullptr);
}

// Serves as either end of a drag. It offers the same piece of data wherever it is picked up,
// accepts that data only while takes is set, and writes down how each drag ended.
struct Crate : Button {
    std::optional<Value> drag_data(Vec2) override { return Value("fish"); }
    bool can_drop(Vec2, const Value& data) override { return takes && data == Value("fish"); }
    void drop(Vec2, const Value&) override { ++drops; }
    void on_drag_ended(bool dropped) override { ended += dropped ? "dropped " : "over "; }
    bool takes = false;
    int drops = 0;
    std::string ended;
};

// Being told about the end of a drag does not depend on being its source or on receiving the drop:
// the target hears of all four drags, and one of them is dropped on it.
TEST_F(InterfaceTest, DragEndsForEverybodyAlsoWhenItsSourceGoes) {
    auto& source = screen.add_new<Crate>("source");
    auto& target = screen.add_new<Crate>("target");
    int presses = 0;
    source.pressed.connect([&] { ++presses; });
    source.set_size({50, 50});
    target.set_position({200, 0});
    target.set_size({50, 50});
    target.takes = true;
    const auto drag = [&](Vec2 to) {
        input.push(InputEvent::mouse_press(MouseButton::LEFT, {10, 10}));
        // The pointer goes 20 to the side before it travels on to its goal, which turns the held
        // press into a drag. Such a press no longer counts as a click, so presses stays 0.
        input.push(InputEvent::mouse_move({30, 10}, {20, 0}));
        input.push(InputEvent::mouse_move(to, {20, 0}));
        step();
    };
    const auto let_go = [&](Vec2 at) {
        input.push(InputEvent::mouse_press(MouseButton::LEFT, at, false));
        step();
    };
    drag({210, 10});
    EXPECT_TRUE(interface.is_dragging());
    let_go({210, 10});
    // Nothing lies at (400, 10), so this drag ends without a drop and adds the first "over ".
    drag({400, 10});
    let_go({400, 10});
    drag({210, 10});
    input.release_all(); // for another window
    step();
    drag({210, 10});
    // Freeing the source ends the drag for the others too. The release that follows finds no drag,
    // so it must add neither a drop nor a fifth entry to the target's record.
    source.free();
    step();
    EXPECT_FALSE(interface.is_dragging());
    let_go({210, 10});
    EXPECT_EQ(target.ended, "dropped over over over ");
    EXPECT_EQ(target.drops, 1);
    EXPECT_EQ(presses, 0);
}

// The row has 300, of which the three minimums take 150 and the two gaps 20. The remaining 130 are
// shared by grow as 0 to 1 to 3, which gives 0, 32.5 and 97.5.
TEST_F(InterfaceTest, ContainersShareTheRoomAndFollowTheirChildren) {
    auto& row = screen.add_new<Row>("row");
    row.set_size({300, 50});
    row.set_gap(10);
    const auto add = [&](float width, float grow) -> Control& {
        auto& child = row.add_new<Control>("child");
        child.set_minimum_size({width, 20});
        child.set_grow(grow);
        return child;
    };
    Control &a = add(50, 0), &b = add(50, 1), &c = add(50, 3);
    step();
    // Across the row's direction a child fills the height, so its 20 become 50.
    EXPECT_EQ(b.rect().size, Vec2(50 + 32.5f, 50));
    EXPECT_EQ(c.position().x, 50 + 10 + 82.5f + 10);
    a.set_visible(false);
    step();
    // A hidden child takes its gap along, or b would start at 10.
    EXPECT_EQ(b.position().x, 0);
    b.set_minimum_size({400, 20}); // more than there is: the row grows
    step();
    EXPECT_EQ(row.size().x, 400 + 10 + 50);
}

// The ten buttons need at least 400 in an area of 100. The wheel turns over a button, which has to
// leave the event to the scroll area around it.
TEST_F(InterfaceTest, WheelOverAButtonScrollsItsListAndKeysShowWhatTheyReach) {
    auto& scroll = screen.add_new<ScrollArea>("scroll");
    scroll.set_size({200, 100});
    auto& list = scroll.add_new<Column>("list");
    std::vector<Button*> buttons;
    for (int i = 0; i < 10; ++i) {
        buttons.push_back(&list.add_new<Button>("item"));
        buttons.back()->set_minimum_size({100, 40});
    }
    step();
    input.push(InputEvent::mouse_press(MouseButton::WHEEL_DOWN, {20, 20}));
    step();
    EXPECT_GT(scroll.offset(), 0);
    // Giving the focus to the last button brings it into view, here by scrolling to the very end.
    buttons[9]->grab_focus();
    step();
    EXPECT_EQ(scroll.offset(), scroll.most_offset());
    // The scroll area stands at the origin of the layer, so its rectangle can be compared with a
    // point in the layer's coordinates.
    EXPECT_TRUE(scroll.rect().contains(buttons[9]->layer_transform() * Vec2(10, 10)));
}

// New text keeps the end in view as long as the view stands there, and leaves the offset alone
// once somebody has scrolled away from it.
TEST_F(InterfaceTest, ChatFollowsWhatIsSaidUntilSomebodyReadsFurtherUp) {
    auto& scroll = screen.add_new<ScrollArea>("scroll");
    scroll.set_size({200, 100});
    scroll.set_follows_end(true);
    auto& history = scroll.add_new<Label>("history");
    history.set_wraps(true);
    const auto say = [&](int lines) {
        for (int i = 0; i < lines; ++i) history.set_text(history.text() + "a line that is broken into two\n");
        step();
    };
    say(20);
    EXPECT_GT(scroll.offset(), 0);
    EXPECT_EQ(scroll.offset(), scroll.most_offset());
    // Another width breaks the lines anew and another height changes how far one can scroll. The
    // view has to stay at the end through both, although no text was added.
    scroll.set_size({300, 50});
    step();
    EXPECT_EQ(scroll.offset(), scroll.most_offset());
    scroll.set_offset(30);
    say(1);
    EXPECT_EQ(scroll.offset(), 30);
}

// With a short text there is nothing to scroll, so Up leaves the focus on the confirm button. A
// long one can be entered with Up and read line by line.
TEST_F(InterfaceTest, LongTextOfADialogIsReadWithTheArrows) {
    auto& dialog = root().add_new<Dialog>("dialog");
    dialog.set_text("a short one");
    dialog.open({400, 200});
    step();
    press(Key::UP);
    EXPECT_TRUE(dialog.confirm_button().has_focus());
    std::string lines;
    for (int i = 0; i < 20; ++i) lines += "and another line\n";
    // The text changes while the dialog is open, and the step after it lays out the text before
    // the arrows need to know how far it reaches.
    dialog.set_text(lines);
    step();
    press(Key::UP);
    // Twenty presses have to suffice for both things that are checked: the text is scrolled to its
    // end, and the focus has returned to the button.
    for (int i = 0; i < 20; ++i) press(Key::DOWN);
    const auto& scroll = *dialog.first<ScrollArea>();
    EXPECT_EQ(scroll.offset(), scroll.most_offset());
    EXPECT_TRUE(dialog.confirm_button().has_focus()); // and at the end it goes on to the answers
}

// The field behind has the focus when the dialog opens, and its text must still be empty at the
// end, as every key went to the dialog.
TEST_F(InterfaceTest, DialogKeepsKeysToItselfAndMayOpenAgainFromItsAnswer) {
    auto& behind = screen.add_new<TextField>("behind");
    behind.grab_focus();
    auto& dialog = root().add_new<Dialog>("dialog");
    dialog.set_cancel_text("Cancel");
    int answers = 0;
    dialog.confirmed.connect([&] {
        // The dialog is opened again while it is still announcing its answer, so closing must be
        // done with before the signal is sent. The first answer makes the count 1 and reopens it,
        // the second makes it 2 and does not.
        if (++answers < 2) dialog.open({400, 200});
    });
    dialog.open({400, 200});
    press(Key::ENTER);
    EXPECT_TRUE(dialog.is_open());
    press(Key::ENTER);
    EXPECT_FALSE(dialog.is_open());
    EXPECT_EQ(answers, 2);
    // Even a dialog of an enormous size is laid out and can still be cancelled with Escape.
    dialog.open({5000, 5000});
    step();
    press(Key::ESCAPE);
    EXPECT_FALSE(dialog.is_open());
    EXPECT_EQ(behind.text(), "");
}

// The first item is the chosen one from the start. A disabled item can still be reached with the
// arrows, so one can read it, but choosing it neither closes the list nor changes the choice.
TEST_F(InterfaceTest, ListShowsWhatCannotBeChosenYet) {
    auto& sizes = screen.add_new<DropDown>("sizes");
    for (const char* size : {"1×", "2×", "3×"}) sizes.add_item(size);
    sizes.set_item_disabled(1, true);
    sizes.grab_focus();
    // These keys open the list, go down to item 1 and try to take it. The next two go on to item 2
    // and take that.
    for (const Key key : {Key::ENTER, Key::DOWN, Key::ENTER}) press(key);
    EXPECT_TRUE(sizes.is_open());
    EXPECT_EQ(sizes.selected(), 0);
    for (const Key key : {Key::DOWN, Key::ENTER}) press(key);
    EXPECT_FALSE(sizes.is_open());
    EXPECT_EQ(sizes.selected(), 2);
}

// The items are much wider than the control with its 100, and there are thirty of them, so the
// list has to find its own width, height and side at each corner of the screen.
TEST_F(InterfaceTest, ListIsSeenWholeWhereverItOpens) {
    const Vec2 all = screen.size();
    auto& fish = screen.add_new<DropDown>("fish");
    for (int i = 0; i < 30; ++i) fish.add_item("exceptional rainbow trout — 12.3 lb");
    fish.set_size({100, 40});
    for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
        // The corner's factors of 0 and 1 pick the near or the far edge: for (1, 0) the control
        // touches the right edge at the top.
        fish.set_position((all - fish.size()) * corner);
        fish.grab_focus();
        press(Key::ENTER);
        // While the list is open the focus lies on one of its lines. The list itself hangs under
        // the screen by the name "List", not under its control.
        const Control &line = *interface.focused(), &list = screen.require<Control>("List");
        const Rect place = list.window_transform().around(list.rect());
        // The far end may exceed the screen by up to one unit, which leaves room for rounding.
        EXPECT_TRUE(Rect({0, 0}, all).contains(place.position) &&
                    Rect({0, 0}, all + 1.0f).contains(place.end()))
            << corner.x << corner.y;
        // A line narrower than its minimum would cut off its text.
        EXPECT_GE(line.size().x, line.minimum_size().x);
        // Closes the list, so that Enter opens it anew at the next corner.
        press(Key::ESCAPE);
    }
}

// The picker is added before the settings, so by order in the tree it would lie beneath them.
// Being opened later has to bring it to the front, for the pointer as well as for the keys.
TEST_F(InterfaceTest, DialogThatAnotherOneOpensLiesOverIt) {
    auto& picker = root().add_new<Dialog>("picker");
    auto& settings = root().add_new<Dialog>("settings");
    settings.set_cancel_text("Cancel");
    Button& choose = settings.add_button("Choose a folder", "choose");
    settings.other_chosen.connect([&](const std::string&) { picker.open({300, 200}); });
    settings.open({600, 400});
    choose.grab_focus();
    press(Key::ENTER);
    Button& answer = picker.confirm_button();
    EXPECT_TRUE(answer.has_focus());
    // Asks what the pointer would meet in the middle of the answer, which would be part of the
    // settings if they covered the picker.
    EXPECT_EQ(interface.control_at(answer.window_transform() * answer.rect().center()), &answer);
    press(Key::ENTER);
    // Answering closes the upper dialog alone, and the focus returns to the button from which it
    // was opened.
    EXPECT_FALSE(picker.is_open());
    EXPECT_TRUE(settings.is_open());
    EXPECT_TRUE(choose.has_focus());
}

// A page comes up, its rows go, and the dialog below closes by itself.
TEST_F(InterfaceTest, WhateverHappensBehindADialogItsReaderGoesOn) {
    // While a dialog is open, a request for the focus from behind it does not take the focus away
    // but is kept for later: when the question closes, the page has it.
    Button &row = button("row", {0, 0}), &next = button("next", {0, 50}), &page = button("page", {500, 500});
    screen.set_keeps_focus(true);
    auto& notice = root().add_new<Dialog>("notice");
    auto& question = root().add_new<Dialog>("question");
    question.set_cancel_text("Cancel");
    question.open({400, 200});
    question.cancel_button().grab_focus();
    page.grab_focus();
    EXPECT_TRUE(question.cancel_button().has_focus());
    press(Key::ENTER);
    EXPECT_TRUE(page.has_focus());

    row.grab_focus();
    // Now two dialogs are open and the lower one closes first. The question must keep the focus,
    // and the place to return to must survive the notice that lay between.
    notice.open({400, 200});
    question.open({400, 200});
    notice.close();
    EXPECT_TRUE(question.confirm_button().has_focus());
    // The button that should get the focus back is destroyed while the question is still open.
    // After the answer the focus goes to the button next to where it stood, and not to the distant
    // page.
    row.free();
    step();
    press(Key::ENTER);
    EXPECT_TRUE(next.has_focus());
}

// An open list and a dialog both want Escape. The dialog was opened later, so it is the one that
// closes, and the list stays open beneath it.
TEST_F(InterfaceTest, DialogOverAnOpenListIsAnsweredFirst) {
    auto& list = screen.add_new<DropDown>("list");
    for (const char* item : {"name", "rarity"}) list.add_item(item);
    list.grab_focus();
    press(Key::ENTER);
    auto& notice = root().add_new<Dialog>("notice");
    notice.open({400, 200});
    press(Key::ESCAPE);
    EXPECT_FALSE(notice.is_open());
    EXPECT_TRUE(list.is_open());
    notice.open({400, 200});
    // The list closes while the dialog lies over it. That must not pull the focus out of the
    // dialog, and after the answer the focus goes to the drop-down itself, because the line that
    // had it is gone.
    interface.set_window_size({800, 600}); // which closes the list
    EXPECT_TRUE(notice.confirm_button().has_focus());
    press(Key::ENTER);
    EXPECT_TRUE(list.has_focus());
}

// The menu asks for input ahead of others and counts each cancel. Yet the first Escape belongs to
// the open list and must not reach the menu, or one key would close both.
TEST_F(InterfaceTest, EscapeClosesAnOpenListBeforeItsScreenHearsIt) {
    struct Screen : Control {
        Screen() { set_first_input_enabled(true); }
        void on_first_input(InputEvent& event) override { escapes += event.presses("ui_cancel"); }
        int escapes = 0;
    };
    auto& menu = screen.add_new<Screen>("menu");
    menu.set_size({400, 400});
    auto& list = menu.add_new<DropDown>("list");
    for (const char* item : {"name", "rarity"}) list.add_item(item);
    list.grab_focus();
    press(Key::ENTER);
    ASSERT_TRUE(list.is_open());
    press(Key::ESCAPE);
    EXPECT_FALSE(list.is_open());
    EXPECT_TRUE(list.has_focus());
    EXPECT_EQ(menu.escapes, 0);
    press(Key::ESCAPE);
    EXPECT_EQ(menu.escapes, 1);

    // The focused control is a line of the open list. It has to take over the scale of the screen,
    // here one half.
    screen.set_scale({0.5f, 0.5f});
    press(Key::ENTER);
    EXPECT_EQ(interface.focused()->window_transform().size(), 0.5f); // as large as the rest of its screen
    // As hiding the menu does not hide the list by itself, the list has to watch whether its
    // control can still be seen.
    menu.set_visible(false); // its list lies beside the menu, not in it
    EXPECT_FALSE(list.is_open());
}

// Buttons 0 and 1 are bound to accept and cancel. Each is tried on a fresh dialog, and afterwards
// the focus must be back on the button that had it.
TEST_F(InterfaceTest, ControllerAnswersADialogAndGoesOnWhereItWas) {
    Button& remove = button("remove", {0, 0});
    std::string heard;
    remove.pressed.connect([&] { heard += "remove "; });
    auto& dialog = root().add_new<Dialog>("dialog");
    dialog.set_cancel_text("Cancel");
    dialog.confirmed.connect([&] { heard += "yes "; });
    dialog.cancelled.connect([&] { heard += "no "; });
    const auto press_button = [&](int number) {
        // The press closes the dialog and the release follows in the same step. Neither may press
        // the button that gets the focus back, so "remove " must be missing from what was heard.
        for (const bool pressed : {true, false}) input.push(InputEvent::controller_press(0, number, pressed));
        step();
    };
    struct Screen : Control {
        Screen() { set_first_input_enabled(true); }
        // Counts any press from any device and ignores releases, so one stray event from the
        // dialog would show.
        void on_first_input(InputEvent& event) override { presses += event.pressed; }
        int presses = 0;
    };
    auto& behind = screen.add_new<Screen>("behind");
    remove.grab_focus();
    for (const int answer : {0, 1}) {
        dialog.open({400, 200});
        press_button(answer);
        EXPECT_FALSE(dialog.is_open());
        EXPECT_TRUE(remove.has_focus());
    }
    EXPECT_EQ(heard, "yes no ");
    EXPECT_EQ(behind.presses, 0); // else the screen would have gone back as well
}

// The handler makes the button deaf to the pointer in the middle of the press, so the release no
// longer finds it. The button has to let go nevertheless, or it would stay held.
TEST_F(InterfaceTest, ButtonThatTurnsAwayWhileHeldIsLetGo) {
    Button& slide = button("slide", {0, 0});
    slide.held_down.connect([&] { slide.set_pointer(Control::Pointer::IGNORE); });
    click({10, 10});
    EXPECT_FALSE(slide.is_held());
}

// Positions and limits count characters, not bytes: one step to the left and one backspace remove
// the whole of a character that takes three bytes in UTF-8.
TEST_F(InterfaceTest, TypingEditsWholeCharactersInEveryScript) {
    auto& field = screen.add_new<TextField>("field");
    field.set_size({300, 40});
    field.set_most_characters(8);
    field.grab_focus();
    input.push(InputEvent::typed("añ日本"));
    step();
    press(Key::LEFT);
    press(Key::BACKSPACE);
    EXPECT_EQ(field.text(), "añ本");
    // Three characters are there and eight are allowed, so the first five, "a lon", go in at the
    // caret and the rest is dropped.
    input.push(InputEvent::typed("a longer text"));
    step();
    EXPECT_EQ(field.text(), "aña lon本"); // only what there is room for
    // Undo takes back the whole insertion in one step, as it came in one event.
    InputEvent undo = InputEvent::key_press(key_of('z'));
    undo.ctrl = true;
    input.push(undo);
    step();
    EXPECT_EQ(field.text(), "añ本");
    field.select_all();
    press(Key::DELETE);
    EXPECT_EQ(field.text(), "");

    field.set_text("שלום");
    // The text runs from right to left, so the left arrow goes forward from 0 to 1.
    field.set_caret(0);
    press(Key::LEFT); // which leads on in this script
    EXPECT_EQ(field.caret(), 1u);
    field.set_text("किताब"); // its first two characters are one letter
    field.set_caret(0);
    // A consonant and its vowel sign are two characters but one letter to the reader. The caret
    // must not stop between them and goes from 0 to 2.
    press(Key::RIGHT);
    EXPECT_EQ(field.caret(), 2u);
}

// Both the letter and the page around it can scroll. The wheel goes to the inner one until that
// has reached its end, and then to the outer one.
TEST_F(InterfaceTest, WheelTurnsALongLetterAndThenThePageAroundIt) {
    auto& page = screen.add_new<ScrollArea>("page");
    page.set_size({300, 100});
    auto& column = page.add_new<Column>("column");
    auto& letter = column.add_new<TextArea>("letter");
    letter.set_minimum_size({0, 90});
    column.add_new<Control>("below").set_minimum_size({0, 100});
    std::string lines = "first";
    for (int i = 0; i < 7; ++i) lines += "\nand another line";
    letter.set_text(lines);
    step();
    const auto turn = [&] {
        input.push(InputEvent::mouse_press(MouseButton::WHEEL_DOWN, {50, 20}));
        step();
    };
    turn();
    EXPECT_EQ(page.offset(), 0);
    click({20, 12}); // on the uppermost line that is seen now
    // The first line takes characters 0 to 5 with its break, and the second runs from 6 to 22. A
    // click near the left edge that lands beyond 20 must therefore have met the third line or a
    // later one, which shows that the letter has scrolled.
    EXPECT_GT(letter.caret(), 20u);
    for (int i = 0; i < 3; ++i) turn();
    EXPECT_GT(page.offset(), 0);
}

// Accepting on a text field with a controller brings up a keyboard on the screen, which then takes
// the directions and types into the field.
TEST_F(InterfaceTest, ControllerTypesWithLettersOnTheScreen) {
    auto& field = screen.add_new<TextField>("field");
    field.set_size({300, 40});
    std::string sent, error;
    field.submitted.connect([&] { sent = field.text(); });
    ASSERT_TRUE(
        input.load_actions("ui_accept: button 0\nui_cancel: button 1\nui_up: button 11\nui_down: button 12\n"
                           "ui_left: button 13\nui_right: button 14",
                           error))
        << error;
    constexpr int TYPE = 0, BACK = 1, UP = 11, DOWN = 12, LEFT = 13, RIGHT = 14;
    const auto press_buttons = [&](std::initializer_list<int> buttons) {
        for (const int button : buttons) {
            for (const bool pressed : {true, false})
                input.push(InputEvent::controller_press(0, button, pressed));
            // One step for each button, so that a move has taken effect before the next button
            // acts on it.
            step();
        }
    };
    field.grab_focus();
    press_buttons({TYPE});
    ASSERT_TRUE(interface.is_keyboard_shown());
    // It starts on q. Right leads to w, and down from there to s.
    press_buttons({TYPE, RIGHT, TYPE, DOWN, TYPE}); // q, w and s
    EXPECT_EQ(field.text(), "qws");
    // Two rows further down lies the key for capitals. It holds for a single letter: back on x,
    // the first press gives "X" and the second "x".
    press_buttons({DOWN, DOWN, TYPE, UP, TYPE, TYPE}); // a capital, and only one
    EXPECT_EQ(field.text(), "qwsXx");
    // Cancel hides the keyboard but keeps the text and the focus of the field.
    press_buttons({BACK});
    EXPECT_FALSE(interface.is_keyboard_shown());
    EXPECT_TRUE(field.has_focus());
    press_buttons({TYPE, UP, UP, LEFT, TYPE}); // round the edges to enter
    // Enter on the screen submits the field as the real key would, and puts the keyboard away.
    EXPECT_EQ(sent, "qwsXx");
    EXPECT_FALSE(interface.is_keyboard_shown());
    press_buttons({TYPE});
    // A keyboard whose field is no longer seen has nothing to type into and goes as well.
    field.set_visible(false);
    EXPECT_FALSE(interface.is_keyboard_shown());
}

// A stick reports many values during one push. They must count as a single move, which then
// repeats on its own while the stick is held.
TEST_F(InterfaceTest, StickMovesTheFocusOnceAndThenFasterAndFaster) {
    std::string error;
    ASSERT_TRUE(input.load_actions("ui_right: axis 0", error)) << error;
    std::vector<Button*> row;
    // Eighty buttons are enough that the focus does not reach the end of the row within the time
    // that the test runs.
    for (int i = 0; i < 80; ++i) row.push_back(&button("button", {float(i) * 120, 0}));
    row[0]->grab_focus();
    for (const double value : {0.3, 0.6, 0.8, 0.7}) { // one push, in four reports
        input.push(InputEvent::controller_move(0, 0, value));
        step();
    }
    EXPECT_EQ(interface.focused(), row[1]);
    EXPECT_TRUE(interface.is_led_by_keys());
    run(0.5);
    // Two repeats in the first half second, as the pace starts slowly.
    EXPECT_EQ(interface.focused(), row[3]);
    run(2);
    const Control* reached = interface.focused();
    // From 3 to beyond 30 in two seconds means at least 28 moves, about 14 a second, where the
    // first half second had two.
    EXPECT_GT(std::ranges::find(row, reached) - row.begin(), 30);
    // Near the middle the stick counts as let go, so the focus stays where it is for the whole
    // second that follows.
    input.push(InputEvent::controller_move(0, 0, 0.1));
    run(1);
    EXPECT_EQ(interface.focused(), reached);
}

// When the focused control goes, is hidden or refuses the focus, a neighbor within the same page
// takes over. The button behind lies at the same corner but is outside the page and must not get
// it.
TEST_F(InterfaceTest, LostFocusStaysInItsScreen) {
    button("behind", {0, 0});
    auto& page = screen.add_new<Control>("page");
    page.set_keeps_focus(true);
    auto& column = page.add_new<Column>("column");
    std::vector<Ref<Button>> rows;
    for (int i = 0; i < 4; ++i) {
        rows.emplace_back(&column.add_new<Button>("row"));
        rows.back()->set_minimum_size({100, 40});
    }
    step();
    int changes = 0;
    rows[2]->grab_focus();
    press(Key::UP);
    press(Key::UP);
    // The focus is on the first row already, and the page keeps it there.
    press(Key::UP); // towards what lies behind
    EXPECT_TRUE(rows[0]->has_focus());
    rows[2]->grab_focus();
    interface.focus_changed.connect([&] { ++changes; });
    rows[2]->free();
    step();
    EXPECT_TRUE(rows[3]->has_focus()); // which now stands where the other one stood
    // The last row has none after it, so the one before takes over. As row 2 is gone, that is row
    // 1.
    rows[3]->set_visible(false);
    step();
    EXPECT_TRUE(rows[1]->has_focus());
    rows[1]->set_can_focus(false);
    step();
    EXPECT_TRUE(rows[0]->has_focus());
    // Each of the three losses counts twice, once when the focus is lost and once when the next
    // row gets it. The last loss finds no successor and counts once, which makes 7.
    EXPECT_EQ(changes, 6);
    rows[0]->set_visible(false);
    step();
    EXPECT_EQ(interface.focused(), nullptr);
    EXPECT_EQ(changes, 7);
}

// The pointer rests at (300, 20). Moved to x 250, the button covers 250 to 350 and must notice the
// pointer although no mouse event arrives.
TEST_F(InterfaceTest, ControlThatMovesUnderARestingPointerIsHovered) {
    Button& moving = button("moving", {0, 0});
    input.push(InputEvent::mouse_move({300, 20}, {0, 0}));
    step();
    moving.set_position({250, 0});
    step();
    EXPECT_TRUE(moving.is_hovered());
    input.push(InputEvent::controller_press(0, 0)); // then nobody looks at the pointer
    step();
    EXPECT_FALSE(moving.is_hovered());
    // The slightest movement of the mouse brings the hover back.
    input.push(InputEvent::mouse_move({301, 20}, {1, 0}));
    step();
    EXPECT_TRUE(moving.is_hovered());
    moving.set_pointer(Control::Pointer::IGNORE);
    step();
    EXPECT_FALSE(moving.is_hovered());
}

// The mouse and the focus each have a control with a tooltip, and the one used last decides which
// is shown.
TEST_F(InterfaceTest, TooltipFollowsWhoeverMovedLast) {
    Button &pointed = button("pointed", {0, 0}), &focused = button("focused", {0, 100});
    pointed.set_tooltip("a worm");
    focused.set_tooltip("a snail");
    const auto seen = [&] {
        // Waits long enough for the tooltip to appear. No tooltip reads as an empty text.
        run(0.6);
        Node* tooltip = root().node_at("TopLayer/Top/Tooltip/Text");
        return tooltip ? static_cast<Label*>(tooltip)->text() : "";
    };
    const auto point_at = [&](Vec2 place) { input.push(InputEvent::mouse_move(place, {1, 0})); };
    point_at({20, 20});
    EXPECT_EQ(seen(), "a worm");
    // The text changes while its tooltip is on show, and the tooltip has to follow.
    pointed.set_tooltip("no worm");
    EXPECT_EQ(seen(), "no worm");
    pointed.set_tooltip("a worm");
    pointed.grab_focus();
    press(Key::DOWN); // the mouse still lies on the other one
    EXPECT_EQ(seen(), "a snail");
    point_at({21, 20});
    EXPECT_EQ(seen(), "a worm");
    point_at({400, 20});
    EXPECT_EQ(seen(), "");
}

// Tries three windows, four corners each, with a text that grows by a sentence from corner to
// corner, so that it needs more and more room just where there is least.
TEST_F(InterfaceTest, TooltipStaysInTheWindowAndClearOfNeighbors) {
    Button& only = button("only", {0, 0});
    std::string words = "a short one";
    for (const Vec2 window : {Vec2(640, 480), Vec2(1280, 720), Vec2(300, 170)}) {
        interface.set_window_size(window);
        // The button's side follows the window: 40 for a height of 480, 60 for 720.
        only.set_size(Vec2(window.y / 12));
        for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
            only.set_position(corner * (window - only.size()));
            only.set_tooltip(words);
            const Vec2 pointer = only.position() + only.size() * 0.2f;
            // Going to the middle of the window first takes the pointer off the button, so the
            // tooltip is opened anew with the new text and place.
            input.push(InputEvent::mouse_move({window.x / 2, window.y / 2}, {1, 0}));
            step();
            input.push(InputEvent::mouse_move(pointer, {1, 0}));
            run(0.6);
            auto* tooltip = root().at<Control>("TopLayer/Top/Tooltip");
            ASSERT_TRUE(tooltip);
            const Rect place = tooltip->window_transform().around(tooltip->rect());
            EXPECT_GE(std::min(place.position.x, place.position.y), 0);
            EXPECT_LE(place.end().x, window.x);
            EXPECT_LE(place.end().y, window.y);
            // This strip spans the whole width of the window at the height of the button. The
            // tooltip has to stay out of it, and thus off anything that stands beside the button.
            EXPECT_TRUE(overlap(place, {{0, only.position().y}, {window.x, only.size().y}}).is_empty());
            words += " that goes on and on and on about what can be seen here";
        }
        words = "another short one";
    }
    only.set_position({20, 80});
    only.set_tooltip("a short one");
    // First with a neighbor below it, which one reads next, and then with one on either side.
    std::vector<const Button*> neighbors;
    for (const int side : {1, -1}) {
        // Leaves a gap of 2 to the neighbor, below for side 1 and above for side -1. In the second
        // round both are there, and the tooltip has to avoid the two of them.
        Button& neighbor = button("neighbor", only.position() + Vec2(0, side * (only.size().y + 2)));
        neighbor.set_size(only.size());
        neighbors.push_back(&neighbor);
        for (const bool by_keys : {false, true}) {
            only.grab_focus();
            // Shift moves nothing, but as a key it hands the lead from the mouse to the focus, so
            // the tooltip is placed for the focused button.
            input.push(by_keys ? InputEvent::key_press(Key::LEFT_SHIFT)
                               : InputEvent::mouse_move(only.position() + Vec2(5), {1, 0}));
            run(0.6);
            auto* tooltip = root().at<Control>("TopLayer/Top/Tooltip");
            ASSERT_TRUE(tooltip);
            const Rect place = tooltip->window_transform().around(tooltip->rect());
            for (const Button* each : neighbors)
                EXPECT_TRUE(overlap(place, each->window_transform().around(each->rect())).is_empty())
                    << side << ", " << by_keys;
        }
    }
}

// A new look changes the minimum size of the label, and its row has to arrange it again. The test
// asks for a little less than double, as widths need not scale exactly.
TEST_F(InterfaceTest, ChangeOfTheThemeReachesWhatStandsInContainers) {
    auto& row = screen.add_new<Row>("row");
    auto& label = row.add_new<Label>("label");
    label.set_text("a caption");
    step();
    const float before = label.size().x;
    Theme::Look look = interface.theme()->look();
    look.font_size *= 2;
    interface.theme()->set_look(look);
    step();
    EXPECT_GT(label.size().x, before * 1.9f);
}

// Also when it brings a caption along whose size nobody has asked for since.
TEST_F(InterfaceTest, WhatMovesToAnotherLookIsMeasuredAnew) {
    auto& row = screen.add_new<Row>("row");
    auto& button = row.add_new<Panel>("panel").add_new<Button>("button");
    button.set_text("a caption");
    step();
    const float before = row.size().x;
    Theme::Look look = interface.theme()->look();
    look.font_size *= 3;
    auto& large = screen.add_new<Row>("large");
    large.set_theme(std::make_shared<Theme>(look));
    // Moves the panel with the button in it. The button's own parent stays the same, so its size
    // has to be measured anew because of a theme that changed further up.
    button.parent()->move_to(large);
    step();
    EXPECT_GT(large.size().x, before * 1.5f);
    // The row that was left empty shrinks to nothing.
    EXPECT_EQ(row.size().x, 0);
}

// A list and, below it and together as wide, a field and a button. Beside them a letter whose answer stands
// at its end.
TEST_F(InterfaceTest, ArrowsReachWhatIsOutOfSightOnlyWhenNothingElseLiesThere) {
    const auto add_list = [&](Vec2 position) -> Column& {
        auto& scroll = screen.add_new<ScrollArea>("scroll");
        scroll.set_position(position);
        scroll.set_size({620, 400});
        return scroll.add_new<Column>("list");
    };
    Column& list = add_list({0, 0});
    // Fifty rows of 40 take 2000 in an area of 400. Most are out of sight, and some of those would
    // lie at the height of the field below.
    for (int i = 0; i < 50; ++i) list.add_new<Button>("row").set_minimum_size({400, 40});
    Button &field = button("field", {0, 420}, {500, 40}), &send = button("send", {520, 423}, {100, 34});
    Column& letter = add_list({700, 0});
    letter.add_new<Control>("text").set_minimum_size({400, 900});
    auto& answer = letter.add_new<Button>("answer");
    Button& back = button("back", {700, 420});
    step();
    send.grab_focus();
    // Seen from the send button the hidden rows lie to the left as well, but the field that can be
    // seen wins.
    press(Key::LEFT);
    EXPECT_TRUE(field.has_focus());
    back.grab_focus();
    // The answer stands below a text of 900, so by its place it lies further down than the button.
    // Up still has to find it, since the area that holds it is above and shows no other button.
    press(Key::UP);
    EXPECT_TRUE(answer.has_focus());
}

// Two long texts share a row with a short one. Both can be shortened, so the row keeps to the
// width of the list and the button at its end stays in view.
TEST_F(InterfaceTest, LongNameLeavesTheButtonBesideItInItsList) {
    auto& scroll = screen.add_new<ScrollArea>("scroll");
    scroll.set_size({300, 200});
    auto& row = scroll.add_new<Column>("list").add_new<Row>("row");
    constexpr const char* NAME = "the longest name that anybody has ever given to a small harbour";
    auto& name = row.add_new<Label>("name");
    name.set_shortens(true);
    name.set_grow(1);
    name.set_text(NAME);
    auto& visit = row.add_new<Button>("visit");
    visit.set_shortens(true);
    visit.set_grow(1);
    visit.set_text(NAME);
    auto& buy = row.add_new<Button>("buy");
    buy.set_text("buy");
    step();
    EXPECT_EQ(row.size().x, 300);
    EXPECT_EQ(buy.position().x + buy.size().x, 300);
    // The name has 63 characters, so fewer than 40 means that it was really cut.
    EXPECT_LT(name.character_count(), 40u);
    EXPECT_GT(visit.size().x, 50);
    scroll.set_size({1800, 200});
    step();
    // With 1800 there is room for the whole name. The text is plain ASCII, so its size in bytes
    // equals the number of characters.
    EXPECT_EQ(name.character_count(), name.text().size());
}

// Counts the drawings of each row in a window of 64 by 36, which shows about one row of the fifty.
TEST(Screen, DrawsOfAListWhatIsSeen) {
    struct Counter : Panel {
        void draw(Painter&) override { ++drawings; }
        int drawings = 0;
    };
    Platform platform;
    Instance game(platform, {.seed = 1, .prints_log = false, .window = Vec2i(64, 36)});
    ASSERT_TRUE(game.window());
    auto& scroll = game.root().add_new<ControlLayer>("layer").add_new<ScrollArea>("scroll");
    scroll.set_size({64, 36});
    auto& list = scroll.add_new<Column>("list");
    std::vector<Counter*> rows;
    for (int i = 0; i < 50; ++i) {
        rows.push_back(&list.add_new<Counter>("row"));
        rows.back()->set_minimum_size({50, 30});
    }
    // It hangs from the first row down to the last one.
    auto& hanging = rows[0]->add_new<Control>("place").add_new<Counter>("hanging");
    // Measured from the first row it spans 1000 to 1900, so it is out of view at the start but
    // reaches across the end of the list.
    hanging.set_position({0, 1000});
    hanging.set_size({10, 900});
    game.step(0.01);
    EXPECT_EQ(rows[0]->drawings, 1);
    EXPECT_EQ(rows[49]->drawings, 0);
    EXPECT_EQ(hanging.drawings, 0);
    scroll.set_offset(scroll.most_offset());
    game.step(0.01);
    // Row 20 was in view neither before the jump nor after it.
    EXPECT_EQ(rows[20]->drawings, 0);
    EXPECT_EQ(rows[49]->drawings, 1);
    // Its parents are far out of view by now. Skipping them must not skip a child that reaches
    // into what is seen.
    EXPECT_EQ(hanging.drawings, 1);
}

// Three steps without a change cost one drawing and one arrangement, both from the first step.
TEST(Screen, CostsNothingWhileItRests) {
    struct Counter : Panel {
        void draw(Painter&) override { ++drawings; }
        void arrange_children() override { ++arrangements; }
        int drawings = 0, arrangements = 0;
    };
    Platform platform;
    Instance game(platform, {.seed = 1, .prints_log = false, .window = Vec2i(64, 36)});
    ASSERT_TRUE(game.window());
    auto& counter = game.root().add_new<ControlLayer>("layer").add_new<Counter>("counter");
    auto& label = counter.add_new<Label>("label");
    counter.set_size({64, 36});
    for (int i = 0; i < 3; ++i) game.step(0.01);
    EXPECT_EQ(counter.drawings, 1);
    EXPECT_EQ(counter.arrangements, 1);
    label.set_color(Color{1, 0, 0, 1}); // another picture, but the same places
    for (int i = 0; i < 3; ++i) game.step(0.01);
    // The new color of the child has the counter drawn once more, but its children are not
    // arranged again, as no size has changed.
    EXPECT_EQ(counter.drawings, 2);
    EXPECT_EQ(counter.arrangements, 1);
}

} // namespace
