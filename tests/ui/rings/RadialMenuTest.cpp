/*
 * Opens the rings of a whole game by key or controller button, points at bubbles and checks what
 * is chosen on release. The fixture records the emote ring's selected signal in a string, and
 * choose() plays one round of opening, pointing and letting go. Other tests cover clicks,
 * interruptions by other screens, the poses behind the gestures, and the quick ring with the pages
 * it leads to.
 */
#include "game/ui/rings/RadialMenu.h"

#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerBag.h"
#include "game/player/Player.h"
#include "game/player/Pose.h"
#include "game/ui/chat/ChatUI.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/paint/SurfaceDrawingTool.h"
#include "tests/main/Visitor.h"

namespace {

struct RadialMenuTest : testing::Test {
    WholeGames games;
    Visitor visitor{games};
    Input& input = games[0].instance.input();
    RadialMenu& ring = games[0].get<GameUI>().require<RadialMenu>("EmoteRadialMenu");
    std::string chosen;

    RadialMenuTest() {
        ring.selected.connect([this](const std::string& name) { chosen = name; });
        input.connect_controller({.id = 0, .is_layout_known = true});
        // Away from the middle at (640, 360), towards the lower right. A ring opened without
        // moving the mouse must still give "Sit", so this resting place may not count as pointing.
        input.push(InputEvent::mouse_move({900, 500}, {1, 1})); // it lies somewhere
        games.run(0.1);
    }
    void push(const InputEvent& event) {
        input.push(event);
        games.run(0.05);
    }
    // What is chosen when the pointer or the stick goes there while the ring is held open.
    std::string choose(const InputEvent& opens, const std::vector<InputEvent>& points) {
        // A mark that differs from any bubble, so a ring that closes without a signal is noticed.
        chosen = "nothing";
        push(opens);
        EXPECT_TRUE(ring.is_open());
        for (const InputEvent& event : points) push(event);
        InputEvent closes = opens;
        closes.pressed = false;
        push(closes);
        EXPECT_FALSE(ring.is_open());
        // Puts the stick back to rest, or the next round would begin with it still leaning.
        for (const int axis : {2, 3}) push(InputEvent::controller_move(0, axis, 0));
        return chosen;
    }
    std::vector<InputEvent> pointer(Vec2 from_middle) {
        return {InputEvent::mouse_move(Vec2(640, 360) + from_middle, {1, 1})};
    }
    std::vector<InputEvent> stick(double x, double y) {
        return {InputEvent::controller_move(0, 2, x), InputEvent::controller_move(0, 3, y)};
    }
    std::vector<InputEvent> arrows(std::initializer_list<Key> keys) {
        std::vector<InputEvent> events;
        // For LEFT and UP both are held after the second event, and then LEFT is let go first. The
        // choice must stay at the corner, Free7, though UP alone is held for a moment.
        for (const bool is_pressed : {true, false}) // one after the other, as fingers do
            for (const Key arrow : keys) events.push_back(InputEvent::key_press(arrow, is_pressed));
        return events;
    }
    const InputEvent key = InputEvent::key_press(key_of('g')), button = InputEvent::controller_press(0, 11);
};

TEST_F(RadialMenuTest, ChoosesWhereOnePoints) {
    EXPECT_EQ(choose(key, {}), "Sit");
    EXPECT_EQ(choose(key, pointer({0, 23})), "Sit"); // too near the middle
    // The bubbles go clockwise from "Sit" at the top in steps of 45 degrees: right is the second,
    // down the fourth, upper left the seventh. Pointing counts somewhere between 23 and 25 pixels
    // from the middle.
    EXPECT_EQ(choose(key, pointer({25, 0})), "Free2");
    EXPECT_EQ(choose(key, pointer({-300, -300})), "Free7");
    EXPECT_EQ(choose(key, stick(-0.7, 0.7)), "Free5");
    EXPECT_EQ(choose(key, arrows({Key::DOWN})), "Free4");
    EXPECT_EQ(choose(key, arrows({Key::LEFT, Key::UP})), "Free7");
    EXPECT_EQ(choose(button, pointer({200, 0})), "Sit"); // a controller has no pointer
    // Too slight a lean to count as pointing.
    EXPECT_EQ(choose(button, stick(0.3, 0)), "Sit");
    EXPECT_EQ(choose(button, stick(0, 1)), "Free4");

    push(key);
    // Goes straight to the input, so no game time passes between the move and the release. The
    // choice has to come from the move all the same.
    input.push(pointer({25, 0})[0]); // and lets go before the next picture
    InputEvent release = key;
    release.pressed = false;
    push(release);
    EXPECT_EQ(chosen, "Free2");
}

TEST_F(RadialMenuTest, TakesAClickAsTheChoiceAndNoLineFliesOut) {
    const auto click = [this](Vec2 place) {
        push(InputEvent::mouse_press(MouseButton::LEFT, place));
        push(InputEvent::mouse_press(MouseButton::LEFT, place, false));
    };
    push(key);
    click({640, 365}); // the middle means nothing
    EXPECT_TRUE(ring.is_open());
    click({640 + 172, 360});
    EXPECT_FALSE(ring.is_open());
    // Reads the choice and clears it, so that a second one on releasing the key would show.
    EXPECT_EQ(std::exchange(chosen, ""), "Free2");
    InputEvent release = key;
    release.pressed = false;
    push(release);
    EXPECT_EQ(chosen, "");
    // The click was for the ring and must not reach the fishing.
    EXPECT_EQ(games[0].get<FishingSpot>().state, FishingSpot::READY);
}

TEST_F(RadialMenuTest, TheAnimalMakesEveryGesture) {
    Player& player = games[0].player;
    for (const Gesture& gesture : all_gestures()) {
        EXPECT_TRUE(ring.find<BubbleButton>(gesture.name))
            << "content/ui/rings/emote_radial_menu.scene has no bubble " << gesture.name;
        ring.selected.emit(std::string(gesture.name));
        EXPECT_EQ(player.pose(), gesture.pose)
            << "tools/art/world/clips.py makes no clip " << gesture.clips[0];
        // The same gesture a second time ends it, which also brings the animal back to standing
        // for the next one.
        ring.selected.emit(std::string(gesture.name));
        EXPECT_EQ(player.pose(), Pose::STANDING);
    }
}

TEST_F(RadialMenuTest, GoesWithoutAChoiceWhenSomethingElseOpens) {
    chosen.clear();
    push(key);
    EXPECT_FALSE(games[0].player.is_camera_input_enabled());
    push(key); // again
    games[0].get<GameUI>().require<GameScreen>("PauseMenu").open_menu();
    EXPECT_FALSE(ring.is_open());
    InputEvent release = key;
    release.pressed = false;
    push(release);
    // With the pause menu open the key must not open the ring. It is released before the menu
    // closes, so the next press is a fresh one.
    push(key);
    EXPECT_FALSE(ring.is_open());
    push(release);
    games[0].get<GameUI>().require<GameScreen>("PauseMenu").close_menu();
    push(key);
    // Ends the hold without a release by the player, so the ring closes and nothing is chosen.
    input.release_all(); // for another window
    games.run(0.05);
    EXPECT_FALSE(ring.is_open());
    EXPECT_TRUE(games[0].player.is_camera_input_enabled());
    EXPECT_EQ(chosen, "");
}

TEST_F(RadialMenuTest, TheQuickWayLeadsToEveryPageThePaintAndTheChat) {
    GameUI& ui = games[0].get<GameUI>();
    auto& menu = ui.require<PlayerMenu>("PlayerMenu");
    auto& chat = ui.require<ChatUI>("ChatUI");
    auto& paint = games[0].get<SurfaceDrawingTool>();
    games[0].player.bag->add_item("art_kit");
    std::vector<std::string> bubbles;
    ui.require<RadialMenu>("QuickRadialMenu").for_each<BubbleButton>([&](const BubbleButton& bubble) {
        bubbles.emplace_back(bubble.name());
    });
    for (size_t i = 0; i < PlayerMenu::SECTIONS.size(); ++i) {
        const std::string page = PlayerMenu::SECTIONS[i].page;
        const bool needs_bubble = i == PlayerMenu::COOLER || i > PlayerMenu::TACKLE_BOX;
        // Compares a count with a yes or no: a page that needs a bubble must have exactly one, and
        // the others none.
        EXPECT_EQ(std::ranges::count(bubbles, page), needs_bubble)
            << "in content/ui/rings/quick_radial_menu.scene, of " << page;
    }
    for (size_t i = 0; i < bubbles.size(); ++i) {
        // Goes clockwise from the top in equal steps, in the order of the bubbles: the first
        // points at (640, 260), and one a quarter of the way round at (740, 360).
        const double angle = 2 * PI * double(i) / double(bubbles.size());
        push(InputEvent::key_press(key_of('q')));
        push(InputEvent::mouse_move(Vec2(640, 360) + Vec2(std::sin(angle), -std::cos(angle)) * 100.0f,
                                    {1, 1}));
        push(InputEvent::key_press(key_of('q'), false));
        games.run(0.5);
        // Collects the names of whatever is open. Nothing open gives an empty text and two things
        // at once a joined one, and neither equals the bubble's name.
        std::string shown =
            menu.is_visible() ? PlayerMenu::SECTIONS[size_t(menu.current_section())].page : "";
        if (paint.is_active()) shown += "Paint";
        if (chat.is_open()) shown += "Chat";
        EXPECT_EQ(shown, bubbles[i]);
        // Closes all three, whichever was opened, so that the next bubble starts from the bare
        // game.
        menu.close_menu();
        paint.deactivate();
        chat.close_chat();
    }
}

} // namespace
