/*
 * Checks what the two shops ask and what they call their goods. For fishing goods the quantity is
 * worked out from what the player owns, and the cost from that quantity and whether the item is
 * unlocked. Art supplies are looked up by id, and the palette is asked for the colours of the
 * markers on sale.
 */
#include "tests/Holdings.h"

#include "game/drawing/SurfaceDrawingPalette.h"
#include "game/economy/ArtShopStock.h"
#include "game/economy/FishingShopStock.h"

namespace {

TEST(FishingShopStock, FillsBaitUpAndSellsTheRestOneByOne) {
    const auto items = game_content().get<ItemCatalog>("items/items");
    struct Case {
        const char* id;
        int64_t owned;
        bool unlocked;
        int64_t quantity, cost;
    };
    // Bait is filled up to 10: with 3 worms owned, 7 are sold at 1 each. Unlocked snails cost 3
    // each, so 6 make 18, while the first ten, still locked, cost 400. Coffee is sold singly
    // however many are owned. A cost of -1 means that nothing can be bought.
    for (const Case& c : {Case{"worms", 3, true, 7, 7},
                          {"worms", 10, true, 0, -1},
                          {"worms", 3, false, 7, 7},
                          {"snails", 0, false, 10, 400},
                          {"snails", 4, true, 6, 18},
                          {"luminous_roe", 9, false, 1, 50000},
                          {"luminous_roe", 9, true, 1, 125},
                          {"coffee", 7, false, 1, 20},
                          {"basic_fishing_rod", 0, false, 1, -1},
                          {"art_kit", 0, false, 1, -1}}) { // which stands with the paint
        const ItemData& item = *items->get_item_by_id(c.id);
        const int64_t quantity = FishingShopStock::get_purchase_quantity(item, c.owned);
        EXPECT_EQ(quantity, c.quantity) << c.id;
        EXPECT_EQ(FishingShopStock::get_purchase_cost(item, quantity, c.unlocked), c.cost) << c.id;
    }
}

TEST(ArtShopStock, NamesWhatItSells) {
    struct Case {
        const char *id, *name, *description;
    };
    // An unknown id gets a substitute name and an empty description rather than an error.
    for (const Case& c : {Case{"marker_coral", "Coral marker", "Unlocks this marker color in the Paint UI."},
                          {"brush_3x", "3× brush", "Unlocks the 3× brush in the Paint UI."},
                          {"grid_64x", "64×64 grid", "Unlocks the 64×64 grid in the Paint UI."},
                          {"grid_16x", "Unknown art supply", ""}}) {
        EXPECT_EQ(ArtShopStock::get_display_name(c.id), c.name);
        EXPECT_EQ(ArtShopStock::get_description(c.id), c.description);
    }
    // A marker whose colour the palette did not know could be bought but not used.
    for (const ArtProduct& product : ArtShopStock::MARKER_PRODUCTS)
        EXPECT_TRUE(SurfaceDrawingPalette::has_color(product.color_id));
}

TEST(SurfaceDrawingPalette, AnswersForEveryColour) {
    using namespace SurfaceDrawingPalette;
    using Ids = std::vector<std::string>;
    EXPECT_EQ(get_color("charcoal"), Color::from_hex("28251f"));
    EXPECT_EQ(get_color("mud"), Color());
    EXPECT_EQ(get_display_name("mud") + get_display_name(""), "UnknownUnknown");
    // The result is not empty even when nothing is unlocked: white is then put in. Otherwise
    // repeated and unknown ids are dropped, and white is not added.
    EXPECT_EQ(filter_unlocked_ids({}), Ids{"chalk_white"});
    EXPECT_EQ(filter_unlocked_ids({"coral", "coral", "mud"}), Ids{"coral"});
}

} // namespace
