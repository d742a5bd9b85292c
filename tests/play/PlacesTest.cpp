/*
 * One angler visits seven places about the island in turn and must land a fish at each, which
 * shows that he can get there and that his line reaches the water.
 */
#include "game/player/Player.h"
#include "tests/play/Angler.h"

namespace {

TEST(Places, WhoeverFindsOneCanFishThere) {
    const struct {
        const char* name;
        Vec3 place, water;
    } cases[] = {{"jetty in the east", {23.5f, 0.74f, 5}, {34, 0, 5}},
                 {"fire on the knoll", {14, 3.4f, -8.2f}, {16, 0, -20}},
                 {"bench on the headland", {-10.2f, 4.2f, -16.6f}, {-6, 0, -28}},
                 {"bench in the west", {-19.6f, 2.2f, 3.8f}, {-32, 0, 4}},
                 {"wreck in the south", {-8.8f, 0.6f, 17.6f}, {-11, 0, 30}},
                 {"parasol in the south-east", {15.6f, 0.6f, 14.6f}, {26, 0, 24}},
                 {"hammock in the south-west", {-14.8f, 0.6f, 14.4f}, {-24, 0, 24}}};
    WholeGames games;
    Angler angler(games, 0);
    angler.charge = 0.8;
    for (const auto& [name, place, water] : cases) {
        // His catches add up over all places, so only one more than before counts for this one.
        const size_t before = angler.landed.size();
        angler.go_to(place, water);
        EXPECT_TRUE(games.run_until(
            [&] {
                angler.act();
                return angler.landed.size() > before;
            },
            600))
            << name << " " << angler.player.position().x << " " << angler.player.position().z;
        angler.hold(false);
        // The fish is landed, but the rod may still be busy. He goes on until it is ready, so that
        // the next place begins with a fresh cast.
        games.run_until([&] {
            angler.act();
            return angler.spot.state == FishingSpot::READY;
        });
        angler.hold(false);
    }
}

} // namespace
