/*
 * Runs whole sessions of several games and checks what each player sees in the player list and may
 * do with it. Game 0 is the host and the others join when they meet, with peer ids that start at 1
 * for the host. What one game does reaches the others only while the games run, so most changes
 * are followed by a short run before anything is checked. Messages pile up for each person until
 * they are taken, so a test takes old ones away before it looks for new ones.
 */
#include "game/network/players/NetworkPlayerListService.h"

#include "game/player/Player.h"
#include "tests/network/PeopleGames.h"
#include "tests/network/StoreGame.h"

namespace {

using Heard = std::vector<std::string>;

std::string names(Person& person) {
    std::string names;
    for (const PlayerListEntry& entry : person.list.get_entries()) names += entry.display_name + ", ";
    return names;
}

// A player without an avatar in that game counts as not shown.
bool is_shown(SessionGame& game, int peer_id) {
    const Player* avatar = game.spawn_service.get_avatar(peer_id);
    return avatar && avatar->is_remote_presentation_visible();
}

TEST(NetworkPlayerListService, ListsTheHostThenOneselfThenTheOthersByName) {
    PeopleGames games(5);
    const char* const called[] = {"Zoe", "fish 10", "Fish 9", "fish 10", "Me"};
    for (size_t i = 0; i < games.size(); ++i) games[i].profile.set_display_name(called[i]);
    games.meet();
    // Fish 9 comes before fish 10 because case is ignored and numbers compare by value. The host,
    // being both host and oneself, is listed once.
    EXPECT_EQ(names(games.person(4)), "Zoe, Me, Fish 9, fish 10, fish 10, ");
    EXPECT_EQ(names(games.person(0)), "Zoe, Fish 9, fish 10, fish 10, Me, ");
    const auto entries = games.person(4).list.get_entries();
    // Two players with the same name are ordered by fingerprint, so their rows have a settled
    // order.
    EXPECT_LT(entries[3].full_fingerprint, entries[4].full_fingerprint);

    // Packs a row into four digits, for host, oneself, may kick and may ban, and a word for the
    // ping. "0011 far" is thus another player whom the viewer may remove, at a measured distance.
    const auto about = [&](size_t game, const char* name) {
        const PlayerListEntry row = games.person(game).row(name);
        return format("%d%d%d%d %s", row.is_host, row.is_local_player, row.can_kick, row.can_ban,
                      row.ping_to_host_ms < 0    ? "unmeasured"
                      : row.ping_to_host_ms == 0 ? "here"
                                                 : "far");
    };
    // Without a delay a guest's ping could come out as 0, which is what the host's own row shows.
    games.set_line({.delay = 0.05});
    games.run(5);
    EXPECT_EQ(about(0, "Zoe"), "1100 here");
    EXPECT_EQ(about(0, "Me"), "0011 far");
    EXPECT_EQ(about(4, "Zoe"), "1000 here");
    EXPECT_EQ(about(4, "Me"), "0100 far");
    // A guest has no ping for another guest, and a negative value keeps that apart from the host's
    // 0.
    EXPECT_EQ(about(4, "Fish 9"), "0000 unmeasured");
    EXPECT_EQ(games.person(4).list.get_connected_count(), 5);
    EXPECT_EQ(games.person(4).list.get_max_players(), 8);
}

TEST(NetworkPlayerListService, SaysWhetherOneHasMetSomebodyBefore) {
    PeopleGames games(3);
    // The host has met the first guest before the session starts, and the second not at all.
    games[0].known_players.observe(games[1].player_identity.fingerprint, "Ann");
    games[1].profile.set_display_name("Ann");
    games[2].profile.set_display_name("ann");
    games.meet();
    EXPECT_EQ(games.person(0).row("Ann").continuity_state, "Known player");
    EXPECT_EQ(games.person(0).row("ann").continuity_state, "New identity using a familiar name");
    // This player is called ann himself, but his own name doesn't make the other's familiar.
    EXPECT_EQ(games.person(2).row("Ann").continuity_state, "New identity");
    for (const auto& [name, status] :
         {std::pair("Bo", "New identity"), {"ANN", "New identity using a familiar name"}}) {
        // The status follows each change of name, yet he remains a new identity for as long as he
        // stays, even though the host has seen him by now.
        games[2].session.update_local_display_name(name);
        games.run(0.1);
        EXPECT_EQ(games.person(0).row(name).continuity_state, status);
    }
    // A friend's new name is his at once.
    Person& friendly = games.person(1);
    friendly.profiles.apply_profile("Zoe", friendly.look("fox"), false);
    games.run(0.2);
    EXPECT_EQ(games.person(0).row("Zoe").continuity_state, "Known player");
    // Works only if the host has already stored the friend's new name, since Zoe was unknown to
    // him until then.
    games[2].session.update_local_display_name("zoe");
    games.run(0.1);
    EXPECT_EQ(games.person(0).row("zoe").continuity_state, "New identity using a familiar name");
    games[2].session.disconnect_session();
    games.run(0.5);
    games[2].profile.set_display_name("Bo");
    ASSERT_TRUE(games.join(2));
    // Once he has left and come back, the newcomer is known too. Row 0 is the host, so rows 1 and
    // 2 are the two guests in whatever order.
    EXPECT_EQ(games.person(0).list.get_entries()[1].continuity_state, "Known player");
    EXPECT_EQ(games.person(0).list.get_entries()[2].continuity_state, "Known player");
}

TEST(NetworkPlayerListService, WhoIsBlockedIsGoneForOneselfAndKeptAwayByTheHost) {
    PeopleGames games(3);
    const std::string ann = games[1].player_identity.fingerprint, pest = games[2].player_identity.fingerprint;
    Person &host = games.person(0), &victim = games.person(1);
    std::vector<std::string> cancelled;
    host.list.pair_blocked.connect([&](const std::string& first, const std::string& second) {
        cancelled = {first, second};
    });
    ASSERT_TRUE(victim.list.set_blocked(pest, "Pest", true)); // before they meet
    // The fingerprint is her own, and nobody can block or mute himself.
    EXPECT_FALSE(victim.list.set_blocked(ann, "Ann", true));
    EXPECT_FALSE(victim.list.set_muted(ann, "Ann", true));
    games.meet();
    games.run(0.2);
    EXPECT_EQ(names(victim), "Player 1, Player 2, ");
    // Only the one who blocks loses sight of the other: the host still sees the pest, and the pest
    // still sees her.
    EXPECT_FALSE(is_shown(games[1], 3));
    EXPECT_TRUE(is_shown(games[0], 3) && is_shown(games[2], 2));
    // The order of the two doesn't matter when asking, but the signal names the one who blocks
    // first.
    EXPECT_TRUE(host.list.pair_is_blocked(pest, ann));
    EXPECT_EQ(cancelled, (std::vector<std::string>{ann, pest}));

    // The pest can't lift that by muting or blocking her in turn and thinking better of it.
    for (const bool value : {true, false}) ASSERT_TRUE(games.person(2).list.set_muted(ann, "Ann", value));
    // Each side's block has to be kept for itself. If the host held one mark for the pair, lifting
    // the pest's block would lift hers as well.
    for (const bool value : {true, false}) ASSERT_TRUE(games.person(2).list.set_blocked(ann, "Ann", value));
    games.run(0.2);
    EXPECT_TRUE(host.list.pair_is_blocked(ann, pest));

    ASSERT_TRUE(victim.list.set_blocked(pest, "Pest", false));
    games.run(0.2);
    EXPECT_TRUE(is_shown(games[1], 3));
    EXPECT_FALSE(host.list.pair_is_blocked(ann, pest));

    // The host blocks for himself too, and forgets it when somebody leaves.
    ASSERT_TRUE(host.list.set_blocked(pest, "Pest", true));
    // The host's own block counts as a pair like any other, with his fingerprint as one half.
    EXPECT_TRUE(host.list.pair_is_blocked(host.profiles.get_identity_fingerprint(), pest));
    EXPECT_FALSE(is_shown(games[0], 3));
    games[2].session.disconnect_session();
    games.run(0.3);
    EXPECT_FALSE(host.list.pair_is_blocked(host.profiles.get_identity_fingerprint(), pest));
}

// As somebody does who comes into a full game and has blocked everybody there.
TEST(NetworkPlayerListService, AHostHearsOfEveryBlock) {
    PeopleGames games(2);
    games.meet();
    int heard = 0;
    games.person(0).list.pair_blocked.connect([&](const auto&...) { ++heard; });
    // All the blocks go out before the games run again, and the fingerprints belong to nobody
    // present. The host must neither drop some of the burst nor pass over people he doesn't know.
    for (int i = 0; i < NetworkSession::MOST_PLAYERS; ++i)
        games.person(1).list.set_blocked(some_fingerprint(i), "Pest", true);
    games.run(0.5);
    EXPECT_EQ(heard, NetworkSession::MOST_PLAYERS);
}

TEST(NetworkPlayerListService, AHostRemovesWhomHeSeesInTheList) {
    PeopleGames games(3);
    games.meet();
    Person &host = games.person(0), &guest = games.person(1);
    Wall wall;
    host.list.set_surface_drawing_service(wall);
    // Expects exactly one message for each attempt, starting with "yes" just when the call
    // succeeded, and returns it. Older messages have to be taken first or they would be counted
    // too.
    const auto kick = [](Person& person, const PlayerListEntry& row) {
        const bool success = person.list.kick(row.full_fingerprint);
        const std::vector<std::string> heard = person.take_heard();
        EXPECT_EQ(heard.size(), 1u);
        EXPECT_EQ(heard[0].starts_with("yes"), success);
        return heard[0];
    };
    const char* const gone = "no: That player is no longer connected.";
    // A guest who isn't allowed to kick and a host who picks himself get the same answer as for
    // somebody who has left.
    EXPECT_EQ(kick(guest, guest.row("Player 3")), gone);
    EXPECT_EQ(kick(host, host.row("Player 1")), gone);
    // This copy of the row grows old on purpose: its name will be wrong by the time it is used,
    // and only the fingerprint still finds the player.
    const PlayerListEntry row = host.row("Player 3");
    // While the host makes up his mind, the pest changes his name and paints, and his friend comes and goes.
    games[2].session.update_local_display_name("Nobody");
    wall.paint(1);
    games[1].session.disconnect_session();
    games.run(0.5);
    games[1].profile.set_display_name("Ann");
    ASSERT_TRUE(games.join(1));
    games[2].take_heard();
    EXPECT_EQ(kick(host, row), "yes: Player removed.");
    games[2].take_heard();
    games.run(0.5);
    // The whole list is compared, so a message too many or another order fails as well.
    EXPECT_EQ(games[2].take_heard(),
              (Heard{"error: You were removed by the host.", format("state %d", NetworkSession::SERVER_LOST),
                     "You were removed by the host.", "error: You were removed by the host."}));
    EXPECT_EQ(names(host), "Player 1, Ann, ");
    EXPECT_EQ(kick(host, row), gone);

    // What was painted outlasts the player's removal, until the host clears it.
    EXPECT_EQ(host.list.get_session_artwork_counts(), std::pair(2, 1));
    EXPECT_TRUE(host.list.reset_session_artwork());
    EXPECT_EQ(host.take_heard(), Heard{"yes: Session artwork cleared."});
    EXPECT_EQ(host.list.get_session_artwork_counts(), std::pair(0, 0));
    // The guest gets the same wall, so that he is refused for being a guest and not for want of a
    // drawing service. He is told nothing.
    guest.list.set_surface_drawing_service(wall);
    EXPECT_FALSE(guest.list.reset_session_artwork());
    EXPECT_EQ(guest.take_heard(), Heard{});
}

TEST(NetworkPlayerListService, ABannedPlayerDoesNotComeBackUnderAnotherName) {
    PeopleGames games(2);
    games.meet();
    Person& host = games.person(0);
    NetworkSession& session = games[1].session;
    const PlayerListEntry row = host.row("Player 2");
    EXPECT_TRUE(host.list.ban(row.full_fingerprint, row.display_name));
    EXPECT_EQ(host.take_heard(), Heard{"yes: Player banned."});
    games.run(0.5);
    EXPECT_EQ(games[1].take_heard().back(), "error: You are not permitted to join this server.");

    // The ban left the session in a failed state, which has to be reset before each new attempt to
    // join.
    session.reset_failure();
    games[1].profile.set_display_name("Somebody else");
    // Name and profile id are both new, but the identity and so the fingerprint stay the same, and
    // the ban goes by that.
    games[1].profile.profile_id = "another";
    EXPECT_FALSE(games.join(1));
    EXPECT_EQ(games[1].take_heard().back(), "error: You are not permitted to join this server.");
    ASSERT_EQ(host.list.get_bans().size(), 1u);
    // The refused attempt doesn't touch the record, which keeps the name he had when he was
    // banned.
    EXPECT_EQ(host.list.get_bans()[0]["last_known_display_name"], "Player 2");

    EXPECT_TRUE(host.list.unban(row.full_fingerprint));
    session.reset_failure();
    EXPECT_TRUE(games.join(1));
    // The ban is already lifted, and lifting it once more would succeed for a host, so the refusal
    // comes from being a guest.
    EXPECT_FALSE(games.person(1).list.unban(row.full_fingerprint));
}

} // namespace
