/*
 * Buys supplies, gear upgrades and art goods from the host's shop. The request_ methods lead to
 * _buy, which sends a description of the buyer's wallet and current state. The host prices that
 * description in decide, and the buyer describes himself again in check and prices it with the
 * same _price. Only when both results agree does the grant pass, and apply then pays and hands
 * over the goods. Since both sides share _price, a change to a pricing rule affects the offer and
 * its check together.
 */
#include "game/network/trade/NetworkShopService.h"

#include "game/economy/ArtShopStock.h"
#include "game/economy/FishingShopStock.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerFishingUpgrades.h"

using namespace NetworkShopProtocol;

namespace {

constexpr const char* FAILED = "Purchase could not be completed.";
constexpr const char* UNAVAILABLE = "The shop is unavailable.";

// Gear that becomes better level by level.
struct Upgrade {
    // Serves as the key by which price_upgrade finds the entry, so each category may stand here
    // once.
    ProductCategory category;
    std::string_view product_id;
    // Indexed by the level already reached: costs[0] is the price of going from level 0 to 1, and
    // the length is the highest level.
    std::span<const int64_t> costs; // from each level to the next
};
constexpr std::array<Upgrade, 3> UPGRADES{{
    {REEL_SPEED_UPGRADE, NetworkShopService::REEL_PRODUCT_ID, PlayerFishingUpgrades::REEL_SPEED_COSTS},
    {BARRIER_POWER_UPGRADE, NetworkShopService::BARRIER_PRODUCT_ID,
     PlayerFishingUpgrades::BARRIER_POWER_COSTS},
    {COOLER_CAPACITY_UPGRADE, NetworkShopService::COOLER_PRODUCT_ID, PlayerCoolerCapacity::EXPANSION_COSTS},
}};

std::string price_upgrade(const Request& request, Answer& answer) {
    // The result of find is dereferenced at once, which holds because _price handles supplies,
    // rods and art goods itself and leaves only the three categories of this table.
    const Upgrade& upgrade = *std::ranges::find(UPGRADES, request.category, &Upgrade::category);
    // With three costs, levels 0 to 2 can buy and level 3 is refused. The test also keeps the
    // index below within the table; the protocol gives 0 as the lower bound.
    if (request.product_id != upgrade.product_id || request.current_state >= std::ssize(upgrade.costs))
        return "Upgrade is already at maximum.";
    answer.total_cost = upgrade.costs[size_t(request.current_state)];
    answer.resulting_state = request.current_state + 1;
    return {};
}

std::string price_art_kit(const Request& request, const ItemCatalog& items, Answer& answer) {
    if (request.current_state > 0) return "Art Kit already owned.";
    // Tested before the catalog lookup, so only the Art Kit's own id is looked up and
    // dereferenced.
    if (request.product_id != ArtShopStock::ART_KIT_ITEM_ID) return FAILED;
    answer.total_cost = items.get_item_by_id(request.product_id)->price;
    answer.resulting_state = 1;
    return {};
}

std::string price_art_upgrade(const Request& request, Answer& answer) {
    const int64_t unlocked = request.current_state;
    // The state arrives as 64 bits and is narrowed to int only when it lies within the known mask.
    // A larger one skips this step, and resulting_state keeps the value refuse gave it, which
    // equals the current state and so leads to the refusal below. The answer must therefore come
    // from refuse before it gets here.
    if (unlocked <= PlayerArtUnlocks::ALL_UNLOCK_MASK)
        answer.resulting_state = PlayerArtUnlocks::resulting_mask(int(unlocked), request.product_id);
    if (answer.resulting_state == unlocked) return "Upgrade is already unlocked.";
    answer.total_cost = ArtShopStock::UPGRADE_PRICE;
    return {};
}

} // namespace

NetworkShopService::NetworkShopService(const Collaborators& collaborators)
    : HostRequests({.submit = Call::SUBMIT_PURCHASE_REQUEST,
                    .receive = Call::RECEIVE_PURCHASE_RESULT,
                    .acknowledge = Call::ACKNOWLEDGE_PURCHASE_RESULT,
                    .channel = NetworkProtocol::SHOP_RELIABLE_CHANNEL,
                    .request_prefix = "shop",
                    .answer_prefix = "shop_result",
                    .already_pending = "A purchase is already pending.",
                    .failed = FAILED},
                   collaborators.session, collaborators.saves),
      _with(collaborators) {}

// ---- The buyer

std::string NetworkShopService::request_supply(const std::string& item_id) { return _buy(SUPPLY, item_id); }
std::string NetworkShopService::request_reel_speed_upgrade() {
    return _buy(REEL_SPEED_UPGRADE, REEL_PRODUCT_ID);
}
std::string NetworkShopService::request_barrier_power_upgrade() {
    return _buy(BARRIER_POWER_UPGRADE, BARRIER_PRODUCT_ID);
}
std::string NetworkShopService::request_cooler_capacity_upgrade() {
    return _buy(COOLER_CAPACITY_UPGRADE, COOLER_PRODUCT_ID);
}
std::string NetworkShopService::request_art_kit() { return _buy(ART_KIT, ArtShopStock::ART_KIT_ITEM_ID); }
std::string NetworkShopService::request_art_upgrade(const std::string& product_id) {
    // Asked of the buyer's own bag, before _buy, so the player gets this reason without a request
    // being sent.
    if (!_with.owned.bag->owns_item(ArtShopStock::ART_KIT_ITEM_ID))
        return _refuse(ART_UPGRADE, product_id, "Own an Art Kit before buying upgrades.");
    return _buy(ART_UPGRADE, product_id);
}

// Reports the refusal through the signal and returns the empty id, so that callers can return its
// result directly.
std::string NetworkShopService::_refuse(ProductCategory category, std::string_view product_id,
                                        const char* why) {
    local_purchase_finished.emit(
        {.message = why, .product_id = std::string(product_id), .category = category});
    return {};
}

std::string NetworkShopService::_buy(ProductCategory category, std::string_view product_id) {
    const bool is_art = category == ART_KIT || category == ART_UPGRADE;
    // A running purchase is tested first, so a second click gets that answer whatever the product.
    if (is_pending()) return _refuse(category, product_id, "Purchasing…");
    if (!can_request_purchase())
        return _refuse(category, product_id, "Purchases are not supported by this server.");
    if (is_art && !can_request_art_purchase())
        return _refuse(category, product_id, "Art supplies require a newer server.");
    if (product_id.empty()) return _refuse(category, product_id, FAILED);
    return ask(_describe(category, product_id));
}

// Used both to build the request and, in check, to see whether anything has changed since. It must
// read only current data for that comparison to mean something.
Request NetworkShopService::_describe(ProductCategory category, std::string_view product_id) const {
    Request request;
    request.shop_id = SHOP_ID;
    request.product_id = product_id;
    request.category = category;
    request.wallet_balance = _with.owned.wallet->get_balance();
    request.current_state = _current_state(category, product_id);
    // Everything but supplies is bought singly and keeps the default quantity of 1, with
    // bait_unlocked left unset.
    if (category != SUPPLY) return request;

    const ItemData* item = _with.owned.item_catalog->get_item_by_id(product_id);
    // An item unknown here keeps quantity 1; the price check looks it up again by its id.
    if (!item) return request;
    request.quantity = FishingShopStock::get_purchase_quantity(*item, request.current_state);
    if (item->is_bait()) request.bait_unlocked = _with.owned.bag->is_bait_unlocked(product_id);
    return request;
}

// The meaning of the number depends on the category: a level for gear, a bit mask for art
// upgrades, and a count in the bag for the rest, the Art Kit among them.
int64_t NetworkShopService::_current_state(ProductCategory category, std::string_view product_id) const {
    const Belongings& own = _with.owned;
    switch (category) {
    case REEL_SPEED_UPGRADE:
        return own.fishing_upgrades->get_reel_speed_level();
    case BARRIER_POWER_UPGRADE:
        return own.fishing_upgrades->get_barrier_power_level();
    case COOLER_CAPACITY_UPGRADE:
        return own.cooler_capacity->get_level();
    case ART_UPGRADE:
        return own.art_unlocks->get_unlock_mask();
    default:
        return own.bag->get_quantity(product_id);
    }
}

// He works it out anew from what he has now, and takes the offer only when it is the same.
std::string NetworkShopService::check(const Request& asked, const Answer& granted) {
    const Request now = _describe(asked.category, asked.product_id);
    // Here refuse only supplies a prepared answer: it copies the state into resulting_state, as
    // decide does on the host, so that _price starts from the same values on both sides.
    Answer own = refuse(now);
    // Any change of wallet, count or level since the request voids the grant. If the buyer told
    // 500 coins and now has 480, the offer fails even if 480 would be enough.
    if (granted.product_id != asked.product_id || granted.category != asked.category ||
        granted.quantity != now.quantity || granted.expected_wallet != now.wallet_balance ||
        granted.expected_state != now.current_state)
        return FAILED;
    // A matching balance is not enough, as coins reserved for something else must not pay for this
    // purchase.
    if (_with.owned.reservations->get_available_fish_coin() < granted.total_cost)
        return PlayerAssetReservationService::RESERVED;
    if (std::string refusal = _price(now, own); !refusal.empty()) return refusal;
    // The host's cost and resulting state must equal what the buyer's own catalog and tables give.
    return granted.total_cost == own.total_cost && granted.resulting_state == own.resulting_state ? ""
                                                                                                  : FAILED;
}

bool NetworkShopService::apply(const Answer& granted) {
    const Belongings& own = _with.owned;
    // The three gear upgrades are given only the wallet, not the granted cost. Their prices in
    // UPGRADES come from the same classes that carry out the purchase, and should stay tied to
    // them.
    switch (granted.category) {
    case REEL_SPEED_UPGRADE:
        return own.fishing_upgrades->purchase_reel_speed(own.wallet);
    case BARRIER_POWER_UPGRADE:
        return own.fishing_upgrades->purchase_barrier_power(own.wallet);
    case COOLER_CAPACITY_UPGRADE:
        return own.cooler_capacity->purchase(own.wallet);
    case ART_UPGRADE:
        return own.art_unlocks->purchase_product(granted.product_id, own.wallet, granted.total_cost);
    default:
        // The order matters: the goods are added only after the debit has succeeded.
        return own.wallet->debit(granted.total_cost) &&
               own.bag->add_item(granted.product_id, granted.quantity);
    }
}

void NetworkShopService::on_finished(const Request&, const Answer& answer, bool accepted,
                                     const std::string& message) {
    local_purchase_finished.emit({answer.request_id, accepted, message, answer.product_id, answer.category,
                                  answer.quantity, answer.total_cost});
}

// ---- The host

std::string NetworkShopService::decide(int peer, const Request& request, Answer& answer) {
    // A peer without an avatar would fail serves as well; the separate test gives him a different
    // message.
    if (!_with.counter.avatars->get_avatar(peer)) return UNAVAILABLE;
    if (!_with.counter.serves(peer)) return "Move closer to the shop.";
    // Fills in what the buyer told before pricing starts, because his check compares the expected
    // values and art pricing relies on resulting_state.
    answer = refuse(request);
    // refuse leaves the quantity at 0, so a possible grant needs it copied here.
    answer.quantity = request.quantity;
    answer.message = "Purchase complete.";
    return _price(request, answer);
}

Answer NetworkShopService::refuse(const Request& request) const {
    Answer answer;
    // The protocol requires a product id of at least one character, so an empty one is replaced to
    // keep the answer well formed.
    answer.product_id = request.product_id.empty() ? "invalid" : request.product_id;
    answer.category = request.category;
    answer.expected_wallet = request.wallet_balance;
    // Equal states say that nothing changes for the buyer.
    answer.expected_state = answer.resulting_state = request.current_state;
    return answer;
}

std::string NetworkShopService::_price(const Request& request, Answer& answer) const {
    const auto price_category = [&]() -> std::string {
        switch (request.category) {
        case SUPPLY:
            return _price_supply(request, answer);
        case ROD:
            return "This item is not sold here.";
        case ART_KIT:
            return price_art_kit(request, *_with.owned.item_catalog, answer);
        case ART_UPGRADE:
            return price_art_upgrade(request, answer);
        // Takes the three gear upgrades. A new category needs its own case unless it is also
        // entered in UPGRADES.
        default:
            return price_upgrade(request, answer);
        }
    };
    if (request.shop_id != SHOP_ID) return UNAVAILABLE;
    if (std::string refusal = price_category(); !refusal.empty()) return refusal;
    // Can be tested only now that the cost is known. A wallet of exactly the cost is enough: 100
    // coins buy at 100, and 99 do not.
    return request.wallet_balance < answer.total_cost ? "Not enough fish coin." : "";
}

std::string NetworkShopService::_price_supply(const Request& request, Answer& answer) const {
    const ItemData* item = _with.owned.item_catalog->get_valid_item(request.product_id);
    // The full bag is tested before the quantity so that the player learns the real reason rather
    // than the general failure.
    if (item && request.current_state >= item->max_stack) return "Your Bag is full.";
    // The quantity is not the buyer's choice: it must be the one the stock rules give for this
    // item and the count he holds.
    if (!item || request.quantity != FishingShopStock::get_purchase_quantity(*item, request.current_state))
        return FAILED;
    answer.total_cost =
        FishingShopStock::get_purchase_cost(*item, request.quantity, request.bait_unlocked.value_or(true));
    // Someone who holds 3 and buys 10 will have 13.
    answer.resulting_state = request.current_state + request.quantity;
    // A negative cost means that no price could be given, so it must not reach the wallet
    // comparison in _price.
    return answer.total_cost < 0 ? FAILED : "";
}
