/*
 * Lets a host and his guest sell fish through two whole games joined by a simulated line, and
 * checks that a sale moves fish and coins together or not at all. Market joins the games and notes
 * each outcome as a line of text for its seller. A test asks for a sale, runs the games until an
 * outcome is heard, and then compares the text with wallet and inventory. Both sides mostly go
 * through the same steps, since selling must work alike for the one who decides and the one who
 * has to ask over the line.
 */
#include "game/network/trade/NetworkSaleService.h"

#include "game/economy/PlayerWallet.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "tests/TestContent.h"
#include "tests/WholeGames.h"

namespace {

// A host and his guest, who are both selling.
struct Market : WholeGames {
    // Refers to a player and a service that belong to one of the games, and so is of use only as
    // long as that game exists.
    struct Seller {
        Player& player;
        NetworkSaleService& sales;
        std::vector<std::string> heard{}; // of each sale: "yes 12 Sale complete."

        // Returns the id, by which sales, favorites, letters and the hotbar refer to the catch.
        std::string catch_fish(double weight_lb = 0.5, int quality = FishQuality::BORING) {
            const auto fish = player.fish_catalog->get_fish_by_id("bluegill");
            const auto caught = make_catch(fish, weight_lb, quality);
            player.inventory->add_catch(caught);
            return caught->catch_id;
        }
        // Empties the list as well, so that the next wait for a non-empty one can't be satisfied
        // by an old outcome.
        std::vector<std::string> take_heard() { return std::exchange(heard, {}); }
    };
    // A deque, because the handlers below keep references to its elements. Adding at the end
    // leaves those valid, where a vector might move its elements.
    std::deque<Seller> sellers;

    Market() : WholeGames(2) {
        for (size_t i = 0; i < size(); ++i) {
            WholeGame& game = (*this)[i];
            Seller& seller = sellers.emplace_back(Seller{game.player, game.get<NetworkSaleService>()});
            seller.sales.local_sale_finished.connect([&seller](const FishSaleOutcome& sale) {
                seller.heard.push_back(
                    format("%s %d %s", sale.accepted ? "yes" : "no", sale.payout, sale.message));
            });
        }
        // The handlers are connected before the games meet, and the half second lets the
        // connection settle before a test asks for anything.
        meet();
        run(0.5);
    }
};

using Words = std::vector<std::string>;

TEST(NetworkSaleService, SellsForHostAndGuestAndRefusesWhatCantBe) {
    Market market;
    // With one message in twenty lost and the rest late, a sale must get through by repetition, so
    // the test waits for an outcome and not for a fixed time.
    market.set_line({.loss = 0.05, .delay = 0.15});
    for (Market::Seller& seller : market.sellers) {
        const std::string first = seller.catch_fish(), second = seller.catch_fish(1.5, FishQuality::SHINY);
        const auto worth = seller.player.inventory->get_total_sale_value();
        EXPECT_NE(seller.sales.request_local_sale({first, second}), "");
        ASSERT_TRUE(market.run_until([&] { return !seller.heard.empty(); }));
        EXPECT_TRUE(seller.player.inventory->get_all_catches().empty());
        const int64_t balance = seller.player.wallet->get_balance();
        // The buyer may pay less than the fish are worth, but at least half. The wallet was empty,
        // so the balance is also the payout expected in the message.
        EXPECT_GE(balance, worth / 2);
        EXPECT_EQ(seller.take_heard(), (Words{format("yes %d Sale complete.", balance)}));

        // Each of these three can't be sold for a reason of its own: marked as favorite, promised
        // in a letter, or changed in value.
        const std::string favorite = seller.catch_fish(), in_letter = seller.catch_fish(),
                          forged = seller.catch_fish();
        seller.player.inventory->set_catch_favorited(favorite, true);
        seller.player.reservations->reserve(
            "letter", LetterGift::caught(
                          in_letter, seller.player.inventory->get_catch_by_id(in_letter)->to_network_dict()));
        // One more than the catch was made with is enough for a refusal.
        ++seller.player.inventory->get_catch_by_id(forged)->sale_value;
        // This one could be sold, so a refusal of a list that contains it comes from the other id,
        // or from naming it twice.
        const std::string plain = seller.catch_fish();
        const std::pair<Words, const char*> refusals[] = {
            {{favorite}, "Favorite catches cannot be sold."},
            {{plain, in_letter}, "Reserved in a letter."},
            {{forged}, "Sale could not be completed."},
            {{"bluegill:gone"}, "That catch is no longer available."},
            {{}, "Sale could not be completed."},
            {{plain, plain}, "Sale could not be completed."},
        };
        // One unfit catch refuses the whole list, and an empty list is answered like a faulty one.
        // The pause after each answer lets both games finish with it before the next request.
        for (const auto& [ids, text] : refusals) {
            seller.sales.request_local_sale(ids);
            ASSERT_TRUE(market.run_until([&] { return !seller.heard.empty(); }));
            EXPECT_EQ(seller.take_heard(), (Words{format("no 0 %s", text)}));
            market.run(0.5);
        }
        // An unknown buyer yields no request id, but the seller is still told. That line is left
        // in heard, which is why the next wait is for two.
        EXPECT_EQ(seller.sales.request_local_sale({plain}, "nobody"), "");
        seller.sales.request_local_sale({plain}, NetworkSaleService::MAIN_SHOP_BUYER_ID);
        ASSERT_TRUE(market.run_until([&] { return seller.heard.size() == 2; }));
        EXPECT_EQ(seller.take_heard(), (Words{"no 0 Selling is not supported by this server.",
                                              "no 0 Move closer to the fishing shop."}));
        EXPECT_EQ(seller.player.wallet->get_balance(), balance);
        // The favorite, the one in the letter, the forged and the plain catch are all still there:
        // a refusal takes nothing.
        EXPECT_EQ(seller.player.inventory->get_all_catches().size(), 4u);
        market.run(0.5);
    }
}

// One of them has updated his game: his fish weigh and pay otherwise, and some the other has never seen.
TEST(NetworkSaleService, BuysAlsoTheFishOfAnOlderOrNewerGame) {
    Market market;
    for (Market::Seller& seller : market.sellers) {
        std::vector<std::string> ids{seller.catch_fish()};
        for (const char* species : {"bluegill", "kraken"})
            for (int quality = FishQuality::BORING; quality <= FishQuality::SHINY; ++quality) {
                // Made here instead of taken from the catalog: one bears a known id with other
                // limits, the other an id that is new to the buyer.
                const auto fish = make_fish(species);
                fish->weight_min_lb = 100;
                fish->weight_max_lb = 200;
                fish->sell_value_min = 301;
                fish->sell_value_max = 977;
                // Lies between the 100 and 200 set above, and differs a little from quality to
                // quality.
                const auto caught = make_catch(fish, 120 + quality, quality);
                seller.player.inventory->add_catch(caught);
                ids.push_back(caught->catch_id);
            }
        // All go in one sale together with the ordinary bluegill, so a single fish that the host
        // wouldn't take would refuse them all.
        seller.sales.request_local_sale(ids);
        ASSERT_TRUE(market.run_until([&] { return !seller.heard.empty(); }));
        EXPECT_EQ(seller.take_heard(),
                  (Words{format("yes %d Sale complete.", seller.player.wallet->get_balance())}));
        EXPECT_TRUE(seller.player.inventory->get_all_catches().empty());
    }
}

TEST(NetworkSaleService, ASaleThatCantBeSavedHasNotHappened) {
    Market market;
    for (size_t i = 0; i < market.size(); ++i) {
        Market::Seller& seller = market.sellers[i];
        const std::string id = seller.catch_fish();
        // Kept to compare with later: after the failure the inventory must hold this same catch.
        const auto fish_catch = seller.player.inventory->get_catch_by_id(id);
        ASSERT_TRUE(seller.player.hotbar->assign_fish(3, id));
        // Writes the catch and its hotbar slot while saving still works, so that what fails
        // afterwards is the saving of the sale.
        market[i].get<PlayerSaveManager>().save_if_dirty();
        market[i].spoil_saves(true);
        seller.sales.request_local_sale({id});
        ASSERT_TRUE(market.run_until([&] { return !seller.heard.empty(); }));
        EXPECT_EQ(seller.take_heard(), (Words{"no 0 Sale could not be completed."}));
        EXPECT_EQ(seller.player.inventory->get_catch_by_id(id), fish_catch);
        // Selling takes the fish out of the inventory, and undoing that must leave its place on
        // the hotbar as it was.
        EXPECT_EQ(seller.player.hotbar->get_fish_catch_id(3), id);
        EXPECT_EQ(seller.player.wallet->get_balance(), 0);

        market[i].spoil_saves(false);
        // Time for the host to learn how the first sale ended, before the same fish is offered
        // again.
        market.run(0.2);
        seller.sales.request_local_sale({id}); // the host has let go of the first one
        ASSERT_TRUE(market.run_until([&] { return !seller.heard.empty(); }));
        EXPECT_EQ(seller.take_heard()[0].substr(0, 3), "yes");
    }
}

TEST(NetworkSaleService, EachSaleIsDecidedOnceHoweverManySellAtOnce) {
    Market market;
    // Messages may now also arrive twice, so neither a repeated request nor a repeated answer may
    // count as another sale.
    market.set_line({.loss = 0.05, .doubling = 0.05, .delay = 0.05});
    const std::string ids[] = {market.sellers[0].catch_fish(), market.sellers[1].catch_fish()};
    // Both offer their one fish on 20 steps in a row, so many of the presses fall into a sale that
    // is still under way.
    for (int press = 0; press < 20; ++press) {
        for (size_t i = 0; i < 2; ++i) market.sellers[i].sales.request_local_sale({ids[i]});
        market.step();
    }
    market.run(3);
    for (size_t i = 0; i < 2; ++i) {
        Market::Seller& seller = market.sellers[i];
        // The payout must equal the whole balance, which would fail if a second sale had paid as
        // well.
        EXPECT_EQ(std::ranges::count(seller.heard,
                                     format("yes %d Sale complete.", seller.player.wallet->get_balance())),
                  1);
        // Every press gets its outcome: one yes and 19 refusals.
        EXPECT_EQ(seller.heard.size(), 20u);
        // The jobs count sold fish on their own, and they too must have counted the fish once.
        EXPECT_EQ(market[i].get<PlayerJobService>().to_save_data()["statistics"]["fish_sold"], 1);
    }
}

TEST(NetworkSaleService, AnEndOfTheGameEndsASale) {
    Market market;
    Market::Seller& guest = market.sellers[1];
    const std::string id = guest.catch_fish();
    // No step is run after this, so the sale is certainly still open when the next request and the
    // disconnection come.
    guest.sales.request_local_sale({id});
    EXPECT_TRUE(guest.sales.is_local_sale_pending());
    // A second request during a sale gets no id and is refused on the spot, without disturbing the
    // first.
    EXPECT_EQ(guest.sales.request_local_sale({id}), "");
    market[1].session.disconnect_session();
    // Both outcomes are there without running the games: the refusal of the second request, then
    // the end of the first by the disconnection.
    EXPECT_EQ(guest.take_heard(), (Words{"no 0 Selling…", "no 0 Connection lost."}));
    EXPECT_TRUE(guest.player.inventory->contains_catch_id(id));
}

} // namespace
