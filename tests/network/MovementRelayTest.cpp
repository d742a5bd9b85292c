/*
 * Prints how evenly a walking avatar moves in its own game, in another client's and in the host's,
 * for 18 mixtures of loss, delay and sprint. It asserts nothing about the strides; the numbers are
 * for reading.
 */
#include "tests/network/FalsePlayers.h"

namespace {

// The shortest and the longest way that an avatar goes in a frame.
struct Strides {
    float least = 1e9f, most = 0;
    std::optional<Vec3> before;

    void add(const Vec3& place) {
        // The first place has nothing to be compared with. Places at 0, 0.1 and 0.3 give a least
        // of 0.1 and a most of 0.2.
        if (before) {
            least = std::min(least, glm::distance(place, *before));
            most = std::max(most, glm::distance(place, *before));
        }
        before = place;
    }
};

TEST(MovementRelay, Measure) {
    for (double loss : {0.0, 0.05, 0.3}) for (double delay : {0.0, 0.075, 0.15}) for (bool sprint : {false, true}) {
        SessionGames games(3);
        games.meet();
        games.set_line({.loss = loss, .delay = delay, .jitter = 0.01});
        games[1].hold(key_of('w'));
        if (sprint) games[1].hold(Key::LEFT_SHIFT);
        games.run(0.1);
        Strides start, stop;
        for (int i = 0; i < 60; ++i) {
            games.step();
            start.add(games[1].place_of(2));
        }
        Strides own, seen, host;
        for (int i = 0; i < 180; ++i) {
            games.step();
            own.add(games[1].place_of(2));
            seen.add(games[2].place_of(2));
            host.add(games[0].place_of(2));
        }
        games[1].hold(key_of('w'), false);
        games.run(0.1);
        // Taken 0.1 s after the key is released, so the slide is what the avatar still covers in
        // the second after that.
        const Vec3 stopped = games[1].place_of(2);
        games.run(1);
        printf("start %.3f-%.3f slide %.3f ", start.least, start.most, glm::distance(stopped, games[1].place_of(2)));
        printf("loss %.2f delay %.3f sprint %d own %.3f-%.3f  seen %.3f-%.3f host %.3f-%.3f\n", loss, delay, sprint, own.least, own.most, seen.least, seen.most, host.least, host.most);
    }
}

} // namespace
