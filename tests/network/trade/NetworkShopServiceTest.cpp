/*
 * Sends a host and his guest shopping in two joined games and checks that coins, goods and
 * upgrades change together or not at all. Shoppers notes each outcome as text, and buy() asks,
 * waits and returns the one answer, so that most tests can compare whole sentences. Further tests
 * spoil the saves, press faster than the line can answer and cut the connection in the middle of a
 * purchase. The last one leaves out the guest's service and sends requests straight to the host,
 * to see what he checks himself.
 */
#include "game/network/trade/NetworkShopService.h"

#include "game/economy/ArtShopStock.h"
#include "game/economy/PlayerWallet.h"
#include "game/inventory/PlayerBag.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "tests/network/FalsePlayers.h"
#include "tests/WholeGames.h"

using namespace NetworkShopProtocol;

namespace {

using Words = std::vector<std::string>;

// A host and his guest at the counter.
struct Shoppers : WholeGames {
    // Indexed like the games: 0 is the host and 1 the guest.
    std::array<Words, 2> heard; // of each purchase: "yes 1 coffee 20 Purchase complete."

    Shoppers() : WholeGames(2) {
        for (size_t i = 0; i < size(); ++i)
            shop(i).local_purchase_finished.connect([this, i](const NetworkShopService::Purchase& purchase) {
                heard[i].push_back(format("%s %d %s %d %s", purchase.accepted ? "yes" : "no",
                                          purchase.quantity, purchase.product_id, purchase.total_cost,
                                          purchase.message));
            });
        meet();
        // These are peer ids, which start at 1, and not indexes: peer 1 is game 0. Without the
        // walk the shop would refuse with "Move closer to the shop."
        lead_to_shop(1);
        lead_to_shop(2);
    }
    NetworkShopService& shop(size_t game) { return (*this)[game].get<NetworkShopService>(); }

    // What the buyer is told in the end.
    std::string buy(size_t game, const std::function<void(NetworkShopService&)>& ask) {
        // The answer may come during this call or some steps later, and the wait covers both.
        ask(shop(game));
        EXPECT_TRUE(run_until([&] { return !heard[game].empty(); }));
        run(0.3); // until the host has heard the end of it
        const Words words = std::exchange(heard[game], {});
        // Anything but exactly one outcome becomes a text such as "2 answers", which matches no
        // expected sentence and so fails in the caller.
        return words.size() == 1 ? words[0] : format("%d answers", words.size());
    }
};

// Returns the request as a function, so that a table can hold it. Only the pointer is copied,
// which is enough for string literals.
auto supply(const char* id) {
    return [=](NetworkShopService& shop) { shop.request_supply(id); };
}
// These give the upgrades the same form as supply(), so that all purchases fit into one table.
void reel(NetworkShopService& shop) { shop.request_reel_speed_upgrade(); }
void barrier(NetworkShopService& shop) { shop.request_barrier_power_upgrade(); }
void cooler(NetworkShopService& shop) { shop.request_cooler_capacity_upgrade(); }
void art_kit(NetworkShopService& shop) { shop.request_art_kit(); }
void coral(NetworkShopService& shop) { shop.request_art_upgrade("marker_coral"); }

TEST(NetworkShopService, SellsEverythingToHostAndGuest) {
    Shoppers games;
    games.set_line({.loss = 0.05, .delay = 0.15});
    for (size_t i = 0; i < games.size(); ++i) {
        Player& player = games[i].player;
        player.wallet->credit(2000);
        // With 3 worms in the bag a purchase fills up to 10, which makes 7 worms for 7 coins.
        player.bag->add_item("worms", 3);
        // The order matters, since each row starts from what the rows before it left behind: coral
        // is refused until the art kit is bought, worms are refused once they are full, and the
        // second reel upgrade costs 125 after 50 for the first.
        const std::pair<std::function<void(NetworkShopService&)>, const char*> purchases[] = {
            {coral, "no 0 marker_coral 0 Own an Art Kit before buying upgrades."},
            {supply("coffee"), "yes 1 coffee 20 Purchase complete."},
            {supply("worms"), "yes 7 worms 7 Purchase complete."},
            {supply("worms"), "no 0 worms 0 Purchase could not be completed."},
            {supply("snails"), "yes 10 snails 400 Purchase complete."},
            {supply("basic_fishing_rod"), "no 0 basic_fishing_rod 0 Your Bag is full."},
            {supply(""), "no 0  0 Purchase could not be completed."},
            {reel, "yes 1 reel_speed_upgrade 50 Purchase complete."},
            {reel, "yes 1 reel_speed_upgrade 125 Purchase complete."},
            {barrier, "yes 1 barrier_power_upgrade 100 Purchase complete."},
            {cooler, "yes 1 cooler_capacity_upgrade 75 Purchase complete."},
            {art_kit, "yes 1 art_kit 50 Purchase complete."},
            {art_kit, "no 0 art_kit 0 Art Kit already owned."},
            {coral, "yes 1 marker_coral 50 Purchase complete."},
            {coral, "no 0 marker_coral 0 Upgrade is already unlocked."},
            {supply("shrimp"), "no 0 shrimp 0 Not enough fish coin."},
        };
        for (const auto& [ask, told] : purchases) EXPECT_EQ(games.buy(i, ask), told);
        // The 175 are the two reel upgrades. 1123 coins remain, which is still too little for the
        // shrimp in the last row.
        EXPECT_EQ(player.wallet->get_balance(), 2000 - 20 - 7 - 400 - 175 - 100 - 75 - 50 - 50);
        player.bag->remove_item("snails", 4);
        // The first 10 snails cost 400, but these 4 cost only 12, or 3 each: the high price is
        // paid once.
        EXPECT_EQ(games.buy(i, supply("snails")), "yes 4 snails 12 Purchase complete.");

        // 1123 - 12 leaves 1111 coins, and with 1100 in the letter only 11 are free, too few for a
        // coffee at 20. This refusal still names the quantity and the cost.
        player.reservations->reserve("letter", LetterGift::coins(1100));
        EXPECT_EQ(games.buy(i, supply("coffee")), "no 1 coffee 20 Reserved in a letter.");
        // The avatar is moved in the host's game even when the guest is the buyer. The host then
        // publishes the move, and the half second lets it reach the guest.
        games[0].avatar(int(i) + 1)->place_at({.position = {0, 1, 0}});
        games[0].session.publish_authoritative_teleport(int(i) + 1);
        games.run(0.5);
        EXPECT_EQ(games.buy(i, supply("coffee")), "no 0 coffee 0 Move closer to the shop.");
        // The one coffee from the table: neither refusal has added another.
        EXPECT_EQ(player.bag->get_quantity("coffee"), 1);
    }
}

TEST(NetworkShopService, APurchaseThatCantBeSavedHasNotHappened) {
    Shoppers games;
    for (size_t i = 0; i < games.size(); ++i) {
        Player& player = games[i].player;
        // Without the kit the coral would be refused for that reason and tell nothing about
        // saving.
        player.bag->add_item("art_kit");
        player.wallet->credit(1000);
        // Kit and coins must be written before the saves are spoiled, so that only the purchase is
        // left to fail.
        ASSERT_TRUE(games[i].get<PlayerSaveManager>().save_if_dirty());
        // Lambdas and plain functions have different types, and a braced list needs one, hence the
        // wrapping.
        for (const auto& ask : {std::function(supply("snails")), std::function(reel), std::function(barrier),
                                std::function(cooler), std::function(coral)}) {
            games[i].spoil_saves(true);
            // Searches only for the reason, since the product named before it changes with every
            // purchase.
            EXPECT_NE(games.buy(i, ask).find("Purchase could not be completed."), std::string::npos);
            EXPECT_EQ(player.wallet->get_balance(), 1000);
            // Repaired after each round, so that every purchase meets the failure anew and the
            // last one below can succeed.
            games[i].spoil_saves(false);
        }
        // Coins alone would not prove it: goods, the unlocked bait, the upgrade levels and the art
        // colors must all be as before.
        EXPECT_EQ(player.bag->get_quantity("snails"), 0);
        EXPECT_FALSE(player.bag->is_bait_unlocked("snails"));
        EXPECT_EQ(player.fishing_upgrades->get_reel_speed_level(), 0);
        EXPECT_EQ(player.fishing_upgrades->get_barrier_power_level(), 0);
        EXPECT_EQ(player.cooler_capacity->get_level(), 0);
        EXPECT_EQ(player.art_unlocks->get_unlock_mask(), 0);
        // Still the price of the first level, so the failed attempt has left no trace and doesn't
        // block a new one.
        EXPECT_EQ(games.buy(i, reel), "yes 1 reel_speed_upgrade 50 Purchase complete.");
    }
}

TEST(NetworkShopService, HoweverFastOnePressesAndWhereverTheLineEndsTheCoinsAddUp) {
    Shoppers games;
    Player& guest = games[1].player;
    // Counts a coffee as the 20 coins it cost. The sum stays the same however many purchases
    // succeed, and changes if coins go without goods or goods come without payment.
    const auto is_right = [&] {
        return guest.wallet->get_balance() + 20 * guest.bag->get_quantity("coffee");
    };
    guest.wallet->credit(1000);
    games.set_line({.delay = 0.05});
    // A press on each step is faster than the delayed line can answer, so some of them fall into a
    // purchase still under way.
    for (int press = 0; press < 20; ++press) {
        games.shop(1).request_supply("coffee");
        games.step();
    }
    games.run(0.5);
    EXPECT_EQ(is_right(), 1000);
    // The bag must hold one coffee for each yes, so no purchase is reported without goods or
    // delivered unreported.
    EXPECT_EQ(guest.bag->get_quantity("coffee"), std::ranges::count_if(games.heard[1], [](const auto& words) {
                  return words.starts_with("yes");
              }));

    // Whoever hears of one may ask for the next.
    games.heard[1].clear();
    // Back to no coffee and 1000 coins, enough to buy until the bag and not the wallet sets the
    // limit.
    guest.bag->remove_item("coffee", guest.bag->get_quantity("coffee"));
    guest.wallet->restore_balance(1000);
    // Asks again from inside the handler, so the service must be done with a purchase before it
    // reports it. The first refusal ends the chain.
    const Connection again =
        games.shop(1).local_purchase_finished.connect([&](const NetworkShopService::Purchase& purchase) {
            if (purchase.accepted) games.shop(1).request_supply("coffee");
        });
    games.shop(1).request_supply("coffee");
    games.run(3);
    // Otherwise each yes in the rounds below would start another purchase, and there would be more
    // than one outcome to count.
    Connection(again).disconnect();
    // The chain fills the bag to 10 coffees, and the eleventh request gets the refusal checked
    // next.
    EXPECT_EQ(guest.bag->get_quantity("coffee"), 10);
    EXPECT_EQ(games.heard[1].back(), "no 0 coffee 0 Your Bag is full.");

    // One coffee and 980 coins make 1000 again for is_right().
    guest.bag->remove_item("coffee", 9);
    guest.wallet->restore_balance(980);
    // Cuts the connection 0, 3, 6, 9, 12 and 15 steps after the request, to meet the purchase at
    // different stages. Six rounds add at most 6 coffees to the one left, so the bag can't fill up
    // and refuse.
    for (int frames = 0; frames < 16; frames += 3) {
        games.heard[1].clear();
        games.shop(1).request_supply("coffee");
        for (int i = 0; i < frames; ++i) games.step();
        games[1].session.disconnect_session();
        // The buyer hears one outcome whether the answer came before the cut or not, and hears it
        // without a further step.
        EXPECT_EQ(games.heard[1].size(), 1u) << frames;
        EXPECT_EQ(is_right(), 1000) << frames;
        games.join(1);
        // Asks the session for the peer id instead of assuming 2, since the guest has just joined
        // anew.
        games.lead_to_shop(games[1].session.get_local_peer_id());
    }
    // At least one round must have ended in a purchase, or the sums above would have been right
    // merely because nothing was bought.
    EXPECT_GT(guest.bag->get_quantity("coffee"), 1);
}

// The host answers each request once, whatever a stranger makes of it.
TEST(NetworkShopService, AHostKeepsHisPricesAndRepeatsHisAnswers) {
    Shoppers games;
    FalseGuest guest(5);
    ASSERT_EQ(guest.visit(games, games[0].session), NetworkProtocol::NONE);
    games.run(0.3);
    // Peers 1 and 2 are the two shoppers, so the stranger is the third.
    games.lead_to_shop(3);

    Request sound;
    sound.request_id = "shop:1";
    sound.session_id = games[0].session.get_session_id();
    sound.shop_id = NetworkShopService::SHOP_ID;
    sound.product_id = "coffee";
    // Exactly the price of a coffee. One coin less is refused in the cases below.
    sound.wallet_balance = 20;
    // Sends a request as it stands and returns the first answer to it. The old messages are
    // cleared first, or the wait would end at once with an earlier answer. When none comes, or
    // none that can be read, the test fails and an empty answer is returned so that it can go on.
    const auto say = [&](const Dictionary& request) {
        guest.heard.clear();
        guest.say(NetworkPeer::HOST, Call::SUBMIT_PURCHASE_REQUEST, {request},
                  NetworkProtocol::SHOP_RELIABLE_CHANNEL);
        games.run_until([&] {
            guest.listen();
            return guest.count(Call::RECEIVE_PURCHASE_RESULT) > 0;
        });
        const auto found =
            std::ranges::find(guest.heard, Call::RECEIVE_PURCHASE_RESULT, &std::pair<Call, Value>::first);
        const auto answer = Entries<Answer>::read(found == guest.heard.end() ? Value() : found->second);
        EXPECT_TRUE(answer) << "no answer that a buyer could read";
        return answer.value_or(Answer());
    };
    // Tells the host that the buyer has dealt with this result, named by both its result id and
    // its request id. Until then he keeps the purchase open.
    const auto acknowledge = [&](const Answer& answer) {
        guest.say(NetworkPeer::HOST, Call::ACKNOWLEDGE_PURCHASE_RESULT,
                  {answer.result_id, answer.request_id, true, ""}, NetworkProtocol::SHOP_RELIABLE_CHANNEL);
    };
    const Answer first = say(Entries<Request>::write(sound));
    EXPECT_TRUE(first.accepted);
    EXPECT_EQ(first.total_cost, 20);
    // The same request again gets the same result and not a second purchase, as a buyer needs who
    // repeats himself because the answer was lost.
    EXPECT_EQ(say(Entries<Request>::write(sound)).result_id, first.result_id);
    // A new id makes it another purchase, which has to wait while the first is not acknowledged.
    sound.request_id = "shop:2";
    EXPECT_EQ(say(Entries<Request>::write(sound)).message, "A purchase is already pending.");
    acknowledge(say({})); // an answer to nothing frees nobody
    sound.request_id = "shop:3";
    EXPECT_EQ(say(Entries<Request>::write(sound)).message, "A purchase is already pending.");
    // Only this names the accepted purchase, and so makes room for the cases below.
    acknowledge(first);

    // Replaces one field of a sound request, so that the message shows which check refused it.
    struct Case {
        const char* key;
        Value value;
        const char* message;
    };
    // Starts beyond the ids used above, because a known id would bring back its old answer instead
    // of a new decision.
    int number = 10;
    // A wallet of 19 is one coin short of the price, and a state of 10 is a bag full of coffee.
    // The quantity 1.0 has the right value but the wrong type, and is refused like a wrong number.
    for (const Case& c : {Case{"shop_id", "elsewhere", "The shop is unavailable."},
                          {"session_id", "another", "Purchase could not be completed."},
                          {"category", 1, "This item is not sold here."},
                          {"category", 2, "Upgrade is already at maximum."},
                          {"category", 5, "Purchase could not be completed."},
                          {"category", 6, "Upgrade is already unlocked."},
                          {"category", 7, "Purchase could not be completed."},
                          {"quantity", 2, "Purchase could not be completed."},
                          {"quantity", 1.0, "Purchase could not be completed."},
                          {"quantity", 100, "Purchase could not be completed."},
                          {"wallet_balance", 19, "Not enough fish coin."},
                          {"wallet_balance", -1, "Purchase could not be completed."},
                          {"current_state", 10, "Your Bag is full."},
                          {"product_id", "art_kit", "Purchase could not be completed."},
                          {"product_id", std::string(97, 'x'), "Purchase could not be completed."}}) {
        sound.request_id = format("shop:%d", ++number);
        // Changed as a dictionary, since the fields of Request couldn't hold a value of the wrong
        // type.
        Dictionary request = Entries<Request>::write(sound);
        request.set(c.key, c.value);
        const Answer answer = say(request);
        EXPECT_EQ(answer.message, c.message) << c.key;
        EXPECT_FALSE(answer.accepted);
        EXPECT_EQ(answer.total_cost, 0);
        // Closes each case before the next, so that none is answered with "A purchase is already
        // pending."
        acknowledge(answer);
    }
}

} // namespace
