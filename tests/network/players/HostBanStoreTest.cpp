/*
 * Checks how a host's bans are kept in a file, apart for each host, and how many of them stay.
 * Each test opens one or more games on the same folder: what one game saves the next must read,
 * and a game whose copy of the file is out of date must refuse to change it. Every game counts its
 * own change signals, which tells a change that took effect from one that was turned down.
 */
#include "game/network/players/HostBanStore.h"

#include "tests/network/StoreGame.h"

namespace {

// Negative numbers keep the hosts apart from the banned players, who are numbered from 0.
const std::string HOST = some_fingerprint(-1), OTHER_HOST = some_fingerprint(-2);

struct Bans : StoreGame<HostBanStore> {
    explicit Bans(const TestFolder& folder) : StoreGame(folder, "host_bans") {
        store.bans_changed.connect([this] { ++changes; });
    }
    // Joins the names in the order the store gives them, so that one comparison checks both
    // content and order.
    std::string names() {
        std::string names;
        for (const Dictionary& ban : store.get_bans(HOST))
            names += ban["last_known_display_name"].text_or("?") + " ";
        return names;
    }
    int changes = 0;
};

TEST(HostBanStore, BansUnderTheHostIdentityThatDidIt) {
    const TestFolder folder;
    Bans game(folder);
    const std::string ann = some_fingerprint(1), bo = some_fingerprint(2), cy = some_fingerprint(3);
    EXPECT_TRUE(game.store.ban(HOST, ann, "fish10"));
    EXPECT_TRUE(game.store.ban(HOST, bo, "Fish2"));
    EXPECT_TRUE(game.store.ban(OTHER_HOST, cy, "Cy"));
    // An empty name or a host that is no fingerprint is refused without a signal, so the count
    // below stays at the three bans that worked.
    EXPECT_FALSE(game.store.ban(HOST, cy, ""));
    EXPECT_FALSE(game.store.ban("host", cy, "Cy"));
    EXPECT_EQ(game.changes, 3);

    Bans next(folder);
    EXPECT_TRUE(next.store.is_banned(HOST, ann));
    EXPECT_FALSE(next.store.is_banned(OTHER_HOST, ann) || next.store.is_banned(HOST, cy));
    // Numbers in names count as numbers: in the order of banning, or letter by letter without
    // regard to case, fish10 would come first.
    EXPECT_EQ(next.names(), "Fish2 fish10 ");
    EXPECT_TRUE(next.store.unban(HOST, ann));
    EXPECT_TRUE(next.store.unban(HOST, ann)); // nothing to do is no failure
    EXPECT_EQ(next.changes, 2);

    // The file changed since the first game read it: what can't be kept must not seem to be in force.
    EXPECT_FALSE(game.store.ban(HOST, cy, "Cy"));
    // A ban that could not be saved must not stay in memory, and one that could not be lifted must
    // remain. Neither attempt sends a signal.
    EXPECT_FALSE(game.store.is_banned(HOST, cy));
    EXPECT_FALSE(game.store.unban(HOST, bo));
    EXPECT_TRUE(game.store.is_banned(HOST, bo));
    EXPECT_EQ(game.changes, 3);
}

TEST(HostBanStore, LetsTheEarliestBanGoWhenThereAreTooMany) {
    const TestFolder folder;
    Bans game(folder);
    // The other host's ban stands first in the file, so a limit on the file as a whole, instead of
    // on each host, would drop it first.
    List records{Dictionary{{"host_fingerprint", OTHER_HOST}, {"target_fingerprint", some_fingerprint(1)}}};
    for (int i = 0; i < 600; ++i)
        records.push_back(
            Dictionary{{"host_fingerprint", HOST}, {"target_fingerprint", some_fingerprint(i)}});
    records.push_back(Dictionary{{"host_fingerprint", HOST}, {"target_fingerprint", "nobody"}});
    game.write(Dictionary{{"format_version", 1}, {"records", records}});
    // Reading drops the record whose target is no fingerprint, but doesn't yet cut the 600 good
    // ones down.
    EXPECT_EQ(game.store.get_bans(HOST).size(), 600u);
    EXPECT_TRUE(game.store.ban(HOST, some_fingerprint(100), "Renewed")); // keeps its place
    EXPECT_TRUE(game.store.is_banned(HOST, some_fingerprint(100)));
    EXPECT_TRUE(game.store.ban(HOST, some_fingerprint(600), "New"));

    Bans next(folder);
    // Bans 0 to 600 make 601, of which the last 500 stay, 101 to 600. Had renewing moved 100 to
    // the end, it would still be here and 101 would be gone.
    EXPECT_EQ(next.store.get_bans(HOST).size(), 500u);
    EXPECT_FALSE(next.store.is_banned(HOST, some_fingerprint(100)));
    EXPECT_TRUE(next.store.is_banned(HOST, some_fingerprint(101)));
    EXPECT_TRUE(next.store.is_banned(HOST, some_fingerprint(600)));
    EXPECT_TRUE(next.store.is_banned(OTHER_HOST, some_fingerprint(1)));
}

} // namespace
