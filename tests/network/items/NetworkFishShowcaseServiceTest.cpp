/*
 * Runs whole games together to check that a fish held up in one of them is seen in the others, and
 * put away there too. A press shows at once in the player's own game, while the rest hear of it
 * through the host, so late news of an older press must not undo a newer one. The other tests
 * speak the protocol by hand: a false guest sends the host states that it must refuse or trim, and
 * a false host names players that its guest has not met.
 */
#include "game/network/items/NetworkFishShowcaseService.h"

#include "game/inventory/PlayerHotbar.h"
#include "game/player/Player.h"
#include "tests/network/GuestOfALiar.h"
#include "tests/TestContent.h"

namespace {

struct Anglers : WholeGames {
    using WholeGames::WholeGames;

    // A fish in the cooler, on a place of the hotbar.
    std::string catch_fish(size_t game, int slot) {
        Player& player = (*this)[game].player;
        const auto caught = make_catch(player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
        player.inventory->add_catch(caught);
        EXPECT_TRUE(player.hotbar->assign_fish(slot, caught->catch_id));
        return caught->catch_id;
    }
    bool toggle(size_t game) {
        return (*this)[game].get<NetworkFishShowcaseService>().toggle_selected_fish();
    }
    bool sees_fish(size_t game, int peer) { return (*this)[game].sees(peer, "HeldFishDisplay"); }
    // Waits for one moment at which every game agrees about this peer, not for each game to have
    // been right at some time.
    bool all_see(int peer, bool is_held) {
        const auto is_so = [&] {
            for (size_t game = 0; game < size(); ++game)
                if (sees_fish(game, peer) != is_held) return false;
            return true;
        };
        return run_until(is_so);
    }
};

TEST(NetworkFishShowcaseService, EverybodySeesAFishThatIsHeldUp) {
    Anglers games(2);
    // Game 1 has not met the host yet, so it has to be told of this fish when it joins.
    games.catch_fish(0, 3);
    games[0].player.hotbar->select_slot(3);
    EXPECT_TRUE(games.toggle(0));
    games.meet(); // who comes later sees it too
    games.set_line({.loss = 0.05, .delay = 0.15});
    EXPECT_TRUE(games.all_see(1, true));
    // Nothing lies on place 4, so the fish goes out of sight and there is none for toggle() to
    // hold up.
    games[0].player.hotbar->select_slot(4);
    EXPECT_FALSE(games.toggle(0));
    EXPECT_TRUE(games.all_see(1, false));

    const std::string first = games.catch_fish(1, 3);
    games[1].player.hotbar->select_slot(3);
    // Three presses show, hide and show again. The player's own game follows before a step is run,
    // so it doesn't wait for the host.
    for (int press = 0; press < 3; ++press) {
        EXPECT_TRUE(games.toggle(1));
        EXPECT_EQ(games.sees_fish(1, 2), press % 2 == 0);
        games.step();
    }
    // With a delay of 0.15 the host's words about the first two presses come in now, and one of
    // those was to hide the fish.
    for (int i = 0; i < 30; ++i) {
        games.step();
        EXPECT_TRUE(games.sees_fish(1, 2)) << "what the host says of an older one";
    }
    EXPECT_TRUE(games.all_see(2, true));
    // Waved at a friend who doesn't answer, because the line has stalled.
    games.set_line({});
    games.line(1).set_cut(true);
    // Eighty presses are an even number, so the fish is still up after them, as it was before. The
    // one after the line is whole again hides it.
    for (int press = 0; press < 80; ++press) {
        EXPECT_TRUE(games.toggle(1));
        games.run(0.11);
    }
    games.line(1).set_cut(false);
    EXPECT_TRUE(games.toggle(1));
    EXPECT_TRUE(games.all_see(2, false));
    EXPECT_TRUE(games.toggle(1));
    EXPECT_TRUE(games.all_see(2, true));
    // A fish that has left the cooler is put away without a press, and the others must hear of
    // that as well.
    games[1].player.inventory->remove_catches_by_ids({first});
    EXPECT_TRUE(games.all_see(2, false));

    games.catch_fish(1, 3);
    EXPECT_TRUE(games.toggle(1));
    EXPECT_TRUE(games.all_see(2, true));
    games[1].session.disconnect_session();
    // In a game of his own he is peer 1. What he held up as peer 2 must not come along.
    ASSERT_TRUE(games[1].session.start_private_host(20000, 1000));
    EXPECT_FALSE(games.sees_fish(1, 1));
}

TEST(NetworkFishShowcaseService, AHostShowsOnlyWhatCanBe) {
    Anglers games(2);
    games.meet();
    FalseGuest guest(5);
    ASSERT_EQ(guest.visit(games, games[0].session), NetworkProtocol::NONE);
    games.run(0.3);
    Dictionary sound{{"session_id", games[0].session.get_session_id()},
                     {"owner_peer_id", 3},
                     {"visible", true},
                     {"fish_id", "bluegill"},
                     {"weight_lb", 0.5},
                     {"display_scale", 1},
                     {"quality", 0},
                     {"revision", 0}};
    // Sends a state as peer 3 and tells whether both real games show his fish afterwards. False is
    // enough if one of them doesn't.
    const auto say = [&](const Dictionary& state) {
        guest.say(NetworkPeer::HOST, Call::SUBMIT_SHOWCASE_STATE, {state},
                  NetworkProtocol::ITEM_RELIABLE_CHANNEL);
        for (int i = 0; i < 10; ++i) games.step(), guest.listen();
        return games.sees_fish(0, 3) && games.sees_fish(1, 3);
    };
    // One field is spoiled at a time. None of these may be taken in, not even the hidden one, or
    // its revision 0 would make the sound state below look old, since that has the same revision.
    for (const auto& [key, value] :
         std::initializer_list<std::pair<const char*, Value>>{{"owner_peer_id", 2},
                                                              {"owner_peer_id", 1},
                                                              {"session_id", "another"},
                                                              {"fish_id", "shark"},
                                                              {"weight_lb", 900},
                                                              {"weight_lb", NAN},
                                                              {"display_scale", 0},
                                                              {"quality", 5},
                                                              {"revision", -1},
                                                              {"visible", false},
                                                              {"display_scale", 21}}) {
        Dictionary state = sound;
        state.set(key, value);
        EXPECT_FALSE(say(state)) << key;
    }
    // Two of the states named peers 1 and 2 as owners. A guest can't put a fish into the hands of
    // others.
    for (int peer : {1, 2}) EXPECT_FALSE(games.sees_fish(0, peer));
    // The fish itself is good, so it is shown, but the 10,000 letters stay with the host: what it
    // sends to game 1 grows by less than 5,000 bytes.
    sound.set("secret", std::string(10'000, 'x'));
    const int64_t bytes_before = games.line(1).bytes_to_client;
    EXPECT_TRUE(say(sound));
    EXPECT_LT(games.line(1).bytes_to_client, bytes_before + 5'000) << "the host passed on more than a fish";
    // Hides the fish in a proper way but repeats revision 0, so it is ignored and the fish stays
    // up. With revision 1 the same words count.
    sound = {{"session_id", sound["session_id"]},
             {"owner_peer_id", 3},
             {"visible", false},
             {"fish_id", ""},
             {"weight_lb", 0},
             {"display_scale", 0},
             {"quality", 0},
             {"revision", 0}};
    EXPECT_TRUE(say(sound)) << "an old one";
    sound.set("revision", 1);
    EXPECT_FALSE(say(sound));
}

// What comes before its player waits for him, but not for as many as a host can name.
TEST(NetworkFishShowcaseService, AHostFillsNoGameWithPeopleWhoDoNotExist) {
    GuestOfALiar guest;
    constexpr int FIRST = 100, LAST = 1000;
    for (int peer = FIRST; peer <= LAST; ++peer) {
        guest.host.say(guest.host.guest, Call::RECEIVE_SHOWCASE_STATE,
                       {Dictionary{{"session_id", guest.session.get_session_id()},
                                   {"owner_peer_id", peer},
                                   {"revision", 1},
                                   {"visible", true},
                                   {"fish_id", "bluegill"},
                                   {"weight_lb", 0.5},
                                   {"display_scale", 1.0},
                                   {"quality", 0}}},
                       NetworkProtocol::ITEM_RELIABLE_CHANNEL);
        // Lets both sides work through what has piled up before more is sent.
        if (peer % 50 == 0) guest.step(), guest.host.listen();
    }
    // 901 states came before their players. The first is still waiting when its player appears and
    // the last was not kept, so what is full turns away newcomers and doesn't push out older ones.
    for (const int peer : {FIRST, LAST}) {
        guest.hear(Call::RECEIVE_PEER_SPAWN, FalseHost::spawn_entry(7, peer, "Ann", peer));
        ASSERT_TRUE(guest[0].avatar(peer));
        EXPECT_EQ(guest[0].sees(peer, "HeldFishDisplay"), peer == FIRST);
    }
}

} // namespace
