/*
 * Plays network games between up to three sessions in one program, over UDP sockets of this
 * machine. SessionGames holds the sessions and notes what each one tells its player: state
 * numbers, status texts and errors. A test acts on a session, lets time pass with run so that the
 * others can react, and compares the notes, which take_heard hands over and clears. The host is
 * peer 1, and guests are numbered from 2 as they join. A failed session begins nothing new until
 * reset_failure or disconnect_session has brought it back to state 0.
 */
#include "tests/network/SessionGames.h"

namespace {

using S = NetworkSession;
using Words = std::vector<std::string>;

TEST(NetworkSession, HostsOnTheFirstFreePortAndOpensWhenAsked) {
    SessionGames games(2);
    NetworkSession& host = games[0].session;
    std::vector<std::pair<int, int>> counts;
    std::vector<bool> openness;
    // Both listeners are connected before hosting starts, or they would miss the first count of 1
    // / 8 and the first "not open".
    host.peer_count_changed.connect([&](int players, int most) { counts.emplace_back(players, most); });
    host.host_openness_changed.connect([&](bool is_open) { openness.push_back(is_open); });

    // Port 0 lets the system choose a free port. The socket keeps it occupied, so the host has to
    // move on: if 50000 is taken, it ends up on 50001 or later, within 100 attempts.
    const UdpSocket taken = *UdpSocket::open(0);
    ASSERT_TRUE(host.start_private_host(taken.port(), 100));
    const int port = host.get_host_port();
    EXPECT_GT(port, taken.port());
    EXPECT_EQ(games[0].take_heard(), (Words{"state 1", "Starting private game...", "state 2",
                                            format("Private game • UDP %d", port)}));
    EXPECT_EQ(counts, (std::vector<std::pair<int, int>>{{1, 8}}));
    EXPECT_EQ(host.get_current_route_display(), format("UDP *:%d", port));
    EXPECT_EQ(host.get_local_peer_id(), 1);
    EXPECT_EQ(host.get_session_id().size(), 32u);
    EXPECT_TRUE(host.is_host() && !host.is_open_host());
    // A private host counts chat among the server's capabilities but jobs only among those of peer
    // 1, itself. A guest who has joined is told yes for the server's jobs too, see
    // PlayersComeAndGo.
    EXPECT_TRUE(host.supports_server_capability(NetworkProtocol::CHAT_CAPABILITY) &&
                !host.supports_server_capability(NetworkProtocol::JOBS_CAPABILITY) &&
                host.peer_supports_capability(1, NetworkProtocol::JOBS_CAPABILITY));

    // Whoever plays can't begin another game, and nobody comes into a private one.
    EXPECT_FALSE(host.start_private_host(port + 1, 100) || host.join_direct("127.0.0.1"));
    // The refused guest gets an error, while the host's player hears nothing of the attempt.
    EXPECT_FALSE(games.join(1));
    EXPECT_EQ(games[1].heard.back(),
              "error: Could not connect. The server may be private, unavailable, or unreachable.");
    EXPECT_TRUE(games[0].take_heard().empty());

    EXPECT_TRUE(host.set_host_open(true));
    // Opening an open game succeeds and is announced again, so listeners must bear the same news
    // twice.
    EXPECT_TRUE(host.set_host_open(true));
    EXPECT_TRUE(host.set_host_open(false));
    const std::string open = format("Open game • UDP %d • 1 / 8 players", port);
    EXPECT_EQ(games[0].take_heard(), (Words{"state 3", open, "state 3", open, "state 2",
                                            format("Private game • UDP %d • 1 / 8 players", port)}));
    EXPECT_EQ(openness, (std::vector<bool>{false, true, true, false}));
    host.disconnect_session("Returned to title.");
    EXPECT_EQ(games[0].take_heard(), (Words{"state 8", "Disconnecting...", "state 0", "Returned to title."}));
    // Player count, peer ID and port are all back to 0; one sum checks the three.
    EXPECT_EQ(host.get_player_count() + host.get_local_peer_id() + host.get_host_port(), 0);
    // Without a game, disconnecting is silent and opening is refused.
    host.disconnect_session();
    EXPECT_FALSE(host.set_host_open(true));
    EXPECT_TRUE(games[0].heard.empty());
}

TEST(NetworkSession, SaysWhyItCantBegin) {
    SessionGames games(1);
    NetworkSession& session = games[0].session;
    // The socket must live until the end of the test to keep the port occupied. Hosting from 65535
    // with 16 attempts then fails, and the message shows that the range is cut off at 65535
    // instead of running on to 65550.
    const std::optional<UdpSocket> last = UdpSocket::open(65535); // or somebody else has it
    // Port and attempts are captured by value, because the returned function is called later, in
    // the loop, when these parameters are gone.
    const auto host = [&](int port, int attempts) {
        return [&session, port, attempts] { return session.start_private_host(port, attempts); };
    };
    const auto join = [&](const char* address) {
        return [&session, address] { return session.join_direct(address); };
    };
    // Zero attempts get the same message as a bad port. The unclosed bracket fails as an address,
    // while "no..such.host" is read as a host name, gets port 7777 added and fails only at
    // connecting.
    const std::pair<std::function<bool()>, const char*> cases[] = {
        {host(0, 1), "The hosting port must be from 1 to 65535."},
        {host(65536, 1), "The hosting port must be from 1 to 65535."},
        {host(7777, 0), "The hosting port must be from 1 to 65535."},
        {host(65535, 16), "Could not start a private game on UDP ports 65535–65535."},
        {join("[::1"), "The IPv6 address is missing a closing bracket."},
        {join("no..such.host"), "Unable to connect to no..such.host:7777."},
    };
    for (const auto& [begin, message] : cases) {
        EXPECT_FALSE(begin()) << message;
        EXPECT_EQ(session.state, S::CONNECTION_FAILED) << message;
        EXPECT_EQ(games[0].take_heard().back(), std::string("error: ") + message);
        EXPECT_FALSE(begin()) << message; // not before the player has seen it
        EXPECT_TRUE(games[0].heard.empty()) << message;
        session.reset_failure();
        EXPECT_EQ(games[0].take_heard(), (Words{"state 0", "Ready for a direct connection."}));
    }
}

TEST(NetworkSession, GivesUpOnASilentHostAndWhenThePlayerDoes) {
    SessionGames games(1);
    NetworkSession& session = games[0].session;
    // Somebody has to hold the port without answering. With no socket there, the system could
    // report the port as unreachable, and the join might not last until its time limit.
    const UdpSocket silent = *UdpSocket::open(0, "127.0.0.1");
    const std::string address = format("127.0.0.1:%d", silent.port());
    ASSERT_TRUE(session.join_direct(address));
    // 9.9 seconds and then 0.2 more enclose a limit of ten: nothing but the first news before it,
    // the failure right after it.
    games.run(9.9);
    EXPECT_EQ(games[0].take_heard(), (Words{"state 4", format("Connecting to %s...", address)}));
    games.run(0.2);
    EXPECT_EQ(games[0].take_heard(),
              (Words{"state 9", "Connection timed out.", "error: Connection timed out."}));
    EXPECT_EQ(session.get_current_endpoint()->normalized_display, address); // to be marked as failed
    // From a failure it goes straight to state 0, without the "Disconnecting..." a running game
    // shows.
    session.disconnect_session("Never mind.");
    EXPECT_EQ(games[0].take_heard(), (Words{"state 0", "Never mind."}));

    session.join_direct(address);
    games.take_heard_by_all();
    session.cancel_connection();
    // The second cancel must add nothing, and the second that passes afterwards shows that no
    // timeout follows either.
    session.cancel_connection();
    games.run(1);
    EXPECT_EQ(games[0].take_heard(),
              (Words{"state 0", "Connection cancelled.", "error: Connection cancelled."}));

    // A listener may begin anew from inside the bad news.
    Connection retry = session.connection_error.connect([&](const ConnectionFailure&) {
        // The listener first takes itself off, or another failure would call it again. The reset
        // has to come before hosting, since a failed session refuses to start.
        retry.disconnect();
        session.reset_failure();
        EXPECT_TRUE(session.start_private_host(22000, 1000));
    });
    session.join_direct(address);
    games.run(10.1);
    // The game begun inside the listener must outlast the rest of the failure's handling, which
    // could otherwise clear it away.
    EXPECT_TRUE(session.is_host());
    EXPECT_EQ(session.get_player_count(), 1);
}

TEST(NetworkSession, EveryGameBeginsAndEndsOnce) {
    SessionGames games(2);
    NetworkSession &host = games[0].session, &guest = games[1].session;
    Words news;
    guest.game_begun.connect([&] { news.push_back("begun"); });
    guest.game_over.connect([&] { news.push_back("over"); });
    const Words once{"begun", "over"};
    ASSERT_TRUE(guest.start_private_host(23000, 1000));
    // Opening and closing belong to the same game, so they add neither a beginning nor an end.
    for (const bool is_open : {true, false}) guest.set_host_open(is_open);
    guest.disconnect_session();
    EXPECT_EQ(std::exchange(news, {}), once);

    games.open_host();
    host.set_host_open(false);
    EXPECT_FALSE(games.join(1));
    guest.reset_failure();
    // A join that never got in still reports "over", with no "begun" before it. Listeners of
    // game_over can't rely on having seen a beginning.
    EXPECT_EQ(std::exchange(news, {}), Words{"over"});

    host.set_host_open(true);
    // The guest leaves, is kicked, or loses the host. The host's own end must come last, since
    // nobody could join after it.
    const std::function<void()> ends[] = {
        [&] { guest.disconnect_session(); },
        [&] {
            host.kick_authenticated_peer(guest.get_local_peer_id(), guest.get_local_identity_fingerprint());
        },
        [&] { host.disconnect_session(); }};
    for (const auto& end : ends) {
        ASSERT_TRUE(games.join(1));
        end();
        // A guest who leaves is out at once, but a kick or the host's departure has to reach him
        // over the network first, hence the wait.
        ASSERT_TRUE(games.run_until([&] { return !guest.is_gameplay_session_active(); }, 15));
        guest.disconnect_session(); // from the bad news
        // Leaves time for a late second "over", which would spoil the comparison.
        games.run(1);
        EXPECT_EQ(std::exchange(news, {}), once);
    }
}

TEST(NetworkSession, PlayersComeAndGo) {
    SessionGames games(3);
    // Set before hosting, so that this limit replaces the usual 8 in the counts and in what guests
    // are told.
    games[0].session.session_max_players = 4;
    games.open_host();
    Words news;
    games[0].session.peer_authenticated.connect(
        [&](int peer, const std::string& name) { news.push_back(format("%d is %s", peer, name)); });
    games[0].session.peer_identity_observed.connect(
        [&](int peer, const std::string& status) { news.push_back(format("%d: %s", peer, status)); });
    std::vector<std::pair<int, int>> counts;
    games[1].session.peer_count_changed.connect(
        [&](int players, int most) { counts.emplace_back(players, most); });
    ASSERT_TRUE(games.join(1) && games.join(2));
    games.run(0.1);
    EXPECT_EQ(news, (Words{"2: New identity", "2 is Player 2", "3: New identity", "3 is Player 3"}));
    // The first guest hears of two players twice around his own joining, then of the third.
    EXPECT_EQ(counts, (std::vector<std::pair<int, int>>{{2, 4}, {2, 4}, {3, 4}}));
    EXPECT_EQ(games[1].heard.back(), "Connected • 2 / 4 players");
    EXPECT_EQ(games[1].session.get_session_id(), games[0].session.get_session_id());
    const ServerHello& server = games[2].session.get_last_server_metadata();
    // The count in the server's greeting already includes the guest who receives it: host, first
    // guest and himself.
    EXPECT_TRUE(server.server_display_name == "Kelpmoor" && server.protocol_version == 3 &&
                server.player_count == 3 && server.max_players == 4);
    for (size_t i = 0; i < 3; ++i)
        for (int peer = 1; peer <= 3; ++peer) {
            const std::shared_ptr<PeerRecord> record = games[i].session.get_peer_record(peer);
            // Stops the test when a record is missing, as the next lines read through the pointer.
            ASSERT_TRUE(record) << peer << " in game " << i;
            EXPECT_EQ(record->display_name, format("Player %d", peer));
            EXPECT_TRUE(record->identity_authenticated);
        }
    EXPECT_TRUE(games[0].session.peer_supports_capability(2, NetworkProtocol::JOBS_CAPABILITY));
    EXPECT_TRUE(games[1].session.supports_server_capability(NetworkProtocol::JOBS_CAPABILITY));
    // Round trips need some time to be measured. A guest then has a figure for himself and 0 for
    // the host, but -1, meaning none, for another guest.
    games.run(1.2);
    EXPECT_GE(games[0].session.get_peer_rtt_ms(2), 0);
    EXPECT_GE(games[1].session.get_peer_rtt_ms(2), 0);
    EXPECT_EQ(games[1].session.get_peer_rtt_ms(3), -1);
    EXPECT_EQ(games[1].session.get_peer_rtt_ms(1), 0);

    std::vector<int> removed;
    games[1].session.peer_removed.connect([&](int peer) { removed.push_back(peer); });
    games[2].session.disconnect_session();
    games.run(0.1);
    EXPECT_EQ(removed, std::vector<int>{3});
    // Two players remain in each of the two games, hence 4.
    EXPECT_EQ(games[0].session.get_player_count() + games[1].session.get_player_count(), 4);
    EXPECT_EQ(games[1].spawn_service.get_avatar(3), nullptr);

    games.take_heard_by_all();
    games.end(0);
    games.run(0.1);
    EXPECT_EQ(games[1].take_heard(), (Words{"state 10", "The server connection was lost.",
                                            "error: The server connection was lost."}));
    // Losing the host ends the whole session in state 10; it isn't reported as the removal of
    // single peers, so the list still holds just the 3 from before.
    EXPECT_EQ(removed, std::vector<int>{3});
    EXPECT_EQ(games[1].session.get_player_count() + games[1].session.get_local_peer_id(), 0);
    EXPECT_FALSE(games[1].session.supports_server_capability(NetworkProtocol::CHAT_CAPABILITY));
}

TEST(NetworkSession, IsReachedByEveryKindOfAddress) {
    SessionGames games(2);
    games.open_host();
    NetworkSession& guest = games[1].session;
    // Answers the question about the host at once, from inside the signal, since no player is
    // there to do it.
    guest.server_trust_required.connect([&](const auto&...) { guest.resolve_server_trust(true); });
    // The second address also checks that capitals and spaces around host and port do no harm.
    std::vector<const char*> addresses{"127.0.0.1:%d", " LocalHost : %d "};
    if (UdpSocket::open(0, "::1")) addresses.push_back("[::1]:%d"); // not every machine has it
    for (const char* address : addresses) {
        guest.join_direct(format(address, games[0].session.get_host_port()));
        EXPECT_TRUE(games.run_until([&] { return guest.is_joined_client(); })) << address;
        guest.disconnect_session();
        games.run(0.1);
    }
}

TEST(NetworkSession, RemovedPlayersLearnWhy) {
    SessionGames games(3);
    games.meet();
    NetworkSession &host = games[0].session, &guest = games[1].session;
    const std::string fingerprint = guest.get_local_identity_fingerprint();
    // A kick needs the peer number and the fingerprint that belongs to it, so an outdated number
    // can't hit somebody else. The host can't remove himself, and a guest can remove nobody.
    EXPECT_FALSE(host.kick_authenticated_peer(2, games[2].session.get_local_identity_fingerprint()));
    EXPECT_FALSE(host.kick_authenticated_peer(1, host.get_local_identity_fingerprint()));
    EXPECT_FALSE(guest.kick_authenticated_peer(3, games[2].session.get_local_identity_fingerprint()));
    games.take_heard_by_all();
    // Each press is accepted, yet the guest is removed once. He hears the reason as an error
    // first, then with state 10 in place of "The server connection was lost."
    for (int presses = 0; presses < 10; ++presses) EXPECT_TRUE(host.kick_authenticated_peer(2, fingerprint));
    games.run(0.5);
    EXPECT_EQ(games[1].take_heard(),
              (Words{"error: You were removed by the host.", "state 10", "You were removed by the host.",
                     "error: You were removed by the host."}));
    EXPECT_EQ(games[2].session.get_player_count(), 2);

    // Who is thrown out but leaves by himself doesn't hear it again when another host is lost.
    guest.reset_failure();
    ASSERT_TRUE(games.join(1));
    // Asked for again, because he may have got another number on coming back.
    const int peer = guest.get_local_peer_id();
    EXPECT_TRUE(host.kick_authenticated_peer(peer, fingerprint));
    // Long enough for the notice to arrive; then he leaves before the host has finished with him.
    // The reason must be forgotten by the next join, or the lost host would be reported as a
    // removal.
    games.run(0.1);
    guest.disconnect_session();
    games.run(0.3);
    ASSERT_TRUE(games.join(1));
    games.end(0);
    games.run(0.1);
    EXPECT_EQ(games[1].heard.back(), "error: The server connection was lost.");
}

// The others hear of a new name with a signature, or else the host could change it.
TEST(NetworkSession, NamesAndLooksAreChangedOnlyByTheirOwners) {
    SessionGames games(3);
    games.open_host();
    ASSERT_TRUE(games.join(1));
    Dictionary look = games[1].session.looks().default_snapshot();
    look.set("scale", 1.25);
    games[1].session.set_local_appearance_snapshot(look);
    // His own record changes at once, before any time has passed.
    EXPECT_EQ(games[1].session.get_peer_record(2)->appearance_snapshot, look);
    EXPECT_TRUE(games[1].session.update_local_display_name("  Ann "));
    EXPECT_TRUE(games[0].session.update_local_display_name("Bo"));
    // Spaces around a name are cut off, as with Ann, but a tab inside it makes the name refused.
    EXPECT_FALSE(games[0].session.update_local_display_name("B\to"));
    games.run(0.1);
    ASSERT_TRUE(games.join(2));
    games.run(0.1);
    const auto names = [&](size_t game) {
        std::string all;
        for (const int peer : {1, 2}) all += games[game].session.get_peer_record(peer)->display_name + " ";
        return all;
    };
    // The host knows both new names. The first guest knows his own but still calls the host Player
    // 1, and the one who joined after the changes gets both old names.
    EXPECT_EQ(names(0), "Bo Ann ");
    EXPECT_EQ(names(1), "Player 1 Ann ");
    EXPECT_EQ(names(2), "Player 1 Player 2 ");

    Words heard;
    games[0].session.peer_display_name_changed.connect(
        [&](int peer, const std::string& name) { heard.push_back(format("%d %s", peer, name)); });
    games[0].session.peer_profile_changed.connect([&](const PeerProfile& profile) {
        heard.push_back(
            format("%d %s %d", profile.peer_id, profile.display_name, profile.appearance == look));
    });
    // An accepted profile is announced twice, first the name and then the whole profile; the final
    // 1 says that the look matches. An unknown peer, an empty name and an empty look are refused
    // without any news.
    EXPECT_TRUE(games[0].session.apply_canonical_profile(3, "Cy", look));
    EXPECT_FALSE(games[0].session.apply_canonical_profile(9, "Cy", look));
    EXPECT_FALSE(games[0].session.apply_canonical_profile(3, "", look));
    EXPECT_FALSE(games[0].session.apply_canonical_profile(3, "Cy", Dictionary()));
    EXPECT_EQ(heard, (Words{"3 Cy", "3 Cy 1"}));
}

TEST(NetworkSession, StatementsAreBelievedOnlyFromWhoMadeThem) {
    SessionGames games(3);
    games.meet();
    NetworkSession &host = games[0].session, &ann = games[1].session, &bo = games[2].session;
    const List fields{"hello", 5};
    const Bytes letter = ann.sign_local_action("mail", fields), rule = host.sign_host_action("chat", fields);
    EXPECT_TRUE(bo.verify_peer_action(2, "mail", fields, letter));
    EXPECT_TRUE(host.verify_peer_action(2, "mail", fields, letter));
    // Each line changes one thing about the letter: the writer, the kind of action, a field (6 for
    // 5), or a peer number nobody has.
    EXPECT_FALSE(bo.verify_peer_action(3, "mail", fields, letter) ||
                 bo.verify_peer_action(2, "chat", fields, letter) ||
                 bo.verify_peer_action(2, "mail", {"hello", 6}, letter) ||
                 bo.verify_peer_action(9, "mail", fields, letter));
    for (const NetworkSession* session : {&host, &ann, &bo}) {
        EXPECT_TRUE(session->verify_host_action("chat", fields, rule));
        EXPECT_FALSE(session->verify_host_action("chat", fields, letter));
        // Games are known by the host_identity of whoever runs them, which is kept apart from his
        // player_identity.
        EXPECT_EQ(session->get_host_identity_fingerprint(), games[0].host_identity.fingerprint);
    }
    // A guest can't speak for the host: he gets an empty signature.
    EXPECT_TRUE(bo.sign_host_action("chat", fields).empty());

    // A letter still counts when its writer has left, but not in another game.
    const std::string fingerprint = ann.get_local_identity_fingerprint(),
                      key = games[1].player_identity.public_pem;
    ann.disconnect_session();
    games.run(0.1);
    // Peer number 2 went with its player, so the letter can no longer be checked by number.
    // Fingerprint and key are remembered as a pair until the session ends; the same fingerprint
    // with another key is refused.
    EXPECT_FALSE(bo.verify_peer_action(2, "mail", fields, letter));
    EXPECT_TRUE(bo.matches_authenticated_session_identity(fingerprint, key));
    EXPECT_FALSE(bo.matches_authenticated_session_identity(fingerprint, games[0].player_identity.public_pem));
    bo.disconnect_session();
    // Leaving clears what was remembered, the host's fingerprint included.
    EXPECT_FALSE(bo.matches_authenticated_session_identity(fingerprint, key));
    EXPECT_EQ(bo.get_host_identity_fingerprint(), "");
}

} // namespace
