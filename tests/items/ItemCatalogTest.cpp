#include "tests/TestContent.h"

#include "game/fish/FishQuality.h"
#include "game/items/ItemCatalog.h"

namespace {

TEST(ItemCatalog, HoldsWhatTheRulesSpeakOf) {
    const auto catalog = game_content().get<ItemCatalog>("items/items");
    EXPECT_EQ(game_content().log().count(LogLevel::ERROR), 0u);
    EXPECT_EQ(catalog->get_valid_items().size(), 13u);
    const ItemData* rod = catalog->get_valid_item("basic_fishing_rod");
    ASSERT_TRUE(rod);
    EXPECT_TRUE(rod->category == ItemData::ROD && rod->usable && rod->equippable && rod->hotbar_allowed);
    const ItemData* kit = catalog->get_valid_item("art_kit");
    ASSERT_TRUE(kit);
    EXPECT_TRUE(kit->category == ItemData::TOOL && !kit->stackable && kit->equippable && kit->hotbar_allowed);
    for (const char* id : {"coffee", "energy_drink", "snack", "fish_finder"}) {
        const ItemData* item = catalog->get_valid_item(id);
        EXPECT_TRUE(item && item->get_category_name() == "consumable" && item->stackable && item->usable)
            << id;
    }
    // Each bait is better than the one before.
    double best = 0;
    for (const char* id :
         {"worms", "snails", "shrimp", "squid_chunks", "whole_anchovy", "whole_sardine", "luminous_roe"}) {
        const ItemData* bait = catalog->get_valid_item(id);
        ASSERT_TRUE(bait && bait->is_bait() && bait->stackable) << id;
        const double shiny = FishQuality::rarity_weights_for_bait(bait->bait_tags).back();
        EXPECT_GT(shiny, best) << id;
        best = shiny;
    }
}

TEST(ItemCatalog, LeavesOutWhatIsWrong) {
    TestContent test;
    test.write("items.table", "id     name   category  stack  can       bait_tags  description\n"
                              "bell   bell   tool      1      hold      -          ding\n"
                              "brick  -      tool      1      -         -          -\n"
                              "coal   coal   utility   100    -         -          -\n"
                              "drum   drum   noise     1      beat      -          -\n"
                              "egg    egg    bait      5      -         -          -\n");
    const auto catalog = test.content.get<ItemCatalog>("items");
    EXPECT_EQ(catalog->items.size(), 1u);
    for (const char* fault :
         {"items.table:3: brick: has no name", "items.table:4: coal: stack must be from 1 to 99",
          "items.table:5: drum: \"noise\" is no category",
          "items.table:5: drum: \"beat\" is nothing to do with an item",
          "items.table:6: egg: is a bait for nothing"})
        EXPECT_TRUE(test.content.log().has(LogLevel::ERROR, fault)) << fault;
    EXPECT_EQ(catalog->get_item_by_id(""), nullptr);

    const ItemData nameless{.item_id = "x", .display_name = "  "},
        single{.item_id = "x", .display_name = "x", .max_stack = 2};
    EXPECT_FALSE(nameless.is_valid() || single.is_valid());
    const ItemCatalog doubled{{nameless, ItemData{.item_id = "x", .display_name = "x"}}};
    EXPECT_FALSE(doubled.get_valid_item("x")); // the first counts
    EXPECT_EQ(doubled.get_valid_items().size(), 1u);
}

} // namespace
