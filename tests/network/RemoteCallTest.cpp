/*
 * Tests remote calls and the connections beneath them, from whole games down to single datagrams.
 * Many tests add the same node with RemoteCall members to the games of a TestGames, connect them,
 * send something, let frames pass and look at what the nodes have recorded. Others set up a bare
 * host and approach it with peers that belong to no game, or with sockets that send bytes of their
 * own. Those peers and sockets aren't driven by the games' frames, so the tests must receive for
 * them by hand.
 */
#include <thread>

#include "tests/network/Knocker.h"
#include "tests/network/TestGames.h"
#include "tests/ResidentMemory.h"

#include "engine/network/RemoteCall.h"

namespace {

// Says numbered words to the host and hears what comes back.
struct Speaker : Node {
    enum class Call { SAY = 1, TELL, SHOUT, SHOW };

    // senders and heard grow together: entry i of one belongs to entry i of the other.
    std::vector<int> senders;
    std::vector<int64_t> heard, told, shouted;
    std::vector<size_t> shown;

    void say_numbers(int64_t first, int64_t last) {
        for (int64_t i = first; i <= last; ++i) say.ask_host("number", i);
    }

    void on_said(int sender, const std::string& word, int64_t number) {
        EXPECT_EQ(word, "number");
        senders.push_back(sender);
        heard.push_back(number);
    }
    void on_told(int, int number) { told.push_back(number); }
    void on_shout(int, int64_t number, const Bytes&) { shouted.push_back(number); }
    void on_shown(int, const Bytes& picture) { shown.push_back(picture.size()); }

    // So large that the tests with a Speaker don't reach it; otherwise they would measure the
    // budget instead of the line.
    static constexpr Budget MUCH{1e6, 1e6};
    RemoteCall<std::string, int64_t> say{this, Call::SAY, FROM_PLAYERS, &Speaker::on_said, {}, MUCH};
    RemoteCall<int> tell{this, Call::TELL, FROM_HOST, &Speaker::on_told};
    // Shouts may get lost, but one that arrives late must not come after a newer one. The test on
    // a bad line relies on both.
    RemoteCall<int64_t, Bytes> shout{this, Call::SHOUT, FROM_PLAYERS, &Speaker::on_shout, {3, UNRELIABLE},
                                     MUCH};
    // Pictures have a channel of their own, so that a short tell can overtake a large one.
    RemoteCall<Bytes> show{this, Call::SHOW, FROM_HOST, &Speaker::on_shown, {7}};
};

// Adds the speakers before connecting, so that both ends have the node when the first call comes.
// Its operator[] hides the one of TestGames, which is why tests write games.TestGames::operator[]
// when they need the game itself.
struct Speakers : TestGames {
    explicit Speakers(int count) : TestGames(count) {
        for (Instance* game : all()) speakers.push_back(&game->root().add_new<Speaker>("speaker"));
        connect();
    }
    Speaker& operator[](size_t index) { return *speakers[index]; }
    std::vector<Speaker*> speakers;
};

// Both ends are included: numbers(4, 4) holds just 4. If first is greater than last, the result is
// empty.
std::vector<int64_t> numbers(int64_t first, int64_t last) {
    std::vector<int64_t> result;
    for (int64_t i = first; i <= last; ++i) result.push_back(i);
    return result;
}

// A full stream on a good but long line, begun when the connection is already ten minutes old.
TEST(RemoteCall, CarriesMuchAfterALongTime) {
    Speakers games(2);
    games.set_line({.delay = 0.075});
    games.run(620);
    constexpr size_t FRAMES = 600, EACH = 10;
    for (size_t frame = 0; frame < FRAMES; ++frame) {
        // Ten pictures of 700 bytes are 7 kB a frame and 4.2 MB after 600 frames. The half second
        // afterwards is for those still on their way.
        for (size_t i = 0; i < EACH; ++i) games[0].show.to(2, Bytes(700));
        games.step();
    }
    games.run(0.5);
    EXPECT_EQ(games[1].shown.size(), FRAMES * EACH);
}

TEST(RemoteCall, RunsInTheOtherGameOnlyAndLearnsWhoCalled) {
    Speakers games(3);
    games[0].say.ask_host("number", 4); // but a host may ask itself
    EXPECT_EQ(games[0].heard, numbers(4, 4));
    games[2].say.ask_host("number", 5);
    games[0].say.to(1, "number", 6); // never on the caller
    games[1].tell.to_all(7);         // only a host speaks to all
    games[1].say.to(3, "number", 8); // clients don't know each other
    games[0].tell.answer(3, 9);
    games[0].tell.to(2, 10);
    games.run(0.5);
    EXPECT_EQ(games[0].heard, numbers(4, 5));
    // The host hears itself as 1 and the third game as 3. The 6 it sent to itself with to() isn't
    // there, nor is the 8 from one client to another.
    EXPECT_EQ(games[0].senders, (std::vector<int>{1, 3}));
    // The 7 that a client told to all has reached nobody, so the host's 10 stands alone here.
    EXPECT_EQ(games[1].told, numbers(10, 10));
    EXPECT_EQ(games[2].told, numbers(9, 9));
    EXPECT_TRUE(games[1].heard.empty() && games[2].heard.empty());
}

TEST(RemoteCall, SurvivesABadLine) {
    Speakers games(3);
    games.set_line({.loss = 0.1, .doubling = 0.1, .delay = 0.15, .jitter = 0.05});
    for (int64_t i = 0; i < 300; ++i) {
        games[1].say_numbers(i, i);
        games[2].shout.ask_host(i, Bytes(size_t(i * 10))); // up to three datagrams
        games.step();
    }
    ASSERT_TRUE(games.run_until([&] { return games[0].heard.size() == 300; }, 5));
    EXPECT_EQ(games[0].heard, numbers(0, 299));
    // The longest shouts need three datagrams, and with a loss of 0.1 all three arrive in about
    // 0.9³ = 73 of 100 cases. A hundred out of 300 leaves room for those dropped as too old.
    EXPECT_GT(games[0].shouted.size(), 100u);
    // With less_equal a repeated number counts as unsorted too, so this also finds a shout that
    // was delivered twice.
    EXPECT_TRUE(std::ranges::is_sorted(games[0].shouted, std::ranges::less_equal()))
        << "an old one came after a new one";
    // Two ways of 150 ms make 300, and jitter and waiting for the next frame add to it. Anything
    // from 100 to 600 passes.
    EXPECT_NEAR(games.TestGames::operator[](1).network().peer()->round_trip_ms(1), 350, 250);
}

TEST(RemoteCall, ALargeMessageDoesNotHoldUpTheOthers) {
    Speakers games(2);
    games.set_line({.delay = 0.02});
    games[0].show.to_all(Bytes(2'000'000));
    games.step();
    // Sent after the picture, yet it must arrive within a second, while the picture is still
    // incomplete.
    games[0].tell.to_all(1);
    ASSERT_TRUE(games.run_until([&] { return !games[1].told.empty(); }, 1));
    EXPECT_TRUE(games[1].shown.empty());
    ASSERT_TRUE(games.run_until([&] { return !games[1].shown.empty(); }, 20));
    EXPECT_EQ(games[1].shown, std::vector<size_t>{2'000'000});
}

// A drawing of two megabytes for a peer far away. What is said on the same channel meanwhile must not wait
// long.
TEST(RemoteCall, MuchGoesAsFastAsTheLineCarriesIt) {
    constexpr size_t PIECE = 700, PIECES = 3000;
    for (const auto& [loss, most_seconds] : {std::pair(0.0, 15), {0.01, 60}, {0.05, 200}}) {
        Speakers games(2);
        games.set_line({.loss = loss, .delay = 0.075});
        const std::vector<size_t>& shown = games[1].shown;
        size_t sent = 0, most_behind = 0;
        const auto send_and_see = [&] {
            // Sends just as much as has_room() allows in a frame. That keeps the queue short, and
            // with it the wait of whatever is said next on this channel.
            for (; sent < PIECES && games[0].show.has_room(2); ++sent) games[0].show.to(2, Bytes(PIECE));
            // What was sent but hasn't been heard yet, in bytes. The limit below allows 71 pieces,
            // since 71 * 700 is 49'700.
            most_behind = std::max(most_behind, (sent - shown.size()) * PIECE);
            return shown.size() == PIECES;
        };
        EXPECT_TRUE(games.run_until(send_and_see, most_seconds)) << loss;
        EXPECT_LT(most_behind, 50'000u) << loss;
    }
}

TEST(RemoteCall, APulledCableIsForgivenForAWhile) {
    Speakers games(3);
    std::vector<int> gone;
    games.TestGames::operator[](0).network().peer_disconnected.connect(
        [&](int peer) { gone.push_back(peer); });
    bool host_is_gone = false;
    games.TestGames::operator[](1).network().host_disconnected.connect([&] { host_is_gone = true; });

    games.line(1).set_cut(true);
    games[1].say_numbers(1, 50);
    // Eight seconds of silence must not end the connection. The fifty numbers said meanwhile are
    // kept and arrive complete and in order once the line is back.
    games.run(8);
    games.line(1).set_cut(false);
    EXPECT_TRUE(games.run_until([&] { return games[0].heard == numbers(1, 50); }, 2));
    EXPECT_TRUE(gone.empty() && !host_is_gone);

    games.line(1).set_cut(true);
    // Eleven seconds are too long, and both sides must notice it on their own, since no goodbye
    // gets through the cut line.
    games.run(11);
    EXPECT_EQ(gone, std::vector<int>{2});
    EXPECT_TRUE(host_is_gone);

    // Game 2 is peer 3. Because it says goodbye, the host knows within 0.1 s instead of waiting
    // for the silence to grow too long.
    games.end(2); // says goodbye
    games.run(0.1);
    EXPECT_EQ(gone, (std::vector<int>{2, 3}));
}

// Sends whatever it likes to a host, from an address of its own.
struct Stranger {
    Stranger(int port) : host(*UdpAddress::find("127.0.0.1", port)) {}
    // The first word of whoever wants to connect.
    static std::vector<uint8_t> hello(uint8_t number = 1) {
        return {1, 0, 0, 0, 0, 1, 0, 0, 20, 1, 2, 3, number, 0, 1, 0, 0, 0, 11, 0, 11, 5, 6, 7, 8};
    }
    // Port 0 lets the system choose a free one, so strangers that exist at the same time differ in
    // their ports.
    UdpSocket socket = *UdpSocket::open(0, "127.0.0.1");
    UdpAddress host;
};

// Whoever walks to the shop and buys something there while his line stalls must have arrived at the host's.
TEST(RemoteCall, WhatWasHeldUpComesAfterNewsOfItsSender) {
    Speakers games(2);
    games.set_line({.delay = 0.03});
    int64_t frame = 0;
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            // An unreliable shout in one frame of four plays the part of news about where the
            // sender is. Its number is the frame, so it can be compared with asked.
            if (++frame % 4 == 0) games[1].shout.ask_host(frame, {});
            games.step();
        }
    };
    // A hundred lengths of stall, from 20 to 119 frames, move the end of the cut to different
    // moments between two attempts to send again.
    for (int stall = 20; stall < 120; ++stall) {
        run(60);
        games.line(1).set_cut(true);
        run(stall / 2);
        const int64_t asked = frame;
        // Said in the middle of the cut, so it can't arrive before the line is back.
        games[1].say.ask_host("number", asked);
        run(stall / 2);
        games.line(1).set_cut(false);
        const auto is_heard = [&] { return !games[0].heard.empty() && games[0].heard.back() == asked; };
        // Goes on frame by frame and stops as soon as the word is heard, so that the check sees
        // the shouts known at that moment and not those that follow.
        for (int i = 0; i < 180 && !is_heard(); ++i) run(1);
        // A shout with a number above asked was sent after the word. If it is here already, the
        // host didn't act on the word with older news.
        EXPECT_TRUE(is_heard() && games[0].shouted.back() > asked) << stall;
    }
}

TEST(Network, GoesOnWhileStrangersSendRubbish) {
    Speakers games(2);
    const NetworkPeer& host = *games.TestGames::operator[](0).network().peer();
    // A fixed seed sends the same rubbish in each run, so a failure can be repeated.
    Random random(3);
    std::vector<Stranger> strangers;
    for (int i = 0; i < 20; ++i) strangers.emplace_back(host.port());
    for (int round = 0; round < 100; ++round) {
        for (const Stranger& stranger : strangers) {
            // First words that are never followed by a second, and noise that begins like ours.
            std::vector<uint8_t> hello = Stranger::hello(uint8_t(round + 1));
            stranger.socket.send(stranger.host, hello);
            std::vector<uint8_t> noise(size_t(random.integer(0, 1400)));
            for (uint8_t& byte : noise) byte = uint8_t(random.next());
            if (!noise.empty()) noise[0] = uint8_t(random.integer(0, 3));
            stranger.socket.send(stranger.host, noise);
            // Changes up to six bytes of a proper first word. The index starts at 1, so the first
            // byte stays and the datagram still begins like a real one.
            for (int i = random.integer(1, 6); i > 0; --i)
                hello[size_t(random.integer(1, hello.size() - 1))] = uint8_t(random.next());
            stranger.socket.send(stranger.host, hello);
        }
        games[1].say_numbers(round, round);
        games.step();
    }
    // The real guest's hundred numbers must arrive once and in order, and below no stranger may
    // have become a peer.
    EXPECT_TRUE(games.run_until([&] { return games[0].heard == numbers(0, 99); }, 2));
    EXPECT_EQ(host.peers(), std::vector<int>{2});
}

TEST(RemoteCall, AHostAnswersNobodyMoreOftenThanItsBudgetAllows) {
    struct Office : Node {
        int asked = 0;
        void on_asked(int) { ++asked; }
        RemoteCall<> ask{this, 1, FROM_PLAYERS, &Office::on_asked, {}, {.at_once = 5, .per_second = 2}};
    };
    TestGames games(3);
    std::vector<Office*> offices;
    for (Instance* game : games.all()) offices.push_back(&game->root().add_new<Office>("office"));
    games.connect();
    for (int i = 0; i < 300; ++i) offices[1]->ask.ask_host();
    games.run(1);
    // Five at once and two more during the second make 7 at most; 5 to 7 pass. Calls beyond that
    // are dropped and not kept for later.
    EXPECT_NEAR(offices[0]->asked, 6, 1);
    offices[2]->ask.ask_host(); // one who asks much takes nothing from another
    games.run(0.2);
    EXPECT_NEAR(offices[0]->asked, 7, 1);
    // Ten seconds would earn 20 calls, but no more than 5 are saved up. The five that follow are
    // all heard, which also shows that nothing is left of the 300.
    games.run(10);
    offices[0]->asked = 0;
    for (int i = 0; i < 5; ++i) offices[1]->ask.ask_host();
    games.run(0.2);
    EXPECT_EQ(offices[0]->asked, 5);
}

TEST(RemoteCall, NobodyTakesMoreOfAFrameThanHisShare) {
    struct Reader : Node {
        std::map<int, int> read, last; // by client
        void on_letter(int sender, int number, const Value&) {
            // Numbers from one sender must rise. A new sender starts from the map's 0, which is
            // why letters are numbered from 1.
            EXPECT_GT(number, std::exchange(last[sender], number));
            ++read[sender];
        }
        // The budget is generous so that the share of a frame sets the limit here.
        RemoteCall<int, Value> send{this, 1, FROM_PLAYERS, &Reader::on_letter, {}, {1000, 1000}};
    };
    TestGames games(3);
    std::vector<Reader*> readers;
    for (Instance* game : games.all()) readers.push_back(&game->root().add_new<Reader>("reader"));
    games.connect();
    auto& read = readers[0]->read;
    const Value letter = std::string(1000, 'x');
    for (int i = 1; i <= 50; ++i) readers[1]->send.ask_host(i, letter);
    readers[2]->send.ask_host(1, letter);
    for (int frame = 0, before = 0; frame < 60; ++frame) {
        games.step();
        // At most five letters of one sender are read in a frame, so his fifty take ten frames or
        // more.
        EXPECT_LE(read[2], before + 5);
        before = read[2];
        if (frame == 5) {
            EXPECT_EQ(read[3], 1); // at once, whoever else writes
        }
    }
    EXPECT_EQ(read[2], 50);

    // What is short but made of much, and what never ends, isn't read at all.
    readers[1]->send.ask_host(51, List(50'000, 1));
    games.run(1);
    EXPECT_EQ(read[2], 50);
    for (int i = 51; i <= 1000; ++i) readers[1]->send.ask_host(i, letter);
    games.run(1);
    // Five letters a frame for 60 frames would be 300 on top of the 50 already read; most of the
    // 950 must still be unread.
    EXPECT_LT(read[2], 400);
}

TEST(Network, KeepsStrangersApartUntilTheyAreAdmitted) {
    struct Door : Node {
        enum class Call { KNOCK = 1, ASK, ANSWER, NEWS, LIST };
        std::vector<std::string> heard;
        void on_knock(int) { heard.push_back("knock"); }
        void on_ask(int) { heard.push_back("ask"); }
        void on_answer(int) { heard.push_back("answer"); }
        void on_news(int) { heard.push_back("news"); }
        RemoteCall<> knock{this, Call::KNOCK, FROM_STRANGERS, &Door::on_knock};
        RemoteCall<> ask{this, Call::ASK, FROM_PLAYERS, &Door::on_ask};
        RemoteCall<> answer{this, Call::ANSWER, FROM_NEW_HOST, &Door::on_answer};
        // On a channel of its own, so that an answer sent after the news can be heard while they
        // wait.
        RemoteCall<> news{this, Call::NEWS, FROM_HOST, &Door::on_news, {8}};
    };
    using Words = std::vector<std::string>;
    TestGames games(3);
    std::vector<Door*> doors;
    for (Instance* game : games.all()) doors.push_back(&game->root().add_new<Door>("door"));
    games.connect(TestGames::AS_STRANGERS);
    doors[1]->ask.ask_host();
    doors[1]->knock.ask_host();
    doors[0]->news.to_all();
    games.run(0.2);
    // The ask came first but is dropped, because a stranger may do no more than knock.
    EXPECT_EQ(doors[0]->heard, (Words{"knock"}));

    // Admitting is done by each side for itself. From here on the host speaks to 2 as to a player,
    // while the client still treats the host as new.
    games[0].network().admit(2);
    doors[0]->news.to_all();
    doors[0]->answer.to(2);
    games.run(0.2);
    EXPECT_EQ(doors[1]->heard, (Words{"answer"})); // the news wait until the client is ready for them
    games[1].network().admit(NetworkPeer::HOST);
    games.step();
    // A single step is enough, as the news were already waiting at the client. There is one and
    // not two: what was told to all before the admission isn't made up for.
    EXPECT_EQ(doors[1]->heard, (Words{"answer", "news"}));
    EXPECT_TRUE(doors[2]->heard.empty());
}

// Before he is admitted and afterwards. What the guest has no time for stays with the host.
TEST(Network, AHostWhoSaysTooMuchHoldsUpNoFrame) {
    struct Listener : Node {
        std::vector<int64_t> heard;
        size_t before = 0, most_at_once = 0;
        Listener() { set_frame_enabled(true); }
        void on_frame(double) override {
            // Counts what came since the frame before: with before at 100 and 160 heard, it is 60.
            most_at_once = std::max(most_at_once, heard.size() - std::exchange(before, heard.size()));
        }
        void on_told(int, int64_t number, const Bytes&) {
            heard.push_back(number);
            // Makes hearing costly: 4000 messages take at least 0.8 s, so a guest who heard all
            // that has arrived at once would stand still for many frames.
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        RemoteCall<int64_t, Bytes> tell{this, 1, FROM_HOST, &Listener::on_told};
    };
    TestGames games(2);
    std::vector<Listener*> listeners;
    for (Instance* game : games.all()) listeners.push_back(&game->root().add_new<Listener>("listener"));
    games.connect(TestGames::AS_STRANGERS);
    const auto tell = [&](int64_t first, int64_t last) {
        for (int64_t i = first; i <= last; ++i) listeners[0]->tell.to(2, i, Bytes(100));
        games.run(0.8);
    };
    tell(1, 1000);
    games[1].network().admit(NetworkPeer::HOST);
    tell(1001, 4000);
    // The guest is behind by now, and the backlog has to lie with the host instead of piling up in
    // the guest's memory.
    EXPECT_GT(games[0].network().peer()->bytes_on_way(2, {}), 100'000u);
    EXPECT_TRUE(games.run_until([&] { return listeners[1]->heard.size() == 4000; }));
    EXPECT_EQ(listeners[1]->heard, numbers(1, 4000));
    // At 0.2 ms each, a hundred messages would already take 20 ms of one frame.
    EXPECT_LT(listeners[1]->most_at_once, 100u);
}

TEST(Network, TurnsClientsAwayWhenItIsClosedOrFull) {
    TestGames games(4);
    games.connect();
    const std::shared_ptr<NetworkPeer> host = games[0].network().peer();
    Network& late = games[3].network();
    std::string result;
    late.connection_failed.connect([&] { result = "failed"; });
    late.host_connected.connect([&] { result = "connected"; });
    const auto try_to_come = [&] {
        // An empty result means that neither signal has come yet, so the last attempt's word must
        // go first. If nothing happens within two seconds, it stays empty and the comparison
        // fails.
        result.clear();
        late.set_peer(NetworkPeer::connect(games.stack(), "localhost", host->port()));
        games.run_until([&] { return !result.empty(); }, 2);
        return result;
    };
    EXPECT_EQ(try_to_come(), "connected");
    host->set_refusing(true);
    EXPECT_EQ(try_to_come(), "failed");
    host->set_refusing(false);
    EXPECT_EQ(try_to_come(), "connected");
    // The late client was 4 at first and 5 on the first attempt. The refused one used up no id, so
    // the last is 6.
    EXPECT_EQ(host->peers(), (std::vector<int>{2, 3, 6})); // no id is given twice
}

// A host with twenty places.
struct Entrance : TestGames {
    // The member host is already set when this body runs, although it is declared further down.
    Entrance() : TestGames(1) { (*this)[0].network().set_peer(host); }

    // The guest belongs to no game, so it must receive by hand in each frame. It comes back after
    // its first event, whatever that is, or when run_until() gives up; callers have to check
    // whether it is in.
    std::shared_ptr<NetworkPeer> let_in(const char* address) {
        const auto guest = NetworkPeer::connect(stack(), address, host->port());
        run_until([&] {
            guest->receive();
            return guest->next_event().has_value();
        });
        return guest;
    }

    const std::shared_ptr<NetworkPeer> host = NetworkPeer::host(stack(), 0, 20);
};

TEST(Network, ACrowdOfStrangersKeepsNobodyOut) {
    Entrance entrance;
    const bool has_ipv6 = UdpSocket::open(0, "::1").has_value();
    // These two and the first 18 of the crowd fill the twenty places, so the other 12 can come in
    // only if somebody else goes.
    const auto known = entrance.let_in("127.0.0.1"),
               waiting = entrance.let_in(has_ipv6 ? "::1" : "127.0.0.1");
    entrance[0].network().admit(known->id());
    std::vector<std::shared_ptr<NetworkPeer>> crowd;
    for (int i = 0; i < 30; ++i) crowd.push_back(entrance.let_in("127.0.0.1"));
    EXPECT_EQ(entrance.host->peers().size(), 20u);
    EXPECT_TRUE(entrance.host->has_peer(known->id()));
    // Not yet admitted, he may be pushed out by others from his own address. From another address,
    // which needs IPv6 here, he must keep his place.
    EXPECT_EQ(entrance.host->has_peer(waiting->id()), has_ipv6);
    EXPECT_TRUE(entrance.host->has_peer(crowd.back()->id()));
}

// Each was a player once and goes on speaking, but takes nothing of what is still on its way to him.
TEST(Network, WhoeverIsSentAwayGivesHisPlaceUp) {
    Entrance entrance;
    std::deque<Knocker> clinging;
    for (int i = 0; i < 20; ++i) {
        Knocker& one = clinging.emplace_back(entrance.host->port(), "127.0.0.1");
        ASSERT_TRUE(entrance.run_until([&] {
            one.listen();
            // Entering takes several exchanges, so this is called once a frame: greet until the
            // host has answered, then enter until he is in.
            if (!one.is_in()) one.is_greeted() ? one.enter() : one.greet();
            return one.is_in();
        }));
        const int id = entrance.host->peers().back();
        entrance[0].network().admit(id);
        // A megabyte can't have arrived when the next line sends him away, so the host still has
        // something to deliver at that moment.
        entrance.host->send(id, {}, Bytes(1 << 20));
        entrance.host->disconnect_peer(id);
    }
    // Twenty have come before, as many as there are places. A guest gets an id only if theirs are
    // free again.
    EXPECT_NE(entrance.let_in("127.0.0.1")->id(), 0);
    // Eleven seconds of frames in which they keep talking. Their talk must not keep the old
    // connections alive.
    for (int frame = 0; frame < 11 * 60; ++frame) {
        for (Knocker& one : clinging) one.say(Bytes{1});
        entrance.step();
    }
    for (Knocker& one : clinging) one.listen();
    EXPECT_EQ(std::ranges::count_if(clinging, &Knocker::is_in), 0);
}

TEST(Network, WhoeverIsSentAwayLearnsWhyOnAStalledLine) {
    struct Door : Node {
        std::string heard;
        void on_reason(int, const std::string& reason) { heard = reason; }
        RemoteCall<std::string> give_reason{this, 1, FROM_HOST, &Door::on_reason};
    };
    TestGames games(2);
    std::vector<Door*> doors;
    for (Instance* game : games.all()) doors.push_back(&game->root().add_new<Door>("door"));
    games.connect();
    games.line(1).set_cut(true);
    // The reason is still waiting behind the cut when the host ends the connection. Ending it must
    // let what was said before go out first.
    doors[0]->give_reason.to(2, "You snore.");
    games[0].network().peer()->disconnect_peer(2);
    // Seven seconds, less than the eight that a connection survives in the test of the pulled
    // cable.
    games.run(7);
    games.line(1).set_cut(false);
    games.run(2);
    EXPECT_EQ(doors[1]->heard, "You snore.");
    EXPECT_TRUE(games[1].network().peer()->peers().empty());
}

// Somebody starts anew in the very moment in which his last connection ends.
TEST(Network, TakesNobodyForWhoeverCameBefore) {
    Entrance entrance;
    const Stranger stranger(entrance.host->port());
    // His second word is the middle of the host's answer to the first.
    const auto say_first = [&](uint8_t number) {
        constexpr size_t HEADER = 5, TAG = 9, COOKIE = 25;
        constexpr uint8_t ANSWER = 2, SECOND = 10;
        stranger.socket.send(stranger.host, Stranger::hello(number));
        entrance.step();
        std::array<uint8_t, 2048> heard{};
        UdpAddress from;
        // Skips other datagrams until the answer is found, and ends as well when nothing more is
        // there.
        while (heard[HEADER] != ANSWER && stranger.socket.receive(heard, from)) {
        }
        // The second word is built in place, starting at COOKIE - HEADER = 20: a first byte of 1,
        // then the four bytes of the tag copied from 9 to 24 - 3 = 21, then the part at 25,
        // renamed to SECOND. The two bytes at COOKIE + 2 hold its length, the higher one first,
        // and so tell where the copy ends.
        std::copy_n(&heard[TAG], 4, &heard[COOKIE - 4]);
        heard[COOKIE - HEADER] = 1, heard[COOKIE] = SECOND, heard[COOKIE + 1] = 0;
        return Bytes(&heard[COOKIE - HEADER], &heard[COOKIE + (heard[COOKIE + 2] << 8 | heard[COOKIE + 3])]);
    };
    const Bytes second = say_first(1);
    stranger.socket.send(stranger.host, second);
    entrance.step();
    EXPECT_EQ(entrance.host->peers(), std::vector<int>{2});
    const Bytes again = say_first(2);
    // The end of the old connection, under its tag, and the second word of the new one are sent
    // without a step in between, so the host finds both in the same frame.
    stranger.socket.send(stranger.host, Bytes{1, second[1], second[2], second[3], second[4], 6, 0, 0, 4});
    stranger.socket.send(stranger.host, again);
    entrance.step();
    const auto guest = entrance.let_in("127.0.0.1");
    // Just the guest let in afterwards may be listed; nothing of the stranger may remain under the
    // old id.
    EXPECT_EQ(entrance.host->peers(), std::vector<int>{guest->id()});
}

// Also when another has ended before him in the same process.
TEST(Network, NoHostGrowsByWhoeverKnocks) {
    for (const char* host : {"first", "second"}) {
        Entrance entrance;
        std::deque<Knocker> strangers;
        for (int i = 1; i <= 4; ++i) strangers.emplace_back(entrance.host->port(), format("127.0.0.%d", i));
        // Measured once the host and the sockets exist, so that only what the greetings cost is
        // counted.
        const double before = resident_memory();
        for (int frame = 0; frame < 300; ++frame) {
            for (Knocker& one : strangers)
                for (int i = 0; i < 24; ++i) one.greet();
            entrance.step();
            for (Knocker& one : strangers) one.listen();
        }
        EXPECT_LT(resident_memory() - before, 2) << host;
    }
}

TEST(Network, AFloodOfFirstWordsCostsAHostFewAnswers) {
    Entrance entrance;
    const Stranger stranger(entrance.host->port());
    for (int i = 0; i < 200; ++i) stranger.socket.send(stranger.host, Stranger::hello());
    entrance.step();
    std::array<uint8_t, 2048> answer;
    UdpAddress from;
    int answers = 0;
    while (stranger.socket.receive(answer, from)) ++answers;
    // Some answers must come, or a host that ignores everybody would pass as well.
    EXPECT_TRUE(answers > 0 && answers < 50) << answers;
}

// Whoever has come through the door is heard however many crowd before it, long before he is trusted.
TEST(Network, AFloodAtTheDoorDrownsNobodyInside) {
    Entrance entrance;
    const auto guest = entrance.let_in("127.0.0.1");
    // Takes away the events of the guest's arrival, so that an event seen later must come from
    // what he says.
    while (entrance.host->next_event()) {
    }
    const Stranger stranger(entrance.host->port());
    bool is_heard = false;
    for (int frame = 0; frame < 10; ++frame) {
        for (int i = 0; i < 6000; ++i) stranger.socket.send(stranger.host, Stranger::hello());
        // He speaks once, behind the first 6000 greetings, and has ten frames to be heard.
        if (frame == 0) guest->send(NetworkPeer::HOST, {}, Bytes{1});
        entrance.host->receive();
        is_heard |= entrance.host->next_event().has_value();
    }
    EXPECT_TRUE(is_heard);
}

TEST(Network, GoesOnWhileANameIsLookedUp) {
    Entrance entrance;
    TestGames other_platform(1); // whose library is the same
    Network& guest = other_platform[0].network();
    std::string result;
    guest.host_connected.connect([&] { result = "connected"; });
    guest.connection_failed.connect([&] { result = "failed"; });
    for (const auto& [name, expected] : {std::pair("localhost", "connected"), {"no..such.host", "failed"}}) {
        result.clear();
        guest.set_peer(NetworkPeer::connect(other_platform.stack(), name, entrance.host->port(), 0));
        // In this case there is no peer that could report the failure later, so the result is set
        // here or the loop would wait in vain.
        if (!guest.peer()) result = "failed"; // so quickly was it found out
        EXPECT_TRUE(other_platform.run_until(
            [&] {
                // other_platform moves just its own games, so the host has to be stepped here to
                // answer.
                entrance.step();
                return !result.empty();
            },
            1000));
        EXPECT_EQ(result, expected) << name;
    }
}

// A greeting holds no secret: whoever knows where somebody plays can send one under his address.
TEST(RemoteCall, NobodyIsCutOffByAGreetingInHisName) {
    TestGames games(1);
    const auto host = NetworkPeer::host(games.stack(), 0, 4, "127.0.0.1");
    // The guest connects to entrance, and whatever arrives there goes on to the host from exit. To
    // the host, exit is therefore the guest's address, and the test can send from it in his name.
    const UdpSocket entrance = *UdpSocket::open(0, "127.0.0.1"), exit = *UdpSocket::open(0, "127.0.0.1");
    const UdpAddress door = *UdpAddress::find("127.0.0.1", host->port());
    const auto guest = NetworkPeer::connect(games.stack(), "127.0.0.1", entrance.port());
    UdpAddress own, from;
    const auto run = [&] {
        std::array<uint8_t, 2048> datagram;
        for (int frame = 0; frame < 30; ++frame) {
            // Also learns the guest's address into own, which the way back below needs.
            while (const auto length = entrance.receive(datagram, own))
                exit.send(door, std::span(datagram).first(*length));
            while (const auto length = exit.receive(datagram, from))
                entrance.send(own, std::span(datagram).first(*length));
            games.step(), host->receive(), guest->receive();
        }
        // Both sides must still know each other: the host has one peer, and the guest has his
        // host.
        return host->peers().size() == 1 && guest->has_peer(NetworkPeer::HOST);
    };
    ASSERT_TRUE(run());
    // Without a tag, a window, streams there, streams back.
    for (const auto& [first, end] : {std::pair(9, 13), {13, 17}, {17, 19}, {19, 21}}) {
        Bytes greeting{1, 0, 0, 0, 0, 1, 0, 0, 20, 9, 9, 9, 9, 0, 8, 0, 0, 0, 11, 0, 11, 0, 0, 0, 1};
        // Clears the bytes from first up to but not including end, 9 to 12 in the first round. The
        // greeting is made anew each time, so the other fields are whole.
        std::fill(greeting.begin() + first, greeting.begin() + end, uint8_t(0));
        exit.send(door, greeting);
        EXPECT_TRUE(run()) << "byte " << first;
    }
}

} // namespace
