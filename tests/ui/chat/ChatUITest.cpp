/*
 * Plays whole games with the chat in them, alone or with guests, and checks the typed line, the
 * orders after a slash, the focus, the panel's place and the bubbles over the speakers. Events are
 * queued on the first game's input, a step lets the game act on them, and the outcome is read from
 * the labels, the text field and the service's history. What a test leaves behind, such as an
 * unsent line or a collapsed panel, carries on into its next part, so the order of the key presses
 * matters.
 */
#include "game/ui/chat/ChatUI.h"

#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/Polygon.h"
#include "engine/interface/TextField.h"
#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerBag.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/main/GameFlow.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/chat/SpeechBubbles.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/paint/SurfaceDrawingTool.h"
#include "game/ui/pause/PauseMenu.h"
#include "game/world/WorldTimeService.h"
#include "tests/WholeGames.h"

namespace {

using Words = std::vector<std::string>;

TEST(ChatLayout, KeepsItsPlaceAtEveryEdge) {
    using enum ChatLayout::State;
    struct Case {
        Vec2 area;
        ChatLayout::Wish wish;
        Rect panel;
        Vec2 collapse_handle, unread_mark;
    };
    const Vec2 stage(1280, 720);
    // The second member of a wish is the height that a collapsed panel keeps, the third docks it
    // on the right and the fourth at the top. Compact or expanded, a side panel ends 94 above the
    // bottom: 376 + 250 and 94 + 532 are both 626 of 720. Collapsed, 8 of it stay in sight: 8 -
    // 331.5 is -323.5 on the left, and 1280 - 8 is 1272 on the right. An area of no size is laid
    // out like the full stage.
    for (const Case& each : std::initializer_list<Case>{
             {stage, {COMPACT}, {{0, 376}, {331.5, 250}}, {331.5, 504}, {337.5, 486}},
             {{0, 0}, {COMPACT}, {{0, 376}, {331.5, 250}}, {331.5, 504}, {337.5, 486}},
             {stage, {EXPANDED}, {{0, 94}, {331.5, 532}}, {331.5, 504}, {337.5, 486}},
             {stage, {COLLAPSED}, {{-323.5, 376}, {331.5, 250}}, {8, 504}, {14, 486}},
             {stage, {COLLAPSED, EXPANDED}, {{-323.5, 94}, {331.5, 532}}, {8, 504}, {14, 486}},
             {stage, {COMPACT, COMPACT, true}, {{948.5, 376}, {331.5, 250}}, {914.5, 504}, {896.5, 486}},
             {stage, {COLLAPSED, COMPACT, true}, {{1272, 376}, {331.5, 250}}, {1238, 504}, {1220, 486}},
             {stage, {COMPACT, COMPACT, false, true}, {{330, 0}, {620, 220}}, {916, 220}, {922, 202}},
             {stage, {COLLAPSED, COMPACT, false, true}, {{330, -212}, {620, 220}}, {916, 8}, {922, -10}},
             {{1280, 960}, {COMPACT}, {{0, 616}, {331.5, 250}}, {331.5, 744}, {337.5, 726}},
             {{1280, 960},
              {COMPACT, COMPACT, true},
              {{948.5, 616}, {331.5, 250}},
              {914.5, 664},
              {896.5, 646}},
             {{1280, 1280}, // below the bait
              {COMPACT, COMPACT, true},
              {{948.5, 936}, {331.5, 250}},
              {914.5, 1144},
              {896.5, 1126}},
         }) {
        const ChatLayout layout(each.area, each.wish);
        EXPECT_EQ(layout.panel, each.panel);
        // On the left the handle stays 128 below the top of a compact panel, as in 376 + 128 =
        // 504. On the right it makes way in taller areas: it is 48 below at a height of 960 and
        // 208 below at 1280.
        EXPECT_EQ(layout.collapse_handle, each.collapse_handle);
        // The mark goes along with the handle, 18 above it and 6 to its right, or 18 to its left
        // when docked on the right.
        EXPECT_EQ(layout.unread_mark, each.unread_mark);
    }
}

// Somebody who plays and talks.
struct ChatUITest : testing::Test {
    WholeGames games;
    Instance& instance = games[0].instance;
    ChatUI& chat = games[0].get<GameUI>().require<ChatUI>("ChatUI");
    NetworkChatService& service = games[0].get<NetworkChatService>();
    FishingSpot& fishing_spot = games[0].get<FishingSpot>();
    Player& player = games[0].player;

    explicit ChatUITest(int count = 1) : games(count) { games.run(0.5); }
    // The text goes with the key in one event, so a test can pair any key with any character, as
    // different keyboards do. The release follows in the same step.
    void press(Key key, const char* types = "") {
        InputEvent event = InputEvent::key_press(key);
        event.text = types;
        instance.input().push(event);
        instance.input().push(InputEvent::key_press(key, false));
        games.step();
    }
    void press_button(int button) {
        for (const bool is_pressed : {true, false})
            instance.input().push(InputEvent::controller_press(0, button, is_pressed));
        games.step();
    }
    void type(const char* text) {
        instance.input().push(InputEvent::typed(text));
        games.step();
    }
    std::string words(const char* name) { return chat.require<Label>(name).text(); }
    std::string typed() { return chat.require<TextField>("ChatEntry").text(); }
    // The history also holds what the system announces, such as a changed time of day, and not
    // just what players say.
    Words said() {
        Words lines;
        for (const auto& line : service.get_history()) lines.push_back(line.body);
        return lines;
    }
    bool may_walk() const { return player.is_movement_enabled() && player.is_camera_input_enabled(); }
};

TEST_F(ChatUITest, WhoTypesStandsStillAndWhoIsDoneWalksOn) {
    press(key_of('t'));
    EXPECT_TRUE(chat.is_open());
    EXPECT_FALSE(may_walk() || fishing_spot.can_open_player_menu());
    type("hello");
    EXPECT_EQ(typed(), "hello");
    press(Key::ENTER);
    EXPECT_EQ(said(), (Words{"hello"}));
    EXPECT_FALSE(chat.is_open());
    EXPECT_TRUE(may_walk() && fishing_spot.can_open_player_menu());
    // A line that kept the focus would go on taking the keys meant for walking.
    EXPECT_EQ(instance.interface().focused(), nullptr);

    // The first Enter opens the line and the second tries to send it empty, which leaves it open
    // with a reason.
    press(Key::ENTER);
    press(Key::ENTER); // nothing to say
    EXPECT_TRUE(chat.is_open());
    EXPECT_EQ(words("ChatStatus"), "Message is empty or too long.");
    type("later");
    press(Key::ESCAPE);
    EXPECT_TRUE(!chat.is_open() && may_walk());
    games.restart(0);
    games.run(0.2);
    // Looked up anew through games[0], since the fixture's own chat was bound before the restart.
    // The unsent line has outlived both Escape and the restart.
    EXPECT_EQ(games[0].get<GameUI>().require<ChatUI>("ChatUI").require<TextField>("ChatEntry").text(),
              "later");
}

// A fish may bite while somebody types.
TEST_F(ChatUITest, LeavingTheLineCostsNoFish) {
    press(key_of('t'));
    fishing_spot.state = FishingSpot::FIGHTING;
    // Escape is used up by the open line. If it also reached the fishing spot, the fight could end
    // with it.
    press(Key::ESCAPE);
    EXPECT_FALSE(chat.is_open());
    EXPECT_EQ(fishing_spot.state, FishingSpot::FIGHTING);

    press(Key::ENTER);
    const Vec2 world(900, 300), line = chat.require<Control>("ChatEntry").window_transform() * Vec2(20, 20);
    instance.input().push(InputEvent::mouse_press(MouseButton::LEFT, line));
    games.step();
    EXPECT_TRUE(chat.is_open());
    instance.input().push(InputEvent::mouse_press(MouseButton::LEFT, line, false));
    // The press on the line itself has kept it open; this one beside it closes it.
    instance.input().push(InputEvent::mouse_press(MouseButton::LEFT, world));
    games.step();
    EXPECT_FALSE(chat.is_open());
    // An answer may come in after the line has been left, and must not open it again.
    service.send_rejected.emit("Slow down.");
    EXPECT_FALSE(chat.is_open());
    fishing_spot.state = FishingSpot::READY;
}

TEST_F(ChatUITest, TakesOrdersAfterASlash) {
    const std::pair<const char*, const char*> orders[] = {
        {"/", "Enter a command after /."},
        {"/Help me", "Unknown command: /help"},
        {"/time", "Usage: /time [dawn, day, dusk, night]"},
        {"/time noon", "Usage: /time [dawn, day, dusk, night]"},
    };
    for (const auto& [order, answer] : orders) {
        press(key_of('/'), "/");
        // The slash has come with the key press above, so typing starts behind it. For a lone
        // slash nothing is left to type.
        if (std::string_view(order).size() > 1) type(order + 1);
        press(Key::ENTER);
        // An unknown order is named by its first word alone and in small letters: /Help me is
        // answered with /help.
        EXPECT_EQ(words("ChatStatus"), answer);
        EXPECT_TRUE(chat.is_open());
        EXPECT_EQ(typed(), order); // to be mended
        // A line that is left with words in it keeps them, and they would get in the way of the
        // next order.
        chat.require<TextField>("ChatEntry").clear();
        press(Key::ESCAPE);
    }
    press(key_of('/'), "/");
    // Neither capitals nor a second space spoil an order.
    type("TIME  Dusk");
    press(Key::ENTER);
    EXPECT_FALSE(chat.is_open());
    EXPECT_EQ(said(), (Words{"World time set to dusk (7:30 pm)."}));
    EXPECT_EQ(words("WorldClockLabel"), "7:30 pm");
}

TEST_F(ChatUITest, ASlashThatLeadsNowhereCostsNoSentence) {
    // A lone slash is forgotten on Escape. With a sentence waiting, it is put in front of that
    // sentence, and Escape takes just the slash away again, so the last Enter sends the words as
    // they were first typed.
    press(key_of('/'), "/");
    press(Key::ESCAPE);
    press(key_of('t'));
    type("hello everybody");
    press(Key::ESCAPE);
    press(key_of('/'), "/");
    EXPECT_EQ(typed(), "/hello everybody");
    press(Key::ESCAPE);
    press(Key::ENTER);
    press(Key::ENTER);
    EXPECT_EQ(said(), (Words{"hello everybody"}));
}

TEST_F(ChatUITest, EveryKeyboardOpensItWithItsOwnSlash) {
    // What counts is the slash that is typed and not the key it comes from, so the 7 key opens the
    // chat here and must not switch the slot as well.
    const int slot = player.hotbar->get_selected_slot();
    press(key_of('7'), "/"); // with Shift on a German one, where it also is a place of the hotbar
    EXPECT_EQ(typed(), "/");
    EXPECT_EQ(player.hotbar->get_selected_slot(), slot);
    press(Key::ESCAPE);
    press(key_of('/'), "?");
    EXPECT_FALSE(chat.is_open());
    // T opens by its key, and its own letter must not land in the line; the next letter does.
    press(key_of('t'), "t");
    EXPECT_TRUE(chat.is_open() && typed().empty());
    press(key_of('s'), "s");
    EXPECT_EQ(typed(), "s");
}

TEST_F(ChatUITest, OnlyWhoTypesHasItsFocus) {
    constexpr int ACCEPT = 0, SELECT = 4, LEFT_SHOULDER = 9, UP = 11;
    // Gives the chat something to show, as an empty one hides its panel and buttons.
    service.broadcast_system_message("It rains.");
    // Up would move the focus to a button if the chat still took part, so focused() has to stay
    // empty even after it.
    const auto expect_free = [this] {
        press_button(UP);
        EXPECT_EQ(instance.interface().focused(), nullptr);
    };
    press_button(SELECT);
    press_button(UP);
    EXPECT_TRUE(chat.require<Control>("ChatHeightButton").has_focus() ||
                chat.require<Control>("ChatCollapseButton").has_focus());
    press_button(LEFT_SHOULDER);
    expect_free();
    auto& handle = chat.require<Control>("ChatHeightButton");
    for (const bool is_pressed : {true, false})
        instance.input().push(InputEvent::mouse_press(
            MouseButton::LEFT, handle.window_transform() * (handle.size() * 0.5f), is_pressed));
    games.step();
    expect_free();

    // Also with letters on the screen a button leads back to the game.
    press_button(LEFT_SHOULDER);
    press_button(ACCEPT);
    EXPECT_TRUE(instance.interface().is_keyboard_shown());
    // One press has to close the letters and the line together.
    press_button(LEFT_SHOULDER);
    EXPECT_FALSE(chat.is_open() || instance.interface().is_keyboard_shown());
    expect_free();
}

TEST_F(ChatUITest, AControllerReachesAllOfIt) {
    constexpr int SELECT = 4, LEFT_SHOULDER = 9;
    press_button(SELECT);
    EXPECT_TRUE(chat.is_open());
    press_button(LEFT_SHOULDER);
    EXPECT_TRUE(!chat.is_open() && !chat.is_collapsed());
    press_button(LEFT_SHOULDER);
    EXPECT_TRUE(chat.is_open());
    press_button(LEFT_SHOULDER);
    // SELECT collapses a chat that is closed but still out. The shoulder doesn't open a collapsed
    // one; that takes SELECT again, which brings it out and opens it at once.
    press_button(SELECT);
    EXPECT_TRUE(!chat.is_open() && chat.is_collapsed());
    press_button(LEFT_SHOULDER);
    EXPECT_FALSE(chat.is_open());

    // Unread words are marked while the panel is collapsed, and opening it takes the mark away.
    service.broadcast_system_message("It rains.");
    games.step();
    auto& unread = chat.require<Control>("ChatUnreadIndicator");
    EXPECT_TRUE(unread.is_visible_in_tree());
    press_button(SELECT);
    EXPECT_TRUE(chat.is_open() && !chat.is_collapsed());
    EXPECT_FALSE(unread.is_visible_in_tree());

    const auto& hint = chat.require<Label>("ChatHint");
    EXPECT_EQ(hint.text(), "Press back / select to chat");
    // The hint names the button bound to the role, here button 3 as Y, and turns to the keyboard's
    // key as soon as that is used.
    games[0].get<ControllerMappingManager>().set_binding(ControllerRoles::ROLE_SELECT,
                                                         ControllerBinding::button(3));
    press_button(LEFT_SHOULDER);
    EXPECT_EQ(hint.text(), "Press Y to chat");
    press(Key::ESCAPE);
    EXPECT_EQ(hint.text(), "Press Enter to chat");

    // Somebody who has left the line begins another game with it.
    press_button(LEFT_SHOULDER);
    press_button(LEFT_SHOULDER);
    games[0].get<GameFlow>().return_to_title();
    games.run(0.5);
    games[0].get<GameFlow>().continue_game();
    press_button(3);
    EXPECT_TRUE(chat.is_open());
}

TEST_F(ChatUITest, IsOutOfTheWayWhileItIsOfNoUse) {
    const auto is_shown = [this](const char* part) {
        return chat.require<Control>(part).is_visible_in_tree();
    };
    EXPECT_FALSE(is_shown("ChatPanel") || is_shown("ChatCollapseButton")); // nobody has said anything
    press(Key::ENTER);
    EXPECT_TRUE(is_shown("ChatPanel"));
    press(Key::ESCAPE);
    EXPECT_FALSE(is_shown("ChatPanel"));
    // Once there is a history, the panel stays out without anybody typing.
    service.broadcast_system_message("It rains.");
    EXPECT_TRUE(is_shown("ChatPanel") && is_shown("ChatCollapseButton"));

    // The art kit hangs where the clock is.
    auto& settings = games[0].get<PlayerSettingsManager>();
    PlayerSettings wish = settings.current_settings();
    // With both docks on one side the tool comes up where the clock stands, which has to change
    // sides while the tool is active.
    wish.paint_dock_right = wish.chat_dock_right;
    settings.apply_settings(wish);
    player.bag->add_item("art_kit");
    const auto clock_side = [this] {
        games.run(0.3);
        return chat.require<Control>("WorldClockPanel").position().x < 640 ? "left" : "right";
    };
    EXPECT_STREQ(clock_side(), "left");
    games[0].get<SurfaceDrawingTool>().activate();
    EXPECT_STREQ(clock_side(), "right");
    games[0].get<SurfaceDrawingTool>().deactivate();
    EXPECT_STREQ(clock_side(), "left");

    // The next game begins without a trace of this one.
    press(Key::ENTER);
    press(Key::ENTER); // nothing to say
    press(Key::ESCAPE);
    chat.require<Button>("ChatCollapseButton").press();
    service.broadcast_system_message("It rains.");
    EXPECT_TRUE(is_shown("ChatUnreadIndicator"));
    games[0].get<GameFlow>().return_to_title();
    games.run(0.5);
    games[0].get<GameFlow>().continue_game();
    EXPECT_TRUE(is_shown("WorldClockPanel"));
    EXPECT_FALSE(is_shown("ChatUnreadIndicator"));
    press(Key::ENTER);
    EXPECT_FALSE(is_shown("ChatStatus"));
}

struct LateGuestTest : ChatUITest {
    LateGuestTest() : ChatUITest(2) {}
};

TEST_F(LateGuestTest, ReadsWhatWasSaidAndSeesNobodySayIt) {
    // Said before the games meet, so the guest gets it as history. It belongs in the text, while a
    // bubble would show it as just spoken.
    service.send_local_message("the tuna are here");
    games.meet();
    games.run(0.2);
    auto& late = games[1].get<GameUI>().require<ChatUI>("ChatUI");
    EXPECT_NE(late.require<Label>("ChatHistoryText").text().find("the tuna are here"), std::string::npos);
    EXPECT_FALSE(late.require<SpeechBubbles>("SpeechBubbles").first<Polygon>());
}

TEST_F(LateGuestTest, SeesNothingBeingSentOnceItHasArrived) {
    games.meet();
    auto& late = games[1].get<GameUI>().require<ChatUI>("ChatUI");
    late.open_chat();
    // press() reaches the first game alone, so the guest's line is filled and submitted directly.
    late.require<TextField>("ChatEntry").set_text("hello");
    late.require<TextField>("ChatEntry").submitted.emit();
    EXPECT_EQ(late.require<Label>("ChatStatus").text(), "Sending…");
    late.close_chat();
    // The chat is closed and another screen is open when the answer comes, and the status must be
    // cleared all the same.
    ASSERT_TRUE(games[1].get<GameUI>().first<PlayerMenu>()->open_section(PlayerMenu::COOLER));
    // said() reads the first game's history, so this waits until the words have crossed over.
    ASSERT_TRUE(games.run_until([&] { return said().back() == "hello"; }));
    games.run(0.5);
    EXPECT_EQ(late.require<Label>("ChatStatus").text(), "");
}

struct CrowdTest : ChatUITest {
    CrowdTest() : ChatUITest(4) { games.meet(); }
};

TEST_F(CrowdTest, EverybodyCanBeRead) {
    std::string words; // so many that they don't all find room above each other
    for (int i = 0; i < 3; ++i) words += "the tuna are here, and they are all hungry. ";
    for (size_t i = 0; i < games.size(); ++i) {
        games[i].get<NetworkChatService>().send_local_message(words);
        games.run(0.2);
    }
    games.run(1);
    // Demands all four bubbles, since none_of would also hold for an empty list. Bubbles that just
    // touch have a common area of 0 and pass.
    const auto are_readable = [this] {
        std::vector<Rect> places;
        for (Node* bubble : chat.require<SpeechBubbles>("SpeechBubbles").children())
            if (auto* control = dynamic_cast<Control*>(bubble); control && control->is_visible_in_tree())
                places.push_back({control->position(), control->require<Control>("Box").size()});
        const auto covers = [&](const Rect& one, const Rect& other) {
            const Vec2 common = overlap(one, other).size;
            // A rectangle covers itself, so the pair of one with itself is left out by its
            // address.
            return &one != &other && common.x * common.y > 0;
        };
        return places.size() == 4 && std::ranges::none_of(places, [&](const Rect& one) {
                   return std::ranges::any_of(places, [&](const Rect& other) { return covers(one, other); });
               });
    };
    for (int i = 0; i < 180; ++i) { // whoever breathes moves his words
        games.step();
        ASSERT_TRUE(are_readable()) << i;
    }
    // Nor do they lie on what somebody types at the upper edge, or show through a menu.
    auto& settings = games[0].get<PlayerSettingsManager>();
    PlayerSettings chosen = settings.current_settings();
    chosen.chat_mobile_mode = true;
    settings.apply_settings(chosen);
    games.run(1);
    const auto& panel = chat.require<Control>("ChatPanel");
    // The panel's lower edge in the window; in this mode it hangs from the top.
    const float end = (panel.window_transform() * panel.size()).y;
    chat.require<SpeechBubbles>("SpeechBubbles").for_each<Control>([&](const Control& words) {
        EXPECT_TRUE(!words.is_visible_in_tree() || (words.window_transform() * Vec2(0)).y >= end);
    });
    for (GameScreen* screen : {static_cast<GameScreen*>(games[0].get<GameUI>().first<PlayerMenu>()),
                               static_cast<GameScreen*>(games[0].get<GameUI>().first<PauseMenu>())}) {
        screen->open_menu();
        EXPECT_FALSE(chat.require<Control>("SpeechBubbles").is_visible_in_tree()) << screen->name();
        screen->close_menu();
        games.run(1);
    }
}

TEST_F(ChatUITest, WordsAtTheCounterStandClearOfTheShopkeepers) {
    games[0].player.place_at({{-5.9f, 2.1f, 2.8f}});
    games[0].player.require<Node3D>("CameraYaw").set_yaw(glm::radians(36.0f));
    games.run(2);
    service.send_local_message("what does he pay for a tuna, and what do the pelicans pay?");
    games.run(1);
    const auto place = [](const Control& control) {
        return control.window_transform().around(control.rect());
    };
    const auto& prompt = games[0].get<GameUI>().require<Control>("ShopPrompt");
    const Node& bubble = *chat.require<Control>("SpeechBubbles").children().back();
    // Without the prompt in sight the check below would prove nothing.
    ASSERT_TRUE(prompt.is_visible_in_tree());
    const Vec2 common = overlap(place(prompt), place(bubble.require<Control>("Box"))).size;
    EXPECT_LE(common.x * common.y, 0);
}

TEST_F(ChatUITest, WordsStandOverTheirSpeakerForAWhile) {
    auto& bubbles = chat.require<SpeechBubbles>("SpeechBubbles");
    const auto count = [&] {
        int shown = 0;
        for (Node* bubble : bubbles.children())
            if (auto* control = dynamic_cast<Control*>(bubble)) shown += control->is_visible();
        return shown;
    };
    service.send_local_message("the tuna are here, all of them");
    games.run(0.2);
    EXPECT_EQ(count(), 1);
    service.send_local_message("and here"); // takes the place of the first
    games.run(0.2);
    EXPECT_EQ(count(), 1);
    press(Key::F9); // a camera that flies, and looks the other way
    // Drags 600 to the side with the right button held, which turns the flying camera away from
    // the speaker.
    for (const bool is_pressed : {true, false}) {
        instance.input().push(InputEvent::mouse_press(MouseButton::RIGHT, {640, 300}, is_pressed));
        if (is_pressed) instance.input().push(InputEvent::mouse_move({640, 300}, {600, 0}));
    }
    games.run(0.2);
    EXPECT_EQ(count(), 0);
    press(Key::F9);
    // The words keep ageing while they are out of sight. Since the second message 0.2 + 0.2 + 5.8
    // = 6.2 seconds and a few steps have passed and it still shows; half a second later it is
    // gone.
    games.run(5.8);
    EXPECT_EQ(count(), 1);
    games.run(0.5);
    EXPECT_EQ(count(), 0);
}

} // namespace
