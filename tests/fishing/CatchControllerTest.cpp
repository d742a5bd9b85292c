/*
 * Plays whole fights with the controller and compares their length, end and barriers with
 * worked-out numbers. A fight starts from a profile, a reel speed, a click power, a seed and a
 * quality, and moves on only when time is advanced. Reeling drives progress towards 1 while a
 * chase follows from behind; a barrier holds progress until clicks wear it down. The helper
 * listens to the controller's signals, keeps each display update and writes down how the fight
 * ended.
 */
#include <gtest/gtest.h>

#include "engine/core/Text.h"
#include "game/fishing/CatchController.h"

namespace {

const CatchDifficultyProfile OPEN_WATER{.barrier_count_min = 0, .barrier_count_max = 0};

struct Fight {
    CatchController controller;
    std::vector<FightDisplay> updates;
    std::string outcome;

    Fight() {
        // The handlers hold a pointer to this Fight, so it must stay where it was made.
        controller.encounter_updated.connect(
            [this](const FightDisplay& display) { updates.push_back(display); });
        // Reads the last update, so the controller has to send the final state before it tells the
        // outcome. The text is added, not set, so an end told twice would show up in the
        // comparison.
        controller.caught.connect([this] { outcome += format("caught at %.2f", updates.back().progress); });
        controller.escaped.connect([this] { outcome += format("escaped at %.2f", updates.back().progress); });
    }
    void start(const CatchDifficultyProfile& profile, double reel_speed = 0.16, int click_power = 1,
               uint64_t seed = 1, int quality = 0) {
        controller.start_authoritative_encounter(&profile, reel_speed, click_power, seed, quality);
    }
    // Plays on until it is over; tells how long that took.
    double run(double step = 1 / 1000.0) {
        double seconds = 0;
        // Gives up after 60 seconds, so a fight that never ends fails its test and doesn't hang
        // it.
        for (; outcome.empty() && seconds < 60; seconds += step) controller.advance(step);
        return seconds;
    }
};

// The two margins leave a gap of a billionth for the barrier, so any seed puts it at the given
// place.
CatchDifficultyProfile one_barrier_at(double place) {
    return {.barrier_count_min = 1,
            .barrier_count_max = 1,
            .first_barrier_margin = place,
            .final_barrier_margin = 1 - place - 1e-9};
}

TEST(CatchController, IsARaceBetweenReelAndChase) {
    Fight idle, steady, both;
    idle.start(OPEN_WATER);
    // The chase starts at -0.11 and gains 0.07 a second, so it reaches a fish left at 0 after 0.11
    // / 0.07 = 1.57 seconds.
    EXPECT_NEAR(idle.run(), 1.57, 0.003);
    EXPECT_EQ(idle.outcome, "escaped at 0.00");

    steady.start(OPEN_WATER);
    steady.controller.set_reel_input(true);
    for (int i = 0; i < 10; ++i) steady.controller.advance(0.1);
    EXPECT_NEAR(steady.controller.progress, 0.16, 1e-12);
    EXPECT_EQ(steady.controller.chase_progress, -0.04);
    // One second has gone by; the other 0.84 at 0.16 a second takes 5.25.
    EXPECT_NEAR(steady.run(), 5.25, 0.003);
    EXPECT_EQ(steady.outcome, "caught at 1.00");
    const size_t count = steady.updates.size();
    // Once a fight is over, neither time nor clicks may send another update.
    steady.controller.advance(1);
    steady.controller.handle_primary_pressed();
    EXPECT_EQ(steady.updates.size(), count);

    both.start(OPEN_WATER, 0.01);
    both.controller.set_reel_input(true);
    // A single step takes progress to 0.01 * 100 = 1 and the chase far past it. The finish is
    // looked at first, so the player wins.
    both.controller.advance(100); // reaches the end as the chase would
    EXPECT_EQ(both.outcome, "caught at 1.00");
}

TEST(CatchController, StopsAtBarriersUntilClicksBreakThem) {
    Fight fight;
    fight.start(one_barrier_at(0.5), 0.5, 4, 1, FishQuality::AVERAGE);
    const int health = fight.controller.get_barriers()[0].health;
    fight.controller.handle_primary_pressed(); // takes up the reel, there is nothing to hit yet
    // Two seconds at 0.5 would reach the end, so stopping at 0.5 is the barrier's doing.
    fight.controller.advance(2);
    EXPECT_EQ(fight.controller.state, CatchController::BLOCKED_BY_BARRIER);
    EXPECT_NEAR(fight.controller.progress, 0.5, 1e-8);
    EXPECT_EQ(fight.updates.back().active_barrier_index, 0);
    EXPECT_EQ(fight.updates.back().barrier_health[0], health);
    // Rounds up: a health of 35 takes (35 + 3) / 4 = 9 clicks of 4. The last click may be worth
    // more than what is left, and the health must still end at 0.
    for (int clicks = (health + 3) / 4; clicks > 0; --clicks) {
        EXPECT_EQ(fight.controller.state, CatchController::BLOCKED_BY_BARRIER);
        fight.controller.handle_primary_pressed();
    }
    EXPECT_EQ(fight.updates.back().barrier_health[0], 0);
    EXPECT_EQ(fight.updates.back().active_barrier_index, -1);
    fight.run();
    EXPECT_EQ(fight.outcome, "caught at 1.00");

    Fight lost;
    lost.start(one_barrier_at(0.5));
    lost.controller.set_reel_input(true);
    // Held at 0.5 without a click, the fish is lost when the chase gets there. That is at -0.04
    // after one second, with 0.54 still to go.
    EXPECT_NEAR(lost.run(), 1 + 0.54 / 0.07, 0.005);
    EXPECT_EQ(lost.outcome, "escaped at 0.50");
}

TEST(CatchController, ClicksByItselfForThoseWhoWantIt) {
    Fight fight;
    fight.controller.configure_accessibility(true, 0.05);
    // Shorter intervals are raised to 0.1 and, as the end of this test shows, longer ones cut to
    // 0.5.
    EXPECT_EQ(fight.controller.auto_click_interval, 0.1);
    fight.start(one_barrier_at(0.5), 0.5, 1, 1, FishQuality::AVERAGE);
    const int health = fight.controller.get_barriers()[0].health;
    fight.controller.set_reel_input(true);
    // Reaches the barrier after one second; the other half second brings no clicks.
    fight.controller.advance(1.5);
    fight.controller.handle_primary_pressed(); // no extra click
    // Enough for five clicks with 0.0625 left over. Had that rest survived the release, another
    // 0.0625 would make 0.125 and bring a sixth.
    fight.controller.advance(0.5625);
    EXPECT_EQ(fight.controller.get_barriers()[0].health, health - 5);
    fight.controller.set_reel_input(false);
    fight.controller.advance(0.5);
    EXPECT_EQ(fight.controller.get_barriers()[0].health, health - 5);
    fight.controller.set_reel_input(true);
    fight.controller.advance(0.0625); // the old rest is forgotten
    EXPECT_EQ(fight.controller.get_barriers()[0].health, health - 5);
    fight.controller.advance(4);
    EXPECT_EQ(fight.controller.get_barriers()[0].health, 0);
    EXPECT_LT(fight.controller.progress, 0.51); // the time left over is lost
    fight.controller.configure_accessibility(false, 2);
    EXPECT_EQ(fight.controller.auto_click_interval, 0.5);
}

TEST(CatchController, RaisesTheSameBarriersFromTheSameSeedEverywhere) {
    const CatchDifficultyProfile usual;
    Fight fight, better;
    for (uint64_t seed = 0; seed < 200; ++seed) {
        fight.start(usual, 0.16, 1, seed, FishQuality::BORING);
        better.start(usual, 0.16, 1, seed, FishQuality::SHINY);
        // These hold only until the next start, which adds an update and may move the list.
        const FightDisplay &plain = fight.updates.back(), &shiny = better.updates.back();
        // Quality makes barriers stronger but must not shift them.
        EXPECT_EQ(plain.barrier_positions, shiny.barrier_positions);
        ASSERT_TRUE(plain.barrier_positions.size() >= 2 && plain.barrier_positions.size() <= 4);
        for (size_t i = 0; i < plain.barrier_positions.size(); ++i) {
            // Neighbours keep 0.15 apart and from the start; the slightly smaller 0.1499 allows
            // for float rounding.
            EXPECT_GE(plain.barrier_positions[i], i == 0 ? 0.15f : plain.barrier_positions[i - 1] + 0.1499f);
            EXPECT_LE(plain.barrier_positions[i], 0.9f);
            EXPECT_TRUE(shiny.barrier_health[i] >= 200 && shiny.barrier_health[i] <= 400);
            EXPECT_TRUE(plain.barrier_health[i] >= 1 && plain.barrier_health[i] <= 9);
        }
    }
    fight.start(usual, 0.16, 1, 42, FishQuality::SHINY);
    EXPECT_EQ(fight.controller.encounter_seed, 42u);
    // A seed handed over for one fight must not overwrite the one kept for tests.
    EXPECT_EQ(fight.controller.deterministic_test_seed, 12345u);
    std::string known;
    for (const auto& barrier : fight.controller.get_barriers())
        known += format("%.6f:%d ", barrier.position, barrier.health);
    // Written out so that a change in how the seed is used shows, even if the places and strengths
    // stay within their limits.
    EXPECT_EQ(known, "0.377388:304 0.708026:308 ");
}

TEST(CatchController, EndsAtOnceWithoutAProfileAndHidesAtRest) {
    Fight fight;
    fight.controller.start_encounter(nullptr, 1, 1);
    EXPECT_EQ(fight.outcome, "escaped at 0.00");
    // Without a profile the fight still sends a blank display and then a visible one before the
    // escape, so listeners get the usual order. A reset adds one more update, which hides the
    // display.
    ASSERT_EQ(fight.updates.size(), 2u);
    EXPECT_EQ(fight.updates[0], FightDisplay());
    EXPECT_EQ(fight.updates[1], FightDisplay{.visible = true});
    fight.controller.reset();
    EXPECT_EQ(fight.updates.size(), 3u);
    EXPECT_FALSE(fight.updates[2].visible);
}

} // namespace
