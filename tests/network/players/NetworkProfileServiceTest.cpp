/*
 * Plays whole sessions in one process to check how a change of name and look travels: a player
 * asks, the host judges, the author saves, and the others then see it. Answers reach a Person as
 * texts, and take_heard() hands out those since the last call, so the tests read them in step with
 * the frames they run. In the second half a Forger replaces a game's own service and sends signed,
 * altered or spoiled messages by hand. Games count from 0 and peers from 1, so games[1] belongs to
 * peer 2.
 */
#include "game/network/players/NetworkProfileService.h"

#include "game/player/Player.h"
#include "tests/network/PeopleGames.h"
#include "tests/save/SpoiledValue.h"

namespace {

using Heard = std::vector<std::string>;

// What a game shows of a player.
std::string seen(SessionGame& game, int peer_id) {
    const auto record = game.session.get_peer_record(peer_id);
    const Player* avatar = game.spawn_service.get_avatar(peer_id);
    return record && avatar ? record->display_name + ", " + avatar->appearance_snapshot["tail"].text_or("?")
                            : "nobody";
}

TEST(NetworkProfileService, EverybodySeesANewNameAndLookAlsoWhoComesLater) {
    PeopleGames games(4);
    games.open_host();
    ASSERT_TRUE(games.join(1) && games.join(2));
    Person &host = games.person(0), &ann = games.person(1);
    // The spaces around the name are dropped: " Ann " becomes "Ann".
    EXPECT_TRUE(ann.profiles.apply_profile(" Ann ", ann.look("fox"), false, "deep", "quick"));
    EXPECT_TRUE(host.profiles.apply_profile("Hal", host.look("cat"), false));
    // The host is its own judge, so its answer is there before a frame has run, while Ann's has to
    // travel.
    EXPECT_EQ(host.take_heard(), Heard{"yes: Profile saved."});
    ASSERT_TRUE(games.run_until([&] { return seen(games[2], 2) == "Ann, fox"; }));
    EXPECT_EQ(ann.take_heard(), Heard{"yes: Profile saved."});
    EXPECT_EQ(ann.game.avatar->get_animalese_voice_id(), "deep");
    EXPECT_EQ(ann.profiles.get_persisted_name() + ann.profiles.get_persisted_speech_speed_id(), "Annquick");
    EXPECT_EQ(ann.profiles.get_persisted_appearance(), ann.look("fox"));

    // Game 3 was not there when the changes were made, so it shows them only if they are passed on
    // to whoever joins. Its own player has changed nothing and has the tail "none".
    ASSERT_TRUE(games.join(3));
    games.run(0.5);
    for (size_t i = 0; i < games.size(); ++i) {
        EXPECT_EQ(seen(games[i], 1), "Hal, cat") << "in game " << i;
        EXPECT_EQ(seen(games[i], 2), "Ann, fox") << "in game " << i;
        EXPECT_EQ(seen(games[i], 3), "Player 3, none") << "in game " << i;
    }
}

TEST(NetworkProfileService, ADifferentLookIsWornInTheNextGame) {
    PeopleGames games(2);
    Person& guest = games.person(1);
    // Outside a session nobody has to be asked, so the change is saved at once and worn when the
    // games meet.
    EXPECT_TRUE(guest.profiles.apply_profile("Gus", guest.look("gator"), false, "tiny"));
    EXPECT_EQ(guest.take_heard(), Heard{"yes: Profile saved."});
    games.meet();
    EXPECT_EQ(seen(games[0], 2), "Gus, gator");
    EXPECT_EQ(games[1].avatar->get_animalese_voice_id(), "tiny");
}

TEST(NetworkProfileService, TwoPlayersShareANameOnlyWhenTheyInsist) {
    PeopleGames games(3);
    games[1].profile.set_display_name("Ann");
    games[2].profile.set_display_name("ANN 3");
    games.meet();
    for (const size_t asking : {0, 2}) {
        Person& person = games.person(asking);
        const auto ask = [&](const std::string& name) {
            person.profiles.request_name_check(name);
            games.run(0.2);
            return person.take_heard();
        };
        // Three free names are offered, counting from 2, and case does not matter. The host must
        // skip 3, which the guest bears as "ANN 3", and gets 2, 4 and 5; the guest himself gets 2,
        // 3 and 4.
        const std::string third =
            asking == 0 ? "ann 4, ann 5," : "ann 3, ann 4,"; // his own name is free to him
        EXPECT_EQ(ask(" ann "), Heard{"taken: ann 2, " + third});
        EXPECT_TRUE(ask("\u202Ea\u200Bnn").front().starts_with("taken:")); // nobody sees a difference
        EXPECT_EQ(ask("Annabel"), Heard{"free"});
        EXPECT_EQ(ask("  "), Heard{"free"});
        // True only says that the request was made. The refusal comes later as an answer, after
        // the list of other names.
        EXPECT_TRUE(person.profiles.apply_profile("ann", person.look("fox"), false));
        games.run(0.2);
        EXPECT_EQ(person.take_heard(),
                  (Heard{"taken: ann 2, " + third, "no: That name is already in use in this game."}));
        // An empty look is refused on the spot: the call returns false and the answer needs no
        // frame.
        EXPECT_FALSE(person.profiles.apply_profile("Bo", Dictionary(), false));
        EXPECT_EQ(person.take_heard(), Heard{"no: Check the player name and appearance choices."});
    }
    Person& other = games.person(2);
    other.profiles.apply_profile("ann", other.look("fox"), true);
    games.run(0.3);
    EXPECT_EQ(seen(games[0], 3), "ann, fox");
    EXPECT_EQ(seen(games[1], 3), "ann, fox");
}

// The limit must hold for one sender alone: 300 requests from one player bring him at most 12
// answers, while the single request of another still gets through within half a second.
TEST(NetworkProfileService, WhoAsksWithoutEndIsHardlyHeard) {
    PeopleGames games(3);
    games.meet();
    Person &pest = games.person(1), &ann = games.person(2);
    for (int frame = 0; frame < 3; ++frame) {
        for (int i = 0; i < 100; ++i) pest.profiles.apply_profile("Pest", pest.look("fox"), true);
        games.step();
    }
    ann.profiles.apply_profile("Ann", ann.look("cat"), false);
    games.run(0.5);
    EXPECT_LE(pest.take_heard().size(), 12u);
    EXPECT_EQ(seen(games[0], 3), "Ann, cat");
}

TEST(NetworkProfileService, SuggestsNamesThatFit) {
    PeopleGames games(2);
    // 24 characters, the longest name allowed. A suggestion cuts it to 22 to make room for a space
    // and a digit.
    const std::string name = "abcdefghijklmnopqrstuvwx";
    games[1].profile.set_display_name(name);
    games.meet();
    games.person(0).profiles.request_name_check(name);
    EXPECT_EQ(games.person(0).take_heard(),
              Heard{"taken: abcdefghijklmnopqrstuv 2, abcdefghijklmnopqrstuv 3, abcdefghijklmnopqrstuv 4,"});
}

TEST(NetworkProfileService, AnswersOnlyTheLatestQuestionAndAgainWhenThingsChange) {
    PeopleGames games(3);
    games.meet();
    Person& guest = games.person(2);
    // The second question replaces the first before an answer can arrive, so nothing is heard
    // about "Player 1".
    guest.profiles.request_name_check("Player 1");
    guest.profiles.request_name_check("Player 2");
    games.run(0.2);
    EXPECT_EQ(guest.take_heard(), Heard{"taken: Player 2 2, Player 2 3, Player 2 4,"});
    // Player 2 leaves and his name becomes free. The guest hears so without asking again, because
    // his last question stays open.
    games.end(1);
    games.run(0.5);
    EXPECT_EQ(guest.take_heard(), Heard{"free"});
    Person& host = games.person(0);
    host.profiles.apply_profile("player 2", host.profiles.get_persisted_appearance(), true);
    games.run(0.2);
    EXPECT_EQ(guest.take_heard(), Heard{"taken: Player 2 2, Player 2 3, Player 2 4,"});
}

TEST(NetworkProfileService, WhatCannotBeSavedIsNotShown) {
    PeopleGames games(2);
    games.meet();
    Person& guest = games.person(1);
    // The look is kept in another file than the name.
    games[1].instance.files().fails = [](Files::Step step, const Files::Path& file) {
        // Only the write of the look fails, so a half-saved profile would show itself in the new
        // name or voice.
        return step == Files::Step::WRITE && file.string().find("player_appearance") != std::string::npos;
    };
    guest.profiles.apply_profile("Gus", guest.look("fox"), false, "deep", "quick");
    games.run(0.3);
    EXPECT_EQ(guest.take_heard(), Heard{"no: Profile could not be saved."});
    // Name and voice are still the old ones, "Player 2" and "natural", although their own file
    // could be written.
    EXPECT_EQ(guest.profiles.get_persisted_name() + guest.profiles.get_persisted_voice_id(),
              "Player 2natural");
    EXPECT_EQ(seen(games[0], 2), "Player 2, none");

    // The host never learns of this one.
    guest.profiles.apply_profile("Gus", guest.look("fox"), false);
    // The session ends before a frame has run, so the open request has to be answered on the
    // guest's side alone.
    games[1].session.disconnect_session();
    games.run(0.3);
    EXPECT_EQ(guest.take_heard(), Heard{"no: The host did not answer. Try in your own game."});
}

// ---- Against forgers

// Sends what no honest game would. Takes the place of its game's own service.
struct Forger : Node {
    // Calls that reach the forger are dropped, whatever their arguments.
    template <class... Arguments>
    void ignore(int, const Arguments&...) {}

    RemoteCall<Value> submit_profile_apply{this, Call::SUBMIT_PROFILE_APPLY, FROM_PLAYERS,
                                           &Forger::ignore<Value>};
    RemoteCall<Value> submit_name_check{this, Call::SUBMIT_NAME_CHECK, FROM_PLAYERS, &Forger::ignore<Value>};
    RemoteCall<Value> receive_name_check{this, Call::RECEIVE_NAME_CHECK, FROM_HOST, &Forger::ignore<Value>};
    RemoteCall<Value> receive_profile_result{this, Call::RECEIVE_PROFILE_RESULT, FROM_HOST,
                                             &Forger::ignore<Value>};
    RemoteCall<std::string> confirm_profile_saved{this, Call::CONFIRM_PROFILE_SAVED, FROM_PLAYERS,
                                                  &Forger::ignore<std::string>};
    RemoteCall<int, std::string, Value, Value> broadcast_profile_snapshot{
        this, Call::BROADCAST_PROFILE_SNAPSHOT, FROM_HOST, &Forger::ignore<int, std::string, Value, Value>};
};

// Swaps the service of one game for a Forger. The service is freed and a frame run first, so that
// the two do not hold the same calls at once. Afterwards the person's session and look are still
// used, but no longer its profiles.
Forger& put_forger_into(PeopleGames& games, size_t index) {
    games.person(index).profiles.free();
    games.step();
    return games[index].instance.root().add_new<Forger>("Forger");
}

// Makes a change that its author has truly signed. The fingerprint goes in before signing because
// it is one of the signed fields, and the tests later confirm the fixed id "request" as saved.
// Sharing a name is allowed in it, so a refusal cannot come from a conflict of names.
Dictionary sign(const Person& author, const std::string& name, const std::string& session_id,
                const Dictionary& look) {
    const NetworkSession& session = author.game.session;
    NetworkProfileProtocol::ProfileChange change{{"request", session_id, name}, look, true};
    change.sender_fingerprint = session.get_local_identity_fingerprint();
    change.sender_signature = session.sign_local_action("profile_update", change.signed_fields());
    return Entries<NetworkProfileProtocol::ProfileChange>::write(change);
}

Dictionary sign(const Person& author, const std::string& name, const std::string& session_id) {
    return sign(author, name, session_id, author.look("fox"));
}

// Takes the request by value, so the signed original stays whole. The old signature is kept and no
// longer fits once a signed field is changed.
Dictionary changed(Dictionary request, const char* key, const Value& value) {
    request.set(key, value);
    return request;
}

TEST(NetworkProfileService, AHostBelievesOnlyTheAuthorOfAChange) {
    PeopleGames games(3);
    games.meet();
    Forger& forger = put_forger_into(games, 2);
    const std::string session_id = games[0].session.get_session_id();
    const Dictionary honest = sign(games.person(2), "Mine", session_id),
                     stolen = sign(games.person(1), "Mine", session_id);
    // Asks for the change and at once confirms it as saved, so that a change the host accepts
    // shows in its game. The result is what the host then shows of player 3, the forger.
    const auto apply = [&](const Value& request) {
        forger.submit_profile_apply.ask_host(request);
        forger.confirm_profile_saved.ask_host("request");
        games.run(0.1);
        return seen(games[0], 3);
    };
    // The first two carry a signature of player 2, the third one of the forger for another
    // session; in the rest something was altered after signing.
    const std::pair<const char*, Dictionary> forgeries[] = {
        {"another player's", stolen},
        {"another player's under an own name",
         changed(stolen, "sender_fingerprint", honest["sender_fingerprint"])},
        {"of an earlier game", sign(games.person(2), "Mine", "earlier")},
        {"with another name", changed(honest, "display_name", "Yours")},
        {"with another look", changed(honest, "appearance", games.person(2).look("cat"))},
        {"without a look", changed(honest, "appearance", Dictionary())},
        {"unsigned", changed(honest, "sender_signature", Bytes())},
        {"with a signature in words", changed(honest, "sender_signature", "mine")},
    };
    for (const auto& [what, request] : forgeries) EXPECT_EQ(apply(request), "Player 3, none") << what;

    // Nobody else can say that it was saved.
    games[1].instance.files().fails = [](Files::Step step, const Files::Path&) {
        return step == Files::Step::WRITE;
    };
    // Ann cannot write, so she has nothing to confirm, and the forger's word in her place must not
    // count.
    games.person(1).profiles.apply_profile("Ann", games.person(1).look("fox"), false);
    games.run(0.1);
    forger.confirm_profile_saved.ask_host("request");
    games.run(0.1);
    EXPECT_EQ(seen(games[0], 2), "Player 2, none");

    // The honest request goes last: it shows that the forgeries failed by their content and not
    // because this way of asking cannot work.
    EXPECT_EQ(apply(honest), "Mine, fox");
}

// Somebody whose game knows more faces than those of his host and his friends.
TEST(NetworkProfileService, ALookOfANewerGameReachesEverybody) {
    PeopleGames games(4);
    games.open_host();
    ASSERT_TRUE(games.join(1) && games.join(2));
    Forger& newer = put_forger_into(games, 2);
    Dictionary look = games.person(2).look("fox");
    // A value that the other games do not know. It is among the signed fields, so whoever replaced
    // or dropped it would spoil the signature for the next.
    look.set("eyes", "of next year");
    newer.submit_profile_apply.ask_host(
        sign(games.person(2), "Mine", games[0].session.get_session_id(), look));
    newer.confirm_profile_saved.ask_host("request");
    EXPECT_TRUE(games.run_until([&] { return seen(games[1], 3) == "Mine, fox"; }));
    ASSERT_TRUE(games.join(3));
    EXPECT_TRUE(games.run_until([&] { return seen(games[3], 3) == "Mine, fox"; }));
    EXPECT_EQ(seen(games[0], 3), "Mine, fox");
}

TEST(NetworkProfileService, AGuestBelievesItsHostOnlyWhatOthersHaveSigned) {
    PeopleGames games(3);
    games.meet();
    Forger& forger = put_forger_into(games, 0);
    const std::string session_id = games[0].session.get_session_id();
    const Dictionary honest = sign(games.person(2), "Mine", session_id);
    const auto tell = [&](const std::string& name, const Value& authorization) {
        forger.broadcast_profile_snapshot.to(2, 3, name, games.person(2).look("fox"), authorization);
        games.run(0.1);
        return seen(games[1], 3);
    };
    EXPECT_EQ(tell("Yours", honest), "Player 3, none");
    // Here the host signs itself. The signature fits the fields but is not that of player 3.
    EXPECT_EQ(tell("Mine", sign(games.person(0), "Mine", session_id)), "Player 3, none");
    EXPECT_EQ(tell("Mine", Dictionary{{"domain", "handshake_client_profile"}}), "Player 3, none");
    EXPECT_EQ(tell("Mine", "honest"), "Player 3, none");
    EXPECT_EQ(tell("Mine", Dictionary()), "Player 3, none");
    EXPECT_EQ(tell("Mine", honest), "Mine, fox");
}

TEST(NetworkProfileService, SurvivesRubbish) {
    PeopleGames games(3);
    games.meet();
    Forger& guest = put_forger_into(games, 2);
    const Dictionary honest = sign(games.person(2), "Mine", games[0].session.get_session_id());
    const Dictionary answer{{"request_id", "request"}, {"accepted", true}, {"conflict", true},
                            {"has_conflict", true},    {"message", "No."}, {"suggestions", List{"Ann 2"}}};
    constexpr int MOST_TRIES = 500;
    Random random(1);
    // A host ends the connection when a message is too long, so these are not.
    const auto spoiled = [&](const Value& record) {
        for (;;) {
            const Value value = spoil(record, random);
            Bytes message;
            // The encoded size counts, so the value is written out just to be measured, and drawn
            // again when it takes 60,000 bytes or more.
            Codec().write(List{value}, message);
            if (message.size() < 60'000) return value;
        }
    };
    for (int i = 0; i < MOST_TRIES; ++i) {
        guest.submit_profile_apply.ask_host(spoiled(honest));
        guest.submit_name_check.ask_host(spoiled(honest));
        games.step(0.5); // or most of it would be beyond his budget
    }
    guest.submit_profile_apply.ask_host(honest);
    guest.confirm_profile_saved.ask_host("request");
    games.run(0.2);
    EXPECT_EQ(seen(games[0], 3), "Mine, fox");

    Forger& host = put_forger_into(games, 0);
    for (int i = 0; i < MOST_TRIES; ++i) {
        // A new request is made in each round, so the spoiled answers meet a guest who is waiting
        // for one.
        games.person(1).profiles.apply_profile("Ann", games.person(1).look("cat"), false);
        host.receive_profile_result.to(2, spoiled(answer));
        host.receive_name_check.to(2, spoiled(answer));
        // i % 5 - 1 runs from -1 to 3: two ids that nobody has, the host, the receiver himself and
        // the other guest.
        host.broadcast_profile_snapshot.to(2, i % 5 - 1, "Mine", spoiled(honest["appearance"]),
                                           spoiled(honest));
        games.step();
    }
    host.broadcast_profile_snapshot.to(2, 3, "Mine", honest["appearance"], honest);
    games.run(0.2);
    EXPECT_EQ(seen(games[1], 3), "Mine, fox");
    EXPECT_EQ(games.person(1).profiles.get_persisted_name(), "Player 2");
}

} // namespace
