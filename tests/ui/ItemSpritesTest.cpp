/*
 * Checks the bag item and the cooler fish as things to be dragged, focused and animated. Both
 * stand side by side on the stage, and the fixture writes the item's drag signals into one string,
 * so a test can compare which came and in what order. Real drags go through the input queue and
 * the interface; poses are checked by calling the presentation directly with chosen times.
 */
#include "engine/core/Content.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/PictureBox.h"
#include "game/ui/components/BagItemSprite.h"
#include "game/ui/components/CoolerFishSprite.h"
#include "tests/ui/KitGame.h"

namespace {

struct ItemSpritesTest : KitGame {
    const std::shared_ptr<const Picture> picture =
        instance.content().get<Picture>("art/exported/items/coffee");
    BagItemSprite& item = add_scene<BagItemSprite>("ui/components/bag_item_sprite");
    CoolerFishSprite& fish = add_scene<CoolerFishSprite>("ui/components/cooler_fish_sprite");
    std::string heard;

    ItemSpritesTest() {
        item.configure_item("coffee", "coffee", picture, 2, true, 0, 1);
        fish.configure("catch 7", "shiny carp", picture, 0, 1, Color(1, 0, 0));
        // The second argument puts the fish there at once. At 200 it is clear of the item, which
        // lies at the stage's origin.
        fish.set_target_position({200, 0}, true);
        item.drag_started.connect([this] { heard += "started "; });
        item.drag_finished.connect([this] { heard += "finished "; });
        step();
    }
    // What was dragged from the middle of a control, and let go over nothing.
    Value drag(const Control& from) {
        // The press and the move are handled in one step. What is carried is copied before the
        // button is released, because the release ends the drag. The result is null if no drag
        // began.
        Input& input = instance.input();
        const Vec2 start = from.window_transform() * from.rect().center();
        input.push(InputEvent::mouse_press(MouseButton::LEFT, start));
        input.push(InputEvent::mouse_move(start + Vec2(0, 300), {0, 300}));
        step();
        const Value carried = interface.drag_data() ? *interface.drag_data() : Value();
        input.push(InputEvent::mouse_press(MouseButton::LEFT, start + Vec2(0, 300), false));
        step();
        return carried;
    }
};

// The fish is dragged first: the item must not take the end of somebody else's drag for its own.
TEST_F(ItemSpritesTest, CarryTheirIdsAndOnlyTheSourceHearsOfTheEnd) {
    EXPECT_EQ(drag(fish), Value(Dictionary{{"kind", "cooler_fish"}, {"catch_id", "catch 7"}}));
    EXPECT_EQ(heard, "");
    EXPECT_EQ(drag(item), Value(Dictionary{{"kind", "bag_item"}, {"item_id", "coffee"}}));
    EXPECT_EQ(heard, "started finished ");
}

// A disabled item, an item without an id and a fish without a picture refuse to be dragged. No
// signal may be heard either, not even that of an end.
TEST_F(ItemSpritesTest, NothingIsCarriedFromWhatIsEmptyOrDisabled) {
    item.set_disabled(true);
    EXPECT_TRUE(drag(item).is_null());
    item.set_disabled(false);
    item.configure_item("", "", nullptr, 0, true, 0, 1);
    EXPECT_TRUE(drag(item).is_null());
    fish.configure("catch 7", "shiny carp", nullptr, 0, 1, {});
    EXPECT_TRUE(drag(fish).is_null());
    EXPECT_EQ(heard, "");
}

TEST_F(ItemSpritesTest, BagItemRestsWhileItIsDraggedAlsoWhenItGoes) {
    const Control& visual = item.require<Control>("VisualRoot");
    item.advance_presentation(1, true);
    const Vec2 pose = visual.position();
    EXPECT_NE(pose.y, 0);
    // With false the pose is kept though the time differs. Once drag_data has been asked, the pose
    // is kept with true as well.
    item.advance_presentation(3, false);
    EXPECT_EQ(visual.position(), pose);
    ASSERT_TRUE(item.drag_data({0, 0}));
    item.advance_presentation(3, true);
    EXPECT_EQ(visual.position(), pose);
}

// Freeing the source in the middle of a drag must end the drag and still report it. The item is
// gone afterwards, so nothing below may use it.
TEST_F(ItemSpritesTest, DragEndsBeforeItsSourceGoes) {
    instance.input().push(InputEvent::mouse_press(MouseButton::LEFT, {48, 48}));
    instance.input().push(InputEvent::mouse_move({48, 90}, {0, 42}));
    step();
    ASSERT_TRUE(interface.is_dragging());
    item.free(); // the last one was used up meanwhile
    step();
    EXPECT_FALSE(interface.is_dragging());
    EXPECT_EQ(heard, "started finished ");
}

// The handler hides the source while the drag is only beginning. The drag must go on with its data
// and finish once.
TEST_F(ItemSpritesTest, PageMayHideAnItemAsSoonAsItIsDragged) {
    item.drag_started.connect([this] { item.set_visible(false); });
    EXPECT_FALSE(drag(item).is_null());
    EXPECT_EQ(heard, "started finished ");
}

// A quantity of 2 shows the badge, a quantity of 1 hides it. The marker appears when the fifth
// argument is false.
TEST_F(ItemSpritesTest, BadgeCountsFromTwoAndMarkerSaysWhatNoSlotTakes) {
    const auto shown = [&](const char* part) { return item.require<Control>(part).is_visible(); };
    EXPECT_TRUE(shown("QuantityBadge"));
    EXPECT_EQ(item.require<Label>("QuantityLabel").text(), "×2");
    EXPECT_FALSE(shown("CompatibilityMarker"));
    item.configure_item("art_kit", "Art Kit", picture, 1, false, 0, 1);
    EXPECT_FALSE(shown("QuantityBadge"));
    EXPECT_TRUE(shown("CompatibilityMarker"));
}

// Both points lie 3 from a corner, inside the rectangle but outside the round, so the click gives
// no focus.
TEST_F(ItemSpritesTest, CornersOfRoundThingsAreFree) {
    click({3, 3});
    click({203, 3});
    EXPECT_EQ(interface.focused(), nullptr);
    click({48, 48});
    EXPECT_TRUE(item.has_focus());
    EXPECT_FALSE(BagItemSprite().has_point({0, 0})); // without a size
    EXPECT_FALSE(CoolerFishSprite().has_point({0, 0}));
}

TEST_F(ItemSpritesTest, FishSwimsToItsPlaceAndShowsWhatItIs) {
    fish.set_target_position({300, 0});
    // Without the second argument the fish stays where it is until its presentation advances. It
    // then closes in exponentially: after 1/9 s it has covered 1 - 1/e of the way, from 200 to
    // about 263.2.
    EXPECT_EQ(fish.position().x, 200);
    fish.advance_presentation(1.0 / 9, 0);
    EXPECT_NEAR(fish.position().x, 200 + 100 * (1 - std::exp(-1)), 0.01);

    // Read anew at each call, since the styles are expected to change with the state.
    const auto backdrop = [&] { return fish.styles().normal.box; };
    fish.set_item_state(false, true, false); // its details are shown, but nobody is near it
    EXPECT_TRUE(backdrop().is_empty());
    fish.set_item_state(true, false, true);
    EXPECT_EQ(backdrop().shadow_size, 6);
    EXPECT_TRUE(fish.require<Label>("FavoriteMarker").is_visible());
    fish.set_item_state(false, true, false);
    fish.grab_focus();
    EXPECT_TRUE(backdrop().is_empty()); // or it would look as if it were to be sold
    // No time passes here, so the lift of 1.5 and the growth by 3.5 percent come from the focus at
    // once.
    fish.advance_presentation(0, 0);
    EXPECT_NEAR(fish.require<Control>("VisualRoot").position().y, -1.5, 1e-5);
    EXPECT_NEAR(fish.require<Control>("VisualRoot").scale().x, 1.035, 1e-5);
}

} // namespace
