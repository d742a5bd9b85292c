/*
 * Two complete game instances run side by side in one process, each with both players, and the
 * tests pass movement records between them by hand. The guest's inputs go to his copy on the
 * host's machine, and the host's snapshots come back to move the host's figure and to correct the
 * guest's own prediction. Each player is therefore steered on one machine and followed on the
 * other, and the tests compare the two views. Silence is made by dropping the guest's inputs while
 * both games go on, and several tests feed in handmade records to see which of them are believed.
 */
#include "game/player/Player.h"

#include "engine/input/Input.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/StaticBody.h"
#include "game/GameClasses.h"
#include "game/player/MovementInput.h"
#include "game/player/MovementSnapshot.h"
#include "tests/TestGame.h"

namespace {

// One machine's view of a meadow on which two players meet.
struct Machine {
    Instance instance;
    // Both belong to the scene tree of the instance, which must outlive these pointers.
    Player *host, *guest;

    // The order matters: the classes must be known before a player scene can be made, and the
    // action file must be loaded before a key means anything to a player.
    Machine(Platform& platform, bool is_host) : instance(platform, {.seed = 1, .prints_log = false}) {
        add_game_classes(instance.classes());
        instance.input().load_action_file("input/actions.txt");
        auto& ground = instance.root().add_new<StaticBody>("ground");
        ground.add_new<CollisionShape>("Shape").set_shape(Shape::box({400, 1, 400}));
        // The box is 1 high, so its top lies at y = 0, where the players are put.
        ground.set_position({0, -0.5f, 0});
        // Control is taken from a remote player before he enters the tree. The peer number also
        // spaces them out: peer 1 starts at x = 2 and peer 2 at x = 4.
        const auto add = [&](int64_t peer, bool is_local) {
            auto made = instance.make_scene<Player>("player/player");
            if (!is_local) made->set_local_control(false);
            Player& player = instance.root().add(std::move(made));
            player.set_position({float(peer) * 2, 0, 0});
            player.set_network_peer_id(peer);
            // The flag tells whether this machine decides about the remote player, which it does
            // just for the guest's copy at the host.
            if (!is_local) player.configure_network_remote(is_host);
            return &player;
        };
        host = add(1, is_host);
        guest = add(2, !is_host);
    }
    void hold(Key key, bool pressed = true) { instance.input().push(InputEvent::key_press(key, pressed)); }
};

// Carries the records by hand, as often as the game sends them, one frame late.
struct Meeting {
    // Must stand before the machines, which are built with a reference to it.
    Platform platform;
    Machine here{platform, true}, there{platform, false};
    int frame = 0;
    int64_t sequence = 0;
    // While this is false the records are still made and numbered but not delivered, so the host
    // later sees a gap in the sequence, as after a loss.
    bool is_guest_heard = true;

    // Records are taken before the two games step, so they show the state of the tick before. At
    // 60 ticks a second the inputs go out 30 times and the snapshots 20 times.
    void step() {
        ++frame;
        if (frame % 2 == 0) {
            const MovementInput record = there.guest->capture_network_input(++sequence);
            if (is_guest_heard) here.guest->apply_authoritative_network_input(record);
        }
        if (frame % 3 == 0) {
            there.host->push_network_snapshot(here.host->make_network_snapshot(1));
            there.guest->apply_local_prediction_correction(here.guest->make_network_snapshot(2));
        }
        here.instance.step(Instance::TICK_SECONDS);
        there.instance.step(Instance::TICK_SECONDS);
    }
    void run(double seconds) {
        // Adding 0.5 rounds to the nearest tick, so a product that falls just short of a whole
        // number doesn't lose one.
        for (int i = 0; i < int(seconds * 60 + 0.5); ++i) step();
    }
};

TEST(PlayerReplication, TwoGamesSeeEachOtherWalkJumpAndSitSmoothly) {
    Meeting meeting;
    meeting.run(0.3);
    // The host sprints ahead; the other machine sees an even walk.
    meeting.here.hold(key_of('w')), meeting.here.hold(Key::LEFT_SHIFT);
    // Lets the view on the other machine get up to speed before the strides are measured.
    meeting.run(0.5);
    float least = 100, most = 0, before = meeting.there.host->position().z;
    for (int i = 0; i < 60; ++i) {
        meeting.step();
        const float now = meeting.there.host->position().z, stride = std::abs(now - before);
        least = std::min(least, stride), most = std::max(most, stride);
        before = now;
    }
    // Snapshots arrive in every third tick. A figure that merely jumped to them would stand still
    // for two ticks, a stride of 0, and then make one of 0.36.
    EXPECT_GT(least, 0.08f);
    EXPECT_LT(most, 0.16f); // 7.2 a second are 0.12 a tick
    // At 7.2 a second this allows the other view to be 10 ticks behind.
    EXPECT_LT(glm::distance(meeting.there.host->position(), meeting.here.host->position()), 1.2f);
    EXPECT_NEAR(meeting.there.host->get_facing_direction().z, -1, 0.01);

    // The guest walks his own way without being pulled about, and the host sees him there.
    meeting.there.hold(key_of('d'));
    before = meeting.there.guest->position().x;
    for (int i = 0; i < 60; ++i) {
        meeting.step();
        const float now = meeting.there.guest->position().x;
        // A walk is 0.0375 a tick, so strides from 0.0175 to 0.0575 pass and a visible tug by the
        // host's correction doesn't.
        EXPECT_NEAR(now - before, 2.25 / 60, 0.02) << i;
        before = now;
    }
    meeting.there.hold(key_of('d'), false);
    meeting.run(0.5);
    EXPECT_LT(glm::distance(meeting.there.guest->position(), meeting.here.guest->position()), 0.06f);

    // However short the press, the jump arrives.
    for (int wait = 0; wait < 3; ++wait) {
        // The waits are 60, 63 and 66 ticks, so a press falls once before a tick without a record
        // and otherwise before one with a record.
        meeting.run(0.05 * wait + 1);
        // Press and release both arrive before the next tick, so the key is already up when the
        // player first moves.
        meeting.there.hold(Key::SPACE), meeting.there.hold(Key::SPACE, false);
        float top = 0;
        for (int i = 0; i < 50; ++i) {
            meeting.step();
            top = std::max(top, meeting.here.guest->position().y);
        }
        EXPECT_GT(top, 0.6f) << wait;
    }

    meeting.there.guest->toggle_sitting();
    // Twelve ticks bring four snapshots, the earliest made before the host has heard of the
    // sitting.
    for (int i = 0; i < 12; ++i) {
        meeting.step();
        EXPECT_TRUE(meeting.there.guest->is_sitting()) << i; // older news from the host doesn't raise him
    }
    EXPECT_TRUE(meeting.here.guest->is_sitting());
    meeting.here.host->toggle_sitting();
    meeting.run(0.2);
    EXPECT_TRUE(meeting.there.host->is_sitting());
}

TEST(PlayerReplication, OlderGamesStillReadAPose) {
    // Sitting goes out as the plain flag alone. Any further pose is written as a number beside the
    // flag, which is then false, so a reader that knows just the flag sees somebody standing.
    const auto write = [](Pose pose) { return Entries<MovementInput>::write({.sequence = 1, .pose = pose}); };
    EXPECT_EQ(write(Pose::SITTING)["sitting"], Value(true));
    EXPECT_FALSE(write(Pose::SITTING).find("pose"));
    // One that only newer games know.
    const Dictionary unknown = write(Pose(99));
    EXPECT_EQ(unknown["sitting"], Value(false));
    EXPECT_EQ(unknown["pose"], Value(99));
    // A number that this reader doesn't know becomes standing and doesn't spoil the rest of the
    // record.
    EXPECT_EQ(Entries<MovementInput>::read(unknown)->pose, Pose::STANDING);
    EXPECT_EQ(Entries<MovementInput>::read(write(Pose::SITTING))->pose, Pose::SITTING);
}

TEST(PlayerReplication, RecordsAreTakenInTheirOrderAndOnlyWhenSound) {
    Meeting meeting;
    meeting.run(0.2);
    Player& guest = *meeting.here.guest;
    // From here the handmade records are the only ones to reach the copy. Their numbers start at
    // 100, well above those already delivered.
    meeting.is_guest_heard = false;
    guest.apply_authoritative_network_input({.sequence = 100, .axis = {1, 1}});
    // A repeated and an older number, both without an axis: either would stop the walk if it were
    // taken.
    guest.apply_authoritative_network_input({.sequence = 100});
    guest.apply_authoritative_network_input({.sequence = 99});
    meeting.run(0.1);
    EXPECT_NEAR(glm::length(guest.velocity), 2.25, 1e-3);
    // The diagonal axis is cut to length 1, so each part of the speed is 2.25 / 1.414, about 1.59.
    EXPECT_GT(guest.velocity.x, 1.5f);
    guest.apply_authoritative_network_input({.sequence = 101});
    meeting.run(0.1);
    EXPECT_NEAR(glm::length(guest.velocity), 0, 1e-3);

    const Dictionary sound = Entries<MovementSnapshot>::write(meeting.here.host->make_network_snapshot(1));
    // Each entry spoils one field of a good snapshot. The acknowledged number must be whole and
    // not negative, a flag must be a real bool, and a vector needs three finite parts within
    // bounds. One bad field makes the whole snapshot unreadable.
    const std::pair<const char*, Value> broken[] = {{"acknowledged_input", -1},
                                                    {"acknowledged_input", 2.5},
                                                    {"sitting", 1},
                                                    {"position", List{1.0, 2.0}},
                                                    {"position", List{1.0, 2.0, std::nan("")}},
                                                    {"position", List{50.0, 0.0, -3e38}}, // not on the island
                                                    {"velocity", List{3e38, 0.0, 0.0}},
                                                    {"velocity", "fast"},
                                                    {"visual_yaw", INFINITY}};
    for (const auto& [key, value] : broken) {
        Dictionary snapshot = sound;
        snapshot.set(key, value);
        EXPECT_FALSE(Entries<MovementSnapshot>::read(snapshot)) << key;
    }
    MovementSnapshot snapshot = *Entries<MovementSnapshot>::read(sound);
    snapshot.position = {50, 0, 0};
    snapshot.visual_yaw = float(PI / 2);
    Player& seen = *meeting.there.host;
    seen.apply_network_teleport(snapshot);
    // No tick has passed since the teleport, so it must take effect at once and without gliding.
    EXPECT_EQ(seen.position().x, 50);
    // At yaw 0 a player faces -z, and a quarter turn to the left brings him to -x.
    EXPECT_NEAR(seen.get_facing_direction().x, -1, 1e-4);
}

TEST(PlayerReplication, WhoeverWasSilentCanOnlyHaveWalkedOn) {
    Meeting meeting;
    Player& guest = *meeting.here.guest;
    meeting.is_guest_heard = false;
    // Puts the copy at the origin, lets it hear nothing for a while and then reports a place.
    // Raising the shared sequence keeps the record newer than those dropped meanwhile. It counts
    // as believed if the copy stands there at once.
    const auto is_believed = [&](double silence, const Vec3& way) {
        guest.place_at({});
        meeting.run(silence);
        guest.apply_authoritative_network_input({.sequence = ++meeting.sequence, .position = way});
        return glm::distance(guest.position(), way) < 0.01f;
    };
    // A sprint covers 7.2 in a second, so 7 is possible and the 15 below isn't. A jump rises about
    // 0.8, which rules out a height of 4.
    EXPECT_TRUE(is_believed(1, {7, 0, 0}));
    EXPECT_TRUE(is_believed(1, {0, 0.8f, 1})); // in a jump
    EXPECT_FALSE(is_believed(1, {15, 0, 0}));
    EXPECT_FALSE(is_believed(1, {0, 4, 0}));
    meeting.is_guest_heard = true;
    meeting.run(0.5);
    meeting.is_guest_heard = false;
    EXPECT_FALSE(is_believed(0.1, {1, 0, 0})); // he goes by himself
}

// He taps a key to look at the water behind him, and then fishes there.
TEST(PlayerReplication, WhoeverTurnedRoundUnheardIsSeenToLookThere) {
    Meeting meeting;
    const Player &own = *meeting.there.guest, &copy = *meeting.here.guest;
    meeting.run(0.5);
    // Each key points the opposite way from the one before, so every round needs a half turn. The
    // walking begins and ends unheard, and what the host gets afterwards comes from a guest who
    // stands still.
    for (const auto& [silence, key] : {std::pair(0.5, 's'), {1.0, 'w'}, {3.0, 's'}}) {
        meeting.is_guest_heard = false;
        meeting.there.hold(key_of(key));
        meeting.run(0.2);
        meeting.there.hold(key_of(key), false);
        meeting.run(silence - 0.2);
        meeting.is_guest_heard = true;
        // Six ticks bring three records, which must be enough for the copy to finish its turn.
        meeting.run(0.1);
        EXPECT_GT(glm::dot(copy.get_facing_direction(), own.get_facing_direction()), 0.99f) << silence;
    }
}

TEST(PlayerReplication, WhoeverTapsAKeyIsSeenToTurnAsFarAndWithoutAJerk) {
    Meeting meeting;
    const Player &own = *meeting.there.guest, &copy = *meeting.here.guest;
    meeting.run(0.5);
    // The tap lengths lie on both sides of the two ticks between records, and the shortest can
    // begin and end between two of them.
    for (const int ticks : {1, 2, 3, 5}) {
        SCOPED_TRACE(ticks);
        for (const char* key = "ddddssssaaaawwww"; *key; ++key) { // always to the right
            for (int i = 0; i < 31; ++i) {                        // begins now before a record, now after it
                if (i == 0 || i == ticks) meeting.there.hold(key_of(*key), i == 0);
                const Vec3 before = copy.get_facing_direction();
                meeting.step();
                // The y part of the cross product is positive for a turn to the left. The bound
                // lets the copy swing back by about 7 degrees in a tick, as the sine of that angle
                // is 0.12.
                EXPECT_LT(glm::cross(before, copy.get_facing_direction()).y, 0.12f); // hardly back
            }
            EXPECT_GT(glm::dot(copy.get_facing_direction(), own.get_facing_direction()), 0.999f) << *key;
        }
    }
}

// The first record that arrives tells of both.
TEST(PlayerReplication, WhoeverJumpedAndSatDownStaysSitting) {
    Meeting meeting;
    Player &own = *meeting.there.guest, &copy = *meeting.here.guest;
    meeting.run(0.5);
    meeting.is_guest_heard = false;
    meeting.there.hold(Key::SPACE), meeting.there.hold(Key::SPACE, false);
    meeting.run(0.1);
    // He sits down six ticks after the jump, while still in the air. The host must not let the
    // jump, which makes a player stand up, undo the sitting that came after it.
    own.toggle_sitting();
    meeting.run(0.1);
    meeting.is_guest_heard = true;
    for (int i = 0; i < 60; ++i) {
        meeting.step();
        EXPECT_TRUE(own.is_sitting()) << i;
    }
    EXPECT_TRUE(copy.is_sitting());
    copy.set_pose(Pose::STANDING); // as the host may still see him
    // Even a teleport leaves the pose to the machine that steers the player.
    own.apply_network_teleport(copy.make_network_snapshot(2));
    EXPECT_TRUE(own.is_sitting());
}

// Presses in every tick around the landing.
TEST(PlayerReplication, OnlyAPressThatLedToAJumpIsSent) {
    Meeting meeting;
    // A jump starts at 4.6 a second and rises 0.8, which makes about 42 ticks in the air. The
    // second press therefore comes before the landing in some rounds and after it in others.
    for (int wait = 30; wait < 45; ++wait) {
        meeting.run(1);
        float here = 0, there = 0;
        for (int i = 0; i < 70; ++i) {
            if (i == 0 || i == wait) meeting.there.hold(Key::SPACE), meeting.there.hold(Key::SPACE, false);
            meeting.step();
            // Skips the first jump and its landing on both machines, so the heights below can come
            // from the second press alone.
            if (i <= 45) continue;
            here = std::max(here, meeting.here.guest->position().y);
            there = std::max(there, meeting.there.guest->position().y);
        }
        EXPECT_EQ(here > 0.4f, there > 0.4f) << wait;
    }
}

TEST(PlayerReplication, TheHostsViewPullsGentlyUnlessItIsFarOrOutOfDate) {
    Meeting meeting;
    Player& own = *meeting.there.guest;
    // Puts him at the origin, lets the host claim that he is elsewhere, and returns how far one
    // tick takes him. Only his own machine steps, so no other record interferes.
    const auto correct_by = [&](float distance) {
        own.set_position({0, 0, 0});
        MovementSnapshot snapshot = meeting.here.guest->make_network_snapshot(2);
        snapshot.position = {distance, 0, 0};
        own.apply_local_prediction_correction(snapshot);
        meeting.there.instance.step(Instance::TICK_SECONDS);
        return own.position().x;
    };
    EXPECT_NEAR(correct_by(2.5f), 2.5, 1e-3);
    // A medium error is closed by 18 percent in the tick, the one of 2.5 above is taken whole, and
    // the one of 0.04 below is left alone.
    EXPECT_NEAR(correct_by(1.0f), 0.18, 1e-3);
    EXPECT_NEAR(correct_by(0.04f), 0, 1e-3);
    own.rescue_to(own.world_transform());
    // After his own rescue the host's snapshot, which knows nothing of it, is ignored although it
    // is just as far away as the first one.
    EXPECT_NEAR(correct_by(2.5f), 0, 1e-3);
    // A teleport that carries his latest rescue ends the waiting, and the host's corrections count
    // again.
    own.apply_network_teleport(own.make_network_snapshot(2));
    EXPECT_NEAR(correct_by(2.5f), 2.5, 1e-3);
}

// His machine puts him ashore twice before the host's answer to the first fall arrives.
TEST(PlayerReplication, NobodyIsTakenBackToAnOlderRescue) {
    Meeting meeting;
    Player &own = *meeting.there.guest, &copy = *meeting.here.guest;
    std::vector<MovementSnapshot> answers;
    for (const float shore : {10.0f, 30.0f}) {
        own.rescue_to({.position = {shore, 0, 0}});
        copy.rescue_to({.position = {shore, 0, 0}});
        // Kept from the moment of each rescue, so the first answer still says 10 when he is
        // already at 30.
        answers.push_back(copy.make_network_snapshot(2));
    }
    for (const MovementSnapshot& answer : answers) {
        own.apply_network_teleport(answer);
        EXPECT_NEAR(own.position().x, 30, 1e-3);
    }
    // Here the host moves him by its own decision, after both rescues, and he has to follow.
    copy.place_at({.position = {50, 0, 0}});
    own.apply_network_teleport(copy.make_network_snapshot(2));
    EXPECT_NEAR(own.position().x, 50, 1e-3);
}

// Only a changed game would ask like this.
TEST(PlayerReplication, ARescueLeadsNoFartherThanFeetDo) {
    for (const bool is_in_water : {false, true}) {
        SCOPED_TRACE(is_in_water);
        Meeting meeting;
        meeting.run(11);
        Player& copy = *meeting.here.guest;
        copy.set_water_recovery_active(is_in_water);
        float way = 0;
        for (int second = 0; second < 10; ++second) {
            // Asks again for a rescue at the start of each second, to see whether repeating it
            // buys extra distance.
            copy.rescue_to({.position = {0, 0, 0}});
            for (int i = 0; i < 30; ++i) {
                const Vec3 before = copy.position();
                copy.apply_authoritative_network_input(
                    {.sequence = ++meeting.sequence, .position = Vec3(i % 2 ? 20 : -20, 0, 0)});
                // Measured across the call alone, so it counts what the record itself moved and
                // not what the ticks do. If each of the 300 records were believed, the sum would
                // come near 12000, against a limit of 223.2.
                way += glm::distance(copy.position(), before);
                for (int tick = 0; tick < 2; ++tick) meeting.here.instance.step(Instance::TICK_SECONDS);
            }
        }
        EXPECT_LT(way, 31 * 7.2f);
    }
}

TEST(PlayerReplication, NobodyStaysApartBehindAWall) {
    Meeting meeting;
    // Both machines need the same wall, since each one collides with its own world.
    for (Machine* machine : {&meeting.here, &meeting.there}) {
        auto& wall = machine->instance.root().add_new<StaticBody>("wall");
        wall.add_new<CollisionShape>("Shape").set_shape(Shape::box({0.2f, 4, 20}));
        wall.set_position({20, 2, 0});
    }
    // The two views start 1.6 apart with the wall between them. That is more than the 1.0 which is
    // merely pulled and less than the 2.5 which is taken whole, and a gentle pull alone would
    // press him against the wall for good.
    meeting.here.guest->place_at({.position = {19.2f, 0, 0}});
    meeting.there.guest->place_at({.position = {20.8f, 0, 0}});
    meeting.run(2);
    EXPECT_LT(glm::distance(meeting.here.guest->position(), meeting.there.guest->position()), 0.1f);
}

} // namespace
