/*
 * Sends 32 remotely steered players about the island and looks at where they end up. The first
 * test treats the outcome as a graph of cells: arrivals in new cells become the next starting
 * points until no new ones turn up, and a search backwards from the spawn then shows whether each
 * cell has a way home. The second drops walkers on a finer grid and turns those that hardly move
 * through all directions, until nobody is held any more or a pocket is found. All walkers share
 * one world and move in the same steps.
 */
#include <set>

#include "engine/physics/Physics.h"
#include "game/GameClasses.h"
#include "game/player/MovementInput.h"
#include "game/player/Player.h"
#include "game/world/PlayerWaterTrigger.h"
#include "game/world/SafeRespawnPoint.h"
#include "game/world/TestWorld.h"
#include "tests/TestGame.h"

namespace {

// Animals that are sent from every place on the island into every direction, walking or jumping.
struct IslandWalk : testing::Test {
    using Cell = std::pair<int, int>;
    static constexpr float CELL = 1.5f;
    static constexpr int WALKERS = 32, DIRECTIONS = 8;

    // One trip: where it starts, its heading in eighths of a turn, and whether it begins with a
    // jump.
    struct Errand {
        Vec3 from;
        int direction;
        bool jumps;
    };

    TestGame game;
    TestWorld* world;
    std::vector<Player*> walkers;
    std::vector<PlayerWaterTrigger*> waters;
    std::vector<Ref<SafeRespawnPoint>> safe_points;
    // Shared by all walkers and raised for every input, so none of them gets the same number twice
    // or a lower one later.
    int64_t sequence = 0;

    IslandWalk() {
        add_game_classes(game.instance.classes());
        world = &game.root().add(game.instance.make_scene<TestWorld>("world/test_world"));
        waters = world->get_player_water_triggers();
        for (SafeRespawnPoint* point : world->get_safe_respawn_points()) safe_points.emplace_back(point);
        for (int i = 0; i < WALKERS; ++i) {
            auto walker = game.instance.make_scene<Player>("player/player");
            // All of them stand in one scene, so none may listen to the local input; they get
            // their orders from steer().
            walker->set_local_control(false);
            walkers.push_back(&game.root().add(std::move(walker)));
            walkers.back()->configure_network_remote(true);
        }
    }

    // Cells are centred on multiples of 1.5, so cell 1 reaches from 0.75 to 2.25. Height is
    // dropped: places above one another share a cell.
    static Cell cell_of(Vec3 place) {
        return {int(std::lround(place.x / CELL)), int(std::lround(place.z / CELL))};
    }

    void steer(Player& walker, const Errand& errand, bool is_walking, bool jumps, bool sprints = true) {
        // Direction 2 is a quarter turn, and direction 8 is the same as 0.
        const double yaw = errand.direction * 2 * PI / DIRECTIONS;
        walker.apply_authoritative_network_input({.sequence = ++sequence,
                                                  .axis = {0, is_walking ? -1 : 0},
                                                  .camera_yaw = yaw,
                                                  .jump = jumps,
                                                  .sprint = sprints});
    }
    // Where each of them comes out: on land, or at the safe place to which the water brings him.
    std::vector<Vec3> send(const std::vector<Errand>& errands) {
        // Errand i belongs to walker i, so there may be no more errands than WALKERS. In a shorter
        // batch the other walkers just stay where they are.
        const auto for_each = [&](auto act) {
            for (size_t i = 0; i < errands.size(); ++i) act(*walkers[i], errands[i]);
        };
        // All are placed or steered before each shared step, since a step moves everybody. They
        // get 0.05 seconds to settle and 0.3 to walk, and are then stopped, so that a trip leads
        // about one cell further.
        for_each([](Player& walker, const Errand& errand) { walker.place_at({errand.from}); });
        game.step(0.05);
        for_each([&](Player& walker, const Errand& errand) { steer(walker, errand, true, errand.jumps); });
        game.step(0.3);
        for_each([&](Player& walker, const Errand& errand) { steer(walker, errand, false, false); });
        std::vector<Vec3> ends(errands.size());
        std::vector<bool> is_home(errands.size());
        // Waits at most 60 times 0.1 seconds, or until everybody has come to rest. Whoever has not
        // by then fails below.
        for (int wait = 0; wait < 60 && std::ranges::count(is_home, false); ++wait) {
            game.step(0.1);
            for (size_t i = 0; i < errands.size(); ++i) {
                if (is_home[i]) continue;
                const Player& walker = *walkers[i];
                ends[i] = walker.position();
                is_home[i] = walker.is_on_floor();
                const auto sunk = [&](const PlayerWaterTrigger* water) { return water->has_sunk(walker); };
                // Checked after the floor, because the bottom of the water is a floor too. The
                // safe place is the one nearest to the start of the errand, not to where the
                // walker sank.
                if (std::ranges::any_of(waters, sunk)) {
                    ends[i] = SafeRespawnPoint::find_nearest(safe_points, errands[i].from, {});
                    is_home[i] = true;
                }
            }
        }
        for (size_t i = 0; i < errands.size(); ++i) {
            const auto& [from, direction, jumps] = errands[i];
            const Vec3 end = ends[i];
            EXPECT_TRUE(is_home[i]) << "still falling from " << from.x << " " << from.y << " " << from.z
                                    << " at " << end.x << " " << end.y << " " << end.z;
            // There must be something solid between 1 above the end and 5 below it; whoever fell
            // through the ground has nothing beneath.
            EXPECT_TRUE(game.instance.physics().ray(end + UP, end - UP * 5.0f))
                << "under the ground at " << end.x << " " << end.y << " " << end.z;
        }
        return ends;
    }
};

TEST_F(IslandWalk, NobodyIsEverStuckStrandedOrUnderTheGround) {
    const Vec3 spawn = world->get_player_spawn_transform().position;
    std::map<Cell, Vec3> reached{{cell_of(spawn), spawn}};
    // The ways turned round: for each cell, those from which somebody arrived in it.
    std::map<Cell, std::set<Cell>> came_from;
    std::vector<Errand> errands;
    std::vector<Cell> todo{cell_of(spawn)};
    while (!todo.empty()) {
        std::vector<std::pair<Cell, Errand>> all;
        // Takes the cells of this round and leaves the list empty for those found meanwhile. Each
        // cell gives 16 errands, eight directions with and without a jump.
        for (const Cell& cell : std::exchange(todo, {}))
            for (int direction = 0; direction < DIRECTIONS; ++direction)
                for (const bool jumps : {false, true})
                    all.push_back({cell, {reached[cell], direction, jumps}});
        // Sent in batches: 100 errands go as 32, 32, 32 and 4.
        for (size_t first = 0; first < all.size(); first += WALKERS) {
            const size_t count = std::min(all.size() - first, size_t(WALKERS));
            errands.clear();
            for (size_t i = 0; i < count; ++i) errands.push_back(all[first + i].second);
            const std::vector<Vec3> ends = send(errands);
            for (size_t i = 0; i < count; ++i) {
                const Cell end = cell_of(ends[i]);
                // Noted for known cells as well, since a further way into one may be somebody's
                // only way home.
                came_from[end].insert(all[first + i].first);
                // Keeps the first place found in a cell and queues the cell just that once, which
                // is what brings the search to an end.
                if (reached.try_emplace(end, ends[i]).second) todo.push_back(end);
            }
        }
    }
    // Whoever got somewhere also finds the way back.
    std::set<Cell> at_home{cell_of(spawn)};
    std::vector<Cell> walk{cell_of(spawn)};
    while (!walk.empty()) {
        const Cell cell = walk.back();
        walk.pop_back();
        // Whoever can step into a cell with a way home has one too.
        for (const Cell& before : came_from[cell])
            if (at_home.insert(before).second) walk.push_back(before);
    }
    for (const auto& [cell, place] : reached)
        EXPECT_TRUE(at_home.contains(cell)) << "stranded at " << place.x << " " << place.y << " " << place.z;

    // And every place was reached.
    int places = 0, missed = 0;
    // The same 1.5 wide cells from -24 to 24, so the indices match those in reached.
    for (int x = -16; x <= 16; ++x)
        for (int z = -16; z <= 16; ++z) {
            const Vec3 above(float(x) * CELL, 30, float(z) * CELL);
            const auto ground = game.instance.physics().ray(above, above - UP * 60.0f);
            if (!ground || ground->point.y < 0.3f || ground->normal.y < 0.8f) continue;
            ++places;
            missed += !reached.contains({x, z});
        }
    EXPECT_GT(places, 300);
    // Allows fewer than one in twenty: of 320 places, 15 may be missed but not 16.
    EXPECT_LT(missed, places / 20);
}

// At a walk, without a jump.
TEST_F(IslandWalk, NoPocketHoldsWhoeverWalks) {
    // Less than 0.3 of level movement in 0.35 seconds counts as held.
    constexpr float APART = 0.4f, AWAY = 0.3f;
    std::vector<Vec3> places;
    for (float x = -24; x <= 26; x += APART)
        for (float z = -24; z <= 24; z += APART) {
            const Vec3 above(x, 30, z);
            const auto ground = game.instance.physics().ray(above, above - UP * 60.0f);
            if (ground && ground->point.y > 0.3f) places.push_back(ground->point + UP * 0.05f);
        }
    // Whoever slides into one comes no further, wherever he turns next.
    for (int turn = 0; turn <= DIRECTIONS; ++turn) {
        // Turn 0 stands still and drops all who slide away by themselves; turns 1 to 8 walk in
        // each of the eight directions.
        std::vector<Vec3> held;
        for (size_t first = 0; first < places.size(); first += WALKERS) {
            const size_t count = std::min(places.size() - first, size_t(WALKERS));
            for (size_t i = 0; i < count; ++i) {
                walkers[i]->place_at({places[first + i]});
                steer(*walkers[i], {.direction = turn}, turn > 0, false, false);
            }
            game.step(0.35);
            for (size_t i = 0; i < count; ++i) {
                const Vec3 place = walkers[i]->position(), way = place - places[first + i];
                // Stores where the walker is now and not where it began, so the next turn goes on
                // from the spot into which it has slid.
                if (std::hypot(way.x, way.z) < AWAY) held.push_back(place);
            }
        }
        places = std::move(held);
    }
    for (const Vec3& place : places)
        ADD_FAILURE() << "held at " << place.x << " " << place.y << " " << place.z;
}

} // namespace
