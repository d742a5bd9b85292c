/*
 * Writes the game's fixed figures as one text and compares it with the list below. waters() reads
 * them from a built world, catches() from constants and fresh objects, shops() from the item
 * catalog and constants. The three texts are joined in this order, so the list has to keep it too.
 * Since the whole text is compared, a changed number, a new species or product and a mere change
 * of order all make the test fail.
 */
#include "game/economy/ArtShopStock.h"
#include "game/economy/FishBuyerProfile.h"
#include "game/economy/FishingShopStock.h"
#include "game/fish/FishExperience.h"
#include "game/fish/FishSelector.h"
#include "game/fishing/BiteWait.h"
#include "game/fishing/CatchController.h"
#include "game/GameClasses.h"
#include "game/items/ItemCatalog.h"
#include "game/player/Player.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/progression/PlayerItemEffects.h"
#include "game/world/FishableWaterRegion.h"
#include "game/world/TestWorld.h"
#include "tests/TestContent.h"
#include "tests/TestGame.h"

namespace {

// Saves, other players' games and everything that was balanced around them count on these figures. Whoever
// changes one changes it here too, and so knows it. All others in the tables of the game are free.
constexpr const char* FIGURES = R"(
Salt Water: coast ocean
    bass day night
    sunfish day
    tuna_albacore day night, rare 1.5, 10 to 45 lb, 12 to 24 coins
    tuna_bigeye day night, epic 0.55, 20 to 120 lb, 22 to 48 coins
    tuna_bluefin day night, legendary 0.18, 30 to 250 lb, 35 to 90 coins
    tuna_skipjack day night, uncommon 3, 5 to 25 lb, 8 to 16 coins
    tuna_yellowfin day night, rare 1, 15 to 80 lb, 16 to 36 coins
    salmon_atlantic day night, epic 0.65, 8 to 40 lb, 20 to 42 coins
    salmon_chum day night, uncommon 2.5, 6 to 25 lb, 10 to 22 coins
    salmon_coho day night, rare 1.4, 5 to 30 lb, 14 to 28 coins
    salmon_pink day night, uncommon 3, 3 to 12 lb, 8 to 15 coins
    salmon_sockeye day night, rare 1.6, 4 to 15 lb, 12 to 24 coins
    anchovy_european
    anchovy_northern
    grouper_gulf
    grouper_red
    mackerel_atlantic
    mackerel_cero
    mackerel_chub
    mackerel_king
    mackerel_spanish
    marlin_black
    marlin_blue
    marlin_white
    pomfret_black
    pomfret_chinese
    pomfret_golden
    pomfret_white
    sailfish
    snapper_lane
    snapper_mangrove
    snapper_mutton
    snapper_red
    swordfish
Fresh Water: starter_pond
    bluegill day
    carp day night
    catfish_blue night starter_pond, uncommon 1.25, 3 to 12 lb, 6 to 9 coins
    catfish_channel night starter_pond, common 2, 1.5 to 7 lb, 4 to 7 coins
    catfish_flathead night starter_pond, uncommon 1, 3 to 14 lb, 7 to 10 coins
    catfish_white night starter_pond, common 2, 1 to 5 lb, 4 to 6 coins
    goby_round day night, common 8, 0.1 to 0.6 lb, 2 to 3 coins
    chub_european anywhere
    chub_flame anywhere
    chub_lake anywhere
    goldfish anywhere
    goldfish_bubbleeye anywhere
    sauger anywhere
    saugeye anywhere
    trout_cutthroat anywhere
    trout_golden anywhere
    trout_rainbow anywhere
    trout_steelhead anywhere
    walleye anywhere
boring: worth x1, learned x1, barriers 1 to 9
average: worth x1.1, learned x1.15, barriers 10 to 50
impressive: worth x1.25, learned x1.4, barriers 50 to 100
exceptional: worth x1.5, learned x1.8, barriers 100 to 200
shiny: worth x2, learned x2.5, barriers 200 to 400
barriers by quality, rarity, weight: 0.7 0.2 0.1
learned by rarity: 10 18 32 55 90
learned for weight, first of its species, first of its quality, mastery: 0.25 25 15 100
undiscovered species: x1.5
bites after 6 to 18 s (0.3), to 48 s (0.65), to 72 s (0.04), to 90 s
reel 0.16, chase 0.07 after 1 s from -0.04, auto-click 0.2 s
chances without bait: 100 0 0 0 0
worms: 1, chances 80 10 5 4 1
snails: 3, first 400, chances 68 16 8 6 2
shrimp: 7, first 1200, chances 56 21 12 8 3
squid_chunks: 15, first 3500, chances 44 25 16 11 4
whole_anchovy: 30, first 9000, chances 34 27 20 13 6
whole_sardine: 60, first 22000, chances 25 28 23 16 8
luminous_roe: 125, first 50000, chances 16 26 26 20 12
coffee: 20, 90 s
energy_drink: 35, 90 s
snack: 30, 60 s
fish_finder: 60, 120 s
all at once: walk x1.1, reel x1.15, barriers +1, bites x0.8, chances x1 x1.1 x1.15 x1.2 x1.25
art_kit: 50
marker_ocean_teal: 50
marker_coral: 50
marker_sunny: 50
marker_leaf: 50
marker_blue: 50
marker_violet: 50
marker_charcoal: 50
brush_2x: 50
brush_3x: 50
brush_4x: 50
grid_32x: 50
grid_64x: 50
grid_128x: 50
reel speed: 50 125 300 650 1250
barrier power: 100 275 700
cooler: 75 175 400 850 for 12 18 24 32 40
main_fishing_shop pays x1
)";

// Puts a space before each value, not between them, so that an empty list adds nothing and the
// caller's text may end at its colon: 50 125 300 after "reel speed:" gives "reel speed: 50 125
// 300".
std::string words(const auto& values) {
    std::string line;
    for (const auto& value : values) line += format(" %s", value);
    return line;
}

// Some species are fixed whole, some in their hours, and all in their waters.
std::string fixed_part(const FishData& fish) {
    // Goes by how the id begins, so "tuna" covers all five species from tuna_albacore to
    // tuna_yellowfin. A new species whose id begins like one of these is fixed along with them.
    const auto is_one_of = [&](std::initializer_list<const char*> beginnings) {
        return std::ranges::any_of(beginnings, [&](const char* text) { return fish.id.starts_with(text); });
    };
    std::string text;
    // Told of each species, even where nothing else is fixed: goldfish gives "goldfish anywhere".
    // One that is kept to some waters, such as swordfish, gets no word here.
    if (fish.allowed_water_types == WaterType::ALL_FISHABLE_MASK) text += " anywhere";
    const bool is_fixed_whole = is_one_of({"catfish", "tuna", "goby", "salmon"});
    if (is_fixed_whole || is_one_of({"bluegill", "sunfish", "bass", "carp"})) {
        // A species without a rule of its own is described by the defaults of FishAvailability, so
        // a change of those defaults shows up here as well.
        const FishAvailability rule = fish.availability.value_or(FishAvailability());
        // The std::string is needed because two plain C strings can't be added. Hours come first
        // and places after them: catfish_blue gives " night starter_pond".
        text += (rule.allow_day ? " day" : "") + std::string(rule.allow_night ? " night" : "") +
                words(rule.allowed_location_tags);
    }
    // Here the two groups part: bluegill ends after its hours as "bluegill day", while
    // catfish_blue goes on with ", uncommon 1.25, 3 to 12 lb, 6 to 9 coins".
    if (is_fixed_whole)
        text += format(", %s %s, %s to %s lb, %d to %d coins", fish.get_rarity_name(), fish.base_catch_weight,
                       fish.weight_min_lb, fish.weight_max_lb, fish.sell_value_min, fish.sell_value_max);
    return text;
}

// Lists what the regions of the built test world hold, one heading for each region and one
// indented line for each fish of its pool. The order is that of the tree and of the pools, so
// moving a fish within its pool changes the text though no figure did.
std::string waters() {
    TestGame game;
    // Has to come before make_scene(), since the scene's nodes are made from the registered
    // classes.
    add_game_classes(game.instance.classes());
    std::string text;
    game.root()
        .add(game.instance.make_scene<TestWorld>("world/test_world"))
        .for_each<FishableWaterRegion>([&](const FishableWaterRegion& region) {
            text += WaterType::label(region.water_type) + ":" + words(region.location_tags) + "\n";
            for (const auto& fish : region.fish_pool->candidates)
                text += "    " + fish->id + fixed_part(*fish) + "\n";
        });
    return text;
}

// Reads no content, only constants and the values that a new FishSelector and a new
// CatchController start with. Whoever turns one of these into a setting in a file has to read it
// from there.
std::string catches() {
    using namespace FishQuality;
    std::string text;
    // The tier is the place in all five tables, so they must keep one order. Tier 1 gives
    // "average: worth x1.1, learned x1.15, barriers 10 to 50".
    for (size_t tier = 0; tier < TIER_COUNT; ++tier)
        text += format("%s: worth x%s, learned x%s, barriers %d to %d\n", DISPLAY_NAMES[tier],
                       SALE_MULTIPLIERS[tier], FishExperience::QUALITY_MULTIPLIERS[tier],
                       BARRIER_HEALTH_MINIMUMS[tier], BARRIER_HEALTH_MAXIMUMS[tier]);
    text += format("barriers by quality, rarity, weight: %s %s %s\n", BARRIER_QUALITY_WEIGHT,
                   BARRIER_RARITY_WEIGHT, BARRIER_WEIGHT_WEIGHT);
    text += "learned by rarity:" + words(FishExperience::RARITY_BASE_EXPERIENCE) + "\n";
    text += format("learned for weight, first of its species, first of its quality, mastery: %s %d %d %d\n",
                   FishExperience::MAXIMUM_WEIGHT_BONUS, FishExperience::FIRST_SPECIES_BONUS,
                   FishExperience::FIRST_QUALITY_BONUS, FishExperience::SPECIES_MASTERY_BONUS);
    text += format("undiscovered species: x%s\n", FishSelector().undiscovered_weight_multiplier);
    using namespace BiteWait;
    // Each span begins where the one before it ends, so only the first has its beginning told. The
    // last one stands without a probability; those of the other three add up to 0.3 + 0.65 + 0.04
    // = 0.99.
    text +=
        format("bites after %s to %s s (%s), to %s s (%s), to %s s (%s), to %s s\n", BITE_QUICK_MIN_SECONDS,
               BITE_QUICK_MAX_SECONDS, BITE_QUICK_PROBABILITY, BITE_TYPICAL_MAX_SECONDS,
               BITE_TYPICAL_PROBABILITY, BITE_LONG_MAX_SECONDS, BITE_LONG_PROBABILITY, BITE_MAX_SECONDS);
    // The minus belongs to the text and not to the number: CHASE_START_OFFSET is 0.04 and is shown
    // as -0.04. A negative constant would give two signs.
    text += format("reel %s, chase %s after %s s from -%s, auto-click %s s\n", Player::BASE_REEL_SPEED,
                   CatchController::CHASE_SPEED, CatchController::CHASE_START_DELAY,
                   CatchController::CHASE_START_OFFSET, CatchController().auto_click_interval);
    return text;
}

// Prices of stock items and the art kit come from the item catalog, those of art products and
// upgrades from constants in the code. A change in either place shows up in this text.
std::string shops() {
    std::string text = "chances without bait:" + words(FishQuality::rarity_weights_for_bait({})) + "\n";
    const auto items = game_content().get<ItemCatalog>("items/items");
    for (const ItemData* item : FishingShopStock::get_stock_items(*items)) {
        text += format("%s: %d", item->item_id, item->price);
        // A negative unlock price stands for none and is left out, as with worms: "worms: 1,
        // chances ...". Zero would be printed, as "first 0".
        if (item->unlock_price >= 0) text += format(", first %d", item->unlock_price);
        // Bait is told by the chances that its tags give, everything else in stock by how long its
        // effect lasts: "coffee: 20, 90 s".
        if (item->is_bait())
            text += ", chances" + words(FishQuality::rarity_weights_for_bait(item->bait_tags));
        else
            text += format(", %s s", item->effect.seconds);
        text += "\n";
    }
    // The catalog goes in before the first activation, which is given nothing but an id. No time
    // is stepped afterwards, so all four effects still run when the multipliers are read.
    PlayerItemEffects effects;
    effects.items = items;
    for (const char* id : {"coffee", "energy_drink", "snack", "fish_finder"})
        effects.activate_authoritative(id, 1);
    text += format("all at once: walk x%s, reel x%s, barriers +%d, bites x%s, chances",
                   effects.get_movement_multiplier(), effects.get_reel_multiplier(),
                   effects.get_barrier_bonus(), effects.get_bite_time_multiplier());
    // Goes on with the line begun above, one factor for each rarity from 0 up: x1 x1.1 x1.15 x1.2
    // x1.25. The line break comes with the art kit.
    for (int rarity = 0; rarity < FishData::RARITY_COUNT; ++rarity)
        text += format(" x%s", effects.get_rarity_weight_multiplier(rarity));
    text += format("\nart_kit: %d\n", items->get_item_by_id("art_kit")->price);
    // All products share one price, yet each has its line, so that a product added, removed or
    // renamed is noticed too.
    for (const ArtProduct& product : PlayerArtUnlocks::PRODUCTS)
        text += format("%s: %d\n", product.id, ArtShopStock::UPGRADE_PRICE);
    text += "reel speed:" + words(PlayerFishingUpgrades::REEL_SPEED_COSTS) + "\n";
    text += "barrier power:" + words(PlayerFishingUpgrades::BARRIER_POWER_COSTS) + "\n";
    // Four costs stand beside five capacities, as there is one size more than there are expansions
    // to pay for.
    text += "cooler:" + words(PlayerCoolerCapacity::EXPANSION_COSTS) + " for" +
            words(PlayerCoolerCapacity::CAPACITIES) + "\n";
    text +=
        format("main_fishing_shop pays x%s\n",
               game_content().get<FishBuyerProfile>("economy/buyers/main_fishing_shop")->payout_multiplier);
    return text;
}

TEST(FixedFigures, AreChangedByNobodyUnawares) {
    // The list opens with the line break after its bracket, hence the "\n" in front. Adding it to
    // a std::string also makes this a comparison of texts and not of pointers. On a failure the
    // left side is what the game has now.
    EXPECT_EQ("\n" + waters() + catches() + shops(), FIGURES)
        << "What was meant belongs into the list above.";
}

} // namespace
