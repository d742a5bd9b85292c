/*
 * Checks how a PlayerBag stacks items up to their limits, remembers the baits it has held, and
 * takes over a saved state. Refused calls have to leave contents and signal count as they were, so
 * several bad lists start with a good entry that would show if it were kept.
 */
#include "tests/Holdings.h"

namespace {

using Items = std::vector<OwnedItem>;
using Ids = std::vector<std::string>;

TEST(PlayerBag, KeepsOneStackOfEach) {
    Holdings player;
    PlayerBag& bag = player.bag;
    int changes = 0;
    bag.contents_changed.connect([&] { ++changes; });

    // Coffee stacks to 10 and the art kit to 1, so 11 and 2 are refused even in an empty bag.
    for (const auto& [id, quantity] :
         {std::pair("coffee", 0), {"coffee", -1}, {"coffee", 11}, {"art_kit", 2}, {"submarine", 1}, {"", 1}})
        EXPECT_FALSE(bag.add_item(id, quantity)) << id;
    // The later coffee joins the first stack, 9 + 1 = 10, which keeps its place before the art
    // kit.
    EXPECT_TRUE(bag.add_item("coffee", 9) && bag.add_item("art_kit") && bag.add_item("coffee"));
    EXPECT_FALSE(bag.add_item("coffee") || bag.add_item("art_kit"));
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(bag.get_all_items(), (Items{{"coffee", 10}, {"art_kit", 1}}));

    EXPECT_FALSE(bag.remove_item("coffee", 11) || bag.remove_item("coffee", 0) || bag.remove_item("snack"));
    EXPECT_TRUE(bag.remove_item("coffee", 10));
    EXPECT_EQ(changes, 4);
    EXPECT_FALSE(bag.owns_item("coffee"));
    EXPECT_FALSE(PlayerBag().add_item("coffee")); // not set up
}

TEST(PlayerBag, RemembersBaitsThatAreUsedUp) {
    Holdings player;
    PlayerBag& bag = player.bag;
    EXPECT_TRUE(bag.add_item("shrimp", 2) && bag.add_item("coffee") && bag.remove_item("shrimp", 2));
    // Used up baits stay listed with quantity 0. Worms are there without having been added, and
    // coffee is no bait.
    EXPECT_EQ(bag.get_unlocked_bait_items(), (Items{{"worms", 0}, {"shrimp", 0}}));

    for (const Ids& refused :
         {Ids{"snails", "snails"}, {"snails", "coffee"}, {"snails", "krill"}, {"snails", ""}})
        EXPECT_FALSE(bag.replace_unlocked_bait_ids(refused));
    EXPECT_EQ(bag.get_unlocked_bait_ids(), (Ids{"worms", "shrimp"}));
    EXPECT_TRUE(bag.replace_unlocked_bait_ids({"snails", "worms"}));
    // Worms come first whatever the order given, and they stay even when the list is empty.
    EXPECT_EQ(bag.get_unlocked_bait_ids(), (Ids{"worms", "snails"}));
    EXPECT_TRUE(bag.replace_unlocked_bait_ids({}));
    EXPECT_EQ(bag.get_unlocked_bait_ids(), Ids{"worms"});
}

TEST(PlayerBag, IsReplacedAsAWholeOrNotAtAll) {
    Holdings player;
    player.bag.add_item("snack");
    int changes = 0;
    player.bag.contents_changed.connect([&] { ++changes; });
    // Two stacks of coffee are refused although 1 + 1 would fit into one.
    for (const Items& refused : {Items{{"coffee", 1}, {"coffee", 1}},
                                 {{"coffee", 1}, {"snack", 0}},
                                 {{"coffee", 1}, {"snack", 11}},
                                 {{"coffee", 1}, {"art_kit", 2}},
                                 {{"coffee", 1}, {"krill", 1}}})
        EXPECT_FALSE(player.bag.replace_all_items(refused));
    EXPECT_EQ(player.bag.get_all_items(), (Items{{"snack", 1}}));
    EXPECT_EQ(changes, 0);
    EXPECT_TRUE(player.bag.replace_all_items({{"coffee", 10}, {"art_kit", 1}}));
    EXPECT_EQ(changes, 1);
}

} // namespace
