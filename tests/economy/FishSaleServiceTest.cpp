/*
 * Follows money from a buyer's offer to the player's wallet. First the wallet and the buyer's
 * profile are tried alone, with their limits, rounding and messages. Then FishSaleService sells
 * from the cooler of a Holdings, where a sale checks the whole selection, takes the fish out and
 * credits the wallet. If a sale is refused or fails on the way, both fish and money have to be as
 * before.
 */
#include "tests/Holdings.h"

namespace {

std::shared_ptr<const FishBuyerProfile> buyer(const std::string& id) {
    return game_content().get<FishBuyerProfile>("economy/buyers/" + id);
}

TEST(PlayerWallet, NeverOwesAnything) {
    PlayerWallet wallet;
    std::vector<std::pair<int64_t, int64_t>> heard;
    wallet.balance_changed.connect(
        [&](int64_t balance, int64_t change) { heard.emplace_back(balance, change); });
    // From 0 to 30, then to 20. Crediting or debiting 0 succeeds without telling anybody, while
    // restore_balance() tells even of a change of 0, so three calls are heard.
    EXPECT_TRUE(wallet.credit(30) && wallet.debit(10) && wallet.credit(0) && wallet.debit(0) &&
                wallet.restore_balance(20));
    // With 20 in the wallet, INT64_MAX - 19 would go one past the largest number and is refused,
    // while INT64_MAX - 20 further down just fits. Refusals are not heard either.
    EXPECT_FALSE(wallet.debit(21) || wallet.debit(-1) || wallet.credit(-1) || wallet.credit(INT64_MAX - 19) ||
                 wallet.restore_balance(-1));
    EXPECT_EQ(heard, (std::vector<std::pair<int64_t, int64_t>>{{30, 30}, {20, -10}, {20, 0}}));
    EXPECT_TRUE(wallet.credit(INT64_MAX - 20));
}

TEST(FishBuyerProfile, PaysMoreForEveryStepOfQuality) {
    FishBuyerProfile heron{.id = "heron", .display_name = "heron"};
    struct Case {
        double multiplier;
        int64_t worth;
        std::vector<int64_t> offers;
    };
    // Each step of quality brings at least 1 more than the step below, even for a fish worth
    // nothing: 0, 1, 2, 3, 4. Halves round up, so a worth of 3 at half pay starts at 2. An offer
    // of -1 means that there is none, as with a multiplier that is negative or not a number.
    for (const Case& c : {Case{1, 10, {10, 11, 13, 15, 20}},
                          {1, 0, {0, 1, 2, 3, 4}},
                          {0.5, 10, {5, 6, 7, 8, 10}},
                          {0.5, 3, {2, 3, 4, 5, 6}},
                          {-1, 10, {-1, -1, -1, -1, -1}},
                          {NAN, 10, {-1, -1, -1, -1, -1}}}) {
        heron.payout_multiplier = c.multiplier;
        for (int quality = 0; quality < 5; ++quality)
            EXPECT_EQ(heron.get_quality_offer(c.worth, quality), c.offers[size_t(quality)])
                << c.multiplier << " " << quality;
    }
    heron.payout_multiplier = 10;
    // Qualities run from 0 to 4. A worth below 0 gets no offer, and one too large to multiply is
    // held at INT64_MAX instead of overflowing.
    EXPECT_EQ(heron.get_quality_offer(5, 5), -1);
    EXPECT_EQ(heron.get_offer(-1), -1);
    EXPECT_EQ(heron.get_offer(INT64_MAX), INT64_MAX);
    EXPECT_EQ(heron.get_sale_message("eel", 3), "you sold your eel to the heron for $3.");
    heron.sale_message_template = "{payout} for a {fish}? {payout}!";
    // What is filled in is not searched again, so a fish called "{payout}" keeps its name.
    EXPECT_EQ(heron.get_sale_message("{payout}", 3), "3 for a {payout}? 3!");
}

TEST(FishBuyerProfile, IsNobodyWhenItsRowMakesNoSense) {
    TestContent test;
    // A dash is an empty cell, and the header counts as the first line of the table. Both rows are
    // dropped, one for paying 11 and one for its missing name.
    test.write("buyers.table", "id     name   animal  animals  pays  message\n"
                               "heron  heron  -       -        11    -\n"
                               "stork  -      -       -        1     -\n");
    for (const char* id : {"heron", "stork", "crane"})
        EXPECT_EQ(test.content.get<FishBuyerProfile>(std::string("buyers/") + id), nullptr) << id;
    for (const char* fault : {"buyers.table:2: heron: pays must be from 0 to 10",
                              "buyers.table:3: stork: has no name", "buyers/crane: there is no such buyer"})
        EXPECT_TRUE(test.content.log().has(LogLevel::ERROR, fault)) << fault;
}

TEST(FishSaleService, RefusesForTheFirstReasonAndTouchesNothing) {
    Holdings player;
    const std::string a = player.catch_fish(5), b = player.catch_fish(5, FishQuality::SHINY),
                      loved = player.catch_fish(1), kept = player.catch_fish();
    player.cooler.set_catch_favorited(loved, true);
    player.letters.reserve("letter", LetterGift::caught(kept, {}));
    // Kept in variables because the cases below hold plain pointers to them.
    const auto pelicans = buyer("pelicans"), shop = buyer("main_fishing_shop");
    const FishBuyerProfile nobody;
    struct Case {
        std::vector<std::string> ids;
        const FishBuyerProfile* buyer;
        const char* message;
        int64_t payout;
    };
    // A refused sale still reports the sum it had reached. With {a, kept} that is the 7 for a
    // alone; with {a, loved, b} it goes on to 25, so a favorite does not stop the counting where a
    // reserved fish does.
    for (const Case& c : {Case{{}, shop.get(), "the fish selection is invalid.", 0},
                          {{a}, nullptr, "buyer is unavailable.", 0},
                          {{a}, &nobody, "buyer is unavailable.", 0},
                          {{a, a}, shop.get(), "the fish selection is invalid.", 7},
                          {{a, ""}, shop.get(), "the fish selection is invalid.", 7},
                          {{a, "minnow:lost"}, shop.get(), "fish no longer exists.", 7},
                          {{a, kept}, shop.get(), "reserved fish cannot be sold.", 7},
                          {{a, loved, b}, shop.get(), "favorited fish cannot be sold.", 25}}) {
        const FishSaleResult result = player.sales.sell_batch(c.ids, c.buyer);
        EXPECT_FALSE(result.is_success());
        EXPECT_EQ(result.get_message(), c.message);
        EXPECT_EQ(result.payout, c.payout);
    }
    // A service that was given neither cooler nor wallet refuses instead of failing.
    EXPECT_EQ(FishSaleService().preview_batch({a}, shop.get()).get_message(), "transaction failed.");
    EXPECT_EQ(player.cooler.get_all_catches().size(), 4u);
    EXPECT_EQ(player.wallet.get_balance(), 0);

    const FishSaleResult one = player.sales.sell_batch({b}, pelicans.get());
    EXPECT_EQ(one.get_message(), "you sold your minnow to the pelicans for $11.");
    EXPECT_EQ(one.catch_id, b);
    player.letters.release_all();
    // Fish no longer reserved can be sold. With more than one, the message counts them instead of
    // naming one, and catch_id stays empty. The wallet then holds 11 + 12 = 23, and only the
    // favorite is left.
    const FishSaleResult two = player.sales.sell_batch({kept, a}, shop.get());
    EXPECT_EQ(two.get_message(), "you sold 2 fish to the fishing shop for $12.");
    EXPECT_EQ(two.base_value, 12);
    EXPECT_TRUE(two.catch_id.empty());
    EXPECT_EQ(player.wallet.get_balance(), 23);
    EXPECT_EQ(player.cooler.get_all_catches().size(), 1u);
}

TEST(FishSaleService, PutsTheFishBackWhenTheMoneyFindsNoPlace) {
    Holdings player;
    const std::string a = player.catch_fish(), b = player.catch_fish();
    // Fills the wallet as soon as the sale takes the fish out, so the credit that follows would
    // overflow and is refused. The fish must then return to its old place, before b.
    player.cooler.catches_changed.connect([&] { player.wallet.restore_balance(INT64_MAX); });
    EXPECT_EQ(player.sales.sell_batch({a}, buyer("pelicans").get()).get_message(), "transaction failed.");
    ASSERT_EQ(player.cooler.get_all_catches().size(), 2u);
    EXPECT_EQ(player.cooler.get_all_catches()[0]->catch_id, a);
}

} // namespace
