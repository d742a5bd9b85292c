#include <unistd.h>

#include "engine/interface/Button.h"
#include "game/drawing/SurfaceDrawings.h"
#include "game/economy/PlayerWallet.h"
#include "game/fishing/CastingRules.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/network/players/NetworkProfileProtocol.h"
#include "game/player/MovementSnapshot.h"
#include "game/player/Player.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/mail/MailPage.h"
#include "game/ui/menu/PlayerMenu.h"
#include "tests/Luck.h"
#include "tests/network/FalsePlayers.h"
#include "tests/network/Knocker.h"
#include "tests/network/Liar.h"
#include "tests/network/mail/SignedLetter.h"
#include "tests/play/Evening.h"
#include "tests/save/SpoiledValue.h"
#include "tests/TestContent.h"
#include "tests/WholeGames.h"

namespace {

// What is sound of it has come through.
LetterGift spoiled(const LetterGift& gift, Random& random) {
    LetterGift odd;
    Entries<LetterGift>::read_into(odd, spoiled(to_value(gift), random));
    return odd;
}

bool is_sane(const SessionGame& game) {
    for (const int peer : game.session.get_authenticated_peer_ids()) {
        const Vec3 place = game.place_of(peer);
        if (!std::isfinite(place.x + place.y + place.z)) return false;
    }
    return true;
}

const Dictionary INPUT{{"sequence", 1000},   {"axis", List{0.5, 0.5}}, {"camera_yaw", 1.0},
                       {"jump", false},      {"sprint", true},         {"sneak", false},
                       {"slow_walk", false}, {"sitting", false}};

constexpr int ROUNDS = 4000;

TEST(Fuzz, AHostStandsWhateverAGuestSays) {
    SessionGames games(2);
    games.meet();
    games[0].session.remote_recovery_requested.connect(
        [](int, const Vec3& place) { EXPECT_TRUE(std::isfinite(place.x + place.y + place.z)); });
    FalseGuest guest(5);
    ASSERT_EQ(guest.visit(games), NetworkProtocol::NONE);
    Random random = some_luck();
    const std::string session = games[0].session.get_session_id();
    const std::tuple<Call, List, Channel> sound[] = {
        {Call::SUBMIT_MOVEMENT_INPUT, {INPUT}, NetworkProtocol::MOVEMENT_INPUT_CHANNEL},
        {Call::SUBMIT_SAFE_RESPAWN_REQUEST, {Value(List{1.0, 2.0, 3.0})}, {}},
        {Call::SUBMIT_RECOVERY_PRESENTATION, {session, true, "attempt"}, {}},
        {Call::SUBMIT_DISPLAY_NAME, {"Ann"}, {}},
        {Call::SUBMIT_IDENTITY_HELLO, {Dictionary{{"protocol_version", 3}}}, {}},
        {Call::SUBMIT_CLIENT_IDENTITY_PROOF, {Dictionary{{"attempt_id", "x"}}}, {}}};
    for (int round = 0; round < ROUNDS; ++round) {
        const auto& [call, words, channel] = sound[size_t(round) % std::size(sound)];
        guest.say(NetworkPeer::HOST, call, spoiled(words, random), channel);
        if (round % 10 == 0) games.step(), guest.listen();
    }
    games.run(0.2);
    EXPECT_EQ(games[0].session.get_player_count(), 3);
    EXPECT_TRUE(is_sane(games[0]) && is_sane(games[1]));
}

TEST(Fuzz, AHostKeepsHisOwnWhateverAGuestBuysSellsAndShows) {
    WholeGames games(1);
    ASSERT_TRUE(games[0].session.set_host_open(true));
    FalseGuest guest(5);
    ASSERT_EQ(guest.visit(games, games[0].session), NetworkProtocol::NONE);
    games.lead_to_shop(2);
    const Dictionary ids{{"request_id", "x:1"}, {"session_id", games[0].session.get_session_id()}};
    const auto with = [](Dictionary record, const Dictionary& more) {
        for (const Value::Entry& entry : more) record.set(entry.key, entry.value);
        return List{record};
    };
    const auto fish = make_catch(games[0].player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
    const Channel shop = NetworkProtocol::SHOP_RELIABLE_CHANNEL,
                  items = NetworkProtocol::ITEM_RELIABLE_CHANNEL;
    const std::tuple<Call, List, Channel> sound[] = {
        {Call::SUBMIT_SALE_REQUEST,
         with(ids, {{"buyer_id", "pelicans"}, {"catches", List{fish->to_network_dict()}}}),
         NetworkProtocol::SALE_RELIABLE_CHANNEL},
        {Call::SUBMIT_PURCHASE_REQUEST,
         with(ids, {{"shop_id", "main_fishing_shop"},
                    {"product_id", "brush_2x"},
                    {"category", 6},
                    {"quantity", 1},
                    {"wallet_balance", 100},
                    {"current_state", 1}}),
         shop},
        {Call::ACKNOWLEDGE_PURCHASE_RESULT, {"shop_result:1", "x:1", true, ""}, shop},
        {Call::SUBMIT_ITEM_USE, with(ids, {{"item_id", "coffee"}, {"quantity", 2}}), items},
        {Call::SUBMIT_EQUIPPED_STATE,
         with(ids, {{"owner_peer_id", 2},
                    {"revision", 1},
                    {"item_id", "art_kit"},
                    {"category", 1},
                    {"owns_item", true}}),
         items},
        {Call::SUBMIT_SHOWCASE_STATE,
         with(ids, {{"owner_peer_id", 2},
                    {"revision", 1},
                    {"visible", true},
                    {"fish_id", "bluegill"},
                    {"weight_lb", 0.5},
                    {"display_scale", 1.0},
                    {"quality", 0}}),
         items}};
    Random random = some_luck();
    for (int round = 0; round < ROUNDS; ++round) {
        const auto& [call, words, channel] = sound[size_t(round) % std::size(sound)];
        guest.say(NetworkPeer::HOST, call, spoiled(words, random), channel);
        if (round % 10 == 0) games.step(), guest.listen();
    }
    EXPECT_EQ(games[0].session.get_player_count(), 2);
    EXPECT_EQ(games[0].player.wallet->get_balance(), 0);
    EXPECT_TRUE(games[0].sees(1, "FishingRod") && !games[0].sees(1, "HeldFishDisplay"));
}

Value signed_line(const std::string& id, const std::string& session, size_t speaker) {
    NetworkChatProtocol::Request line{.request_id = id,
                                      .session_id = session,
                                      .body = "hello",
                                      .sender_fingerprint = TestIdentities::fingerprint(speaker)};
    line.sender_signature =
        NetworkIdentityCrypto::sign_fields(PrivateKey::from_pem(TestIdentities::private_pem(speaker)),
                                           "chat_send", NetworkChatProtocol::signature_fields(line));
    return to_value(line);
}

TEST(Fuzz, AHostStandsWhateverAGuestSaysWritesAndPaints) {
    WholeGames games(1);
    ASSERT_TRUE(games[0].session.set_host_open(true));
    FalseGuest guest(5);
    ASSERT_EQ(guest.visit(games, games[0].session), NetworkProtocol::NONE);
    games[0].player.wallet->restore_balance(100);
    auto& mail = games[0].get<NetworkMailService>();
    Random random = some_luck();
    const std::string session = games[0].session.get_session_id(), canvas = session.substr(0, 16) + "-1";
    const LetterGift coins = LetterGift::coins(5);
    for (int round = 0; round < ROUNDS; ++round) {
        const std::string id = format("request:%d", round);
        const auto with_ids = [&](Dictionary record) {
            record.set("request_id", id);
            record.set("session_id", session);
            return List{record};
        };
        const auto letters = mail.get_local_letters();
        const List answer = with_ids(
            {{"mail_id", letters.empty() ? "" : letters[0].mail_id}, {"recipient_signature", Bytes{1}}});
        const Channel chat = NetworkProtocol::CHAT_RELIABLE_CHANNEL,
                      post = NetworkProtocol::MAIL_RELIABLE_CHANNEL,
                      items = NetworkProtocol::ITEM_RELIABLE_CHANNEL;
        std::tuple<Call, List, Channel> sound[] = {
            {Call::SUBMIT_READ, answer, post},
            {Call::SUBMIT_ACCEPT, answer, post},
            {Call::SUBMIT_DECLINE, answer, post},
            {Call::ACKNOWLEDGE_TRANSFER_PHASE,
             {Dictionary{{"transfer_id", id}, {"step", 1}, {"is_applied", true}, {"signature", Bytes{1}}}},
             post},
            {Call::SUBMIT_ART_ENTITLEMENT, {session, true, 8191}, items},
            {Call::REQUEST_CANVAS_SNAPSHOT, {id}, items},
            {Call::SUBMIT_CANVAS_REQUEST,
             with_ids({{"origin", list_of(games[0].player.world_position())},
                       {"normal", List{0.0, 1.0, 0.0}},
                       {"tangent", List{1.0, 0.0, 0.0}},
                       {"width", 16},
                       {"height", 16},
                       {"cell_size", 0.075}}),
             items},
            {Call::SUBMIT_EDIT_REQUEST,
             with_ids({{"canvas_id", canvas},
                       {"stroke_id", "stroke-1"},
                       {"brush_size", 2},
                       {"edits", List{Dictionary{{"x", 3}, {"y", 4}, {"color_id", "coral"}}}}}),
             items},
            {Call::SUBMIT_GUIDE_REQUEST,
             with_ids({{"canvas_id", canvas}, {"guide_visible", round % 3 == 0}, {"finalized", false}}),
             items},
            {Call::SUBMIT_UNDO_REQUEST, with_ids({{"stroke_id", "stroke-1"}}), items},
            {Call::SUBMIT_CHAT_MESSAGE, {}, chat},
            {Call::SUBMIT_MAIL, {}, post}};
        auto& [call, words, channel] = sound[random.integer(0, std::ssize(sound) - 1)];
        if (call == Call::SUBMIT_CHAT_MESSAGE) words = {signed_line(id, session, 5)};
        // A gift that is odd before it is signed comes farther in.
        if (call == Call::SUBMIT_MAIL)
            words = {Entries<NetworkMailProtocol::SendRequest>::write(make_signed_letter(
                id, session, random.integer(0, 1) ? coins : spoiled(coins, random), 5, 0, 2, 1))};
        guest.say(NetworkPeer::HOST, call, random.integer(0, 1) ? spoiled(words, random) : words, channel);
        games.step(), guest.listen();
    }
    EXPECT_EQ(games[0].session.get_player_count(), 2);
    EXPECT_EQ(games[0].player.wallet->get_balance(), 100);
    EXPECT_GT(mail.get_local_letters().size(), 10u);
    EXPECT_GT(guest.count(Call::RECEIVE_CHAT_MESSAGE), 10u);
    EXPECT_FALSE(games[0].get<SurfaceDrawings>().canvases().empty());
}

TEST(Fuzz, AGuestStandsWhateverAHostTellsOfWordsAndPaint) {
    WholeGames games(1);
    NetworkSession& session = games[0].session;
    session.disconnect_session();
    games.run(0.3);
    FalseHost host(games, 5);
    host.spawn_list = {FalseHost::spawn_entry(6, 7, "Ann")};
    session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    ASSERT_TRUE(session.join_direct(format("127.0.0.1:%d", host.port())));
    ASSERT_TRUE(games.run_until([&] { return host.listen(), session.is_authenticated_peer(7); }));
    games[0].player.wallet->restore_balance(100);
    auto& mail = games[0].get<NetworkMailService>();
    const std::string id = session.get_session_id();
    GameUI& ui = games[0].get<GameUI>();
    ui.first<PlayerMenu>()->open_section(PlayerMenu::MAIL);
    const auto& rows = ui.first<MailPage>()->require<Control>("LetterRows");

    const Channel chat = NetworkProtocol::CHAT_RELIABLE_CHANNEL,
                  post = NetworkProtocol::MAIL_RELIABLE_CHANNEL,
                  items = NetworkProtocol::ITEM_RELIABLE_CHANNEL;
    const auto fish = make_catch(games[0].player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
    const LetterGift gifts[] = {LetterGift::coins(5),
                                LetterGift::caught(fish->catch_id, fish->to_network_dict()),
                                LetterGift::items("coffee", 2)};
    Random random = some_luck();
    std::vector<NetworkMailProtocol::Letter> letters;
    Dictionary line;
    for (int round = 0; round < ROUNDS; ++round) {
        if (round % 20 == 0) {
            const std::string number = format("%d", round);
            const LetterGift gift = spoiled(gifts[round / 20 % 3], random);
            letters.push_back(make_signed_letter(number, id, gift, 6, 0, 7, host.guest));
            line = *signed_line(number, id, 6).to_dictionary();
            for (const auto& [key, value] : {std::pair<const char*, Value>("message_id", number),
                                             {"sequence", round + 1},
                                             {"kind", 0},
                                             {"sender_peer_id", 7},
                                             {"sender_display_name", "Ann"}})
                line.set(key, value);
        }
        auto letter = letters[size_t(random.integer(0, std::ssize(letters) - 1))];
        letter.state = NetworkMailProtocol::State(random.integer(0, 6));
        letter.transfer_id = "transfer:" + letter.mail_id;
        if (random.integer(0, 1)) letter = letters.back();
        const Dictionary canvas{{"session_id", id},
                                {"canvas_id", format("c%d", random.integer(0, 3))},
                                {"revision", round + 1},
                                {"guide_visible", true},
                                {"finalized", false},
                                {"origin", list_of(games[0].player.world_position())},
                                {"normal", List{0.0, 1.0, 0.0}},
                                {"tangent", List{1.0, 0.0, 0.0}},
                                {"width", 16},
                                {"height", 16},
                                {"cell_size", 0.075},
                                {"layer", 1},
                                {"creator_fingerprint", TestIdentities::fingerprint(6)},
                                {"edits", Dictionary{{"authors", List{TestIdentities::fingerprint(6)}},
                                                     {"cells", Bytes{3, 4, 1, 0}}}}};
        const std::tuple<Call, List, Channel> sound[] = {
            {Call::RECEIVE_CHAT_MESSAGE, {line}, chat},
            {Call::RECEIVE_CHAT_HISTORY, {Value(List{line, line})}, chat},
            {Call::RECEIVE_CHAT_REJECTION, {"Slow down."}, chat},
            {Call::RECEIVE_PRIVATE_LETTER, {to_value(letter)}, post},
            {Call::RECEIVE_SEND_RESULT,
             {Dictionary{{"request_id", "x"}, {"accepted", true}, {"message", ""}, {"silent_drop", false}}},
             post},
            {Call::PREPARE_RECIPIENT, {letter.transfer_id}, post},
            {Call::COMMIT_SENDER, {letter.transfer_id}, post},
            {Call::AWARD_RECIPIENT, {letter.transfer_id}, post},
            {Call::RECEIVE_CANVAS_STATE, {canvas}, items},
            {Call::RECEIVE_CANVAS_PIECE, {canvas}, items},
            {Call::RECEIVE_CANVAS_UPDATE, {canvas}, items},
            {Call::RECEIVE_GUIDE_UPDATE, {canvas}, items},
            {Call::RECEIVE_UNDO_RESULT, {3}, items},
            {Call::RECEIVE_SESSION_ARTWORK_RESET, {id}, items}};
        const auto& [call, words, channel] = sound[random.integer(0, std::ssize(sound) - 1)];
        host.say(host.guest, call, random.integer(0, 1) ? spoiled(words, random) : words, channel);
        games.step(), host.listen();

        // He looks at whatever has come, and takes what he finds there.
        if (round % 20 != 10) continue;
        if (auto* row = rows.first<Button>()) row->press();
        mail.accept_gift(letters.back().mail_id);
    }
    EXPECT_TRUE(session.is_joined_client());
    EXPECT_GE(games[0].player.wallet->get_balance(), 100);
    EXPECT_GT(mail.get_local_letters().size(), 10u);
    EXPECT_FALSE(games[0].get<NetworkChatService>().get_history().empty());
}

// Packets of the library with any content and any lengths, in a connection that is otherwise sound.
TEST(Fuzz, AHostStandsWhateverPacketsCome) {
    SessionGames games(1);
    games.open_host();
    const UdpSocket entrance = *UdpSocket::open(0, "127.0.0.1"), exit = *UdpSocket::open(0, "127.0.0.1");
    const UdpAddress host = *UdpAddress::find("127.0.0.1", games[0].session.get_host_port());
    UdpAddress home, from;
    Random random = some_luck();
    Bytes last;
    const auto pass = [&] {
        std::array<uint8_t, 2048> buffer;
        while (const auto length = entrance.receive(buffer, home)) {
            exit.send(host, {buffer.data(), *length});
            if (*length > 5) last.assign(buffer.begin(), buffer.begin() + 5); // how its packets begin
        }
        while (const auto length = exit.receive(buffer, from)) entrance.send(home, {buffer.data(), *length});
    };
    const auto odd = [&] {
        constexpr std::array<int, 12> LIKELY{0, 1, 4, 7, 8, 12, 20, 0x8000, 0x8008, 0xC000, 0xC001, 0xFFFF};
        return random.integer(0, 3) ? LIKELY[size_t(random.integer(0, 11))] : int(random.integer(0, 0xFFFF));
    };
    alarm(60); // ends a process that stands still
    for (int visit = 0; visit < 100; ++visit) {
        const auto guest = NetworkPeer::connect(games.stack(), "127.0.0.1", entrance.port());
        for (int round = 0; round < 60; ++round) {
            games.step(), pass(), guest->receive();
            if (last.empty() || guest->id() == 0) continue;
            Bytes packet = last;
            const int kind = int(random.integer(0, 15)), length = 4 * int(random.integer(1, 20));
            for (const int word : {kind << 8, random.integer(0, 7) ? length : odd()})
                packet.push_back(uint8_t(word >> 8)), packet.push_back(uint8_t(word));
            constexpr std::array<int, 8> SOUND_START{9, 9, 2, 0, 11, 11, 9, 9}; // of a greeting
            const size_t sound_words = random.integer(0, 1) ? SOUND_START.size() : 0;
            for (size_t i = 0; i < size_t(length - 4) / 2; ++i) {
                const int word = i < sound_words ? SOUND_START[i] : odd();
                packet.push_back(uint8_t(word >> 8)), packet.push_back(uint8_t(word));
            }
            if (kind == 1) std::fill(packet.begin() + 1, packet.begin() + 5, uint8_t(0));
            exit.send(host, packet);
        }
    }
    alarm(0);
    EXPECT_TRUE(games[0].session.is_open_host());
}

// Connections begin, end and begin anew in every order, many in one frame, while the host sends people away,
// closes his game and opens it again, also when he just hears of somebody.
TEST(Fuzz, AHostStandsHoweverPeopleComeAndGo) {
    SessionGames games(1);
    games.open_host();
    NetworkSession& session = games[0].session;
    Network& network = games[0].instance.network();
    Random random = some_luck();
    std::deque<Knocker> crowd;
    for (int i = 0; i < 40; ++i) crowd.emplace_back(session.get_host_port(), format("127.0.0.%d", 1 + i % 9));
    int came = 0;
    const auto begin_anew = [&] {
        session.disconnect_session();
        games.open_host();
        for (Knocker& one : crowd) one.turn_to(session.get_host_port());
    };
    const auto hear = [&] {
        ++came;
        if (random.integer(0, 300) == 0) begin_anew();
    };
    network.peer_connected.connect([&](int peer) {
        if (random.integer(0, 3) == 0) { // he is let in and sent away, with much still on its way to him
            network.admit(peer);
            network.peer()->send(peer, {}, Bytes(size_t(random.integer(1, 500'000))));
            network.peer()->disconnect_peer(peer);
        }
        hear();
    });
    network.peer_disconnected.connect([&](int) { hear(); });
    const auto say_anything = [&](Knocker& one) {
        // Mostly what brings him farther.
        switch (one.is_in()        ? random.integer(4, 11)
                : one.is_greeted() ? random.integer(2, 8)
                                   : random.integer(0, 5)) {
        case 0:
        case 1:
        case 2:
            return one.greet();
        case 3:
        case 4:
        case 5:
        case 6:
            return one.enter();
        case 7:
            return one.leave();
        case 8:
            return one.leave(std::array{Knocker::SHUTDOWN, Knocker::SHUTDOWN_ANSWER,
                                        Knocker::SHUTDOWN_END}[size_t(random.integer(0, 2))]);
        default:
            Bytes word(size_t(random.integer(1, 60)));
            for (uint8_t& byte : word) byte = uint8_t(random.integer(0, 255));
            one.say(word, uint16_t(random.integer(0, 20)));
        }
    };
    for (int frame = 0; frame < ROUNDS / 4; ++frame) {
        for (int64_t i = random.integer(1, 100); i > 0; --i) {
            Knocker& one = crowd[size_t(random.integer(0, std::ssize(crowd) - 1))];
            if (random.integer(0, 7)) one.listen();
            one.hold();
            do say_anything(one);
            while (random.integer(0, 9) == 0);
            one.send();
        }
        games.step();
        if (random.integer(0, 300) == 0) begin_anew();
    }
    EXPECT_GT(came, 1000);
    EXPECT_TRUE(session.is_open_host());
}

TEST(Fuzz, AGuestStandsWhateverAHostSays) {
    SessionGames games(1);
    FalseHost host(games, 5);
    host.spawn_list = {FalseHost::spawn_entry(6, 1, "Host")};
    NetworkSession& session = games[0].session;
    session.server_trust_required.connect([&](const auto&...) { session.resolve_server_trust(true); });
    session.join_direct(format("127.0.0.1:%d", host.port()));
    ASSERT_TRUE(games.run_until([&] {
        host.listen();
        return session.is_authenticated_peer(1);
    }));
    const Value snapshot = to_value(games[0].avatar->make_network_snapshot(1));
    const std::tuple<Call, List, Channel> sound[] = {
        {Call::RECEIVE_MOVEMENT_SNAPSHOTS,
         {Value(List{snapshot, snapshot})},
         NetworkProtocol::MOVEMENT_SNAPSHOT_CHANNEL},
        {Call::RECEIVE_AUTHORITATIVE_TELEPORT, {snapshot}, {}},
        {Call::RECEIVE_SPAWN_LIST, {Value(host.spawn_list)}, {}},
        {Call::RECEIVE_PEER_SPAWN, {FalseHost::spawn_entry(7, 3, "Ann")}, {}},
        {Call::RECEIVE_PEER_DESPAWN, {3}, {}},
        {Call::RECEIVE_DISPLAY_NAME, {1, "Bo"}, {}},
        {Call::RECEIVE_RECOVERY_PRESENTATION,
         {Dictionary{{"session_id", session.get_session_id()},
                     {"generation", 1},
                     {"peer_id", 1},
                     {"active", true},
                     {"attempt_id", "x"}}},
         {}},
        {Call::RECEIVE_MODERATION_DISCONNECT, {"Out!"}, {}},
        {Call::RECEIVE_SERVER_HELLO,
         {to_value(ServerHello{.accepted = true, .rejection_code = 0, .protocol_version = 3})},
         {}}};
    Random random = some_luck();
    for (int round = 0; round < ROUNDS; ++round) {
        const auto& [call, words, channel] = sound[size_t(round) % std::size(sound)];
        host.say(host.guest, call, spoiled(words, random), channel);
        if (round % 10 == 0) games.step(), host.listen();
    }
    games.run(0.2);
    EXPECT_TRUE(session.is_joined_client());
    EXPECT_TRUE(is_sane(games[0]));
}

// Two friends do all that one can do, and whatever they say to each other, half of it arrives as a lie.
TEST(Fuzz, EveryCallInEveryStateLeavesHostAndGuestStanding) {
    Evening games(2);
    NetworkSession &host = games[0].session, &guest = games[1].session;
    ASSERT_TRUE(host.set_host_open(true));
    guest.server_trust_required.connect([&](const auto&...) { guest.resolve_server_trust(true); });
    games.get<CastingRules>(0).bite_wait_multiplier = 0.02;
    for (size_t i = 0; i < 2; ++i) games.watch(i);
    Liar& liar = games[0].instance.root().add_new<Liar>("Liar", games.stack(), host, games.dice);
    liar.lies_to_host = liar.lies_to_guests = true;
    liar.truths = 1;
    const auto meet = [&] {
        guest.disconnect_session();
        games.run(0.3);
        guest.join_direct(format("127.0.0.1:%d", liar.port()));
        EXPECT_TRUE(games.run_until([&] { return guest.is_joined_client(); }));
    };
    for (int round = 0; round < ROUNDS; ++round) {
        if (round % 200 == 0) {
            if (!guest.is_joined_client()) meet();
            games.take_places({0, 1}, size_t(round) / 200 % 3);
        }
        for (size_t i = 0; i < 2; ++i) {
            games.anglers[i]->act();
            if (round % 20 == int(i)) games.do_something(i);
        }
        games.step();
    }
    EXPECT_TRUE(host.is_open_host());
    for (const auto& [number, call] : games[0].instance.network().calls())
        EXPECT_TRUE(liar.told.contains(Call(number))) << number;
}

TEST(Fuzz, EveryValidatorAnswersToEverything) {
    SessionGames games(1);
    Random random = some_luck();
    const CharacterCustomizationCatalog& looks = games[0].session.looks();
    const std::string fingerprint(64, 'a');
    const Value hello = to_value(ClientHello{.local_profile_id = "id",
                                             .display_name = "Ann",
                                             .client_nonce = "nonce",
                                             .cosmetic_snapshot = looks.default_snapshot(),
                                             .identity_fingerprint = fingerprint,
                                             .identity_signature = {1}}),
                greeting = to_value(IdentityHello{.public_key = "key",
                                                  .fingerprint = fingerprint,
                                                  .client_nonce = fingerprint,
                                                  .attempt_id = std::string(32, 'a')});
    NetworkProfileProtocol::ProfileChange change{{"r", "s", "Ann"}, looks.default_snapshot()};
    change.sender_fingerprint = fingerprint;
    const Value request = to_value(change);
    // What is signed can always be written down, or else it is not signed at all.
    const auto is_sound = [](const auto& record) {
        if (record) NetworkIdentityCrypto::canonical_bytes("x", record->signed_fields());
        return record.has_value();
    };
    int sound = 0;
    for (int round = 0; round < 5 * ROUNDS; ++round) {
        const Value record = spoiled(std::array{hello, greeting, request}[size_t(round) % 3], random);
        sound += is_sound(Entries<ClientHello>::read(record)) +
                 Entries<IdentityHello>::read(record).has_value() +
                 is_sound(Entries<NetworkProfileProtocol::ProfileChange>::read(record));
        EXPECT_TRUE(looks.validate_snapshot(looks.sanitized_snapshot(record["cosmetic_snapshot"])));
    }
    EXPECT_GT(sound, 100);
    EXPECT_LT(sound, 4 * ROUNDS);
}

} // namespace
