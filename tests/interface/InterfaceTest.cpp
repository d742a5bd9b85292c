#include "tests/TestGame.h"

#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/Dialog.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/Stack.h"
#include "engine/interface/TextField.h"

namespace {

struct InterfaceTest : testing::Test, TestGame {
    Input& input = instance.input();
    Interface& interface = instance.interface();
    ControlLayer& layer = root().add_new<ControlLayer>("layer");
    Control& screen = layer.add_new<Control>("screen");

    InterfaceTest() {
        std::string error;
        EXPECT_TRUE(input.load_actions("ui_up: key Up\nui_down: key Down\nui_left: key Left\nui_right: key Right\n"
                                       "ui_accept: key Enter\nui_cancel: key Escape\nui_focus_next: key Tab\nui_focus_prev:\n", error)) << error;
        screen.set_pointer(Control::Pointer::IGNORE);
        screen.fill_parent();
    }
    Button& button(const char* name, Vec2 position, Vec2 size = {100, 40}) {
        auto& made = screen.add_new<Button>(name);
        made.set_position(position);
        made.set_size(size);
        return made;
    }
    void click(Vec2 at) {
        input.push(InputEvent::mouse_press(MouseButton::LEFT, at));
        input.push(InputEvent::mouse_press(MouseButton::LEFT, at, false));
        step();
    }
    void press(Key key) {
        input.push(InputEvent::key_press(key));
        input.push(InputEvent::key_press(key, false));
        step();
    }
};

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
    above.set_scale({2, 2}); // about its corner: it covers 100 to 300 now
    click({290, 170});
    above.set_rotation(float(PI)); // and lies on the other side
    click({290, 170});
    click({-50 + 100, 90});
    EXPECT_EQ(heard, "above below above above ");
}

TEST_F(InterfaceTest, PressMustBeginAndEndOnTheButton) {
    int presses = 0;
    Button& only = button("only", {0, 0});
    only.pressed.connect([&] { ++presses; });
    input.push(InputEvent::mouse_press(MouseButton::LEFT, {10, 10}));
    input.push(InputEvent::mouse_press(MouseButton::LEFT, {500, 10}, false));
    step();
    EXPECT_EQ(presses, 0);
    EXPECT_FALSE(only.is_held());
    only.grab_focus();
    press(Key::ENTER);
    only.set_disabled(true);
    press(Key::ENTER);
    click({10, 10});
    EXPECT_EQ(presses, 1);
}

TEST_F(InterfaceTest, HandlerMayRebuildTheListThatItsButtonIsIn) {
    auto& list = screen.add_new<Column>("list");
    const auto fill = [&](const auto& self) -> void {
        for (Node* old : list.children()) old->free();
        for (int i = 0; i < 3; ++i) list.add_new<Button>("new").pressed.connect([&self] { self(self); });
    };
    fill(fill);
    step();
    const Ref<Control> first = static_cast<Control*>(list.child(0));
    first->grab_focus();
    press(Key::ENTER);
    step();
    EXPECT_FALSE(first);
    EXPECT_EQ(interface.focused(), nullptr);
    EXPECT_EQ(list.child_count(), 3u);
}

TEST_F(InterfaceTest, FocusGoesWhereTheArrowPointsUnlessToldOtherwise) {
    Button &left = button("left", {0, 0}), &right = button("right", {200, 10}), &low = button("low", {10, 200});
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
    screen.set_visible(false);
    EXPECT_EQ(interface.focused(), nullptr);
    low.grab_focus();
    EXPECT_EQ(interface.focused(), nullptr);
}

struct Crate : Button {
    std::optional<Value> drag_data(Vec2) override { return Value("fish"); }
    bool can_drop(Vec2, const Value& data) override { return takes && data == Value("fish"); }
    void drop(Vec2, const Value&) override { ++drops; }
    void on_drag_ended(bool dropped) override { ended += dropped ? "dropped " : "over "; }
    bool takes = false;
    int drops = 0;
    std::string ended;
};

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
    drag({400, 10});
    let_go({400, 10});
    drag({210, 10});
    source.free();
    step();
    EXPECT_FALSE(interface.is_dragging());
    let_go({210, 10});
    EXPECT_EQ(target.ended, "dropped over over ");
    EXPECT_EQ(target.drops, 1);
    EXPECT_EQ(presses, 0);
}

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
    EXPECT_EQ(b.rect().size, Vec2(50 + 32.5f, 50));
    EXPECT_EQ(c.position().x, 50 + 10 + 82.5f + 10);
    a.set_visible(false);
    step();
    EXPECT_EQ(b.position().x, 0);
    b.set_minimum_size({400, 20}); // more than there is: the row grows
    step();
    EXPECT_EQ(row.size().x, 400 + 10 + 50);
}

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
    buttons[9]->grab_focus();
    step();
    EXPECT_EQ(scroll.offset(), scroll.most_offset());
    EXPECT_TRUE(scroll.rect().contains(buttons[9]->layer_transform() * Vec2(10, 10)));
}

TEST_F(InterfaceTest, DialogKeepsKeysToItselfAndMayOpenAgainFromItsAnswer) {
    auto& behind = screen.add_new<TextField>("behind");
    behind.grab_focus();
    auto& dialog = root().add_new<Dialog>("dialog");
    dialog.set_cancel_text("Cancel");
    int answers = 0;
    dialog.confirmed.connect([&] {
        if (++answers < 2) dialog.open({400, 200});
    });
    dialog.open({400, 200});
    press(Key::ENTER);
    EXPECT_TRUE(dialog.is_open());
    press(Key::ENTER);
    EXPECT_FALSE(dialog.is_open());
    EXPECT_EQ(answers, 2);
    dialog.open({5000, 5000});
    step();
    press(Key::ESCAPE);
    EXPECT_FALSE(dialog.is_open());
    EXPECT_EQ(behind.text(), "");
}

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
    input.push(InputEvent::typed("a longer text"));
    step();
    EXPECT_EQ(field.text(), "aña lon本"); // only what there is room for
    InputEvent undo = InputEvent::key_press(key_of('z'));
    undo.ctrl = true;
    input.push(undo);
    step();
    EXPECT_EQ(field.text(), "añ本");
    field.select_all();
    press(Key::DELETE);
    EXPECT_EQ(field.text(), "");
}

} // namespace
