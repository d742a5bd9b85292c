/*
 * Checks the bookkeeping of joined players: which ids and fingerprints are taken, in what order
 * ids are listed, and how a record is replaced or removed. One registry lives through the whole
 * test, so each expectation rests on the calls above it.
 */
#include "game/network/session/PeerRegistry.h"

#include "tests/TestGame.h"

namespace {

TEST(PeerRegistry, HoldsNobodyTwice) {
    TestGame game;
    PeerRegistry peers(
        game.instance.content().get<CharacterCustomizationCatalog>(CharacterCustomizationCatalog::PATH));
    const std::string ann(64, 'a'), bo(64, 'b');
    EXPECT_TRUE(peers.add_peer(7, "profile", "Ann", 3, 1000, ann, "key", {"jobs_v1"}));
    // Peer 8 is free, but Ann's fingerprint is already held by peer 7.
    EXPECT_FALSE(peers.add_peer(8, "profile", "Copy", 3, 1000, ann));
    EXPECT_FALSE(peers.add_peer(0, "profile", "Nobody", 3, 1000));
    EXPECT_FALSE(peers.add_peer(8, "", "Nobody", 3, 1000));
    EXPECT_TRUE(peers.add_peer(1, "profile", "Unproven", 3, 1000));
    // Capitals in the fingerprint don't keep him out, but he isn't counted as authenticated.
    EXPECT_TRUE(peers.add_peer(3, "profile", "Shouting", 3, 1000, std::string(64, 'A')));
    EXPECT_EQ(peers.get_peer_ids(), (std::vector<int>{1, 3, 7}));
    EXPECT_TRUE(peers.get_peer(7)->identity_authenticated);
    EXPECT_FALSE(peers.get_peer(1)->identity_authenticated || peers.get_peer(3)->identity_authenticated);

    EXPECT_TRUE(peers.add_peer(7, "profile", "Bo", 3, 2000, bo)); // takes Ann's place
    EXPECT_FALSE(peers.has_fingerprint(ann));
    EXPECT_FALSE(peers.update_display_name(7, "") || peers.update_display_name(2, "Cy"));
    Dictionary look = peers.get_peer(7)->appearance_snapshot;
    look.erase("tail");
    // A look that lacks a part is refused.
    EXPECT_FALSE(peers.update_appearance(7, look));
    const std::shared_ptr<PeerRecord> record = peers.remove_peer(7);
    EXPECT_EQ(record->display_name, "Bo"); // still good for whoever holds it
    EXPECT_EQ(peers.remove_peer(7), nullptr);
    EXPECT_EQ(peers.size(), 2);
}

} // namespace
