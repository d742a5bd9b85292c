#include "game/network/chat/NetworkChatService.h"

#include "tests/network/FalsePlayers.h"
#include "tests/network/PeopleGames.h"
#include "tests/network/TestIdentities.h"

namespace {

namespace Protocol = NetworkChatProtocol;
using Words = std::vector<std::string>;

// A host and his guests, who talk. Their names are Player 1, Player 2 …
struct Talk : PeopleGames {
    struct Talker {
        NetworkChatService& chat;
        Words heard{}; // "2: hello", "• Ann joined.", "sent: hello" and "no: Slow down."
        Words take_heard() { return std::exchange(heard, {}); }
    };
    std::deque<Talker> talkers;

    explicit Talk(int count) : PeopleGames(count) {
        for (size_t i = 0; i < size(); ++i) {
            auto& chat = (*this)[i].instance.root().add_new<NetworkChatService>(
                "NetworkChatService", (*this)[i].session, person(i).relationships);
            Talker& talker = talkers.emplace_back(Talker{chat});
            chat.message_received.connect(
                [&](const Protocol::Message& line) { talker.heard.push_back(told(line)); });
            chat.local_message_confirmed.connect(
                [&](const Protocol::Message& line) { talker.heard.push_back("sent: " + line.body); });
            chat.send_rejected.connect([&](const std::string& why) { talker.heard.push_back("no: " + why); });
        }
    }
    static std::string told(const Protocol::Message& line) {
        return line.kind == Protocol::SYSTEM ? "• " + line.body
                                             : format("%d: %s", line.sender_peer_id, line.body);
    }
    void begin() {
        meet();
        run(0.3);
        for (Talker& talker : talkers) talker.heard.clear();
    }
    Words history(size_t index) {
        Words lines;
        for (const auto& line : talkers[index].chat.get_history()) lines.push_back(told(line));
        return lines;
    }
};

TEST(NetworkChatProtocol, TellsWhatCanBeSaid) {
    const auto repeat = [](std::string_view text, size_t count) {
        std::string all;
        while (count-- > 0) all += text;
        return all;
    };
    const std::pair<std::string, std::string> cases[] = {
        {"  hello \r\n", "hello"},
        {"a\tb\nc", "a b c"},
        {" \t\r\n ", ""},
        {"\x01hello\x1f", "hello"},
        {"hel\x01lo", ""},
        {"hel\x7flo", ""},
        {repeat("é", 256), repeat("é", 256)},
        {repeat("é", 257), ""},
        {repeat("🐟", 256), repeat("🐟", 256)},
    };
    for (const auto& [typed, said] : cases) {
        EXPECT_EQ(Protocol::sanitize_body(typed), said) << typed;
        EXPECT_EQ(Protocol::sanitize_body(said), said) << typed;
    }
}

TEST(NetworkChatService, EverybodyHearsEachLineOnceAndInOrder) {
    Talk talk(3);
    talk.begin();
    talk.set_line({.loss = 0.05, .doubling = 0.05, .delay = 0.1, .jitter = 0.05});
    EXPECT_TRUE(talk.talkers[1].chat.send_local_message(" the tuna\tare here! "));
    ASSERT_TRUE(talk.run_until([&] { return !talk.talkers[2].heard.empty(); }));
    EXPECT_TRUE(talk.talkers[0].chat.send_local_message("on my way"));
    EXPECT_TRUE(talk.talkers[0].chat.broadcast_system_message("It rains."));
    talk.run(3);
    EXPECT_EQ(talk.talkers[0].take_heard(),
              (Words{"2: the tuna are here!", "1: on my way", "sent: on my way", "• It rains."}));
    EXPECT_EQ(talk.talkers[1].take_heard(),
              (Words{"2: the tuna are here!", "sent: the tuna are here!", "1: on my way", "• It rains."}));
    EXPECT_EQ(talk.talkers[2].take_heard(), (Words{"2: the tuna are here!", "1: on my way", "• It rains."}));

    for (size_t i : {0, 1}) {
        EXPECT_FALSE(talk.talkers[i].chat.send_local_message(" \n "));
        EXPECT_EQ(talk.talkers[i].take_heard(), (Words{"no: Message is empty or too long."}));
    }
    EXPECT_FALSE(talk.talkers[1].chat.broadcast_system_message("I am the host."));

    talk[2].session.disconnect_session();
    EXPECT_EQ(talk.history(2), Words());
    EXPECT_FALSE(talk.talkers[2].chat.send_local_message("hello?"));
    EXPECT_EQ(talk.talkers[2].take_heard(), (Words{"no: Chat is unavailable."}));
    talk.run(3);
    EXPECT_EQ(talk.talkers[1].take_heard().back(), "• " + talk[2].profile.display_name + " left.");
}

TEST(NetworkChatService, NobodySaysMoreThanOthersCanRead) {
    Talk talk(2);
    talk.begin();
    for (Talk::Talker& talker : talk.talkers) {
        double now = 0;
        const std::pair<double, bool> attempts[] = {{0, true},    {0.1, true}, {0.2, true},  {0.5, false},
                                                    {1.2, true},  {1.4, true}, {2.5, false}, {9.5, false},
                                                    {10.3, true}, {10.4, true}};
        for (const auto& [time, is_said] : attempts) {
            talk.run(time - now);
            now = time;
            talker.heard.clear();
            talker.chat.send_local_message("hello");
            ASSERT_TRUE(talk.run_until([&] { return !talker.heard.empty(); }, 0.1));
            EXPECT_EQ(talker.heard.front() != "no: Slow down.", is_said) << time;
        }
        talk.run(1);
    }
}

TEST(NetworkChatService, ComingAndGoingPushesNoWordsAway) {
    Talk talk(2);
    talk.begin();
    talk.talkers[1].chat.send_local_message("hello");
    for (int visit = 0; visit < 100; ++visit) {
        FalseGuest(size_t(4 + visit % 4)).visit(talk, 0.5);
        talk.run(0.1);
    }
    talk.run(60); // until the last leaving is told
    const Words lines = talk.history(0);
    EXPECT_EQ(lines[1], "2: hello"); // after his coming
    EXPECT_LT(lines.size(), 45u);
    const auto count = [&](std::string_view ending) {
        return std::ranges::count_if(lines, [&](const std::string& line) { return line.ends_with(ending); });
    };
    EXPECT_EQ(count(" joined."), count(" left.") + 1); // he is still there
}

TEST(NetworkChatService, AFriendsComingIsToldHoweverManyComeAndGo) {
    Talk talk(2);
    talk.open_host();
    std::deque<FalseGuest> restless;
    const auto run = [&](int visits) {
        for (int i = 0; i < visits; ++i) {
            restless.emplace_back(5).alias = int(restless.size()) + i;
            restless.back().visit(talk);
            if (restless.size() > 5) restless.pop_front();
            talk.run(1);
        }
    };
    run(30);
    ASSERT_TRUE(talk.join(1));
    run(30);
    const std::string news = "• " + talk[1].profile.display_name + " joined.";
    EXPECT_EQ(std::ranges::count(talk.history(0), news), 1);
}

TEST(NetworkChatService, WhoIsThereIsNotSaidToHaveLeft) {
    Talk talk(2);
    talk.begin();
    for (int time = 0; time < 4; ++time) {
        talk[1].session.disconnect_session();
        talk.run(1);
        ASSERT_TRUE(talk.join(1));
        talk.run(0.3);
        EXPECT_TRUE(talk.history(0).back().ends_with(" joined.")) << time;
    }
    talk[1].session.disconnect_session();
    talk.run(60);
    EXPECT_TRUE(talk.history(0).back().ends_with(" left."));
}

TEST(NetworkChatService, WhatAMutedPlayerSaidStaysUnheard) {
    Talk talk(3);
    talk.begin();
    const std::string fingerprint = talk[2].player_identity.fingerprint;
    int replaced = 0;
    talk.talkers[1].chat.history_replaced.connect([&] { ++replaced; });
    const auto say = [&](const char* text) {
        talk.talkers[2].chat.send_local_message(text);
        talk.run(0.4);
    };
    say("before");
    ASSERT_TRUE(talk.person(1).list.set_muted(fingerprint, "Rude", true));
    say("meanwhile");
    ASSERT_TRUE(talk.person(1).list.set_muted(fingerprint, "Rude", false));
    say("after");
    EXPECT_EQ(talk.talkers[1].take_heard(), (Words{"3: before", "3: after"}));
    EXPECT_EQ(talk.history(1).back(), "3: after");
    EXPECT_EQ(talk.history(0).size(), talk.history(1).size() + 1);
    EXPECT_EQ(replaced, 2);
}

TEST(NetworkChatService, WhoComesLateHearsTheLastLinesAlsoOfThoseWhoHaveLeft) {
    Talk talk(3);
    talk.open_host();
    ASSERT_TRUE(talk.join(1));
    talk.run(0.3);
    for (int i = 1; i <= 60; ++i) {
        ASSERT_TRUE(talk.talkers[0].chat.broadcast_system_message(format("line %d", i)));
        if (i == 55) talk.talkers[1].chat.send_local_message("I must go");
        if (i == 56) talk.talkers[0].chat.send_local_message("good bye");
        talk.run(0.05);
    }
    talk[1].session.disconnect_session();
    talk.run(0.5);
    ASSERT_TRUE(talk.join(2));
    talk.run(0.5);
    // Fifty lines, and that of the arrival.
    const Words late = talk.history(2);
    EXPECT_EQ(late.size(), 51u);
    EXPECT_EQ(late.front(), "• line 14");
    EXPECT_EQ(late.back(), "• " + talk[2].profile.display_name + " joined.");
    EXPECT_EQ(std::ranges::count(late, "1: good bye"), 1);
    EXPECT_EQ(std::ranges::count(late, "2: I must go"), 1);
    ASSERT_TRUE(talk.join(1));
    talk.run(0.5);
    EXPECT_EQ(std::ranges::count(talk.history(1), "2: I must go"), 1) << "he himself, who is back";
}

// Signed with the keys of one of the tests' players.
template <class Words>
Value signed_words(Words words, size_t identity, const char* domain = "chat_send") {
    const auto key = PrivateKey::from_pem(TestIdentities::private_pem(identity));
    words.sender_signature =
        NetworkIdentityCrypto::sign_fields(key, domain, Protocol::signature_fields(words));
    return to_value(words);
}

TEST(NetworkChatService, NobodySpeaksInAnothersNameOrWithoutEnd) {
    Talk talk(2);
    talk.begin();
    FalseGuest guest(5);
    ASSERT_EQ(guest.visit(talk), NetworkProtocol::NONE);
    talk.run(0.3);
    // What he answers to that, or says to everybody.
    const auto say = [&](const Value& request) {
        guest.heard.clear();
        guest.say(NetworkPeer::HOST, Call::SUBMIT_CHAT_MESSAGE, {request},
                  NetworkProtocol::CHAT_RELIABLE_CHANNEL);
        const auto is_answer = [](const std::pair<Call, Value>& word) {
            return word.first == Call::RECEIVE_CHAT_MESSAGE || word.first == Call::RECEIVE_CHAT_REJECTION;
        };
        talk.run_until([&] { return guest.listen(), std::ranges::any_of(guest.heard, is_answer); }, 0.5);
        const auto answer = std::ranges::find_if(guest.heard, is_answer);
        return answer == guest.heard.end() ? Value() : answer->second;
    };
    const Protocol::Request sound{.request_id = "chat_request:1",
                                  .session_id = talk[0].session.get_session_id(),
                                  .body = "hello",
                                  .sender_fingerprint = TestIdentities::fingerprint(5)};
    const Value first = say(signed_words(sound, 5));
    EXPECT_EQ(first["body"], "hello");
    EXPECT_EQ(say(signed_words(sound, 5)), first);

    const char *malformed = "Message could not be sent.",
               *unverified = "Message identity could not be verified.";
    Protocol::Request stranger = sound, elsewhere = sound, broken = sound, changed = sound;
    stranger.sender_fingerprint = talk[1].player_identity.fingerprint;
    elsewhere.session_id = "another";
    broken.body = "hello\n• It rains.";
    Value forged = signed_words(changed, 5);
    forged.to_dictionary()->set("body", "goodbye");
    EXPECT_EQ(say(signed_words(stranger, 5)), unverified);
    EXPECT_EQ(say(forged), unverified);
    EXPECT_EQ(say(signed_words(elsewhere, 5)), malformed);
    EXPECT_EQ(say(signed_words(broken, 5)), malformed);
    EXPECT_EQ(say(7), malformed);

    talk.talkers[1].heard.clear();
    for (int i = 0; i < 100; ++i) {
        Protocol::Request more = sound;
        more.request_id = format("chat_request:more %d", i);
        guest.say(NetworkPeer::HOST, Call::SUBMIT_CHAT_MESSAGE, {signed_words(more, 5)},
                  NetworkProtocol::CHAT_RELIABLE_CHANNEL);
    }
    talk.run(1);
    EXPECT_LE(talk.talkers[1].heard.size(), NetworkChatService::BURST_COUNT);
}

TEST(NetworkChatService, AHostCanCarryWordsButNotPutThemIntoAnybodysMouth) {
    Talk talk(1);
    FalseHost host(talk, 5);
    host.spawn_list = {FalseHost::spawn_entry(6, 7, "Ann")};
    NetworkSession& session = talk[0].session;
    session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    ASSERT_TRUE(session.join_direct(format("127.0.0.1:%d", host.port())));
    ASSERT_TRUE(talk.run_until([&] { return host.listen(), session.is_authenticated_peer(7); }));

    int64_t sequence = 0;
    Protocol::Message line;
    line.session_id = session.get_session_id();
    line.kind = Protocol::PLAYER;
    line.sender_peer_id = 7;
    line.sender_display_name = "Ann";
    line.sender_fingerprint = TestIdentities::fingerprint(6);
    const auto say = [&](const std::string& body, size_t signer, const char* domain = "chat_send") {
        line.message_id = format("chat:%d", ++sequence);
        line.sequence = sequence;
        line.body = body;
        line.request_id = "chat_request:" + body;
        return signed_words(line, signer, domain);
    };
    const auto hears = [&](const std::string& body, size_t signer, const char* domain,
                           const char* changed = "") {
        talk.talkers[0].heard.clear();
        Value message = say(body, signer, domain);
        if (*changed) message.to_dictionary()->set("body", changed);
        host.say(host.guest, Call::RECEIVE_CHAT_MESSAGE, {message}, NetworkProtocol::CHAT_RELIABLE_CHANNEL);
        talk.run_until([&] { return host.listen(), !talk.talkers[0].heard.empty(); }, 0.2);
        return !talk.talkers[0].heard.empty();
    };

    // With the first line of somebody who has left comes his key.
    const Protocol::Message ann = std::exchange(line, [&] {
        Protocol::Message gone = line;
        gone.sender_peer_id = 4;
        gone.sender_fingerprint = TestIdentities::fingerprint(8);
        return gone;
    }());
    List history{say("who am I?", 8)};
    line.sender_public_key = TestIdentities::public_pem(7);
    history.push_back(say("I am Bo", 7));
    line.sender_public_key = TestIdentities::public_pem(8);
    history.push_back(say("I am Bo", 7));
    history.push_back(say("good evening", 8));
    line.sender_public_key.reset();
    history.push_back(say("good bye", 8));
    host.say(host.guest, Call::RECEIVE_CHAT_HISTORY, {Value(history)},
             NetworkProtocol::CHAT_RELIABLE_CHANNEL);
    const Words heard{"4: good evening", "4: good bye"};
    EXPECT_TRUE(talk.run_until([&] { return host.listen(), talk.history(0) == heard; }, 2));
    line = ann;

    EXPECT_TRUE(hears("hello", 6, "chat_send"));
    EXPECT_FALSE(hears("hello", 6, "chat_send")); // which she has said once
    EXPECT_FALSE(hears("yes", 5, "chat_send"));
    EXPECT_FALSE(hears("yes", 6, "chat_send", "no"));
    EXPECT_FALSE(hears("hello Bo", 6, "chat_send", "hello\nBo")); // which the signature would cover
    line.kind = Protocol::SYSTEM;
    EXPECT_FALSE(hears("It rains.", 6, "chat_system"));
    EXPECT_TRUE(hears("It rains.", 5, "chat_system"));

    line.kind = Protocol::PLAYER;
    line.sender_peer_id = 8;
    EXPECT_TRUE(hears("I must go", 6, "chat_send")); // she has left meanwhile
    line.sender_fingerprint = TestIdentities::fingerprint(7);
    line.sender_public_key = TestIdentities::public_pem(7);
    EXPECT_FALSE(hears("I was never here", 7, "chat_send"));
}

} // namespace
