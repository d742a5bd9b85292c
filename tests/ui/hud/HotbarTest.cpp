/*
 * Drives the real hotbar with input events and direct calls, then reads the result from the
 * player's slots, the labels and the slot controls. The fixture starts play, fills two slots from
 * the bag and records each finished show or hide. Keys, wheel and controller change the selection
 * in play, whereas the pointer counts only after drags are enabled. The remaining tests cover the
 * rules for drops, stack counts, interrupted fades and how often the floating row is moved.
 */
#include "engine/interface/Label.h"
#include "game/ui/hud/BubbleHotbarSlot.h"
#include "game/ui/hud/HotbarUI.h"
#include "tests/ui/hud/HudGame.h"

namespace {

struct HotbarTest : HudGame {
    PlayerHotbar& slots = *player.hotbar;
    HotbarUI& hotbar = part<HotbarUI>("Hotbar");
    std::vector<bool> transitions;

    HotbarTest() {
        play();
        player.bag->add_item("coffee", 3);
        player.bag->add_item("snack");
        // The items go into the bag before they are assigned. Slots count from 0 here, so coffee
        // lies in the second slot and snack in the fourth, and the first stays selected.
        slots.assign_item(1, "coffee");
        slots.assign_item(3, "snack");
        hotbar.presentation_transition_finished.connect(
            [this](bool is_shown) { transitions.push_back(is_shown); });
    }
    // Tests count from 0 but the controls are named from 1: slot(1) is "Slot2".
    BubbleHotbarSlot& slot(int number) { return part<BubbleHotbarSlot>(format("Slot%d", number + 1)); }
    // Turned into window coordinates, since that is where mouse events take place.
    Vec2 middle(int number) { return slot(number).window_transform() * slot(number).rect().center(); }
    std::string shown_name() {
        const auto& label = part<Label>("SelectedItemLabel");
        // A hidden label may keep its old text, so it counts as showing nothing.
        return label.is_visible() ? label.text() : "";
    }
    void push(InputEvent event) {
        instance.input().push(event);
        step();
    }
    // Works on its own copy of the event. The release must not carry the repeat mark of a held
    // key.
    void press_and_let_go(InputEvent event) {
        push(event);
        event.pressed = event.repeated = false;
        push(event);
    }
    // The move between press and release carries its distance too, so that it can count as a drag
    // and not as a click. Each part gets a step of its own.
    void drag(int from, int to) {
        push(InputEvent::mouse_press(MouseButton::LEFT, middle(from)));
        push(InputEvent::mouse_move(middle(to), middle(to) - middle(from)));
        push(InputEvent::mouse_press(MouseButton::LEFT, middle(to), false));
    }
};

TEST_F(HotbarTest, IsUsedWithKeysWheelAndController) {
    const Vec2 anywhere(600, 300);
    InputEvent zoom = InputEvent::mouse_press(MouseButton::WHEEL_UP, anywhere);
    zoom.shift = true;
    InputEvent repeated = InputEvent::key_press(key_of('2'));
    repeated.repeated = true;
    const struct {
        const char* what;
        InputEvent event;
        int selected;
    } cases[] = {{"wheel up, round to the last", InputEvent::mouse_press(MouseButton::WHEEL_UP, anywhere), 8},
                 {"a key, round to the first", InputEvent::key_press(key_of('x')), 0},
                 {"a number", InputEvent::key_press(key_of('5')), 4},
                 {"a number held down", repeated, 4},
                 {"the wheel with Shift zooms", zoom, 4},
                 {"wheel down", InputEvent::mouse_press(MouseButton::WHEEL_DOWN, anywhere), 5},
                 {"to the left on a controller", InputEvent::controller_press(0, 13), 4},
                 {"to the right on a controller", InputEvent::controller_press(0, 14), 5}};
    // The cases build on one another: from 0 the wheel goes back to 8, x goes on to 0, 5 selects
    // 4, and the held 2 and the zoom leave it there. Changing one case can therefore shift the
    // expected slot of those after it.
    for (const auto& [what, event, selected] : cases) {
        press_and_let_go(event);
        EXPECT_EQ(slots.get_selected_slot(), selected) << what;
    }
    // Key 1 would select slot 0, so a selection that stays at 5 shows that both states hold it
    // fixed.
    for (const auto state : {FishingSpot::AIMING_CAST, FishingSpot::FIGHTING}) {
        fishing_spot.state = state;
        press(key_of('1'));
        EXPECT_EQ(slots.get_selected_slot(), 5);
    }
}

TEST_F(HotbarTest, NamesWhatWasChosenForAWhile) {
    slots.select_slot(1);
    EXPECT_EQ(shown_name(), "coffee");
    run(2);
    EXPECT_EQ(shown_name(), "");

    const std::string fish = add_fish();
    // A fish is assigned by its catch id and not by an item name, and its label must include the
    // quality of that one catch.
    slots.assign_fish(2, fish);
    slots.select_slot(2);
    EXPECT_EQ(shown_name(), FishQuality::qualified_name(player.inventory->get_catch(fish)->fish->display_name,
                                                        player.inventory->get_catch(fish)->quality));
    slots.select_slot(4);
    // Slot 4 is empty, so the fish's name has to go at once and not wait out its time.
    EXPECT_EQ(shown_name(), "");
    hotbar.set_item_name_suppressed(true);
    slots.select_slot(1);
    EXPECT_EQ(shown_name(), "");
}

TEST_F(HotbarTest, TakesThePointerOnlyWhileDragsAreOn) {
    // With drags off the bar lets the pointer through: neither a click nor a drag changes
    // anything.
    click(middle(3));
    EXPECT_EQ(slots.get_selected_slot(), 0);
    drag(1, 5);
    EXPECT_EQ(slots.get_item_id(1), "coffee");

    presenter->set_interactive_ui_open(true); // as the player menu does
    hotbar.set_drag_enabled(true);
    // Pointing is enough to show a name; the selection changes with the click that follows.
    point_at(middle(3));
    EXPECT_EQ(shown_name(), "snack");
    click(middle(3));
    EXPECT_EQ(slots.get_selected_slot(), 3);
    drag(1, 5);
    EXPECT_EQ(slots.get_item_id(5), "coffee");
    drag(4, 5); // nothing lies there
    // A drag from an empty slot must not wipe out what lies at its target.
    EXPECT_EQ(slots.get_item_id(5), "coffee");
    push(InputEvent::mouse_press(MouseButton::RIGHT, middle(5)));
    EXPECT_EQ(slots.get_item_id(5), "");
}

TEST_F(HotbarTest, TakesOnlyWhatBelongsThere) {
    const std::string fish = add_fish();
    player.bag->add_item("worms", 2);
    const auto accepts = [&](const Value& data) { return slot(1).can_drop({39, 39}, data); };
    const Value cooler_fish = Dictionary{{"kind", "cooler_fish"}, {"catch_id", fish}};
    EXPECT_FALSE(accepts(cooler_fish));
    hotbar.set_drag_enabled(true);
    EXPECT_TRUE(accepts(cooler_fish));
    EXPECT_TRUE(accepts(Dictionary{{"kind", "bag_item"}, {"item_id", "snack"}}));
    EXPECT_TRUE(accepts(Dictionary{{"kind", "hotbar_slot"}, {"slot_index", 8}}));
    // Refused in turn: no data, a slot without an index, index 9 when the last is 8, the slot
    // itself, worms although the bag holds them, an item not put in the bag here, and a catch id
    // that nobody has.
    for (const Value& refused : {Value(), Value(Dictionary{{"kind", "hotbar_slot"}}),
                                 Value(Dictionary{{"kind", "hotbar_slot"}, {"slot_index", 9}}),
                                 Value(Dictionary{{"kind", "hotbar_slot"}, {"slot_index", 1}}),
                                 Value(Dictionary{{"kind", "bag_item"}, {"item_id", "worms"}}),
                                 Value(Dictionary{{"kind", "bag_item"}, {"item_id", "energy_drink"}}),
                                 Value(Dictionary{{"kind", "cooler_fish"}, {"catch_id", "bluegill:gone"}})})
        EXPECT_FALSE(accepts(refused));

    slot(1).drop({39, 39}, cooler_fish);
    EXPECT_EQ(slots.get_fish_catch_id(1), fish);
    // The fish takes the place of the coffee; a slot holds an item or a catch, not both.
    EXPECT_EQ(slots.get_item_id(1), "");
}

TEST_F(HotbarTest, CountsStacksAndTellsWhatLiesThere) {
    const auto count = [&](int number) { return slot(number).require<Label>("QuantityLabel").text(); };
    EXPECT_EQ(count(1), "×3");
    EXPECT_EQ(count(3), "");
    player.bag->remove_item("coffee", 2);
    // A single item shows no number, so going from 3 to 1 empties the label while the coffee stays
    // in its slot.
    EXPECT_EQ(count(1), "");
    EXPECT_EQ(slot(1).tooltip(), "coffee");
    player.bag->remove_item("coffee");
    EXPECT_EQ(slot(1).tooltip(), "empty hotbar slot");
}

TEST_F(HotbarTest, OnlyTheLastFadeReports) {
    hotbar.set_presentation_visible(false, false);
    // Hiding what is hidden already reports nothing, so one entry is expected after two calls.
    hotbar.set_presentation_visible(false, false);
    EXPECT_EQ(transitions, (std::vector{false}));
    hotbar.set_presentation_visible(true, true, 0.2);
    run(0.1);
    const float reached = hotbar.opacity();
    EXPECT_GT(reached, 0);
    EXPECT_LT(reached, 1);
    // Replaces the fade in halfway. The new fade goes down from the opacity reached, and the
    // replaced one must not report true later: the list gains one more false and nothing else.
    hotbar.set_presentation_visible(false, true, 0.1);
    run(0.05);
    EXPECT_LT(hotbar.opacity(), reached);
    run(0.5);
    EXPECT_EQ(transitions, (std::vector{false, false}));
    EXPECT_FALSE(hotbar.is_visible());
}

TEST_F(HotbarTest, RestingRowIsDrawnAnewOnlyWhenItMovesByAPixel) {
    run(1);
    std::set<float> places;
    // Gathers the distinct heights over 360 steps. A row moved by a fraction at each step would
    // leave far more than four, and each move means drawing it again.
    for (int i = 0; i < 360; ++i) {
        step();
        places.insert(slot(4).position().y);
    }
    EXPECT_GE(places.size(), 2u); // it floats
    EXPECT_LE(places.size(), 4u);
}

} // namespace
