#include "tests/Holdings.h"

#include "game/drawing/SurfaceDrawingPalette.h"
#include "game/economy/ArtShopStock.h"
#include "game/economy/FishingShopStock.h"

namespace {

TEST(FishingShopStock, FillsBaitUpAndSellsTheRestOneByOne) {
    struct Case {
        const char* id;
        int64_t owned;
        bool unlocked;
        int64_t quantity, cost;
    };
    for (const Case& c : {Case{"worms", 3, true, 7, 7},
                          {"worms", 10, true, 0, -1},
                          {"worms", 3, false, 7, 7},
                          {"snails", 0, false, 10, 400},
                          {"snails", 4, true, 6, 18},
                          {"luminous_roe", 9, false, 1, 50000},
                          {"luminous_roe", 9, true, 1, 125},
                          {"coffee", 7, false, 1, 20},
                          {"submarine", 0, false, 1, -1}}) {
        const int64_t quantity = FishingShopStock::get_purchase_quantity(c.id, c.owned, 10);
        EXPECT_EQ(quantity, c.quantity) << c.id;
        EXPECT_EQ(FishingShopStock::get_purchase_cost(c.id, quantity, c.unlocked), c.cost) << c.id;
    }
    const Holdings player;
    for (const std::string& id : FishingShopStock::get_stock_item_ids()) {
        const ItemData* item = player.items->get_valid_item(id);
        ASSERT_TRUE(item) << id;
        EXPECT_EQ(FishingShopStock::is_bait_topoff(id), item->is_bait()) << id;
    }
}

TEST(ArtShopStock, NamesWhatItSells) {
    struct Case {
        const char* id;
        int64_t price;
        const char *name, *description;
    };
    for (const Case& c : {Case{"art_kit", 50, "Art Kit", "Press P in the game world to paint!"},
                          {"marker_coral", 50, "Coral marker", "Unlocks this marker color in the Paint UI."},
                          {"brush_3x", 50, "3× brush", "Unlocks the 3× brush in the Paint UI."},
                          {"grid_64x", 50, "64×64 grid", "Unlocks the 64×64 grid in the Paint UI."},
                          {"grid_16x", -1, "Unknown art supply", ""}}) {
        EXPECT_EQ(ArtShopStock::get_price(c.id), c.price);
        EXPECT_EQ(ArtShopStock::get_display_name(c.id), c.name);
        EXPECT_EQ(ArtShopStock::get_description(c.id), c.description);
    }
    for (const ArtProduct& product : ArtShopStock::MARKER_PRODUCTS)
        EXPECT_TRUE(SurfaceDrawingPalette::has_color(product.color_id));
}

TEST(SurfaceDrawingPalette, AnswersForEveryColour) {
    using namespace SurfaceDrawingPalette;
    using Ids = std::vector<std::string>;
    EXPECT_EQ(get_color("charcoal"), Color::from_hex("28251f"));
    EXPECT_EQ(get_color("mud"), Color());
    EXPECT_EQ(get_display_name("mud") + get_display_name(""), "UnknownUnknown");
    EXPECT_EQ(filter_unlocked_ids({}), Ids{"chalk_white"});
    EXPECT_EQ(filter_unlocked_ids({"coral", "coral", "mud"}), Ids{"coral"});
}

} // namespace
