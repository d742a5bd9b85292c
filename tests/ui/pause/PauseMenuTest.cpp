/*
 * Plays a whole game by keys and clicks and checks what the pause menu does to the player, the
 * saves and the session. The fixture lets the game run for half a second, and open() then brings
 * up the menu with Escape. After that the tests alternate input with waiting, because a key that
 * follows too soon on a change of page is dropped.
 */
#include "game/ui/pause/PauseMenu.h"

#include "game/economy/PlayerWallet.h"
#include "game/fishing/FishingSpot.h"
#include "game/player/Player.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/components/bubble_menu/BubbleButton.h"
#include "tests/main/Visitor.h"

namespace {

struct PauseMenuTest : testing::Test {
    WholeGames games;
    Visitor visitor{games};
    Player& player = games[0].player;
    PauseMenu& menu = visitor.part<PauseMenu>("PauseMenu");

    PauseMenuTest() { games.run(0.5); }
    // A failed ASSERT_TRUE leaves only this helper, and the test goes on. The menu has to be
    // visible right after the key, before the wait.
    void open() {
        visitor.press(Key::ESCAPE);
        ASSERT_TRUE(menu.is_visible());
        visitor.wait();
    }
    // Needs both switches on, so EXPECT_FALSE(may_walk()) already holds when one of them is off.
    bool may_walk() const { return player.is_movement_enabled() && player.is_camera_input_enabled(); }
};

TEST_F(PauseMenuTest, HoldsThePlayerUntilItCloses) {
    open();
    EXPECT_FALSE(may_walk());
    EXPECT_TRUE(visitor.part<Control>("ResumeButton").has_focus());
    visitor.press(Key::ENTER);
    games.run(0.1);
    EXPECT_FALSE(menu.is_visible());
    EXPECT_TRUE(may_walk());

    open();
    // Emitted by hand, with no game time afterwards: the menu has to close and free the player
    // within this call.
    games[0].get<FishingSpot>().bite_activated.emit();
    EXPECT_FALSE(menu.is_visible());
    EXPECT_TRUE(may_walk());

    // Out of a page in a page, one step for each Escape.
    open();
    visitor.click("SettingsButton");
    visitor.wait();
    visitor.click("DataCategory");
    visitor.wait();
    EXPECT_EQ(visitor.part<Button>("ChangeDataFolder").tooltip(),
              "Return to title to change the data folder.");
    // If the early second Escape counted, the first round would leave two pages at once and
    // RootPage would be gone already. The ResumeButton follows in the second round, and a third
    // Escape closes the menu.
    for (const char* next : {"RootPage", "ResumeButton"}) {
        visitor.press(Key::ESCAPE);
        visitor.press(Key::ESCAPE); // too early
        visitor.wait();
        EXPECT_TRUE(visitor.part<Control>(next).is_visible_in_tree()) << next;
    }
    visitor.press(Key::ESCAPE);
    games.run(0.1);
    EXPECT_TRUE(may_walk());
}

// A full disk is told of at once, and the page comes back behind the notice.
TEST_F(PauseMenuTest, KeysGoOnWithThePageThatCameUpBehindANotice) {
    open();
    games[0].spoil_saves(true);
    visitor.part<Control>("ReturnToTitleButton").grab_focus();
    for (int i = 0; i < 3; ++i) { // to the title; yes; he has read why not
        visitor.press(Key::ENTER);
        visitor.wait();
    }
    EXPECT_TRUE(visitor.part<Control>("ResumeButton").has_focus());
}

TEST_F(PauseMenuTest, SaysWhetherTheGameIsSaved) {
    open();
    player.wallet->credit(7);
    visitor.click("SaveButton");
    EXPECT_EQ(visitor.feedback(), "game saved.");
    games[0].spoil_saves(true);
    visitor.click("SaveButton");
    EXPECT_EQ(visitor.feedback(), "save failed. previous save was preserved.");
    visitor.wait();
    visitor.press(Key::ENTER); // he has read why
    // Changes the game again after the failed save, so that quitting has something to ask about.
    player.wallet->credit(1);
    visitor.click("QuitButton"); // asks, as something would be lost
    visitor.wait();
    EXPECT_TRUE(games[0].instance.is_running());
    EXPECT_EQ(visitor.feedback(), ""); // it belonged to the page before
    EXPECT_TRUE(visitor.part<Control>("CancelButton").has_focus());
    // The focus is on CancelButton, so Enter declines and the game goes on.
    visitor.press(Key::ENTER);
    visitor.wait();
    visitor.click("ReturnToTitleButton");
    visitor.wait();
    visitor.press(Key::ENTER);
    visitor.wait();
    EXPECT_EQ(visitor.feedback(), "save failed. previous save was preserved.");
    EXPECT_TRUE(visitor.is_playing());
    games[0].spoil_saves(false);
    // With saving possible again, one click is enough and no question comes between.
    visitor.click("QuitButton");
    games.run(0.1);
    EXPECT_FALSE(games[0].instance.is_running());
}

TEST_F(PauseMenuTest, AsksBeforeItLeavesForAnotherGame) {
    open();
    visitor.click("JoinGameButton");
    visitor.wait();
    visitor.press(Key::ENTER); // the address that stands there
    visitor.wait();
    EXPECT_EQ(visitor.part<Label>("Status").text(), ""); // nobody has agreed yet
    visitor.press(Key::ESCAPE);
    visitor.wait();
    EXPECT_EQ(visitor.part<Label>("Status").text(), "");
    EXPECT_TRUE(visitor.part<Control>("Address").has_focus());
    // The first Enter brings the question up again and the second agrees to it. Only then may the
    // host's own session give way to one as a guest.
    visitor.press(Key::ENTER);
    games.run(0.1);
    visitor.press(Key::ENTER);
    games.run(1);
    EXPECT_FALSE(menu.is_visible());
    EXPECT_FALSE(games[0].session.is_host());
}

// Whatever somebody presses in a hurry, he gets out of it again.
TEST_F(PauseMenuTest, SurvivesHurry) {
    // The fixed seed gives the same keys and pauses on each run, so a failure can be repeated.
    Random random(3);
    for (int i = 0; i < 300 && games[0].instance.is_running() && visitor.is_playing(); ++i) {
        const Key keys[] = {Key::ESCAPE, Key::ENTER, Key::LEFT, Key::RIGHT, Key::UP, Key::DOWN};
        visitor.press(keys[random.integer(0, 5)]);
        games.run(random.real(0, 0.6));
    }
    if (!visitor.is_playing()) return;
    // Early keys are dropped, hence the wait before each Escape. Five are allowed for getting out
    // of nested pages.
    for (int i = 0; i < 5 && menu.is_visible(); ++i) {
        visitor.wait();
        visitor.press(Key::ESCAPE);
        games.run(0.1);
    }
    EXPECT_FALSE(menu.is_visible());
    EXPECT_TRUE(may_walk());
}

} // namespace
