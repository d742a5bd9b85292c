/*
 * Runs whole joins and checks who gets in, what he is told and what each side keeps. SessionGames
 * holds ordinary games and moves them on; FalseGuest and FalseHost speak the calls themselves, so
 * a test can change a record before it is signed, when the signature covers the change, or after
 * it, when it doesn't. A visit yields the rejection code, NONE for whoever is let in, or -1 if no
 * answer came in time. Nothing arrives unless the games run, hence the short runs between an act
 * and its check.
 */
#include "engine/core/Json.h"
#include "game/network/session/EndpointParser.h"
#include "tests/network/FalsePlayers.h"
#include "tests/network/TestIdentities.h"

namespace {

using Protocol = NetworkProtocol;
using Words = std::vector<std::string>;

// Makes a different value of the same kind, so that it passes a check of kinds and has to be
// caught by its content. "0ab" becomes "1ab", 7 becomes 8, and bytes keep their length with one
// bit flipped; empty text or bytes get one element. A list or dictionary becomes null instead.
Value changed(const Value& value) {
    if (const std::string* text = value.to_text())
        return text->empty() ? "x" : (text->front() == '0' ? "1" : "0") + text->substr(1);
    if (const Bytes* bytes = value.to_bytes()) {
        Bytes others = *bytes;
        if (others.empty()) return Bytes{1};
        others.back() ^= 1;
        return others;
    }
    if (value.to_integer()) return *value.to_integer() + 1;
    return nullptr;
}

TEST(SessionHandshake, ThePlayerDecidesAboutNewAndChangedHosts) {
    SessionGames games(2);
    NetworkSession& guest = games[1].session;
    Words questions;
    guest.server_trust_required.connect([&](const NetworkSession::TrustQuestion& question) {
        // Reads as expected, received and changed: a host seen for the first time has nothing
        // before the first bar and a 0 at the end.
        questions.push_back(format("%s|%s|%d", question.expected_fingerprint.substr(0, 4),
                                   question.received_fingerprint.substr(0, 4), question.is_changed));
    });
    games.open_host();
    const int port = games[0].session.get_host_port();
    const std::string address = games.address_for(1, port),
                      first = TestIdentities::fingerprint(9).substr(0, 4), // of the host
        other = TestIdentities::fingerprint(5).substr(0, 4);
    // Leaves whatever session there is, joins anew and waits until the player is either asked or
    // in. Old questions are cleared first, or the wait would end at once with the previous one.
    const auto ask = [&](const std::string& where) {
        guest.disconnect_session();
        questions.clear();
        EXPECT_TRUE(guest.join_direct(where));
        games.run_until([&] { return !questions.empty() || guest.is_joined_client(); });
        return questions.empty() ? std::string("joined") : questions[0];
    };

    EXPECT_EQ(ask(address), format("|%s|0", first));
    games.take_heard_by_all();
    guest.resolve_server_trust(false);
    // The first answer has ended the attempt, so this late one must do nothing: only the
    // cancellation is heard.
    guest.resolve_server_trust(true);
    EXPECT_EQ(games[1].take_heard(),
              (Words{"state 0", "Connection cancelled.", "error: Connection cancelled."}));

    // He may think about it for as long as the host waits.
    EXPECT_EQ(ask(address), format("|%s|0", first));
    // After 50 seconds the host is still waiting for the answer; after the 61 further down it has
    // given up.
    games.run(50);
    games.take_heard_by_all();
    guest.resolve_server_trust(true);
    ASSERT_TRUE(games.run_until([&] { return guest.is_joined_client(); }));
    EXPECT_EQ(games[1].take_heard(),
              (Words{"state 5", "Authenticating identity...", "state 7", "Connected • 2 / 8 players"}));
    // The answer was remembered for this address, so the same host isn't asked about again.
    EXPECT_EQ(ask(address), "joined");
    guest.disconnect_session();
    games.run(0.1);
    EXPECT_EQ(ask(games.address_for(1, port)), format("|%s|0", first)); // another way to the same host
    games.run(61);
    EXPECT_EQ(games[1].heard.back(), "error: The server rejected or ended authentication.");

    // At the known address somebody else answers.
    FalseHost impostor(games, 5);
    guest.disconnect_session();
    const ConnectionEndpoint endpoint = EndpointParser::parse(format("127.0.0.1:%d", impostor.port()));
    // The address is known with the key of identity 9, but the impostor answers with 5. That makes
    // the question one about a changed host, with both fingerprints in it.
    games[1].server_trust.trust(endpoint, TestIdentities::fingerprint(9));
    questions.clear();
    guest.join_direct(endpoint.normalized_display);
    games.run_until([&] {
        impostor.listen();
        return !questions.empty();
    });
    EXPECT_EQ(questions, (Words{format("%s|%s|1", first, other)}));
}

TEST(SessionHandshake, TurnsAwayWhoeverDoesNotBelong) {
    SessionGames games(2);
    // The host and the player in games[1] take two of the places, so exactly one is left for the
    // guests below.
    games[0].session.session_max_players = 3;
    games.meet();
    const std::string host = games[0].host_identity.fingerprint;
    games[0].host_bans.ban(host, TestIdentities::fingerprint(4), "Another name");
    // A ban belongs to the host that made it. Identity 5 is banned only under another host's
    // fingerprint and may come in here.
    games[0].host_bans.ban(std::string(64, 'f'), TestIdentities::fingerprint(5), "Banned elsewhere");

    // Identity 1 is the player who is already in and 0 the host's own player, so both count as
    // duplicates.
    FalseGuest banned(4), welcome(5), copy(1), host_itself(0);
    EXPECT_EQ(banned.visit(games), Protocol::BANNED);
    EXPECT_EQ(copy.visit(games), Protocol::DUPLICATE_IDENTITY);
    EXPECT_EQ(host_itself.visit(games), Protocol::DUPLICATE_IDENTITY);

    const auto visit_with = [&](Call where, std::string_view key, Value value) {
        FalseGuest guest(5);
        // The same change is made before and after signing, so the signed and the sent record
        // agree and the refusal is about the value itself.
        guest.before_signing = guest.after_signing = [&](Call call, Dictionary& record) {
            if (call == where) record.set(key, value);
        };
        return guest.visit(games);
    };
    EXPECT_EQ(visit_with(Call::SUBMIT_IDENTITY_HELLO, "protocol_version", 2), Protocol::PROTOCOL_MISMATCH);
    EXPECT_EQ(visit_with(Call::SUBMIT_CLIENT_HELLO, "capability_flags", List{"jobs_v1"}),
              Protocol::UNSUPPORTED_CLIENT);
    // A tab in the name is refused, but spaces around it are kept. The signature covers the exact
    // text, and a trimmed name would no longer fit it when the other players check it.
    for (const auto& [name, answer] : std::initializer_list<std::pair<std::string, int>>{
             {"Ann\tBo", Protocol::MALFORMED_HANDSHAKE}, {" Ann ", Protocol::NONE}}) {
        FalseGuest guest(5);
        guest.before_signing = [&](Call call, Dictionary& record) {
            if (call == Call::SUBMIT_CLIENT_HELLO) record.set("display_name", name);
        };
        EXPECT_EQ(guest.visit(games), answer) << name;
        games.run(0.2);
        if (answer != Protocol::NONE) continue;
        const int peer = games[1].session.get_authenticated_peer_ids().back();
        EXPECT_EQ(games[1].session.get_peer_record(peer)->display_name, name); // as he signed it
    }
    games.run(0.2);

    // Somebody else's key, and somebody else's words.
    FalseGuest thief(6);
    thief.after_signing = [](Call call, Dictionary& record) {
        if (call != Call::SUBMIT_IDENTITY_HELLO) return;
        // Key and fingerprint fit each other, but the proof is still signed with the key of
        // identity 6.
        record.set("public_key", TestIdentities::public_pem(5));
        record.set("fingerprint", TestIdentities::fingerprint(5));
    };
    EXPECT_EQ(thief.visit(games), Protocol::INVALID_IDENTITY_PROOF);
    std::optional<Dictionary> overheard;
    // The first round is an honest visit whose proof is written down. The second sends that proof
    // in place of its own; it is by the same player, but for an earlier attempt, and so it is
    // refused.
    for (const Protocol::RejectionCode answer : {Protocol::NONE, Protocol::INVALID_IDENTITY_PROOF}) {
        FalseGuest replayer(5);
        replayer.after_signing = [&](Call call, Dictionary& record) {
            if (call != Call::SUBMIT_CLIENT_IDENTITY_PROOF) return;
            if (overheard) record = *overheard;
            overheard = record;
        };
        EXPECT_EQ(replayer.visit(games), answer);
        replayer.leave();
        games.run(0.2);
    }

    EXPECT_EQ(welcome.visit(games), Protocol::NONE);
    // Host, games[1] and the welcome guest make three, which is the limit set above.
    EXPECT_EQ(FalseGuest(6).visit(games), Protocol::SERVER_FULL);
    welcome.leave();
    games.run(0.2);
    EXPECT_EQ(games[0].session.get_player_count(), 2);
    // Turning people away is ordinary work for a host and leaves no warnings in its log.
    EXPECT_EQ(games[0].instance.log().count(LogLevel::WARNING), 0u);
}

TEST(SessionHandshake, ABanClosesEveryDoorAtOnce) {
    SessionGames games(1);
    games.open_host();
    NetworkSession& host = games[0].session;
    FalseGuest second(5), inside(5), other(6);
    // These two stop before the last step until come_in is called. One of them has the same
    // identity as the guest inside, so the ban has to reach him both in the game and at the door.
    second.waits_at_the_door = other.waits_at_the_door = true;
    // Whoever waits gets no final answer, so his visit is given half a second and no more.
    second.visit(games, 0.5), other.visit(games, 0.5);
    ASSERT_EQ(inside.visit(games), Protocol::NONE);
    const std::string pest = TestIdentities::fingerprint(5);
    ASSERT_TRUE(games[0].host_bans.ban(games[0].host_identity.fingerprint, pest, "Guest"));
    // The guest inside came in last and stands at the end of the list.
    ASSERT_TRUE(host.kick_authenticated_peer(host.get_authenticated_peer_ids().back(), pest, true));
    games.run(0.5);
    EXPECT_EQ(games[0].instance.network().peer()->peers().size(), 1u); // the other one
    second.come_in(), other.come_in();
    games.run(0.5);
    second.listen();
    // He tries to go on after the ban, and the last thing he has heard is still the reason he was
    // sent away.
    EXPECT_EQ(second.heard.back().second["rejection_code"], Protocol::BANNED);
    ASSERT_EQ(host.get_player_count(), 2);
    EXPECT_EQ(host.get_peer_record(host.get_authenticated_peer_ids().back())->identity_fingerprint,
              TestIdentities::fingerprint(6));
}

TEST(SessionHandshake, NobodyComesInAfterTheGameWasClosed) {
    SessionGames games(1);
    games.open_host();
    FalseGuest guest(5);
    guest.waits_at_the_door = true;
    guest.visit(games, 0.5);
    // The guest has already begun when the host closes the game, so being open must be checked
    // again at his last step, not just when he knocks.
    ASSERT_TRUE(games[0].session.set_host_open(false));
    guest.come_in();
    games.run(0.2);
    guest.listen();
    EXPECT_EQ(guest.heard.back().second["rejection_code"], Protocol::SERVER_SHUTTING_DOWN);
    EXPECT_EQ(games[0].session.get_player_count(), 1);
}

// Whoever comes too often waits, and meanwhile proves himself a second time, as somebody else.
TEST(SessionHandshake, NobodyIsTwoPeopleAtTheDoor) {
    struct TwoFaced : FalseGuest {
        TwoFaced() : FalseGuest(5) {}
        // Greets again under another identity on the connection he already has, where a new visit
        // would be a new arrival.
        void turn_into(size_t other) {
            identity = other;
            greet();
        }
    };
    SessionGames games(1);
    games.open_host();
    TwoFaced guest;
    // Comes and goes until he is no longer let in at once; from then on the host makes him wait,
    // which is the state the test needs.
    while (guest.visit(games) == Protocol::NONE) {
        guest.leave();
        games.run(0.2);
    }
    guest.waits_at_the_door = true;
    guest.turn_into(6);
    NetworkSession& host = games[0].session;
    ASSERT_TRUE(games.run_until([&] { return guest.listen(), host.get_player_count() == 2; }, 15));
    const auto record = host.get_peer_record(host.get_authenticated_peer_ids().back());
    // Fingerprint and key in the record must belong to the same identity. A host that mixed the
    // first greeting with the second would keep a pair that doesn't match.
    EXPECT_TRUE(host.matches_authenticated_session_identity(record->identity_fingerprint,
                                                            record->identity_public_key));
}

// After a crash, or when the host's machine has slept.
TEST(SessionHandshake, WhoeverWasCutOffTakesHisPlaceAgain) {
    SessionGames games(2);
    games.open_host();
    ASSERT_TRUE(games.join(1));
    NetworkSession& host = games[0].session;
    // Half of everything is lost and the rest comes late, but something still arrives, so the
    // player in the game keeps his place.
    games.set_line({.loss = 0.5, .delay = 0.1, .jitter = 0.3});
    games.run(3);
    FalseGuest himself(1);                                         // on a line of his own
    EXPECT_EQ(himself.visit(games), Protocol::DUPLICATE_IDENTITY); // a bad line isn't a dead one

    // Somebody who only knows his key throws nobody out, however long he is silent.
    games.line(1).set_cut(true);
    games.run(3);
    FalseGuest thief(6);
    thief.after_signing = [](Call call, Dictionary& record) {
        if (call != Call::SUBMIT_IDENTITY_HELLO) return;
        record.set("public_key", TestIdentities::public_pem(1));
        record.set("fingerprint", TestIdentities::fingerprint(1));
    };
    // The old player is silent and his place could be taken, but only a valid proof may do that.
    // The claim alone leaves peer 2 where he is.
    EXPECT_EQ(thief.visit(games), Protocol::INVALID_IDENTITY_PROOF);
    EXPECT_TRUE(host.is_authenticated_peer(2));

    // With the right key the same claim succeeds: the old peer 2 is dropped in the same course,
    // and the count stays at 2 instead of rising to 3.
    EXPECT_EQ(himself.visit(games), Protocol::NONE);
    EXPECT_FALSE(host.is_authenticated_peer(2));
    EXPECT_EQ(host.get_player_count(), 2);
    himself.leave();
    games.run(0.5);
    games.set_line({});
    games[1].session.disconnect_session();
    ASSERT_TRUE(games.join(1));
    games.line(1).set_cut(true);
    // This time the line is cut just before he knocks, without the three seconds of silence from
    // above, and he gets in all the same.
    EXPECT_EQ(himself.visit(games), Protocol::NONE) << "he was quick";

    // He can't be here twice, in whatever order he knocks: his last attempt is the one that counts.
    himself.leave();
    games.run(11);
    FalseGuest first(1), second(1);
    first.waits_at_the_door = second.waits_at_the_door = true;
    first.visit(games, 0.5), second.visit(games, 0.5);
    first.come_in(), second.come_in();
    games.run(0.5);
    first.listen(), second.listen();
    // The first guest also comes in first, but the second knocked after him. So the first is
    // refused, and the second and the host make 2.
    EXPECT_EQ(first.heard.back().second["rejection_code"], Protocol::DUPLICATE_IDENTITY);
    EXPECT_EQ(host.get_player_count(), 2);
}

TEST(SessionHandshake, WhatWasSaidInOneGameIsNotAnsweredInTheNext) {
    SessionGames games(3);
    games.open_host();
    ASSERT_TRUE(games.join(1));
    FalseGuest twin(1); // waits for a moment
    // The host is still busy with him when its game ends, and -1 says that he has had no answer.
    EXPECT_EQ(twin.visit(games, 0.5), -1);
    games[0].session.disconnect_session();
    games.open_host();
    FalseGuest first(5); // so that the next one gets the number that the twin had
    first.says_only_hello = true;
    first.visit(games, 0.1);
    NetworkSession& friendly = games[2].session;
    friendly.join_direct(games.address_for(2, games[0].session.get_host_port()));
    // Anything left over from the old game would reach the friend in this time, because he now has
    // the number it was meant for.
    games.run(3); // he looks at whom he trusts
    friendly.resolve_server_trust(true);
    EXPECT_TRUE(games.run_until([&] { return friendly.is_joined_client(); }, 3));
    // The host is 1 and the silent guest 2, so the friend really has the twin's number, without
    // which the test would prove nothing.
    EXPECT_EQ(friendly.get_local_peer_id(), 3);
}

// A friend may have a newer game with more faces, and a vandal a very large one.
TEST(SessionHandshake, SendsOnOfALookWhatItsPlayerHasSigned) {
    SessionGames games(2);
    games.open_host();
    // Makes a change to one part of the look. Used before signing, it gives a record whose
    // signature is right, so the host has to judge the look itself.
    const auto with_look = [](const char* part, const Value& value) {
        return [=](Call call, Dictionary& record) {
            if (call == Call::SUBMIT_CLIENT_HELLO)
                record.find("cosmetic_snapshot")->to_dictionary()->set(part, value);
        };
    };
    FalseGuest newer(5), vandal(6), large(7);
    // The first has an unknown value in a known part, the second a huge part that the game doesn't
    // know, the third a huge value in a known part. Only the last is refused.
    newer.before_signing = with_look("eyes", "of next year");
    vandal.before_signing = with_look("pockets", std::string(10'000, 'x'));
    large.before_signing = with_look("ears", std::string(10'000, 'x'));
    EXPECT_EQ(newer.visit(games), Protocol::NONE);
    EXPECT_EQ(vandal.visit(games), Protocol::NONE);
    EXPECT_EQ(large.visit(games), Protocol::MALFORMED_HANDSHAKE);
    ASSERT_TRUE(games.join(1));
    EXPECT_TRUE(games.run_until([&] { return games[1].session.get_player_count() == 4; }));
    // The two who were let in have the numbers 2 and 3, and a game that joins later shows both,
    // however odd their looks are.
    for (const int peer : {2, 3}) EXPECT_TRUE(games[1].spawn_service.get_avatar(peer)) << peer;
    vandal.listen();
    size_t longest = 0;
    for (const auto& [call, word] : vandal.heard) longest = std::max(longest, Json::write(word).size());
    // A message that carried those pockets would have at least 10,000 characters, so none was sent
    // on to him with them.
    EXPECT_LT(longest, 10'000u);
}

TEST(SessionHandshake, TakesNoRecordWithAWrongField) {
    SessionGames games(1);
    games.open_host();
    // The fields of the three records that a guest sends, by call. There are 19, each tried with
    // three faults, which makes 57 visits.
    const std::vector<std::pair<Call, Words>> records = {
        {Call::SUBMIT_IDENTITY_HELLO,
         {"protocol_version", "public_key", "fingerprint", "client_nonce", "attempt_id", "capability_flags"}},
        {Call::SUBMIT_CLIENT_IDENTITY_PROOF,
         {"attempt_id", "session_id", "client_fingerprint", "client_signature"}},
        {Call::SUBMIT_CLIENT_HELLO,
         {"protocol_version", "game_build", "local_profile_id", "display_name", "client_nonce",
          "capability_flags", "cosmetic_snapshot", "identity_fingerprint", "identity_signature"}}};
    // May say something else, as long as it is said in the right way: nobody knows it yet, or compares it.
    const std::set<std::pair<Call, std::string>> free = {{Call::SUBMIT_IDENTITY_HELLO, "client_nonce"},
                                                         {Call::SUBMIT_IDENTITY_HELLO, "attempt_id"},
                                                         {Call::SUBMIT_CLIENT_HELLO, "protocol_version"},
                                                         {Call::SUBMIT_CLIENT_HELLO, "game_build"}};
    enum Fault { MISSING, OF_ANOTHER_KIND, CHANGED };
    for (const auto& [where, keys] : records)
        for (const std::string& key : keys)
            for (const Fault fault : {MISSING, OF_ANOTHER_KIND, CHANGED}) {
                FalseGuest guest(5);
                guest.after_signing = [&](Call call, Dictionary& record) {
                    if (call != where) return;
                    // The fault is put in after signing, so the signature is for the right record.
                    // 3.5 serves as the wrong kind for all fields, since none of them holds a
                    // fraction.
                    if (fault == MISSING)
                        record.erase(key);
                    else
                        record.set(key, fault == OF_ANOTHER_KIND ? Value(3.5) : changed(record[key]));
                };
                const int64_t answer = guest.visit(games);
                // Only a changed value in one of the four free fields may get in; a missing field
                // or one of another kind never does, not even there.
                EXPECT_EQ(answer == Protocol::NONE, fault == CHANGED && free.contains({where, key}))
                    << key << " in call " << int(where) << " with fault " << fault << ": " << answer;
                // Silence isn't enough: whatever the fault, the guest must be given an answer.
                EXPECT_NE(answer, -1) << key << " with fault " << fault;
                guest.leave();
                games.run(0.05);
            }
    EXPECT_EQ(games[0].session.get_player_count(), 1);
}

TEST(SessionHandshake, TellsNothingToThoseWhoDoNotProveThemselves) {
    SessionGames games(2);
    games.meet();
    // A player who walks and a new name give the host something to tell the others during the
    // whole wait. None of it may reach the guest who has only said hello.
    games[1].hold(key_of('w'));
    games[1].session.update_local_display_name("Secret");
    FalseGuest silent(5);
    silent.says_only_hello = true;
    EXPECT_EQ(silent.visit(games, 62), Protocol::AUTHENTICATION_TIMEOUT);
    EXPECT_EQ(silent.heard.size(), 2u); // the host's proof and its last word
    games.run(0.3);
    // After the timeout the connection itself is gone too, and only the real player is left.
    EXPECT_EQ(games[0].instance.network().peer()->peers(), std::vector<int>{2});
}

TEST(SessionHandshake, LetsPeopleInOverABadLine) {
    SessionGames games(8);
    // Nearly a third of what is sent gets lost, so a join depends on things being sent again.
    games.set_line({.loss = 0.3, .delay = 0.075});
    games.open_host();
    std::vector<double> seconds;
    for (size_t i = 1; i < games.size(); ++i) {
        const double start = games[0].instance.clock().seconds();
        EXPECT_TRUE(games.join(i)) << i;
        seconds.push_back(games[0].instance.clock().seconds() - start);
    }
    std::ranges::sort(seconds);
    // Seven players join one after another, and the fourth fastest counts. One unlucky join may
    // take longer without failing the test.
    EXPECT_LT(seconds[seconds.size() / 2], 3);
}

// Everybody at the door shouts at once, and one honest player comes in between.
TEST(SessionHandshake, StandsACrowdAtTheDoor) {
    SessionGames games(2);
    games.open_host();
    std::vector<std::unique_ptr<FalseGuest>> crowd;
    for (int i = 0; i < 25; ++i) {
        crowd.push_back(std::make_unique<FalseGuest>(5));
        crowd.back()->says_only_hello = true;
        crowd.back()->visit(games, 0.05);
    }
    NetworkSession& session = games[1].session;
    session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    session.join_direct(games.address_for(1, games[0].session.get_host_port()));
    int frames = 0;
    ASSERT_TRUE(games.run_until([&] {
        ++frames;
        for (const auto& guest : crowd) {
            // 25 guests with 20 greetings each make 500 in a frame, all of which ask for the
            // host's proof.
            for (int i = 0; i < 20; ++i) guest->greet();
            guest->listen();
        }
        return session.is_joined_client();
    }));
    size_t proofs = 0;
    for (const auto& guest : crowd) proofs += guest->count(Call::RECEIVE_SERVER_IDENTITY_PROOF);
    // Each proof costs the host a signature, so there may be about one in a frame, however many
    // ask. The 25 more leave room for one to each guest while the crowd was gathering.
    EXPECT_LE(proofs, size_t(frames) + 25);
}

TEST(SessionHandshake, WhoeverComesAndGoesAllTheTimeWaitsAtTheDoor) {
    SessionGames games(2);
    games.open_host();
    std::vector<std::unique_ptr<FalseGuest>> restless;
    // Identities 0 and 1 belong to the two games, so the six restless ones begin at 2.
    for (size_t identity = 2; identity < 8; ++identity) {
        restless.push_back(std::make_unique<FalseGuest>(identity));
        restless.back()->visit(games, 0);
    }
    int arrivals = 0;
    // Whoever has got the host's hello is counted and starts over at once. It returns false so
    // that run_until goes on for its whole time.
    const auto come_and_go = [&] {
        for (const auto& guest : restless) {
            guest->listen();
            if (guest->count(Call::RECEIVE_SERVER_HELLO) == 0) continue;
            ++arrivals;
            guest->visit(games, 0);
        }
        return false;
    };
    games.run_until(come_and_go, 30);
    // In 30 seconds each of the six gets in about seven times, so 36 to 48 arrivals are accepted.
    // Without the wait at the door there would be far more, and fewer would mean that they are
    // shut out.
    EXPECT_NEAR(arrivals, 6 * 7, 6);

    // Which is nobody else's trouble.
    NetworkSession& session = games[1].session;
    session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    session.join_direct(games.address_for(1, games[0].session.get_host_port()));
    // The six go on during this join, and it still has to succeed within 2 seconds.
    EXPECT_TRUE(games.run_until([&] { return come_and_go() || session.is_joined_client(); }, 2));
}

TEST(SessionHandshake, DoesNotTrustWhatAHostTells) {
    SessionGames games(1);
    NetworkSession& session = games[0].session;
    FalseHost host(games, 5);
    session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    // Joins the false host with one field changed after signing, and gives back "joined" or the
    // last thing the player was told.
    const auto join = [&](Call where, std::string_view key, const Value& value, double patience = 3) {
        session.disconnect_session();
        host.after_signing = [&](Call call, Dictionary& record) {
            if (call == where) record.set(key, value);
        };
        EXPECT_TRUE(session.join_direct(format("127.0.0.1:%d", host.port())));
        games.run_until(
            [&] {
                host.listen();
                return session.is_joined_client() || session.state == NetworkSession::CONNECTION_FAILED;
            },
            patience);
        // Lets whatever follows the result arrive before the last line is taken.
        games.run(0.1);
        return session.is_joined_client() ? "joined" : games[0].take_heard().back();
    };
    struct Case {
        Call where;
        const char* key;
        Value value;
        const char* message;
    };
    // An attempt or nonce that isn't the player's own is foreign; other changes to the proof break
    // its signature. The hello is checked for kinds, so 1 isn't true and 3.0 isn't an integer.
    const Call proof = Call::RECEIVE_SERVER_IDENTITY_PROOF, hello = Call::RECEIVE_SERVER_HELLO;
    const char *foreign = "The server identity proof did not match this connection.",
               *invalid = "The server identity proof was invalid.",
               *response = "The server sent an invalid handshake response.";
    for (const Case& each : std::initializer_list<Case>{
             {proof, "attempt_id", std::string(32, 'b'), foreign},
             {proof, "client_nonce", std::string(64, 'b'), foreign},
             {proof, "server_fingerprint", TestIdentities::fingerprint(6), invalid},
             {proof, "server_public_key", TestIdentities::public_pem(6), invalid},
             {proof, "session_id", "another", invalid},
             {proof, "peer_id", 77, invalid},
             {proof, "server_signature", Bytes(384, 1), invalid},
             {proof, "server_signature", Bytes(1025, 1), "Connection timed out."},
             {hello, "accepted", 1, response},
             {hello, "rejection_code", nullptr, response},
             {hello, "protocol_version", 3.0, response},
             {hello, "protocol_version", 2, "The server uses a different network protocol."},
             {hello, "capability_flags", List{"jobs_v1"}, "This server does not support fish quality data."},
             {hello, "accepted", false, "The server rejected the connection."},
         })
        EXPECT_EQ(join(each.where, each.key, each.value, 11), std::string("error: ") + each.message)
            << each.key;

    // A hello that is formally right is believed, but not without limits: the name is cut to 80
    // characters, and a number of players that doesn't fit 32 bits ends as 8.
    EXPECT_EQ(join(hello, "server_display_name", std::string(1000, 'x')), "joined");
    EXPECT_EQ(session.get_last_server_metadata().server_display_name.size(), 80u);
    EXPECT_EQ(join(hello, "max_players", int64_t(1) << 40), "joined");
    EXPECT_EQ(session.get_session_max_players(), 8);

    // A signature takes time, and is given once.
    host.asks_often = true;
    // The joins above have left their hellos in the list, and the count below is only about the
    // next one.
    host.heard.clear();
    // The value is what the host would send anyway, so the record stays as it is and only the
    // repeated asking is tested.
    EXPECT_EQ(join(hello, "accepted", true), std::string("joined"));
    host.listen();
    EXPECT_EQ(host.count(Call::SUBMIT_CLIENT_HELLO), 1u);

    // Nobody is joined, or told who comes, before he has proved himself.
    host.skips_proof = true;
    // The host now goes straight to its hello. The player must refuse it, and must not have sent
    // his own, which holds his name and look.
    host.heard.clear();
    EXPECT_EQ(join(hello, "accepted", true), std::string("error: ") + response);
    host.listen();
    EXPECT_EQ(host.count(Call::SUBMIT_CLIENT_HELLO), 0u);
}

TEST(SessionHandshake, ShowsOnlyPlayersWhoSignedTheirNameAndLook) {
    SessionGames games(1);
    FalseHost host(games, 5);
    const auto entry = [](int peer, std::string_view key, Value value) {
        // Each entry is signed by the identity of its last digit and changed afterwards, so a
        // change to a signed field breaks the signature. Position and yaw aren't covered and are
        // judged by their values alone.
        Dictionary made = FalseHost::spawn_entry(size_t(peer % 10), peer, "Ann");
        made.set(key, std::move(value));
        return made;
    };
    // The host is listed even without a signature, but then as nobody in particular. His name is a
    // character of no width, which has to count as none.
    Dictionary unsigned_host = FalseHost::spawn_entry(6, 1, "\u200b");
    unsigned_host.set("profile_authorization", Dictionary());
    host.spawn_list = {unsigned_host,
                       7,
                       entry(11, "display_name", "Bo"),
                       entry(12, "appearance", Dictionary{{"species", "frog"}}),
                       entry(13, "appearance", List()),
                       entry(14, "identity_public_key", TestIdentities::public_pem(3)),
                       entry(15, "profile_authorization", Dictionary()),
                       entry(16, "profile_authorization", nullptr),
                       entry(17, "profile_id", "another"),
                       entry(18, "yaw", INFINITY),
                       entry(28, "yaw", 1e300),
                       entry(19, "position", List{0.0, 3e38, 0.0}),
                       entry(21, "position", List{1e300, 0, 0}),
                       entry(int(INT32_MAX), "peer_id", -2),
                       entry(22, "yaw", 1), // an integer is as good
                       entry(23, "position", List{}),
                       entry(32, "yaw", 1)}; // 22 once more
    NetworkSession& session = games[0].session;
    std::vector<int> observed;
    session.peer_identity_observed.connect([&](int peer, const std::string&) { observed.push_back(peer); });
    session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    session.join_direct(format("127.0.0.1:%d", host.port()));
    ASSERT_TRUE(games.run_until([&] {
        host.listen();
        return session.is_authenticated_peer(1);
    })) << games[0].heard.back();
    // 2 is the player himself. 22 and 23 are the only others who stay, since 32 has the same
    // identity as 22 and comes after him.
    EXPECT_EQ(session.get_authenticated_peer_ids(), (std::vector<int>{1, 2, 22, 23}));
    // The host isn't among them: without a signature there is no identity to remember.
    EXPECT_EQ(observed, (std::vector<int>{22, 23}));
    EXPECT_EQ(session.get_peer_record(1)->identity_fingerprint, ""); // anybody may know somebody's key
    EXPECT_EQ(session.get_peer_record(1)->shown_name(), "Player");   // whoever has no name can't be muted
    EXPECT_NEAR(games[0].place_of(22).x, 22, 1e-3);
    EXPECT_EQ(games[0].spawn_service.get_avatar(23), nullptr); // he is nowhere yet
    EXPECT_EQ(games[0].spawn_service.get_avatar(32), nullptr);

    std::vector<int> removed;
    session.peer_removed.connect([&](int peer) { removed.push_back(peer); });
    // 99 was never here, and his leaving is reported all the same; 2 is the player's own number
    // and is passed over.
    for (const int peer : {22, 99, 2}) host.say(2, Call::RECEIVE_PEER_DESPAWN, {peer});
    games.run(0.1);
    EXPECT_EQ(removed, (std::vector<int>{22, 99})); // never the player himself
}

TEST(SessionHandshake, ACrowdThatAHostMakesUpMakesNobodyForgetHisFriends) {
    SessionGames games(1);
    FalseHost host(games, 5);
    host.spawn_list = {FalseHost::spawn_entry(6, 1, "Host")};
    NetworkSession& session = games[0].session;
    // Ann is known under the fingerprint of identity 7, which none of the made-up players has.
    games[0].known_players.observe(TestIdentities::fingerprint(7), "Ann");
    std::string status;
    session.peer_identity_observed.connect([&](int, const std::string& known) { status = known; });
    session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    session.join_direct(format("127.0.0.1:%d", host.port()));
    ASSERT_TRUE(games.run_until([&] { return host.listen(), session.is_authenticated_peer(1); }));
    // Brings in one stranger as peer 3 and sends him away again, so that the number is free for
    // the next. Each alias stands for another player.
    const auto meet = [&](int alias, const char* name) {
        host.say(host.guest, Call::RECEIVE_PEER_SPAWN, {FalseHost::spawn_entry(8, 3, name, alias)});
        host.say(host.guest, Call::RECEIVE_PEER_DESPAWN, {3});
        games.step(), host.listen();
    };
    // 520 strangers pass by, to fill whatever room there is for remembering people.
    for (int alias = 1; alias <= 520; ++alias) meet(alias, "Bo");
    meet(521, "Ann");
    games.run(0.1);
    // The last stranger calls himself Ann but has another key. That is noticed only if the real
    // Ann is still remembered after the crowd; otherwise the name would be new.
    EXPECT_EQ(status, KnownPlayerStore::FAMILIAR_NAME);
}

} // namespace
