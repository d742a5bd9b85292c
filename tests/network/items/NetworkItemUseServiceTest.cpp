/*
 * Checks that using an item takes it from the bag and brings its effect to every game, or else
 * does neither, and that what a player has in his hand is seen by the others. Drinkers gathers the
 * answers that each game gives its own player. A use starts with request_use(), may be refused at
 * once or later, and ends with one message; meanwhile a second request is turned away. The games
 * are linked by a slow line that loses packets, so most checks wait with run_until().
 */
#include "game/network/items/NetworkItemUseService.h"

#include "game/inventory/PlayerHotbar.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerItemEffects.h"
#include "tests/WholeGames.h"

namespace {

using Words = std::vector<std::string>;

struct Drinkers : WholeGames {
    std::vector<Words> heard; // "yes Used coffee."

    // The callbacks keep this and an index into heard, so heard has its full size before they are
    // connected, and a Drinkers must stay where it was made.
    explicit Drinkers(int count) : WholeGames(count), heard(size_t(count)) {
        for (size_t i = 0; i < size(); ++i)
            uses(i).local_item_use_finished.connect([this, i](bool accepted, const std::string& message) {
                heard[i].push_back((accepted ? "yes " : "no ") + message);
            });
        meet();
        run(0.5);
    }
    NetworkItemUseService& uses(size_t game) { return (*this)[game].get<NetworkItemUseService>(); }
    double remaining(size_t game, int peer, std::string_view item_id) {
        return uses(game).get_effects_for_peer(peer)->get_remaining(item_id);
    }
    // Runs on for half a second after the first answer, so that a second one would be noticed and
    // come back as "2 answers". Takes the answers away, so the next use starts with none.
    std::string use(size_t game, const std::string& item_id) {
        uses(game).request_use(item_id);
        EXPECT_TRUE(run_until([&] { return !heard[game].empty(); }));
        run(0.5);
        const Words words = std::exchange(heard[game], {});
        return words.size() == 1 ? words[0] : format("%d answers", words.size());
    }
};

TEST(NetworkItemUseService, WhatOneUsesWorksOnEveryMachineOnceItIsGone) {
    Drinkers games(3);
    games.set_line({.loss = 0.05, .delay = 0.15});
    // First the host uses something, then a guest. Game 2 just looks on, and must still learn of
    // both effects.
    for (size_t user = 0; user < 2; ++user) {
        Player& player = games[user].player;
        const int peer = int(user) + 1;
        player.bag->add_item("snack", 2);
        EXPECT_EQ(games.use(user, "snack"), "yes Used snack.");
        EXPECT_EQ(player.bag->get_quantity("snack"), 1);
        for (size_t game = 0; game < 3; ++game)
            EXPECT_TRUE(games.run_until([&] { return games.remaining(game, peer, "snack") > 50; })) << game;
        // Peer 3 has used nothing, so nothing may work on him.
        EXPECT_EQ(games.remaining(0, 3, "snack"), 0);

        player.bag->add_item("coffee");
        games.run(1); // until that is saved
        // Spoiled after the coffee itself was saved, so it is the use that fails. The coffee stays
        // in the bag and no game may show its effect.
        games[user].spoil_saves(true);
        EXPECT_EQ(games.use(user, "coffee"), "no Item use could not be completed.");
        games[user].spoil_saves(false);
        EXPECT_EQ(player.bag->get_quantity("coffee"), 1);
        for (size_t game = 0; game < 3; ++game) EXPECT_EQ(games.remaining(game, peer, "coffee"), 0);

        EXPECT_EQ(games.use(user, "basic_fishing_rod"), "no That item cannot be used now.");
        // His one coffee is still in the bag but promised to a letter, so it can't be drunk as
        // well.
        player.reservations->reserve("letter", LetterGift::items("coffee", 1));
        EXPECT_EQ(games.use(user, "coffee"), "no Reserved in a letter.");
        // Set on the avatar in the host's game. A guest is refused for it too, and keeps his
        // snack.
        games[0].avatar(peer)->set_water_recovery_active(true);
        EXPECT_EQ(games.use(user, "snack"), "no That item cannot be used now.");
        EXPECT_EQ(player.bag->get_quantity("snack"), 1);
    }
    games[0].avatar(2)->set_water_recovery_active(false);
    games[1].player.bag->add_item("energy_drink");
    // The drink is gone before the line can bring an answer, so there is nothing left to take when
    // the use should be completed.
    games.uses(1).request_use("energy_drink");
    games[1].player.bag->remove_item("energy_drink"); // its purchase could not be saved
    EXPECT_TRUE(games.run_until([&] { return !games.heard[1].empty(); }));
    EXPECT_EQ(std::exchange(games.heard[1], {}), Words{"no Item use could not be completed."});

    // The second request is refused at once, so its answer comes first. The first one is still
    // open and ends with the connection, without costing the snack.
    games.uses(1).request_use("snack");
    games.uses(1).request_use("snack");
    games[1].session.disconnect_session();
    EXPECT_EQ(games.heard[1], (Words{"no An item use is already pending.", "no Connection lost."}));
    EXPECT_EQ(games[1].player.bag->get_quantity("snack"), 1);
}

TEST(NetworkItemUseService, EverybodySeesWhatEachHasInHisHand) {
    Drinkers games(3);
    games.set_line({.loss = 0.05, .delay = 0.15});
    // Gives "rod", "kit" or, for a hand with neither, an empty string.
    const auto sees = [&](size_t game, int peer) -> std::string {
        return games[game].sees(peer, "FishingRod")         ? "rod"
               : games[game].sees(peer, "HeldArtKitSprite") ? "kit"
                                                            : "";
    };
    const auto all_see = [&](int peer, std::string_view thing) {
        return games.run_until(
            [&] { return sees(0, peer) == thing && sees(1, peer) == thing && sees(2, peer) == thing; });
    };
    for (size_t i = 0; i < 3; ++i) {
        Player& player = games[i].player;
        EXPECT_TRUE(all_see(int(i) + 1, "rod"));
        player.bag->add_item("art_kit");
        player.hotbar->assign_item(1, "art_kit");
        player.hotbar->select_slot(1);
        EXPECT_TRUE(all_see(int(i) + 1, "kit"));
    }
    // Round and round the hotbar, as with a wheel that spins, quicker than the host can answer.
    for (int slot = 2; slot <= 100; ++slot) {
        games[1].player.hotbar->select_slot(slot % 9);
        games.step();
    }
    games.run(0.1);
    // Older choices are still on their way with a delay of 0.15. They may not change what the
    // player sees in his own hand.
    EXPECT_EQ(sees(1, 2), "kit");
    EXPECT_TRUE(all_see(2, "kit"));
    games[1].player.hotbar->select_slot(5);
    games.join(2); // who comes later sees it too
    // Asked for anew, since he may have come back under another number.
    const int newcomer = games[2].session.get_local_peer_id();
    EXPECT_TRUE(games.run_until([&] { return sees(2, 1) == "kit" && sees(2, 2).empty(); }));
    EXPECT_TRUE(games.run_until([&] { return sees(0, newcomer) == "kit" && sees(1, newcomer) == "kit"; }));
}

} // namespace
