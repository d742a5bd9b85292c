/*
 * Puts a guest at the mercy of a host whose answers differ from what was asked, and checks by
 * wallet, catches and bag that only a fitting answer to the open request changes what the guest
 * owns. The tests for sales, purchases and item uses each build an honest answer and a list of
 * lies, and hand both to lie(), which plays the same course with all three services. Their signals
 * write into one string, told, so a check of it concerns the latest outcome. The last test has a
 * host who is silent at first and answers after the guest has given up.
 */
#include "game/economy/FishSaleService.h"
#include "game/network/items/NetworkItemUseService.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/network/trade/NetworkShopService.h"
#include "game/player/Player.h"
#include "tests/network/GuestOfALiar.h"
#include "tests/TestContent.h"

namespace {

// What the guest of a liar asks of him, and what an honest host would answer.
template <class Answer>
struct Deal {
    // The call and channel by which the guest receives this kind of answer; lie() passes both to
    // guest.hear().
    Call receive;
    Channel channel;
    // Opens a new request and returns its id. An empty id means that no request was opened.
    std::function<std::string()> ask;
    // Needs only the fields of the deal itself, since lie() fills in acceptance, session,
    // addressee and request id.
    Answer truth;
    // Each changes a fresh copy of the truth, so the index printed on a failure points to a single
    // lie.
    std::vector<std::function<void(Answer&)>> lies;
};

struct LyingHost : testing::Test {
    GuestOfALiar guest;
    Player& player = guest.player;
    std::string told; // what became of it

    LyingHost() {
        // Generic because sales and purchases report different types, which have a message in
        // common. The signal for item uses passes two plain arguments and needs a handler of its
        // own below.
        const auto listen = [this](auto& finished) {
            finished.connect([this](const auto& outcome) { told = outcome.message; });
        };
        listen(guest[0].get<NetworkSaleService>().local_sale_finished);
        listen(guest[0].get<NetworkShopService>().local_purchase_finished);
        guest[0].get<NetworkItemUseService>().local_item_use_finished.connect(
            [this](bool, const std::string& message) { told = message; });
    }

    // Puts all that a lie could move into one string, so a single comparison notices lost coins, a
    // missing catch or an extra item. Coins come first, then catch ids, then entries such as "3
    // coffee".
    std::string belongings() const {
        std::string all = format("%d coins", player.wallet->get_balance());
        for (const auto& fish : player.inventory->get_all_catches()) all += ", " + fish->catch_id;
        for (const OwnedItem& item : player.bag->get_all_items())
            all += format(", %d %s", item.quantity, item.item_id);
        return all;
    }

    // He grants what nobody asked for, takes and gives what he likes, and says everything twice.
    template <class Answer>
    void lie(Deal<Answer> deal) {
        // Numbers the answers result:1, result:2 and so on, so that a lie is not turned away
        // merely for a result id heard before.
        int results = 0;
        Answer truth = deal.truth;
        truth.accepted = true;
        truth.session_id = guest.session.get_session_id();
        truth.target_peer_id = guest.host.guest;
        truth.request_id = "nobody asked";
        const auto say = [&](Answer answer) {
            answer.result_id = format("result:%d", ++results);
            guest.hear(deal.receive, to_value(answer), deal.channel);
        };
        const std::string before = belongings();
        // Nothing has been asked yet, so even an accepted answer with the right session and
        // addressee must change nothing. The comparison with before in the first round covers this
        // too.
        say(truth);
        // These three fit every kind of deal: the wrong addressee, the wrong session and the wrong
        // request. The deal was passed by value, so the caller's list doesn't grow.
        deal.lies.push_back([](Answer& answer) { ++answer.target_peer_id; });
        deal.lies.push_back([](Answer& answer) { answer.session_id = "another"; });
        deal.lies.push_back([](Answer& answer) { answer.request_id = "another"; });
        for (size_t i = 0; i < deal.lies.size(); ++i) {
            // Each round needs a request of its own. An empty id ends lie() here, though the
            // calling test goes on to its last checks.
            truth.request_id = deal.ask();
            ASSERT_NE(truth.request_id, "") << i;
            Answer lied = truth;
            deal.lies[i](lied);
            say(lied);
            EXPECT_EQ(belongings(), before) << "lie " << i;
            // A proper refusal of the same request ends the round, so that the next ask() can open
            // another.
            lied = truth;
            lied.accepted = false;
            lied.message = "No.\nNever!";
            say(lied);
        }
        EXPECT_EQ(told, "No. Never!"); // many lines would cover the screen
        // The same truth that the lies were made from must now go through, which shows that they
        // failed by what was changed in them and not because the deal was impossible.
        truth.request_id = deal.ask();
        say(truth);
        const std::string after = belongings();
        EXPECT_NE(after, before);
        // Repeats the answer under a new result id. Stepping the counter back then sends it once
        // more under that same id: in the sale, with its 11 lies, the truth is result:24 and both
        // repeats are result:25. Neither may pay or take again.
        say(truth);
        --results;
        say(truth);
        EXPECT_EQ(belongings(), after);
    }
};

TEST_F(LyingHost, CanNeitherRobNorDoubleASale) {
    std::vector<std::string> ids;
    // Only the first fish is offered for sale. The second gives the lies something to take that
    // the player really owns.
    for (int i = 0; i < 2; ++i) {
        const auto fish = make_catch(player.fish_catalog->get_fish_by_id("bluegill"), 0.5);
        player.inventory->add_catch(fish);
        ids.push_back(fish->catch_id);
    }
    // The guest's own preview supplies the honest figures, and must come before lie(), while the
    // fish is still in the inventory.
    const FishSaleResult worth = player.fish_sale_service->preview_batch(
        {ids[0]}, game_content().get<FishBuyerProfile>("economy/buyers/pelicans").get());
    using Answer = NetworkSaleProtocol::Answer;
    Answer truth;
    // The request below names no buyer, and the honest answer to it names the pelicans. An answer
    // with another buyer, or with none, is among the lies.
    truth.buyer_id = "pelicans";
    truth.catch_ids = {ids[0]};
    truth.payout = worth.payout;
    truth.base_value = worth.base_value;
    lie<Answer>(
        {Call::RECEIVE_SALE_RESULT,
         NetworkProtocol::SALE_RELIABLE_CHANNEL,
         [&] { return guest[0].get<NetworkSaleService>().request_local_sale({ids[0]}); },
         truth,
         {[](Answer& answer) { answer.payout = 0; }, [](Answer& answer) { answer.payout += 1000; },
          [](Answer& answer) { ++answer.base_value; }, [&](Answer& answer) { answer.catch_ids = {ids[1]}; },
          [&](Answer& answer) { answer.catch_ids = ids; }, [](Answer& answer) { answer.catch_ids.clear(); },
          [](Answer& answer) { answer.buyer_id = "main_fishing_shop"; },
          [](Answer& answer) { answer.buyer_id.reset(); }}});
    // The wallet began empty, so one payout is the whole balance.
    EXPECT_EQ(player.wallet->get_balance(), worth.payout);
}

TEST_F(LyingHost, CanNeitherRobNorDoubleAPurchase) {
    player.wallet->restore_balance(1000);
    const int64_t price = player.item_catalog->get_item_by_id("coffee")->price;
    using Answer = NetworkShopProtocol::Answer;
    Answer truth;
    truth.product_id = "coffee";
    // The player starts without coffee, so one bought makes one owned, and the quantity and the
    // resulting state agree.
    truth.quantity = truth.resulting_state = 1;
    truth.total_cost = price;
    // This is the balance before paying. After the purchase 1000 - price remains.
    truth.expected_wallet = 1000;
    lie<Answer>({Call::RECEIVE_PURCHASE_RESULT,
                 NetworkProtocol::SHOP_RELIABLE_CHANNEL,
                 [&] { return guest[0].get<NetworkShopService>().request_supply("coffee"); },
                 truth,
                 {[](Answer& answer) { answer.total_cost = 0; }, [](Answer& answer) { ++answer.total_cost; },
                  [](Answer& answer) { answer.total_cost = 1000; },
                  [](Answer& answer) { answer.quantity = 99; }, [](Answer& answer) { answer.quantity = 0; },
                  [](Answer& answer) { answer.product_id = "luminous_roe"; },
                  [](Answer& answer) { answer.category = NetworkShopProtocol::ART_KIT; },
                  [](Answer& answer) { answer.resulting_state = 7; },
                  [](Answer& answer) { answer.expected_wallet = 5; }}});
    EXPECT_EQ(player.wallet->get_balance(), 1000 - price);
    EXPECT_EQ(player.bag->get_quantity("coffee"), 1);
}

TEST_F(LyingHost, CanTakeNothingThatIsNotUsed) {
    player.bag->add_item("coffee", 3);
    // The shrimp are there to be taken: an answer that names them instead of coffee would show in
    // belongings().
    player.bag->add_item("shrimp", 3);
    using Answer = NetworkItemProtocol::Answer;
    Answer truth;
    truth.item_id = "coffee";
    truth.quantity = 1;
    truth.duration = 60;
    lie<Answer>({Call::RECEIVE_ITEM_USE_RESULT,
                 NetworkProtocol::ITEM_RELIABLE_CHANNEL,
                 [&] { return guest[0].get<NetworkItemUseService>().request_use("coffee"); },
                 truth,
                 {[](Answer& answer) { answer.item_id = "shrimp"; },
                  [](Answer& answer) { answer.item_id = "basic_fishing_rod"; }}});
    // Of 3 coffees the one honest answer uses 1, and its two repeats use none.
    EXPECT_EQ(player.bag->get_quantity("coffee"), 2);
}

// An older host, or one who has lost the request. When he answers after all, the player no longer counts on
// it.
TEST_F(LyingHost, WhoSaysNothingKeepsNobodyWaiting) {
    player.bag->add_item("coffee", 3);
    auto& uses = guest[0].get<NetworkItemUseService>();
    NetworkItemProtocol::Answer late;
    late.accepted = true;
    late.session_id = guest.session.get_session_id();
    late.target_peer_id = guest.host.guest;
    late.result_id = "late";
    late.item_id = "coffee";
    late.quantity = 1;
    // Asks now and keeps the id, so that the answer is ready to be sent after the guest has
    // stopped waiting.
    late.request_id = uses.request_use("coffee");
    // The host listens on every check without answering, which collects what the guest sends. The
    // wait ends as soon as the guest is told something.
    EXPECT_TRUE(guest.run_until([&] { return guest.host.listen(), !told.empty(); }, 15));
    EXPECT_EQ(told, "The host did not answer.");

    // Giving up must free the service for another request, which is open when the late answer
    // arrives.
    const std::string next = uses.request_use("coffee");
    EXPECT_NE(next, "");
    // Still carries the first request's id, so it must not be taken for an answer to the second:
    // all 3 coffees stay, yet the host gets his acknowledgement.
    guest.hear(Call::RECEIVE_ITEM_USE_RESULT, to_value(late), NetworkProtocol::ITEM_RELIABLE_CHANNEL);
    EXPECT_EQ(player.bag->get_quantity("coffee"), 3);
    EXPECT_EQ(guest.host.count(Call::ACKNOWLEDGE_ITEM_USE), 1u); // or he would wait for it and take no other
    // With the id of the open request the same answer counts and 3 becomes 2, although its result
    // id has been heard before.
    late.request_id = next;
    guest.hear(Call::RECEIVE_ITEM_USE_RESULT, to_value(late), NetworkProtocol::ITEM_RELIABLE_CHANNEL);
    EXPECT_EQ(player.bag->get_quantity("coffee"), 2);
}

} // namespace
