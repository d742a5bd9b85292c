/*
 * Lets one player walk for two seconds and stop, then checks that three games show his avatar
 * within 0.1 of where his own has it.
 */
#include "tests/network/SessionGames.h"

namespace {

TEST(NetworkSession, EverybodySeesEverybodyWalk) {
    SessionGames games(3);
    games.meet();
    games[1].hold(key_of('w'));
    games.run(2);
    games[1].hold(key_of('w'), false);
    games.run(1);
    const Vec3 place = games[1].avatar->world_position();
    EXPECT_GT(glm::length(place), 3);
    for (size_t i = 0; i < games.size(); ++i)
        EXPECT_LT(glm::distance(games[i].place_of(2), place), 0.1f) << "seen from game " << i;
}

} // namespace
