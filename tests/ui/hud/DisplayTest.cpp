/*
 * Drives the display around the game through the signals and services it listens to, without
 * playing out a real cast: the tests set the fishing spot's state, emit its signals, and read
 * labels, bars and visibility. A panel may go away by time, by the state of the cast or behind a
 * menu, so a test changes one of these and checks what stays.
 */
#include "engine/drawing/Camera.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/ProgressBar.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/ui/GameScreen.h"
#include "game/ui/hud/BarrierMarkers.h"
#include "game/ui/hud/EffectStatus.h"
#include "game/ui/hud/FishingPanel.h"
#include "game/ui/UIPalette.h"
#include "tests/ui/hud/HudGame.h"

namespace {

struct DisplayTest : HudGame {
    DisplayTest() { play(); }
    // A hidden label reads as empty, so an expected empty text means that nobody sees any words.
    std::string text(const char* label) { return is_shown(label) ? part<Label>(label).text() : ""; }
    void fight(const FightDisplay& display) {
        // The state goes first, so that listeners to the signal already find the spot fighting.
        fishing_spot.state = FishingSpot::FIGHTING;
        fishing_spot.catch_display_changed.emit(display);
    }
    void pause(bool is_paused) {
        auto& menu = part<GameScreen>("PauseMenu");
        // The qualified names call GameScreen's own versions and pass over any override in the
        // pause menu.
        is_paused ? menu.GameScreen::open_menu() : menu.GameScreen::close_menu();
    }
    void show_catch(bool is_visible) {
        fishing_spot.showcase_changed.emit({"bluegill", "Rare", 3.456, FishQuality::AVERAGE, is_visible});
    }
};

TEST_F(DisplayTest, TellsWhatTheLineDoes) {
    // Words are trimmed, and the two that merely say that a cast is over count as none, even in
    // capitals.
    const std::pair<const char*, const char*> cases[] = {{"waiting for a bite...", "waiting for a bite..."},
                                                         {"  Connection lost. ", "Connection lost."},
                                                         {"Fishing attempt ended.", ""},
                                                         {"fishing CANCELLED", ""},
                                                         {"", ""}};
    for (const auto& [told, shown] : cases) {
        fishing_spot.status_changed.emit(told);
        EXPECT_EQ(text("StatusLabel"), shown);
        EXPECT_EQ(is_shown("FishingPanel"), *shown != 0);
    }
}

TEST_F(DisplayTest, TakesAwayWhatBelongsToNoCast) {
    for (const auto& [state, stays] :
         {std::pair(FishingSpot::READY, false), {FishingSpot::WAITING_FOR_BITE, true}}) {
        fishing_spot.state = state;
        fishing_spot.status_changed.emit("words");
        // Looks 0.1 seconds before the limit and 0.1 after it. While a cast waits for a bite, the
        // same words outlast it.
        run(FishingPanel::NEWS_SECONDS - 0.1);
        EXPECT_TRUE(is_shown("FishingPanel"));
        run(0.2);
        EXPECT_EQ(is_shown("FishingPanel"), stays);
    }
}

TEST_F(DisplayTest, LeavesTimeToReadHowACastEnded) {
    const auto end_cast = [&] {
        fishing_spot.state = FishingSpot::COOLDOWN;
        fishing_spot.status_changed.emit("The fish got away!");
        run(1);
        fishing_spot.state = FishingSpot::READY;
        // An empty status right after a cast must not wipe out its last words.
        fishing_spot.status_changed.emit("");
        EXPECT_TRUE(is_shown("FishingPanel"));
    };
    end_cast();
    // Together with the second inside end_cast this is 0.1 past LAST_WORDS_SECONDS, counted from
    // the words themselves.
    run(FishingPanel::LAST_WORDS_SECONDS - 0.9);
    EXPECT_FALSE(is_shown("FishingPanel"));
    end_cast();
    // A new cast doesn't wait for the old words to run out.
    fishing_spot.state = FishingSpot::AIMING_CAST;
    fishing_spot.status_changed.emit("");
    EXPECT_FALSE(is_shown("FishingPanel"));
}

TEST_F(DisplayTest, ShowsTheFightInPlaceOfWords) {
    fishing_spot.status_changed.emit("waiting for a bite...");
    // Progress becomes a percentage with a floor of 0: 0.5 gives 50 and -0.2 gives 0. Of the
    // barriers the first is broken, the second is the active one with 3 of 4 left, and the third
    // is untouched, hence the three colors below.
    FightDisplay display{.progress = 0.5,
                         .chase_progress = -0.2,
                         .barrier_positions = {0.25f, 0.5f, 0.75f},
                         .barrier_health = {0, 3, 5},
                         .barrier_max_health = {4, 4, 5},
                         .active_barrier_index = 1,
                         .visible = true};
    fight(display);
    EXPECT_TRUE(is_shown("CatchTrack"));
    EXPECT_EQ(text("StatusLabel"), "");
    EXPECT_EQ(part<ProgressBar>("GreenCatchProgress").value(), 50);
    EXPECT_EQ(part<ProgressBar>("RedChaseProgress").value(), 0);
    EXPECT_EQ(text("BarrierHealth"), "3");
    EXPECT_FALSE(is_shown("ReelPrompt"));
    const Color colors[] = {UIPalette::DISABLED, UIPalette::TEXT, UIPalette::PRIMARY};
    for (size_t i = 0; i < 3; ++i) EXPECT_EQ(BarrierMarkers::get_color(display, i), colors[i]);

    fishing_spot.status_changed.emit("fish on!");
    EXPECT_EQ(text("StatusLabel"), "");
    // No barrier is active at -1, so the prompt to reel takes the place of the barrier's.
    display.active_barrier_index = -1;
    fight(display);
    EXPECT_FALSE(is_shown("BarrierPromptPanel"));
    EXPECT_TRUE(is_shown("ReelPrompt"));
    fight({});
    EXPECT_FALSE(is_shown("FishingPanel"));
}

TEST_F(DisplayTest, NamesTheCatchUntilItIsPutAway) {
    // The panel sits 36 lower while the details are shown, and must return to this place.
    const float usual = part<Control>("FishingPanel").position().y;
    show_catch(true);
    EXPECT_EQ(text("StatusLabel"), "You caught an average bluegill!");
    EXPECT_EQ(text("ShowcaseDetails"), "rare • 3.5 lb");
    EXPECT_EQ(part<Control>("FishingPanel").position().y, usual + 36);
    // News that comes in during the showcase neither replaces the catch nor turns up after it.
    fishing_spot.status_changed.emit("cooler full. sell fish before casting again.");
    EXPECT_EQ(text("StatusLabel"), "You caught an average bluegill!");
    show_catch(false);
    EXPECT_FALSE(is_shown("FishingPanel"));
    EXPECT_EQ(part<Control>("FishingPanel").position().y, usual);
}

TEST_F(DisplayTest, CelebratesOneAwardAfterAnother) {
    const auto level_bar = [&] { return part<ProgressBar>("ExperienceProgress").value(); };
    const int64_t first_level = PlayerExperience::total_experience_for_level(2);
    show_catch(true);
    player.experience->award_experience(50);
    // This award alone is enough for level 2. Both have to wait until the catch is put away.
    player.experience->award_experience(first_level);
    step();
    EXPECT_FALSE(is_shown("ExperienceProgressPanel"));

    show_catch(false);
    step();
    EXPECT_EQ(text("ExperienceAwardLabel"), "+50 xp");
    EXPECT_EQ(text("ExperienceLevelLabel"), "level 1");
    EXPECT_TRUE(is_shown("ExperienceBubble"));
    run(1.6);
    // The bar counts in percent: 50 / first_level * 100.
    EXPECT_NEAR(level_bar(), 5000.0 / double(first_level), 0.01);
    ui.set_gameplay_ui_enabled(false); // it goes on unseen, and the next one waits
    run(5);
    ui.set_gameplay_ui_enabled(true);
    step();
    EXPECT_EQ(text("ExperienceAwardLabel"), format("+%d xp", first_level));
    run(3.5);
    // Read past text(), which gives nothing for a label that is hidden by now.
    EXPECT_EQ(part<Label>("ExperienceLevelLabel").text(), "level 2");
    EXPECT_FALSE(is_shown("ExperienceProgressPanel"));

    show_catch(true);
    player.experience->award_experience(50);
    ui.set_gameplay_ui_enabled(false);
    show_catch(false);
    // Setting the total also drops the award that is still waiting, or it would be celebrated as
    // soon as the display is back.
    player.experience->restore_total_experience(0); // a new game, in which that never happened
    ui.set_gameplay_ui_enabled(true);
    step();
    EXPECT_FALSE(is_shown("ExperienceProgressPanel"));
    player.experience->award_experience(50);
    player.experience->restore_total_experience(0); // it could not be saved
    step();
    EXPECT_FALSE(is_shown("ExperienceProgressPanel"));
}

TEST_F(DisplayTest, CountsDownWhatStillWorks) {
    player.item_effects->activate_authoritative("fish_finder", 30);
    player.item_effects->activate_authoritative("coffee", 65.4);
    // Parts of a second are cut off and not rounded: 65.4 gives 1:05, and a single step takes 0:30
    // to 0:29.
    EXPECT_EQ(EffectStatus::describe_effects(*player.item_effects), "coffee 1:05  finder 0:30");
    step();
    EXPECT_EQ(text("EffectText"), "coffee 1:05  finder 0:29");
    run(70);
    EXPECT_FALSE(is_shown("EffectStatus"));
}

// The pause menu has its own words, in the same places.
TEST_F(DisplayTest, StepsAsideForThePauseMenu) {
    player.item_effects->activate_authoritative("coffee", 60);
    fishing_spot.status_changed.emit("waiting for a bite...");
    for (const bool is_paused : {false, true, false}) {
        pause(is_paused);
        step();
        for (const char* part : {"EffectStatus", "FishingPanel", "ActiveBaitButton"})
            EXPECT_EQ(is_shown(part), !is_paused) << part;
    }
}

TEST_F(DisplayTest, ShowsTheBaitOnTheHook) {
    const auto& button = part<Button>("ActiveBaitButton");
    EXPECT_EQ(button.tooltip(), "no bait selected");
    EXPECT_FALSE(is_shown("ActiveBaitQuantityBadge"));
    player.bag->add_item("worms", 7);
    player.equip_bait(player.item_catalog->get_item_by_id("worms"));
    EXPECT_EQ(button.tooltip(), "worms ×7");
    EXPECT_EQ(text("ActiveBaitQuantity"), "7");
    const Vec2 middle = button.size() * 0.5f;
    EXPECT_TRUE(button.has_point(middle));
    fishing_spot.state = FishingSpot::FIGHTING;
    EXPECT_FALSE(button.has_point(middle)); // each click is meant for the fish
    // With the last worm gone the hook counts as empty, without anybody choosing so.
    player.bag->remove_item("worms", 7);
    EXPECT_EQ(button.tooltip(), "no bait selected");
}

TEST_F(DisplayTest, ShopkeeperSpeaksWhenHeComesOnTheScreen) {
    const Camera& camera = *player.get_gameplay_camera();
    const auto look_at_him = [&](float distance) {
        // A point on the line of sight through the middle of the window; a negative distance puts
        // it behind the camera.
        const Vec3 place = camera.world_position() + camera.ray_direction({640, 360}) * distance;
        ui.set_shop_prompt_visible(true, place);
        step();
    };
    const auto said = [&] { return part<Label>("ShopPromptMessage").visible_characters(); };
    look_at_him(-5); // turned away
    EXPECT_FALSE(is_shown("ShopPrompt"));
    // The second turn shows that the speech starts over after the menu: 30 more steps again give
    // about 14 characters and not 28.
    for (int turn = 0; turn < 2; ++turn) {
        for (int i = 0; i < 30; ++i) look_at_him(5);
        EXPECT_TRUE(is_shown("ShopPrompt"));
        EXPECT_NEAR(said(), 14, 2);
        pause(true);
        EXPECT_FALSE(is_shown("ShopPrompt"));
        pause(false);
    }
    look_at_him(5);
    EXPECT_TRUE(is_shown("ShopPromptKey"));
    // The prompt follows the device used last, so after this press it shows the button in place of
    // the key.
    instance.input().push(InputEvent::controller_press(0, 0, true));
    step();
    EXPECT_TRUE(is_shown("ShopPromptButton"));
    EXPECT_FALSE(is_shown("ShopPromptKey"));
}

} // namespace
