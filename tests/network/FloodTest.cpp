#include "game/fishing/CastingRules.h"
#include "game/network/chat/NetworkChatService.h"
#include "tests/network/Knocker.h"
#include "tests/network/TestIdentities.h"
#include "tests/network/Vandal.h"
#include "tests/play/Angler.h"

namespace {

#if defined(__SANITIZE_THREAD__) || defined(__SANITIZE_ADDRESS__)
constexpr double MOST_HOST_MS = 15; // as everything takes up to three times as long
#else
constexpr double MOST_HOST_MS = 5;
#endif

// Pours before every frame of the games.
struct Flood : Node {
    explicit Flood(std::function<void()> flood) : pour(std::move(flood)) { set_frame_enabled(true); }
    void on_frame(double) override { pour(); }
    std::function<void()> pour;
};

// Six at once, each with all that his line carries and each in his own way, and strangers at the door. The
// host's frames stay short, and an honest guest comes, walks, talks and fishes as ever.
TEST(Flood, VandalsHoldUpNobody) {
    WholeGames games(2);
    ASSERT_TRUE(games[0].session.set_host_open(true));
    games[0].get<CastingRules>().bite_wait_multiplier = 0.02;
    std::vector<std::unique_ptr<Vandal>> vandals;
    for (size_t identity = 2; identity < 8; ++identity) {
        vandals.push_back(std::make_unique<Vandal>(identity));
        ASSERT_EQ(vandals.back()->visit(games, games[0].session), NetworkProtocol::NONE);
    }
    const auto host_ms = [&] {
        constexpr int FRAMES = 100;
        double sum = 0;
        for (int i = 0; i < FRAMES; ++i) {
            games.step();
            sum += games.host_ms();
        }
        return sum / FRAMES;
    };
    Flood& flood = games[1].instance.root().add_new<Flood>("Flood", [&] {
        for (const auto& vandal : vandals) vandal->listen();
    });
    const double calm = host_ms();

    const Bytes request = Vandal::message(Call::SUBMIT_SAFE_RESPAWN_REQUEST, {1});
    for (const auto& vandal : vandals) vandal->messages = {request};
    vandals[0]->pieces_in_packet = 40;
    vandals[1]->messages = {Bytes(50'000, 1)};
    vandals[1]->pieces_in_packet = 2;
    vandals[1]->piece_bytes = 600;
    const UdpSocket stranger = *UdpSocket::open(0, "127.0.0.2");
    const UdpAddress door = *UdpAddress::find("127.0.0.1", games[0].session.get_host_port());
    flood.pour = [&] {
        constexpr int PACKETS = 600;
        for (const size_t number : {0, 1}) vandals[number]->send_messages(PACKETS / 20);
        for (const size_t number : {2, 3}) vandals[number]->send_messages(PACKETS);
        vandals[4]->repeat(PACKETS);
        vandals[5]->send_loose(request, PACKETS);
        const Bytes hello{1, 0, 0, 0, 0, 1, 0, 0, 20, 1, 2, 3, 4, 0, 1, 0, 0, 0, 11, 0, 11, 5, 6, 7, 8};
        for (int i = 0; i < PACKETS / 2; ++i) stranger.send(door, hello);
    };
    const auto is_quick = [&] { return host_ms() < 2 * calm + 4; };
    EXPECT_TRUE(is_quick() || is_quick()); // the machine may be busy for a moment

    games.join(1);
    Angler honest(games, 1);
    honest.go_to({4, 0.8f, 18.5f}, {5, 0, 30});
    EXPECT_LT(glm::distance(games[0].avatar(8)->world_position(), honest.player.world_position()), 0.5f);
    games[1].get<NetworkChatService>().send_local_message("hello");
    EXPECT_TRUE(games.run_until([&] {
        honest.act();
        return std::ranges::count(honest.heard, "fish on!") > 0;
    }));
    EXPECT_EQ(games[0].get<NetworkChatService>().get_history().back().body, "hello");
    EXPECT_EQ(games[0].session.get_player_count(), 8);
}

// Comes from another address, and says all that a stranger may, or nothing.
struct Loiterer : FalseGuest {
    Loiterer(const std::string& home, bool is_loud) : FalseGuest(2), home(home), is_loud(is_loud) {}
    int way_to(int host_port) override { return line.emplace(host_port, 1, home).port(); }
    void listen() override {
        line->step(0);
        FalseGuest::listen();
        line->step(0);
    }
    void meet(int host) override {
        for (int i = 0; i < 3 && is_loud; ++i)
            for (const Call call :
                 {Call::SUBMIT_IDENTITY_HELLO, Call::SUBMIT_CLIENT_IDENTITY_PROOF, Call::SUBMIT_CLIENT_HELLO})
                say(host, call, {std::string(15'000, 'x'), "more than was asked"});
    }
    std::string home;
    bool is_loud;
    std::optional<TestLine> line;
};

TEST(Flood, StrangersKeepNoFriendOut) {
    SessionGames games(2);
    games.open_host();
    std::deque<std::unique_ptr<Loiterer>> crowd;
    int frame = 0;
    games[1].instance.root().add_new<Flood>("Flood", [&] {
        if (const int count = ++frame / 4; frame % 4 == 0) {
            const bool is_loud = count % 2 == 0;
            const std::string home = is_loud ? "127.0.0.2" : format("127.0.1.%d", count % 250 + 1);
            crowd.push_back(std::make_unique<Loiterer>(home, is_loud));
            crowd.back()->visit(games, games[0].session, 0);
            if (crowd.size() > 30) crowd.pop_front();
        }
        for (const auto& one : crowd) one->listen();
    });
    games.run(5);
    const double start = games[0].instance.clock().seconds();
    EXPECT_TRUE(games.join(1));
    EXPECT_LT(games[0].instance.clock().seconds() - start, 2);
}

// Hundreds who come back whenever they are sent away.
struct Crowd {
    Crowd(int host_port, int count, bool lives_together) {
        for (int i = 0; i < count; ++i)
            all.emplace_back(host_port,
                             lives_together ? "127.0.0.1" : format("127.0.%d.%d", 1 + i / 250, 1 + i % 250));
    }
    void step() {
        constexpr size_t PAUSE = 10; // frames between two words of one
        for (size_t i = 0; i < all.size(); ++i) {
            Knocker& one = all[i];
            const bool was_in = one.is_in();
            if (one.listen() && was_in && comes_anew) one.leave();
            if (one.is_in() && !was_in && !word.empty()) one.say(word);
            if (!one.is_in() && ++frames % PAUSE == 0) one.is_greeted() ? one.enter() : one.greet();
        }
    }
    std::deque<Knocker> all;
    Bytes word;              // of each, once he is in
    bool comes_anew = false; // after each word
    size_t frames = 0;
};

Bytes hello_of(size_t identity) {
    return Vandal::message(
        Call::SUBMIT_IDENTITY_HELLO,
        {Entries<IdentityHello>::write({.public_key = TestIdentities::public_pem(identity),
                                        .fingerprint = TestIdentities::fingerprint(identity),
                                        .client_nonce = std::string(64, '5'),
                                        .attempt_id = std::string(32, 'a')})});
}

TEST(Flood, HundredsAtTheDoorKeepNoFriendOut) {
    struct Case {
        const char* who;
        int count;
        bool live_with_friend, greet;
    };
    for (const Case& crowd :
         std::initializer_list<Case>{{"silent ones from everywhere", 400, false, false},
                                     {"loud ones from everywhere", 400, false, true},
                                     {"loud ones at the friend's address", 250, true, true}}) {
        SessionGames games(2);
        games.set_line({.delay = 0.04});
        NetworkSession& host = games[0].session;
        host.transport_max_clients = 256; // as in a whole game
        Clock& clock = games[0].instance.clock();
        clock.set_unix_seconds(2'000'000'000);
        if (crowd.live_with_friend) // whom the host knows from an earlier game
            games[0].known_players.observe(games[1].player_identity.fingerprint, "Ann");
        games.run(2);
        games.open_host();
        Crowd strangers(host.get_host_port(), crowd.count, crowd.live_with_friend);
        if (crowd.greet) strangers.word = hello_of(5);
        double busy_ms = 0; // lately
        games[1].instance.root().add_new<Flood>("Flood", [&] {
            strangers.step();
            busy_ms += (games.host_ms() - busy_ms) / 60;
        });
        games.run(2);
        const double start = clock.seconds();
        EXPECT_TRUE(games.join(1)) << crowd.who;
        EXPECT_LT(clock.seconds() - start, 2) << crowd.who;
        // A busy machine may be slow for a moment, a host who does too much is so all the time.
        EXPECT_TRUE(games.run_until([&] { return busy_ms < MOST_HOST_MS; }, 5))
            << crowd.who << ", " << busy_ms << " ms";
    }
}

// Whoever has met a friend of the host can say that he is that friend.
TEST(Flood, FalseFriendsKeepNoNewOneOut) {
    for (const bool live_with_friend : {false, true}) {
        SessionGames games(2);
        games.set_line({.delay = 0.04});
        games[0].session.transport_max_clients = 256;
        games[0].instance.clock().set_unix_seconds(2'000'000'000);
        games[0].known_players.observe(TestIdentities::fingerprint(5), "Ann");
        games.run(2);
        games.open_host();
        Crowd liars(games[0].session.get_host_port(), 100, live_with_friend);
        liars.word = hello_of(5);
        liars.comes_anew = true;
        games[1].instance.root().add_new<Flood>("Flood", [&] { liars.step(); });
        games.run(4);
        EXPECT_TRUE(games.join(1)) << live_with_friend;
    }
}

// He has looked at whom he would trust, and thought better of it.
TEST(Flood, WhoeverHasFailedBeforeComesInThroughACrowdAllTheSame) {
    struct Case {
        const char* who;
        bool is_known, greet;
        int times;
        double seconds; // since the crowd came
    };
    for (const Case& one :
         std::initializer_list<Case>{{"a new friend through a silent crowd", false, false, 1, 4},
                                     {"a new friend through a loud one", false, true, 1, 1.5},
                                     {"a known friend through a loud one", true, true, 3, 1.5}}) {
        SessionGames games(2);
        games.set_line({.delay = 0.04});
        games[0].session.transport_max_clients = 256;
        games[0].instance.clock().set_unix_seconds(2'000'000'000);
        if (one.is_known) games[0].known_players.observe(games[1].player_identity.fingerprint, "Ann");
        games.run(2);
        games.open_host();
        for (int i = 0; i < one.times; ++i) {
            games[1].session.join_direct(games.address_for(1, games[0].session.get_host_port()));
            games.run(1);
            ASSERT_EQ(games[1].session.state, NetworkSession::VERIFYING_SERVER_IDENTITY);
            games[1].session.cancel_connection();
        }
        Crowd strangers(games[0].session.get_host_port(), 400, false);
        if (one.greet) strangers.word = hello_of(5);
        games[1].instance.root().add_new<Flood>("Flood", [&] { strangers.step(); });
        games.run(one.seconds);
        EXPECT_TRUE(games.join(1)) << one.who;
    }
}

// They stand at the door when the crowd comes, and take their time.
void think_while_a_crowd_knocks(const Bytes& word, double seconds) {
    SessionGames games(4);
    games.set_line({.delay = 0.04});
    games[0].session.transport_max_clients = 256;
    games.open_host();
    for (size_t i = 1; i < games.size(); ++i)
        games[i].session.join_direct(games.address_for(i, games[0].session.get_host_port()));
    games.run(1);
    Crowd strangers(games[0].session.get_host_port(), 400, false);
    strangers.word = word;
    games[0].instance.root().add_new<Flood>("Flood", [&] { strangers.step(); });
    games.run(seconds);
    for (size_t i = 1; i < games.size(); ++i) games[i].session.resolve_server_trust(true);
    EXPECT_TRUE(games.run_until([&] { return games[0].session.get_player_count() == 4; }, 2)) << word.size();
}

TEST(Flood, FriendsMayThinkAboutWhomTheyTrustWhileACrowdKnocks) {
    think_while_a_crowd_knocks({}, 5);
    think_while_a_crowd_knocks(hello_of(5), 10); // all of them are answered too
}

// Six a second, who stay: hardly more than friends who come together.
TEST(Flood, FriendsMayThinkWhileStrangersTrickleIn) {
    SessionGames games(5);
    games.open_host();
    const int door = games[0].session.get_host_port();
    std::deque<Knocker> strangers;
    int frame = 0;
    games[0].instance.root().add_new<Flood>("Flood", [&] {
        if (frame % 10 == 0) strangers.emplace_back(door, format("127.0.1.%d", frame / 10 + 1)).greet();
        strangers.back().listen();
        if (frame % 10 == 3) strangers.back().enter();
        if (frame % 10 == 6) strangers.back().say(hello_of(5));
        ++frame;
    });
    games.run(8);
    for (size_t i = 1; i < games.size(); ++i) games[i].session.join_direct(games.address_for(i, door));
    games.run(3);
    for (size_t i = 1; i < games.size(); ++i) games[i].session.resolve_server_trust(true);
    EXPECT_TRUE(games.run_until([&] { return games[0].session.get_player_count() == 5; }, 2));
}

// They always knock a moment before him, and there are more of them than places.
TEST(Flood, ACrowdAtTheFriendsOwnAddressIsNotAlwaysFirst) {
    SessionGames games(2);
    games.set_line({.delay = 0.04});
    games[0].session.transport_max_clients = 256;
    games[0].instance.clock().set_unix_seconds(2'000'000'000);
    games[0].known_players.observe(games[1].player_identity.fingerprint, "Ann");
    games.run(2);
    games.open_host();
    Crowd strangers(games[0].session.get_host_port(), 400, true);
    games[1].instance.root().add_new<Flood>("Flood", [&] { strangers.step(); });
    games.run(2);
    const auto try_again = [&] { return games[1].session.reset_failure(), games.join(1); };
    EXPECT_TRUE(games.join(1) || try_again());
}

TEST(Flood, EightFriendsOfOneHouseComeAtOnceThroughACrowd) {
    SessionGames games(9);
    games.set_line({.delay = 0.04});
    games[0].session.session_max_players = 9;
    games[0].session.transport_max_clients = 256;
    games.open_host();
    Crowd strangers(games[0].session.get_host_port(), 400, false);
    games[0].instance.root().add_new<Flood>("Flood", [&] { strangers.step(); });
    games.run(5);
    for (size_t i = 1; i < games.size(); ++i) {
        NetworkSession& guest = games[i].session;
        guest.server_trust_required.connect([&guest](const auto&...) { guest.resolve_server_trust(true); });
        guest.join_direct(games.address_for(i, games[0].session.get_host_port()));
    }
    EXPECT_TRUE(games.run_until([&] { return games[0].session.get_player_count() == 9; }, 2));
}

// A message is only cut where a packet is full. Putting thousands of crumbs together would hold up a frame.
TEST(Flood, WhoeverCutsHisMessagesIntoCrumbsIsNotHeard) {
    WholeGames games(1);
    ASSERT_TRUE(games[0].session.set_host_open(true));
    Vandal vandal(2);
    ASSERT_EQ(vandal.visit(games, games[0].session), NetworkProtocol::NONE);
    vandal.messages = {Bytes(50'000, 1)};
    vandal.pieces_in_packet = 50;
    vandal.piece_bytes = 1;
    EXPECT_TRUE(games.run_until(
        [&] { return vandal.send_messages(1), games[0].session.get_player_count() == 1; }, 15));
}

} // namespace
