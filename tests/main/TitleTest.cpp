/*
 * Drives the title, the game behind it and the pause menu with simulated input, and checks whether
 * somebody is playing, what he is told and what is left on disk. The fixture starts one game at
 * its title, and a Visitor feeds it keys, buttons and clicks, letting the game run a little after
 * each. Where a test isn't about the way back to the title, it calls GameFlow directly. Several
 * tests change or remove the save behind the game's back, which then has to cope with what it
 * finds.
 */
#include "game/economy/PlayerWallet.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/player/Player.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"
#include "game/ui/title/TitleScreen.h"
#include "tests/main/Visitor.h"

namespace {

struct TitleTest : testing::Test {
    WholeGames games{1, WholeGames::AT_TITLE};
    Visitor visitor{games};

    // The tests reach this path with a Files() of their own, apart from the game's
    // instance.files(), so the failures they set there don't stop them from writing or looking.
    std::string save_path() { return visitor.game().get<PlayerDataRoot>().path_for("player_save"); }
    // As another device or an older game would have left it.
    void put_save(const std::string& text) { ASSERT_TRUE(Files().write(save_path(), text)); }
};

// ---- Each of these is all that somebody has

struct Means {
    // begin passes the first prompt, first_bubble moves to a bubble, accept presses it, and pause
    // opens the menu inside a game. Each is handed the visitor when it is called, so the two
    // tables below can be constants outside the fixture.
    const char* name;
    std::function<void(const Visitor&)> begin, first_bubble, accept, pause;
};
const Means KEYBOARD{"keyboard", [](auto& v) { v.press(Key::SPACE); }, [](auto& v) { v.press(Key::DOWN); },
                     [](auto& v) { v.press(Key::ENTER); }, [](auto& v) { v.press(Key::ESCAPE); }};
// Button 0 does for a controller what space, down and enter do for the keyboard.
const Means CONTROLLER{"controller", [](auto& v) { v.press_button(0); }, [](auto& v) { v.press_button(0); },
                       [](auto& v) { v.press_button(0); }, [](auto& v) { v.press_button(6); }};

TEST_F(TitleTest, LeadsIntoAGameAndBackWithKeysOrAControllerAlone) {
    games[0].instance.input().connect_controller({.id = 0, .is_layout_known = true});
    // The rounds build on each other. The keyboard finds no save and begins a new game, and the
    // controller then continues that one. Each credits 7, which is why the title says $14 at the
    // end.
    for (const Means& means : {KEYBOARD, CONTROLLER}) {
        SCOPED_TRACE(means.name);
        games.run(0.1);
        means.begin(visitor);
        means.begin(visitor); // in his impatience
        // As long as enter_menu() waits for the bubbles to rest. The second, impatient press
        // mustn't have started a game by then.
        games.run(2.6);
        EXPECT_FALSE(visitor.is_playing());
        means.first_bubble(visitor); // a new game first, then the last one
        means.accept(visitor);
        ASSERT_TRUE(visitor.is_playing());
        EXPECT_EQ(games[0].player.hotbar->get_selected_item_id(), "basic_fishing_rod");
        games[0].player.wallet->credit(7);
        means.pause(visitor);
        visitor.wait();
        // The focus is set directly, so the test needn't know how many bubbles lie above this one.
        // Leaving then takes two accepts, with a wait between them for the bubbles to change.
        visitor.part<Button>("ReturnToTitleButton").grab_focus();
        means.accept(visitor);
        visitor.wait();
        means.accept(visitor);
        visitor.wait();
        EXPECT_FALSE(visitor.is_playing());
        EXPECT_FALSE(games[0].session.is_gameplay_session_active());
    }
    visitor.enter_menu();
    visitor.press(Key::DOWN);
    games.run(1);
    EXPECT_EQ(visitor.feedback(), "0 fish • $14 • 0 discovered");

    // What went wrong can be read in peace, and then gives way, also to keys.
    visitor.part<TitleScreen>("TitleScreen").report_network_error("no host");
    visitor.press(Key::DOWN);
    EXPECT_EQ(visitor.feedback(), "no host");
    games.run(4);
    visitor.press(Key::UP);
    games.run(1);
    EXPECT_EQ(visitor.feedback(), "0 fish • $14 • 0 discovered");
}

TEST_F(TitleTest, LeadsIntoAGameAndOutWithTheMouseAlone) {
    visitor.enter_menu();
    visitor.click("ContinueButton"); // there is nothing yet
    EXPECT_FALSE(visitor.is_playing());
    visitor.click("NewGameButton");
    ASSERT_TRUE(visitor.is_playing());
    // The pause menu isn't under test here, so the way back skips it.
    visitor.flow().return_to_title();
    visitor.enter_menu();
    visitor.click("SettingsButton");
    visitor.wait();
    visitor.click("RootBackButton");
    visitor.wait();
    visitor.click("ContinueButton");
    ASSERT_TRUE(visitor.is_playing());
    visitor.flow().return_to_title();
    visitor.enter_menu();
    // This has to come last, since the instance stops running.
    visitor.click("QuitButton");
    games.run(0.1);
    EXPECT_FALSE(games[0].instance.is_running());
}

TEST_F(TitleTest, AsksBeforeASaveIsLost) {
    visitor.enter_menu();
    visitor.click("NewGameButton");
    games[0].player.wallet->credit(7);
    // view and pitch are references into the player's scene and are read again after the new game.
    // So the same nodes have to live on through the title, with their rotation put back.
    auto& view = games[0].player.require<Node3D>("CameraYaw");
    view.set_yaw(2);
    auto& pitch = games[0].player.require<Node3D>("CameraPitch");
    const Quat first_pitch = pitch.rotation();
    pitch.set_rotation(glm::angleAxis(0.7f, Vec3(1, 0, 0))); // at the sky
    visitor.flow().return_to_title();
    visitor.enter_menu();
    // Clicks a bubble that asks a question and then one of its answers. Escape is pressed right
    // after the click, and if it counted, there would be no question left for the button to
    // answer.
    const auto answer = [&](const char* bubble, const char* button) {
        visitor.click(bubble);
        visitor.press(Key::ESCAPE); // too early: it is still on its way
        visitor.wait();
        visitor.click(button);
        games.run(0.1);
    };
    answer("NewGameButton", "CancelButton");
    visitor.wait();
    answer("DeleteSaveButton", "CancelButton");
    visitor.wait();
    EXPECT_EQ(games[0].player.wallet->get_balance(), 7);
    EXPECT_TRUE(Files().exists(save_path()));

    answer("DeleteSaveButton", "ConfirmButton");
    EXPECT_FALSE(Files().exists(save_path()));
    visitor.wait();
    EXPECT_TRUE(visitor.part<Button>("ContinueButton").is_disabled());
    // A save that another device brings meanwhile is one as well.
    put_save("{}");
    answer("NewGameButton", "ConfirmButton");
    ASSERT_TRUE(visitor.is_playing());
    EXPECT_EQ(games[0].player.wallet->get_balance(), 0);
    EXPECT_EQ(view.yaw(), 0);
    EXPECT_EQ(pitch.rotation(), first_pitch);
}

TEST_F(TitleTest, SaysWhatWentWrongAndStaysUsable) {
    // From a newer game: it can only be deleted.
    put_save(R"({"save_version": 99})");
    visitor.flow().return_to_title(); // nobody plays, so nothing happens
    games.restart(0);
    const char* newer = "this save belongs to a newer game version.\nupdate Kelpmoor to continue it.";
    visitor.enter_menu();
    EXPECT_EQ(visitor.feedback(), newer);
    // The warning about a newer save still stands after ten seconds, and neither bubble below
    // starts a game or touches the file.
    games.run(10);
    visitor.click("NewGameButton");
    EXPECT_EQ(visitor.feedback(), newer);
    visitor.click("ContinueButton");
    EXPECT_FALSE(visitor.is_playing());
    EXPECT_TRUE(Files().exists(save_path()));

    // Unlike a newer save, one that can't be read may be replaced, once the question is answered.
    put_save("rubbish");
    visitor.click("NewGameButton");
    visitor.wait();
    // While keeps is true, removing fails and the other steps go through. keeps is copied into the
    // hook, and each call puts a new hook in place of the last.
    const auto keep_everything = [this](bool keeps) {
        games[0].instance.files().fails = [keeps](Files::Step step, const Files::Path&) {
            return keeps && step == Files::Step::REMOVE;
        };
    };
    keep_everything(true);
    visitor.click("ConfirmButton");
    visitor.wait();
    EXPECT_EQ(visitor.feedback(),
              "Could not initialize local progression. Existing data was preserved where possible.");
    EXPECT_FALSE(games[0].session.is_gameplay_session_active());
    visitor.click("DeleteSaveButton");
    visitor.wait();
    visitor.click("ConfirmButton");
    visitor.wait(); // until the bubbles are back, which pass before the words
    EXPECT_EQ(visitor.feedback(), "reset failed. your progression was preserved.");
    // The same clicks that failed now lead into a game, so neither failure has left the title
    // stuck.
    keep_everything(false);
    visitor.click("NewGameButton");
    visitor.wait();
    visitor.click("ConfirmButton");
    EXPECT_TRUE(visitor.is_playing());
}

// A tool that synchronises took it, or a stick was pulled out.
TEST_F(TitleTest, SaysThatTheSaveHasGoneAndWritesNothing) {
    visitor.enter_menu();
    visitor.click("NewGameButton");
    games[0].player.wallet->credit(7);
    visitor.flow().return_to_title();
    visitor.enter_menu();
    // The file goes while the menu is already up, so the bubble to continue can still be pressed,
    // and only the press finds out.
    ASSERT_TRUE(Files().remove(save_path()));
    visitor.press(Key::DOWN);
    visitor.press(Key::ENTER);
    EXPECT_EQ(visitor.feedback(), "no save found.");
    games.run(1);
    EXPECT_FALSE(visitor.is_playing());
    EXPECT_FALSE(Files().exists(save_path()));
    EXPECT_TRUE(visitor.part<Button>("ContinueButton").is_disabled());
    // The same two keys as before now begin a new game, since the bubble to continue is disabled.
    visitor.press(Key::DOWN);
    visitor.press(Key::ENTER);
    EXPECT_TRUE(visitor.is_playing());
}

TEST_F(TitleTest, GoesOnWithWhatAnotherDeviceSavedMeanwhile) {
    visitor.enter_menu();
    visitor.click("NewGameButton");
    games[0].player.wallet->credit(7);
    visitor.flow().return_to_title();
    std::string save = *Files().read(save_path());
    // The text sought is 12 characters long, so only its last one changes, from 7 to 9. If it
    // weren't there, find() would give npos and replace() would throw, so the test can't pass by
    // accident.
    save.replace(save.find("\"balance\": 7"), 12, "\"balance\": 9");
    put_save(save);
    bool has_conflict = false; // of which the player is told in the middle of the screen
    games[0].get<PlayerDataRoot>().conflict_detected.connect([&](auto&...) { has_conflict = true; });
    visitor.flow().continue_game();
    EXPECT_EQ(games[0].player.wallet->get_balance(), 9);
    // The reset takes the save away, and the kept copy is then put back. It has to be continued
    // like any other: the balance is 9 again, not 0, and no conflict is reported in either round.
    visitor.flow().reset_progress();
    put_save(save); // from a copy that he kept
    visitor.flow().continue_game();
    EXPECT_EQ(games[0].player.wallet->get_balance(), 9);
    EXPECT_FALSE(has_conflict);
}

TEST_F(TitleTest, LeavesAGameOnlyWhenItIsSaved) {
    visitor.enter_menu();
    visitor.click("NewGameButton");
    games[0].player.wallet->credit(7);
    games[0].spoil_saves(true);
    // feedback() reads the first FeedbackLabel that can be seen, so the pause menu has to be open
    // for its message to be found.
    visitor.press(Key::ESCAPE);
    visitor.wait();
    visitor.flow().return_to_title();
    EXPECT_TRUE(visitor.is_playing());
    EXPECT_TRUE(games[0].session.is_host());
    EXPECT_EQ(visitor.feedback(), "Could not save progression before returning to title.");
    games[0].spoil_saves(false);
    visitor.flow().reset_progress();
    EXPECT_FALSE(visitor.is_playing());
    // A save still on its way would bring the file back within this second, after the reset had
    // removed it.
    games.run(1);
    EXPECT_FALSE(Files().exists(save_path()));
    EXPECT_EQ(games[0].player.wallet->get_balance(), 0);
}

TEST_F(TitleTest, EscapeOpensTheMenuOfTheGameAndAControllersCancelOnlyCloses) {
    // part() falls back on a hidden control if none of that name can be seen, so this answers
    // false for a closed menu instead of failing.
    const auto is_menu_open = [&] { return visitor.part<Control>("PauseMenu").is_visible(); };
    visitor.enter_menu();
    visitor.press(Key::ESCAPE);
    EXPECT_FALSE(is_menu_open());
    visitor.click("NewGameButton");
    visitor.press_button(1);
    EXPECT_FALSE(is_menu_open());
    visitor.press(Key::ESCAPE);
    EXPECT_TRUE(is_menu_open());
    visitor.wait();
    visitor.press_button(1);
    visitor.wait();
    EXPECT_FALSE(is_menu_open());
}

// Ten times a second, at the title and in the game, whatever is on its way.
TEST_F(TitleTest, BearsSomebodyWhoPressesEverything) {
    constexpr Key KEYS[] = {Key::SPACE, Key::ENTER, Key::ESCAPE, Key::UP, Key::DOWN, Key::LEFT, Key::RIGHT};
    // QuitButton isn't among them, as it would stop the instance in the middle of the run.
    constexpr const char* BUBBLES[] = {"ContinueButton", "NewGameButton",       "JoinGameButton",
                                       "SettingsButton", "DeleteSaveButton",    "ConfirmButton",
                                       "CancelButton",   "ReturnToTitleButton", "BackButton"};
    Random random;
    // With a fixed seed the same 3000 rounds come each time, so a failure can be repeated.
    random.set_seed(3);
    int games_begun = 0;
    for (int i = 0; i < 3000; ++i) {
        const bool was_playing = visitor.is_playing();
        // Both ends of the range can be drawn: a click comes in one round of three, a key in the
        // other two. The long wait below comes in about one round of 21, so that now and then the
        // bubbles come to rest.
        if (random.integer(0, 2) == 0)
            visitor.click(BUBBLES[random.integer(0, std::size(BUBBLES) - 1)]);
        else
            visitor.press(KEYS[random.integer(0, std::size(KEYS) - 1)]);
        if (random.integer(0, 20) == 0) visitor.wait();
        // Counts only a round that began at the title and ended in a game, including one that
        // began during the wait.
        games_begun += visitor.is_playing() && !was_playing;
    }
    EXPECT_GT(games_begun, 1); // much of what is pressed in the game goes into the chat
    EXPECT_EQ(games[0].instance.log().count(LogLevel::ERROR), 0u);
    // However the rounds ended, the last check starts from the title.
    if (visitor.is_playing()) visitor.flow().return_to_title();
    visitor.flow().play_at_once();
    EXPECT_TRUE(visitor.is_playing());
}

} // namespace
