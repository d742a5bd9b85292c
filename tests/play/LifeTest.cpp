/*
 * A single player's game is lived from the title screen onward in rounds of fishing, trading and
 * claiming jobs, to see whether the prices, the fish and the rewards carry him to a goal in a
 * given time. fish() fills the cooler, trade() turns it into money, upgrades and bait, and
 * claim_jobs() fetches one reward. The Angler does the walking and fishing and the Visitor the
 * clicking. Milestones go through come_to(), which keeps the first time of each and prints it;
 * has_begun() reads them to decide whether he has got anywhere. All times are those of the game's
 * clock.
 */
#include <ranges>

#include "engine/interface/Rows.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/PlayerWallet.h"
#include "game/fish/FishPool.h"
#include "game/inventory/FishInventory.h"
#include "game/inventory/PlayerBag.h"
#include "game/jobs/PlayerJobService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/TestWorld.h"
#include "tests/main/Visitor.h"
#include "tests/play/Angler.h"

namespace {

// Somebody who begins with nothing and wants to know every fish. He does it all with keys and mouse, and
// tells what he comes to, and when.
struct Life {
    // He stands on the bank and looks towards the middle; charge is how far he winds up his cast,
    // and pool names the fish that are counted as unknown there.
    struct Water {
        Vec3 bank, middle;
        double charge;
        const char* pool;
    };
    static constexpr Water POND{{3.4f, 2.5f, 5.6f}, {9.7f, 1.7f, 1}, 0.5, "fish/pools/starter_pond_pool"},
        SEA{{4, 0.8f, 18.5f}, {5, 0, 30}, 0.8, "fish/pools/starter_ocean_pool"};

    WholeGames games{1, WholeGames::AT_TITLE};
    Visitor visitor{games};
    Angler angler{games, 0};
    // This and jobs refer into the members above them, so the order of declaration matters.
    Player& player = angler.player;
    PlayerJobService& jobs = games[0].get<PlayerJobService>();
    std::map<std::string, double> reached; // in hours

    // The handlers below keep hold of this object, so it must stay where it was made for as long
    // as the game runs.
    Life() {
        visitor.enter_menu();
        visitor.click("NewGameButton");
        angler.clicks = 5;
        games[0].get<NetworkFishingService>().local_catch_received.connect(
            [this](const std::shared_ptr<FishCatch>& caught) {
                come_to("first catch");
                come_to("first " + FishQuality::display_name(caught->quality) + " fish");
            });
        jobs.reward_claimed.connect([this](const PlayerJobService::Reward& reward) {
            come_to("first job paid");
            come_to("job: " + reward.title);
        });
    }
    double hours() { return games[0].instance.clock().seconds() / 3600; }
    void come_to(const std::string& what) {
        // A name that is already there is not replaced, so callers may report the same thing again
        // and again: only the first time counts and is printed.
        if (reached.emplace(what, hours()).second) std::puts(format("%7.2f h  %s", hours(), what).c_str());
    }

    // The one in a list whose tooltip begins so.
    void click_tile(const char* list, const std::string& words) {
        for (Node* tile : visitor.part<Tiles>(list).children())
            if (static_cast<Control*>(tile)->tooltip().starts_with(words))
                return visitor.click(*static_cast<Control*>(tile));
        // The failure does not end the round at once, but live() sees it and begins no other.
        ADD_FAILURE() << words << " is not in " << list;
    }

    // ---- Fishing

    int count_unknown(const Water& water) {
        return int(std::ranges::count_if(
            games[0].instance.content().get<FishPool>(water.pool)->candidates,
            [this](const auto& fish) { return !player.collection_log->has_discovered(fish->id); }));
    }
    void fish() {
        const int in_pond = count_unknown(POND), at_sea = count_unknown(SEA);
        // He goes more often to where more is unknown. With 6 unknown in the pond and 2 at sea he
        // draws from 1 to 8, and up to 6 means the pond. When nothing is unknown he draws a 1,
        // which is more than 0, and goes to the sea.
        const Water& water =
            games[0].instance.random().integer(1, std::max(in_pond + at_sea, 1)) <= in_pond ? POND : SEA;
        EXPECT_TRUE(angler.walk_to(water.bank));
        angler.look_at(water.middle);
        angler.walk(0.4);
        angler.charge = water.charge;
        // Remembered from before the first cast: running out of bait ends the trip only for
        // somebody who came with some. Otherwise he would go home at once, without a single cast.
        const bool has_bait = !player.active_bait_id.empty();
        const auto has_enough = [&] {
            // He stops only between two casts. A fish on the line is played to its end even when
            // the bait has just been used up.
            if (angler.spot.state != FishingSpot::READY) return angler.act(), false;
            const auto caught = player.inventory->get_all_catches().size();
            if (int(caught) >= player.cooler_capacity->get_capacity() ||
                (has_bait && player.active_bait_id.empty()))
                return true;
            return angler.act(), false;
        };
        EXPECT_TRUE(games.run_until(has_enough, 7200)) << "stays in " << angler.spot.state;
        // The button may still be down from the last act, and would go on working in the shop.
        angler.hold(false);
        games.run(0.1);
    }

    // ---- Trading

    void sell_everything() {
        visitor.click("SellModeButton");
        while (!player.inventory->get_all_catches().empty()) {
            constexpr size_t MOST_IN_SIGHT = 27;
            // Read again for each sale, because the fish that were sold are gone from the field.
            const auto fish = visitor.part<Control>("FishField").children();
            Input& input = games[0].instance.input();
            visitor.click(*static_cast<Control*>(fish.front()));
            input.push(InputEvent::key_press(Key::LEFT_SHIFT));
            // The first click and this one with Shift mark a range that goes no further than the
            // 27th fish. Forty fish are sold in two goes, 27 and then 13.
            visitor.click(*static_cast<Control*>(fish[std::min(fish.size(), MOST_IN_SIGHT) - 1]));
            input.push(InputEvent::key_press(Key::LEFT_SHIFT, false));
            visitor.click("SellBubble");
            const size_t before = player.inventory->get_all_catches().size();
            visitor.click("ConfirmSaleButton");
            // Without this a sale that sells nothing would keep the loop going for ever.
            ASSERT_LT(player.inventory->get_all_catches().size(), before);
            come_to("first sale");
        }
        visitor.press(Key::ESCAPE);
    }
    // The cheapest thing that makes him better; false when that is too dear.
    bool improve() {
        struct Offer {
            std::string name;
            int64_t price;
            const char* button;
        };
        const PlayerFishingUpgrades& rod = *player.fishing_upgrades;
        std::vector<Offer> offers{{format("reel speed %d", rod.get_reel_speed_level() + 1),
                                   rod.get_next_reel_speed_cost(), "ReelPurchase"},
                                  {format("barrier power %d", rod.get_barrier_power_level() + 1),
                                   rod.get_next_barrier_power_cost(), "BarrierPurchase"},
                                  {format("cooler %d", player.cooler_capacity->get_level() + 1),
                                   player.cooler_capacity->get_next_cost(), "CoolerPurchase"}};
        // What he has not unlocked yet competes with the upgrades by price. Such an offer has no
        // button of its own and is bought by its tile.
        for (const ItemData& item : player.item_catalog->items)
            if (!player.bag->is_bait_unlocked(item.item_id))
                offers.push_back({item.display_name, item.unlock_price, nullptr});
        // A negative price means that there is nothing to buy. It has to go before the search, or
        // it would always be the cheapest.
        std::erase_if(offers, [](const Offer& offer) { return offer.price < 0; });
        const auto cheapest = std::ranges::min_element(offers, {}, &Offer::price);
        if (cheapest == offers.end() || !player.wallet->can_afford(cheapest->price)) return false;
        const int64_t before = player.wallet->get_balance();
        cheapest->button ? visitor.click(cheapest->button) : click_tile("Supplies", cheapest->name);
        come_to("first upgrade");
        come_to(cheapest->name);
        // Whether money was really spent. trade() repeats this call until it is false, so a click
        // that bought nothing ends the shopping.
        return player.wallet->get_balance() < before;
    }
    // The best bait that he can pay for, a full stack; its name, or nothing.
    std::string buy_bait() {
        const auto ids = player.bag->get_unlocked_bait_ids();
        // From the last unlocked bait backwards, as the later ones are taken for the better ones.
        for (const std::string& id : std::views::reverse(ids)) {
            const ItemData& bait = *player.item_catalog->get_item_by_id(id);
            // Only what is missing from the stack is counted: with 15 of 20 at a price of 3 he
            // needs 15 coins. If he can't pay for that he buys none of it, but still settles for
            // it when he has some left.
            const int64_t wanted = bait.max_stack - player.bag->get_quantity(id);
            if (player.wallet->can_afford(wanted * bait.price) && wanted > 0)
                click_tile("Supplies", bait.display_name);
            if (!player.bag->owns_item(id)) continue;
            come_to("first bait");
            return bait.display_name;
        }
        return {};
    }
    void trade() {
        EXPECT_TRUE(angler.walk_to(games[0].get<TestWorld>().get_fishing_shop()->world_position()));
        games.run(0.2);
        visitor.press(key_of('e'));
        ASSERT_TRUE(visitor.part<Control>("FishingShop").is_visible());
        // Selling comes first because it pays for the rest. Upgrades come before bait, so bait is
        // bought from what remains.
        if (!player.inventory->get_all_catches().empty()) sell_everything();
        while (improve()) {
        }
        const std::string bait = buy_bait();
        visitor.press(Key::ESCAPE);
        // Bait that is still on the hook, as when the cooler was full first, needs no second visit
        // to the tackle.
        if (bait.empty() || !player.active_bait_id.empty()) return;
        visitor.press(key_of('v'));
        games.run(0.3);
        click_tile("TackleItemList", bait);
        visitor.click("TackleEquipButton");
        visitor.press(Key::ESCAPE);
        games.run(0.3);
        EXPECT_FALSE(player.active_bait_id.empty()) << bait;
    }

    void claim_jobs() {
        // Rewards that are already waiting go before the lifetime jobs. If there is neither, he
        // doesn't even open the screen.
        const bool is_daily_done = !jobs.get_pending_rewards().empty();
        const auto is_done = [](const auto& job) { return job.progress >= job.target; };
        if (!is_daily_done && std::ranges::none_of(jobs.get_lifetime_jobs(), is_done)) return;
        visitor.press(Key::TAB);
        games.run(0.3);
        visitor.click("TheTidewireTab");
        games.run(0.5);
        visitor.click(is_daily_done ? "PaymentsTab" : "LifetimeTab");
        for (Node* job : visitor.part<Rows>(is_daily_done ? "Payments" : "Jobs").children())
            if (auto& claim = job->require<Button>("Claim"); !claim.is_disabled()) {
                visitor.click(claim);
                // One claim in each round; what else is ready waits for the next, and the list
                // isn't walked any further after a click that may change it.
                break;
            }
        visitor.press(Key::ESCAPE);
        games.run(0.3);
    }

    bool knows_all() { return count_unknown(POND) + count_unknown(SEA) == 0; }
    bool has_begun() {
        return std::ranges::all_of(std::array{"first sale", "first upgrade", "first bait", "first job paid"},
                                   [this](const char* step) { return reached.contains(step); });
    }
    void live(bool (Life::*is_enough)(), double most_hours) {
        // A failed check ends his life early too, or the same failure would be repeated for hours
        // of play.
        while (hours() < most_hours && !(this->*is_enough)() && !testing::Test::HasFailure()) {
            fish();
            trade();
            claim_jobs();
            const auto known = player.collection_log->get_discovered_ids().size();
            // With 27 species known this reports 10 and 20 in every round, and come_to() drops
            // what it has already told. The levels below work alike in steps of five.
            for (size_t count = 10; count <= known; count += 10) come_to(format("%d species", count));
            for (int level = 5; level <= player.experience->get_level(); level += 5)
                come_to(format("level %d", level));
        }
        EXPECT_TRUE((this->*is_enough)()) << "not after " << hours() << " hours";
        std::puts(format("%7.2f h  %d species, $%d, level %d", hours(),
                         player.collection_log->get_discovered_ids().size(), player.wallet->get_balance(),
                         player.experience->get_level())
                      .c_str());
    }
};

// One hour on the game's clock, not on the wall, must be enough for a first sale, upgrade, bait
// and paid job.
TEST(Life, BeginsWithNothingAndGetsSomewhere) { Life().live(&Life::has_begun, 1); }
// A quarter of an hour for whoever has changed the tables: --gtest_also_run_disabled_tests
// --gtest_filter='Life*'
TEST(Life, DISABLED_LeadsToEverySpecies) { Life().live(&Life::knows_all, 60); }

} // namespace
