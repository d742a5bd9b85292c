/*
 * Plays simulated games in one process for minutes or an hour of game time, then checks that they
 * still agree and that memory has stopped growing. play() steers eight avatars with keys from a
 * seeded generator and compares resident memory at half time with that at the end. Once the keys
 * are released, it compares the avatars' places with those in game 0. The last test puts a host
 * through ninety guests who come and go and checks its memory alone.
 */
#include "tests/network/FalsePlayers.h"
#include "tests/ResidentMemory.h"
#include "tests/WholeGames.h"

namespace {

// Eight animals run about for so long, over lines that lose and mix up a little, or much.
void play(int minutes, const TestLine::Quality& quality = {
                           .loss = 0.02, .doubling = 0.01, .delay = 0.03, .jitter = 0.02}) {
    SessionGames games(8);
    games.meet();
    games.set_line(quality);
    // Empties what was heard while meeting, so that the check at the end concerns the play alone.
    games.take_heard_by_all();
    Random random(5);
    std::vector<Key> held(games.size(), Key::SPACE);
    double memory = 0;
    for (int second = 0; second < minutes * 60; ++second) {
        for (size_t i = 0; i < games.size(); ++i) {
            games[i].hold(held[i], false);
            // Player ids start at 1, so game i steers avatar i + 1.
            const Vec3 place = games[i].place_of(int(i) + 1);
            constexpr float FAR_OUT = 50;
            // Beyond 50 a key that leads back replaces the drawn one. x is tested before z, so
            // from a corner the avatar first returns along x.
            held[i] = place.x > FAR_OUT    ? key_of('a')
                      : place.x < -FAR_OUT ? key_of('d')
                      : place.z > FAR_OUT  ? key_of('w')
                      : place.z < -FAR_OUT ? key_of('s')
                                           : key_of("wasd "[random.integer(0, 4)]);
            games[i].hold(held[i]);
            games[i].hold(Key::LEFT_SHIFT, random.real() < 0.5);
        }
        games.run(1);
        // With two minutes this is second 60 of 120, so what is allocated while starting up
        // doesn't count as growth.
        if (second == minutes * 30) memory = resident_memory();
    }
    EXPECT_LT(resident_memory() - memory, 2) << "MB more than after half of the time";
    for (size_t i = 0; i < games.size(); ++i) {
        games[i].hold(held[i], false);
        EXPECT_TRUE(games[i].heard.empty()) << games[i].heard.back();
        EXPECT_EQ(games[i].session.get_player_count(), 8) << i;
    }
    // The avatars need time to come to rest and their last places to arrive before they can be
    // compared.
    games.run(2);
    for (int peer = 1; peer <= 8; ++peer)
        for (size_t i = 0; i < games.size(); ++i)
            EXPECT_LT(glm::distance(games[i].place_of(peer), games[0].place_of(peer)), 0.1f)
                << "player " << peer << " in game " << i;
}

TEST(LongPlay, EightGamesStayTogether) { play(2); }
// For whoever has changed something in it: --gtest_also_run_disabled_tests --gtest_filter='LongPlay*'
TEST(LongPlay, DISABLED_EightGamesStayTogetherOnAnAwfulLine) {
    play(10, {.loss = 0.3, .doubling = 0.01, .delay = 0.05, .jitter = 0.02});
}
TEST(LongPlay, DISABLED_EightGamesStayTogetherForAnHour) { play(60); }

TEST(LongPlay, AHostKeepsNothingOfThoseWhoHaveLeft) {
    WholeGames games;
    games.meet();
    double memory = 0;
    for (size_t visit = 0; visit < 90; ++visit) {
        if (visit == 30) memory = resident_memory();
        FalseGuest guest(4 + visit % 4);
        ASSERT_EQ(guest.visit(games, games[0].session, 30), NetworkProtocol::NONE);
        games.run(0.2);
    }
    EXPECT_LT(resident_memory() - memory, 1) << "MB more than after the first 30 visits";
}

} // namespace
