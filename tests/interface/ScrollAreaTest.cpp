/*
 * Plays mouse, wheel and keys into a scroll area and reads its offset, the focus and the presses
 * of the buttons inside. Events are only queued by push and take effect in the next step. The
 * content is 20 * 40 = 800 high and the area 200, so offsets run from 0 to 600, and many numbers
 * below follow from that. DragTest adds something outside the area that can be dragged over it.
 */
#include "tests/interface/InterfaceGame.h"

#include "engine/interface/ItemList.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/Slider.h"
#include "engine/interface/Stack.h"

namespace {

// Twenty buttons of 40, of which five are seen.
struct ScrollAreaTest : InterfaceGame {
    ScrollArea& area = screen.add_new<ScrollArea>("area");
    Column& column = area.add_new<Column>("column");
    std::vector<Button*> rows;
    int presses = 0;

    ScrollAreaTest() {
        area.set_size({200, 200});
        column.set_gap(0);
        for (int i = 0; i < 20; ++i) {
            rows.push_back(&column.add_new<Button>("row"));
            rows.back()->set_minimum_size({100, 40});
            rows.back()->pressed.connect([this] { ++presses; });
        }
        // Lays out the rows, so that the tests start with sizes and a range.
        step();
    }
    // Drags in four equal moves and lets go at the end. From y = 100 to 150 each move is 12.5.
    void pull(Vec2 from, Vec2 to) {
        input.push(InputEvent::mouse_press(MouseButton::LEFT, from));
        for (int i = 1; i <= 4; ++i)
            input.push(InputEvent::mouse_move(glm::mix(from, to, float(i) / 4), (to - from) / 4.0f));
        input.push(InputEvent::mouse_press(MouseButton::LEFT, to, false));
        step();
    }
};

// The wheel moves by the step, 90. Setting 90 again says nothing, and 5000 is cut to 600. With ten
// rows gone the content is 400 high, so the offset falls back to 200, which is told before the new
// range.
TEST_F(ScrollAreaTest, TellsOfEveryMoveAndOfHowFarItGoes) {
    std::string heard;
    area.scrolled.connect([&] { heard += format("at %d ", int(area.offset())); });
    area.range_changed.connect([&] { heard += format("to %d ", int(area.most_offset())); });
    area.set_step(90);
    input.push(InputEvent::mouse_press(MouseButton::WHEEL_DOWN, {20, 20}));
    step();
    area.set_offset(90);
    area.set_offset(5000);
    for (int i = 0; i < 10; ++i) rows[size_t(i)]->free();
    step();
    step();
    EXPECT_EQ(heard, "at 90 at 600 at 200 to 200 ");
}

TEST_F(ScrollAreaTest, KeysTurnPagesAndTakeTheFocusAlong) {
    rows[1]->grab_focus();
    // Gives the index of the focused row after the key, or 20 if the focus is on none of them.
    const auto place_after = [&](Key key) {
        press(key);
        return std::ranges::find(rows, interface.focused()) - rows.begin();
    };
    // A page is 200 / 40 = 5 rows, so the focus goes from 1 to 6.
    EXPECT_EQ(place_after(Key::PAGE_DOWN), 6);
    EXPECT_EQ(place_after(Key::PAGE_DOWN), 11);
    EXPECT_EQ(place_after(Key::PAGE_UP), 6);
    EXPECT_EQ(place_after(Key::END), 19);
    EXPECT_EQ(area.offset(), 600);
    EXPECT_EQ(place_after(Key::HOME), 0);
    EXPECT_EQ(area.offset(), 0);
    area.set_can_focus(true); // as one that holds only words
    // Now the area itself has the focus and no row does, yet the same key must scroll it.
    area.grab_focus();
    press(Key::END);
    EXPECT_EQ(area.offset(), 600);
}

TEST_F(ScrollAreaTest, IsMovedByItsBarAndByWhatLiesInIt) {
    click({196, 190}); // below the handle
    // A click beside the handle moves by one page, 200, and not to where the pointer is.
    EXPECT_EQ(area.offset(), 200);
    pull({196, 60}, {196, 500}); // the handle
    // Pulled far below the area, and stopped at the end of the range.
    EXPECT_EQ(area.offset(), 600);
    pull({50, 100}, {50, 150});
    // What lies in the area follows the pointer: 50 down takes 50 off the offset.
    EXPECT_EQ(area.offset(), 550);
    // Each pull began on a row or the bar, and one that scrolls must not press the button under it
    // as well.
    EXPECT_EQ(presses, 0);
    pull({50, 100}, {55, 103}); // an unsteady hand still presses
    EXPECT_EQ(presses, 1);
    area.set_bar_width(0);
    step();
    // Without a bar the rows get the whole width.
    EXPECT_EQ(rows[0]->size().x, 200);
}

TEST_F(ScrollAreaTest, LeavesSlidersToWhoeverMovesThem) {
    // Goes in as the first child, so it lies at the top, where the pull begins.
    auto& slider = column.add<Slider>(std::make_unique<Slider>(), 0);
    slider.set_minimum_size({100, 40});
    step();
    // Goes further down, 70, than across, 40, and still belongs to the slider.
    pull({20, 20}, {60, 90});
    EXPECT_GT(slider.value(), 0);
    EXPECT_EQ(area.offset(), 0);
}

TEST_F(ScrollAreaTest, AnItemListOpensOnlyWhatIsClickedTwice) {
    auto& list = area.add_new<ItemList>("list");
    list.set_items(std::vector<ItemList::Item>(3));
    step();
    std::vector<int> opened;
    list.chosen.connect([&](int index) { opened.push_back(index); });
    const auto click = [&](int index, bool is_double) {
        // The middle of the line, in the list's own coordinates. The event needs it in those of
        // the window.
        const Vec2 place(5, list.line_height() * (float(index) + 0.5f));
        InputEvent press = InputEvent::mouse_press(MouseButton::LEFT, list.window_transform() * place);
        press.is_double_click = is_double;
        input.push(press);
        input.push(InputEvent::mouse_press(MouseButton::LEFT, press.position, false));
        step();
    };
    // The second click counts as a double click, but on another line than the first. It selects
    // that line and opens nothing.
    click(0, false), click(1, true); // he has changed his mind
    EXPECT_EQ(list.selected(), 1);
    EXPECT_TRUE(opened.empty());
    click(2, false), click(2, true);
    EXPECT_EQ(opened, std::vector{2});
}

TEST_F(ScrollAreaTest, KeysTurnPagesOfAnItemList) {
    // Leaves the list as the only content, so the range of the area is that of the list.
    column.free();
    auto& list = area.add_new<ItemList>("list");
    std::vector<ItemList::Item> items(50);
    list.set_items(items);
    step();
    list.grab_focus();
    list.select(0);
    press(Key::PAGE_DOWN);
    // How many lines a page has depends on the font, so it is measured here and the way back is
    // checked against it.
    const int page = list.selected();
    EXPECT_GT(page, 3);
    EXPECT_LE(float(page) * list.line_height(), area.page_height());
    press(Key::END);
    EXPECT_EQ(list.selected(), 49);
    EXPECT_EQ(area.offset(), area.most_offset());
    press(Key::PAGE_UP);
    EXPECT_EQ(list.selected(), 49 - page);
    press(Key::HOME);
    EXPECT_EQ(list.selected(), 0);
}

struct Fish : Button {
    std::optional<Value> drag_data(Vec2) override { return Value("fish"); }
    // Counts in two sizes, so one sum tells both: a drop adds 100 and a drag given up adds 1.
    void on_drag_ended(bool dropped) override { ends += dropped ? 100 : 1; }
    int ends = 0;
};

struct DragTest : ScrollAreaTest {
    Fish& fish = screen.add_new<Fish>("fish");
    DragTest() {
        fish.set_position({400, 0});
        fish.set_size({50, 50});
    }
    // Presses on the fish, moves 20 aside so that it counts as a drag, and then goes to the place.
    // The button stays down.
    void drag_to(Vec2 place) {
        input.push(InputEvent::mouse_press(MouseButton::LEFT, {410, 10}));
        input.push(InputEvent::mouse_move({430, 10}, {20, 0}));
        input.push(InputEvent::mouse_move(place, {20, 0}));
        step();
        ASSERT_TRUE(interface.is_dragging());
    }
};

TEST_F(DragTest, ListMovesUnderWhatIsDragged) {
    drag_to({50, 100});
    run(0.5);
    // In the middle of the area a held drag doesn't scroll.
    EXPECT_EQ(area.offset(), 0);
    input.push(InputEvent::mouse_press(MouseButton::WHEEL_DOWN, {50, 100}));
    step();
    EXPECT_GT(area.offset(), 0);
    // Five from the lower edge, where waiting is enough to scroll down to the end. The same holds
    // for the upper edge below.
    input.push(InputEvent::mouse_move({50, 195}, {0, 95}));
    run(2);
    EXPECT_EQ(area.offset(), 600);
    input.push(InputEvent::mouse_move({50, 5}, {0, -190}));
    run(2);
    EXPECT_EQ(area.offset(), 0);
    EXPECT_TRUE(interface.is_dragging());
}

TEST_F(DragTest, EndsByEscapeOrTheRightButtonAlone) {
    // Hears input before the controls do. If the drag didn't keep the escape for itself, the menu
    // would count it and might close along with it.
    struct Menu : Node {
        Menu() { set_first_input_enabled(true); }
        void on_first_input(InputEvent& event) override { escapes += event.presses("ui_cancel"); }
        int escapes = 0;
    };
    auto& menu = root().add_new<Menu>("menu");
    for (const InputEvent& end :
         {InputEvent::key_press(Key::ESCAPE), InputEvent::mouse_press(MouseButton::RIGHT, {50, 100})}) {
        drag_to({50, 100});
        input.push(end);
        // The left button comes up over a row only after the drag has ended. That must neither
        // drop the fish nor press the row.
        input.push(InputEvent::mouse_press(MouseButton::LEFT, {50, 100}, false));
        step();
        EXPECT_FALSE(interface.is_dragging());
    }
    // Two drags given up, and none dropped.
    EXPECT_EQ(fish.ends, 2);
    EXPECT_EQ(presses, 0);
    EXPECT_EQ(menu.escapes, 0);
}

} // namespace
