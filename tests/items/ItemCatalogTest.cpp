/*
 * Checks the item table twice over: the game's own table for what other rules count on, and a
 * small written one for how faulty rows are reported. A faulty row is logged with its line and
 * left out, while the rest of the table still loads. The last checks build items by hand, to show
 * how validity and lookup by id work together.
 */
#include "tests/TestContent.h"

#include "game/fish/FishQuality.h"
#include "game/items/ItemCatalog.h"

namespace {

TEST(ItemCatalog, HoldsWhatTheRulesSpeakOf) {
    const auto catalog = game_content().get<ItemCatalog>("items/items");
    // The log is read after the catalog is loaded, so a faulty row in the game's table fails here
    // with no check of its own.
    EXPECT_EQ(game_content().log().count(LogLevel::ERROR), 0u);
    const ItemData* rod = catalog->get_valid_item("basic_fishing_rod");
    ASSERT_TRUE(rod);
    EXPECT_TRUE(rod->category == ItemData::ROD && rod->usable && rod->equippable && rod->hotbar_allowed);
    const ItemData* kit = catalog->get_valid_item("art_kit");
    ASSERT_TRUE(kit);
    EXPECT_TRUE(kit->category == ItemData::TOOL && !kit->stackable && kit->equippable && kit->hotbar_allowed);
    // Each bait is better than the one before.
    double best = 0;
    // The order of the rows matters in this loop, as each bait is measured against the one before
    // it.
    for (const ItemData& item : catalog->items) {
        const std::string& id = item.item_id;
        EXPECT_TRUE(game_content().has(item.icon + ".png")) << id << " has no picture";
        EXPECT_TRUE(item.price > 0 || id == "basic_fishing_rod") << id << " can't be bought";
        // Reads as "if it is a consumable, then all three must hold"; other categories pass at
        // once.
        EXPECT_TRUE(item.category != ItemData::CONSUMABLE ||
                    (item.stackable && item.usable && item.hotbar_allowed))
            << id << " can't be used up from the hotbar";
        if (!item.is_bait()) continue;
        // Compares the last of the rarity weights. It has to rise strictly, so two baits with
        // equal weights fail, and so does a first bait with weight 0.
        const double shiny = FishQuality::rarity_weights_for_bait(item.bait_tags).back();
        EXPECT_TRUE(item.stackable && shiny > best) << id << " is no better than the bait above it";
        best = shiny;
    }
    EXPECT_TRUE(catalog->get_valid_item("worms")->is_bait()); // everybody may buy them
}

TEST(ItemCatalog, LeavesOutWhatIsWrong) {
    TestContent test;
    test.write(
        "items.table",
        "id     name   category    stack  can   price  first_price  effect  seconds  caption  bait_tags  "
        "description\n"
        "bell   bell   tool        1      hold  -      -            -       -        -        -          "
        "ding\n"
        "brick  -      tool        1      -     -      -            -       -        -        -          -\n"
        "coal   coal   utility     100    -     0      -            -       -        -        -          -\n"
        "drum   drum   noise       1      beat  -      -            -       -        -        -          -\n"
        "egg    egg    bait        5      -     -      -            -       -        -        -          -\n"
        "fig    fig    consumable  5      use   3      -            -       -        -        -          -\n"
        "gum    gum    consumable  5      use   3      -            chew:2  9        gum      -          -\n"
        "ham    ham    consumable  5      use   3      -            walk:2  -        ham      -          "
        "-\n");
    const auto catalog = test.content.get<ItemCatalog>("items");
    EXPECT_EQ(catalog->items.size(), 1u);
    // Coal and drum appear twice, because reading a row goes on after its first fault and reports
    // the others too.
    for (const char* fault :
         {"items.table:3: brick: has no name", "items.table:4: coal: stack must be from 1 to 99",
          "items.table:5: drum: \"noise\" is no category",
          "items.table:5: drum: \"beat\" is nothing to do with an item",
          "items.table:6: egg: is a bait for nothing",
          "items.table:4: coal: price must be from 1 to 1000000000", "items.table:7: fig: has no effect",
          "items.table:8: gum: \"chew:2\" is no effect",
          "items.table:9: ham: seconds must be from 1 to 3600"})
        EXPECT_TRUE(test.content.log().has(LogLevel::ERROR, fault)) << fault;
    EXPECT_EQ(catalog->get_item_by_id(""), nullptr);

    // A name of spaces counts as none, and a stack of 2 needs an item marked as stackable.
    const ItemData nameless{.item_id = "x", .display_name = "  "},
        single{.item_id = "x", .display_name = "x", .max_stack = 2};
    EXPECT_FALSE(nameless.is_valid() || single.is_valid());
    // Both entries have the id x. The lookup stops at the nameless first one and finds it invalid,
    // while the list of valid items goes through both and keeps the second.
    const ItemCatalog doubled{{nameless, ItemData{.item_id = "x", .display_name = "x"}}};
    EXPECT_FALSE(doubled.get_valid_item("x")); // the first counts
    EXPECT_EQ(doubled.get_valid_items().size(), 1u);
}

} // namespace
