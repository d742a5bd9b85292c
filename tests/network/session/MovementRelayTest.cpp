/*
 * Runs several games in one process over lines that lose, delay or hold back messages, and checks
 * that a player moves smoothly in his own game, that others see it, and that in the end all agree
 * on where everybody is. Strides and Jumps measure what one game shows frame by frame;
 * expect_all_see_the_same() compares places once the line had time to settle. Later tests put a
 * FalseGuest or FalseHost at the other end to count messages and send bad input, then cover
 * teleports and rescues. Peer n plays in games[n - 1].
 */
#include <thread>

#include "engine/physics/CollisionShape.h"
#include "engine/physics/StaticBody.h"
#include "game/player/MovementSnapshot.h"
#include "game/player/Player.h"
#include "tests/network/FalsePlayers.h"

namespace {

using Words = std::vector<std::string>;

// The shortest and the longest way that an avatar goes in a frame.
struct Strides {
    float least = 1e9f, most = 0;
    std::optional<Vec3> before;

    void add(const Vec3& place) {
        // The first place has nothing to be measured from and is only remembered.
        if (before) {
            least = std::min(least, glm::distance(place, *before));
            most = std::max(most, glm::distance(place, *before));
        }
        before = place;
    }
};

void expect_all_see_the_same(SessionGames& games) {
    // The host's game is the measure. A tenth of a unit may remain between the games.
    for (size_t i = 0; i < games.size(); ++i)
        for (int peer = 1; peer <= int(games.size()); ++peer)
            EXPECT_LT(glm::distance(games[i].place_of(peer), games[0].place_of(peer)), 0.1f)
                << "player " << peer << " in game " << i;
}

TEST(MovementRelay, ABadLineIsHardlyNoticed) {
    // A sprint covers 7.2 a second, which is 0.12 in each of the 60 frames. The limits below are
    // multiples of it.
    constexpr float STRIDE = 7.2f / 60;
    SessionGames games(3);
    games.meet();
    games.set_line({.loss = 0.05, .doubling = 0.02, .delay = 0.15, .jitter = 0.01});
    games.run(0.5);
    games[1].hold(key_of('w')), games[1].hold(Key::LEFT_SHIFT);
    games.run(0.1);
    Strides own, seen;
    for (int i = 0; i < 300; ++i) {
        games.step();
        if (i < 60) continue; // the word that he walks may get lost
        own.add(games[1].place_of(2));
        seen.add(games[2].place_of(2));
    }
    EXPECT_GT(own.least, STRIDE * 0.8f);
    EXPECT_LT(own.most, STRIDE * 1.6f);
    EXPECT_GT(seen.least, STRIDE * 0.5f);
    EXPECT_LT(seen.most, STRIDE * 1.5f);
    games[1].hold(key_of('w'), false);
    games.run(0.1);
    const Vec3 stopped = games[1].place_of(2);
    games.run(1);
    // The word that he stopped may get lost, even three times.
    EXPECT_LT(glm::distance(games[1].place_of(2), stopped), 7 * STRIDE);
    expect_all_see_the_same(games);
}

TEST(MovementRelay, OneCanPlayOverAnAwfulLine) {
    SessionGames games(3);
    games.meet();
    games.set_line({.loss = 0.3, .delay = 0.1, .jitter = 0.05});
    Strides own, seen;
    // One second in each direction, so that the host again and again learns late that he has
    // turned.
    for (const char* key = "wdsawdsa"; *key; ++key) {
        games[1].hold(key_of(*key));
        for (int i = 0; i < 60; ++i) {
            games.step();
            own.add(games[1].place_of(2));
            seen.add(games[2].place_of(2));
        }
        games[1].hold(key_of(*key), false);
    }
    EXPECT_LT(own.most, 0.2f); // never torn away
    EXPECT_LT(seen.most, 0.2f);
    games.run(2);
    expect_all_see_the_same(games);
    EXPECT_EQ(games[1].session.get_player_count(), 3);
}

// The host lets the avatar wait, and it is with its player as soon as he is heard again.
TEST(MovementRelay, AStalledLineTakesNobodyAnywhere) {
    constexpr float STRIDE = 7.2f / 60;
    SessionGames games(3);
    games.meet();
    games.set_line({.delay = 0.05, .jitter = 0.01});
    games[1].hold(Key::LEFT_SHIFT);
    // The first number is how long the line is cut, the second when he turns round. At 0 he turns
    // in the first tick of the cut; at 20 he first walks on for a third of a second, unheard by
    // the host.
    for (const auto& [seconds, turns_after] :
         {std::pair(0.4, 0), {0.5, 20}, {2.0, 0}, {2.0, 20}, {7.0, 20}}) {
        SCOPED_TRACE(format("%.1f s, turns after %d ticks", seconds, turns_after));
        games[1].hold(key_of('w'));
        games.run(1);
        games.line(1).set_cut(true);
        const Vec3 seen = games[0].place_of(2);
        Strides own;
        // The line comes back after the given seconds and one more second is watched, because a
        // correction would tear him away just then.
        for (int tick = 0; tick < int((seconds + 1) * 60); ++tick) {
            if (tick == turns_after) games[1].hold(key_of('w'), false), games[1].hold(key_of('s'));
            if (tick == int(seconds * 60)) {
                // 25 strides are 3 units. An avatar that walked on for all of 7 seconds would be
                // about 50 away.
                EXPECT_LT(glm::distance(games[0].place_of(2), seen), 25 * STRIDE);
                games.line(1).set_cut(false);
            }
            games.step();
            own.add(games[1].place_of(2));
        }
        // In his own game he neither halts nor leaps, not even when the host hears him again.
        EXPECT_GT(own.least, 0.7f * STRIDE);
        EXPECT_LT(own.most, 1.3f * STRIDE);
        games[1].hold(key_of('s'), false);
        // Sitting shows that more than his place gets through after the cut. It is undone before
        // the next round.
        games[1].avatar->toggle_sitting();
        games.run(1);
        EXPECT_TRUE(games[0].spawn_service.get_avatar(2)->is_sitting());
        expect_all_see_the_same(games);
        games[1].avatar->toggle_sitting();
    }
}

TEST(MovementRelay, ALineThatHesitatesTakesNobodyAnywhere) {
    constexpr float STRIDE = 7.2f / 60;
    SessionGames games(3);
    games.meet();
    games[1].hold(Key::LEFT_SHIFT);
    for (const double burst : {0.2, 0.35, 0.5, 1.0}) {
        SCOPED_TRACE(burst);
        games.set_line({.delay = 0.02, .burst = burst});
        games.run(2 * burst);
        Strides own;
        for (const char* key = "wdsawdsawdsa"; *key; ++key) {
            games[1].hold(key_of(*key));
            for (int i = 0; i < 50; ++i) {
                games[1].hold(Key::SPACE, i % 2 == 0); // in the air he goes a longer way
                games.step();
                own.add(level(games[1].place_of(2)));
            }
            games[1].hold(key_of(*key), false);
        }
        EXPECT_LT(own.most, 1.3f * STRIDE);
        // A longer burst holds the last messages back longer, so the time to settle grows with it.
        games.run(1 + 2 * burst);
        expect_all_see_the_same(games);
        // They don't change places for ever, each believing the other.
        games[0].spawn_service.get_avatar(2)->place_at({.position = games[1].place_of(2) + Vec3(3, 0, 0)});
        // The host's copy now stands 3 units beside his own, and this was not published as a
        // teleport. One of the two has to give way.
        games.run(1 + 3 * burst);
        expect_all_see_the_same(games);
    }
}

// His animal stands on a rock in the host's game and beside it in his own.
TEST(MovementRelay, WhoeverIsHeldBackLeapsOnce) {
    SessionGames games(2);
    games.meet();
    games.set_line({.delay = 0.15});
    games.run(1);
    for (Instance* game : games.all()) {
        auto& rock = game->root().add_new<StaticBody>("rock");
        rock.add_new<CollisionShape>("Shape").set_shape(Shape::box({2, 3, 2}));
        rock.set_position({20, 0, 0});
    }
    // The two places are 1.7 apart, 0.8 to the side and 1.5 in height, far more than he could
    // cover in a frame.
    games[0].spawn_service.get_avatar(2)->place_at({.position = {20.7f, 1.5f, 0}});
    games[1].avatar->place_at({.position = {21.5f, 0, 0}});
    int leaps = 0;
    for (int i = 0; i < 180; ++i) {
        const Vec3 before = games[1].place_of(2);
        games.step();
        leaps += glm::distance(games[1].place_of(2), before) > 0.4f;
    }
    // Without a leap the two would stay apart; more than one would mean that he is pulled back
    // again after the first.
    EXPECT_EQ(leaps, 1);
    expect_all_see_the_same(games);
}

TEST(MovementRelay, APulledCableIsForgotten) {
    SessionGames games(4);
    games.open_host();
    for (const size_t i : {1, 2}) ASSERT_TRUE(games.join(i));
    games[1].hold(key_of('w'));
    games.run(1);
    games.line(1).set_cut(true);
    games.run(4);
    // He lets go while cut off, so the host can learn of it only after the line is back.
    games[1].hold(key_of('w'), false);
    ASSERT_TRUE(games.join(3));
    games.run(3);
    games.line(1).set_cut(false);
    games.run(1.5);
    expect_all_see_the_same(games);
    for (size_t i = 0; i < games.size(); ++i) EXPECT_EQ(games[i].session.get_player_count(), 4);
}

// How often an avatar has left the ground.
struct Jumps {
    int count = 0;
    bool is_up = false;

    // Going up needs more height than staying up: 0.1, 0.5, 0.3, 0.5 counts as one jump, as 0.3 is
    // not down yet. With a single limit, small shakes around it would count again.
    void look(const Vec3& place) {
        constexpr float UP_THERE = 0.4f, DOWN_HERE = 0.2f;
        if (!is_up && place.y > UP_THERE) ++count;
        is_up = is_up ? place.y > DOWN_HERE : place.y > UP_THERE;
    }
};

TEST(MovementRelay, EveryJumpIsSeenOnce) {
    SessionGames games(3);
    games.meet();
    // Once a second, and as fast as fingers can.
    for (const auto& [loss, frames] : {std::pair(0.05, 60), {0.3, 60}, {0.05, 6}, {0.3, 6}}) {
        games.set_line({.loss = loss, .delay = 0.05, .jitter = 0.02});
        Jumps own, host, other;
        for (int i = 0; i < 60 * 100; ++i) {
            // Space goes down at the start of each period and up at its half, with 60 frames at 0
            // and 30. In the last of the 100 seconds nothing is pressed, so the last jump can
            // arrive and land.
            if (i < 60 * 99 && i % (frames / 2) == 0) games[1].hold(Key::SPACE, i % frames == 0);
            games.step();
            own.look(games[1].place_of(2));
            host.look(games[0].place_of(2));
            other.look(games[2].place_of(2));
        }
        EXPECT_GE(own.count, 99) << loss;
        // Eight losses in a row swallow one: of a thousand jumps over an awful line, hardly ever more.
        // One of 25000 is seen twice there, when it begins in a silence.
        EXPECT_LE(host.count, own.count + (loss > 0.1)) << loss;
        EXPECT_GE(host.count, own.count - 3) << loss;
        // Over an awful line his landings hardly show between such jumps.
        EXPECT_GE(other.count, frames == 60 ? own.count - 1 : own.count / 2) << loss;
    }
}

// On a busy machine not everything is read at once.
void hear_all(FalsePlayer& player) {
    // Ends when 10 milliseconds bring nothing new. exchange() hands back the old size and keeps
    // the present one: with sizes 0, 5, 5 the loop listens twice and then stops.
    for (size_t before = SIZE_MAX; std::exchange(before, player.heard.size()) != player.heard.size();) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        player.listen();
    }
}

TEST(MovementRelay, SendsNoMoreThanIsNeeded) {
    SessionGames games(1);
    games.open_host();
    FalseGuest guest(5);
    ASSERT_EQ(guest.visit(games), NetworkProtocol::NONE);
    const auto lists_in = [&](double seconds, double frame) {
        guest.heard.clear();
        // Fractions like 1/60 do not add up exactly, so a remainder below 1e-9 must not run one
        // frame more.
        for (double left = seconds; left > 1e-9; left -= frame) games.step(frame);
        hear_all(guest);
        return double(guest.count(Call::RECEIVE_MOVEMENT_SNAPSHOTS));
    };
    // 20 lists a second give 60 in 3 seconds. With frames of 0.1 there are only 30 chances, and a
    // missed one is not made up.
    EXPECT_NEAR(lists_in(3, 1.0 / 60), 60, 1);
    EXPECT_NEAR(lists_in(3, 0.1), 30, 1); // never two in a frame

    // Now the same game leaves its own session and joins a false host, which counts what a guest
    // sends.
    FalseHost host(games, 6);
    NetworkSession& session = games[0].session;
    session.disconnect_session();
    session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    session.join_direct(format("127.0.0.1:%d", host.port()));
    ASSERT_TRUE(games.run_until([&] {
        host.listen();
        return session.is_joined_client();
    }));
    const auto inputs_in = [&](double seconds, double frame) {
        host.heard.clear();
        for (double left = seconds; left > 1e-9; left -= frame) games.step(frame);
        hear_all(host);
        return double(host.count(Call::SUBMIT_MOVEMENT_INPUT));
    };
    // 30 inputs a second make 90, while frames of 0.05 allow only 60, one for each.
    EXPECT_NEAR(inputs_in(3, 1.0 / 60), 90, 1);
    EXPECT_NEAR(inputs_in(3, 0.05), 60, 1);
    host.heard.clear();
    // This one goes out at once, outside the rhythm and without a frame.
    session.submit_neutral_local_movement();
    hear_all(host);
    EXPECT_EQ(host.count(Call::SUBMIT_MOVEMENT_INPUT), 1u);
}

TEST(MovementRelay, ActsOnlyOnSoundInput) {
    SessionGames games(1);
    games.open_host();
    FalseGuest guest(5);
    ASSERT_EQ(guest.visit(games), NetworkProtocol::NONE);
    int64_t sequence = 0;
    const auto is_taken = [&](std::string_view key, const Value& value, double patience) {
        // A complete input in which one entry is then changed. The number rises with each try, and
        // the avatar's snapshot gives back the last number that was taken, so equality means that
        // this very input got through.
        Dictionary input{{"sequence", ++sequence}, {"axis", List{0.0, 0.0}}, {"camera_yaw", 0},
                         {"jump", false},          {"sprint", false},        {"sneak", false},
                         {"slow_walk", false}};
        input.set(key, value);
        guest.say(NetworkPeer::HOST, Call::SUBMIT_MOVEMENT_INPUT, {input},
                  NetworkProtocol::MOVEMENT_INPUT_CHANNEL);
        const Player& avatar = *games[0].spawn_service.get_avatar(2);
        return games.run_until([&] { return avatar.make_network_snapshot(2).acknowledged_input == sequence; },
                               patience);
    };
    // An unknown entry does no harm, and "sitting" may be left out but must be a bool. 1.01 on an
    // axis still passes, 1.02 does not.
    const std::pair<const char*, Value> sound[] = {
        {"axis", List{1.0, 1.01}}, {"camera_yaw", 628.3}, {"sitting", true}, {"something", "else"}};
    for (const auto& [key, value] : sound) EXPECT_TRUE(is_taken(key, value, 5)) << key;
    const std::pair<const char*, Value> wrong[] = {
        {"sequence", 1000.0}, {"axis", List{1.02, 0.0}}, {"axis", List{0.0, -1.02}},
        {"axis", List{0.0}},  {"axis", List{NAN, 0}},    {"axis", 1},
        {"camera_yaw", 700},  {"camera_yaw", INFINITY},  {"jump", 1},
        {"sprint", nullptr},  {"sneak", "yes"},          {"slow_walk", 0},
        {"sitting", 1}};
    for (const auto& [key, value] : wrong) EXPECT_FALSE(is_taken(key, value, 0.05)) << key;
    // Sound input is still taken after all the wrong ones, in spite of the gap in the numbers.
    EXPECT_TRUE(is_taken("yaw", -628.3, 5));
    EXPECT_FALSE(is_taken("yaw", -629, 0.05));
    EXPECT_FALSE(is_taken("yaw", NAN, 0.05));
}

TEST(MovementRelay, TheHostPutsPlayersAshoreForEverybody) {
    SessionGames games(3);
    games.meet();
    Words asked;
    games[0].session.remote_recovery_requested.connect([&](int peer, const Vec3& place) {
        asked.push_back(format("%d at %d", peer, int(place.x)));
        games[0].spawn_service.get_avatar(peer)->place_at({.position = {30, 0, 0}});
        games[0].session.publish_authoritative_teleport(peer);
    });
    // A place that is not finite is not passed on, so the host hears only of 5.
    games[1].session.request_safe_respawn({INFINITY, 0, 0});
    games[1].session.request_safe_respawn({5, 0, 0});
    games.run(0.1);
    games[0].session.request_safe_respawn({6, 0, 0});
    EXPECT_EQ(asked, (Words{"2 at 5", "1 at 6"}));
    games.run(0.1);
    for (size_t i = 0; i < 3; ++i)
        for (const int peer : {1, 2}) EXPECT_NEAR(games[i].place_of(peer).x, 30, 0.1) << peer << " in " << i;

    // What the host told before is still on its way, and must not pull him back.
    games.set_line({.delay = 0.1, .jitter = 0.15});
    games[1].hold(key_of('w'));
    games.run(1);
    int leaps = 0;
    for (int i = 0; i < 600; ++i) {
        if (i % 60 == 0) {
            // The place changes between 60 and 30 once a second, ten times in all. A late message
            // with the old place would cause extra leaps, and a lost order would leave fewer.
            games[0].spawn_service.get_avatar(2)->place_at({.position = {i % 120 ? 30 : 60, 0, 0}});
            games[0].session.publish_authoritative_teleport(2);
        }
        const float before = games[1].place_of(2).x;
        games.step();
        if (std::abs(games[1].place_of(2).x - before) > 5) ++leaps;
    }
    EXPECT_EQ(leaps, 10);
}

TEST(MovementRelay, OneRescueAtATimeIsShown) {
    SessionGames games(3);
    games.meet();
    std::vector<Words> shown(3);
    for (size_t i = 0; i < 3; ++i)
        games[i].session.remote_recovery_presentation_changed.connect(
            [&, i](const NetworkSession::RecoveryPresentation& rescue) {
                shown[i].push_back(
                    format("%d %s %s", rescue.peer_id, rescue.active ? "begins" : "ends", rescue.attempt_id));
            });
    NetworkSession& guest = games[1].session;
    // B is ignored while A runs, and so is its end. An empty id and one of 97 characters are
    // refused, which leaves A and C.
    for (const auto& [active, attempt] :
         std::initializer_list<std::pair<bool, std::string>>{{true, "A"},
                                                             {true, "B"},
                                                             {false, "B"},
                                                             {false, "A"},
                                                             {true, ""},
                                                             {true, std::string(97, 'x')},
                                                             {true, "C"}})
        guest.request_recovery_presentation(active, attempt);
    games.run(0.1);
    // C of player 2 is still running: the limit of one rescue holds for each player, not for the
    // whole game.
    games[0].session.request_recovery_presentation(true, "D");
    games.run(0.1);
    const Words expected{"2 begins A", "2 ends A", "2 begins C", "1 begins D"};
    for (size_t i = 0; i < 3; ++i) EXPECT_EQ(shown[i], expected) << i;

    // Whoever leaves in the middle of a rescue cannot end it himself, so his going must end it for
    // the others.
    guest.disconnect_session();
    games.run(0.1);
    EXPECT_EQ(shown[0].back(), "2 ends C");
    EXPECT_EQ(shown[2].back(), "2 ends C");
    // Here the host itself goes, and the remaining guest has to see the end of D all the same.
    games.end(0);
    games.run(0.1);
    EXPECT_EQ(shown[2].back(), "1 ends D");
}

} // namespace
