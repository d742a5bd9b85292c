/*
 * Sells catches in two steps, first priced by the host and then checked again by the seller.
 * request_local_sale turns catch ids into full records and passes them to ask. On the host, decide
 * prices the records one by one through _add and sums them into the Answer. Back at the seller,
 * check compares that grant with his own preview, and apply sells the batch. In decide, _add and
 * check, a non-empty string is the refusal shown to the player and an empty one means go on.
 */
#include "game/network/trade/NetworkSaleService.h"

#include <ranges>

#include "game/economy/FishSaleService.h"
#include "game/fish/FishPool.h"
#include "game/progression/PlayerAssetReservationService.h"

namespace {

constexpr const char* FAILED = "Sale could not be completed.";
constexpr const char* GONE = "That catch is no longer available.";
constexpr const char* FAVORITE = "Favorite catches cannot be sold.";

// Keeps the order of the records, because check compares this list with the granted ids position
// by position.
std::vector<std::string> ids_of(const List& catches) {
    std::vector<std::string> ids;
    for (const Value& fish_catch : catches) ids.push_back(fish_catch["catch_id"].text_or(""));
    return ids;
}

// Undoes the quality step by binary search: the smallest value in 0..sale_value that reaches
// sale_value once quality is applied. If a quality doubled values, 100 would give 50. The search
// needs apply_sale_value not to fall as the value rises.
int64_t value_before_quality(int64_t sale_value, int quality) {
    const auto with_quality = [&](int64_t value) { return FishQuality::apply_sale_value(value, quality); };
    return *std::ranges::lower_bound(std::views::iota(int64_t(0), sale_value + 1), sale_value, {},
                                     with_quality);
}

// Subtracts instead of adding, so that the test itself cannot overflow while total is not
// negative. With total at INT64_MAX - 5, adding 5 fits and 6 does not. A negative amount is
// refused too.
bool fits_within(int64_t total, int64_t more) { return more >= 0 && more <= INT64_MAX - total; }

} // namespace

NetworkSaleService::NetworkSaleService(const Collaborators& collaborators)
    : HostRequests({.submit = Call::SUBMIT_SALE_REQUEST,
                    .receive = Call::RECEIVE_SALE_RESULT,
                    .acknowledge = Call::ACKNOWLEDGE_SALE_RESULT,
                    .channel = NetworkProtocol::SALE_RELIABLE_CHANNEL,
                    .request_prefix = "sale",
                    .answer_prefix = "sale_result",
                    .already_pending = "A sale is already pending.",
                    .failed = FAILED},
                   collaborators.session, collaborators.saves),
      _with(collaborators) {}

// Skips null and invalid entries. The pointer belongs to _with.buyers, so callers must not keep it
// beyond the service.
const FishBuyerProfile* NetworkSaleService::_get_buyer(std::string_view id) const {
    for (const auto& buyer : _with.buyers)
        if (buyer && buyer->is_valid() && buyer->id == id) return buyer.get();
    return nullptr;
}

// ---- The seller

bool NetworkSaleService::can_request_sale(std::string_view buyer_id) const {
    return _get_buyer(buyer_id) && can_ask(NetworkSaleProtocol::CAPABILITY);
}

std::string NetworkSaleService::request_local_sale(const std::vector<std::string>& catch_ids,
                                                   std::string_view buyer_id) {
    // A local refusal still emits local_sale_finished, without a request id, so listeners hear of
    // an end even though nothing was sent.
    const auto refuse = [this](const char* why) {
        local_sale_finished.emit({.message = why});
        return std::string();
    };
    const auto is_reserved = [this](const std::string& id) {
        return _with.owned.reservations->is_fish_reserved(id);
    };
    if (std::ranges::any_of(catch_ids, is_reserved)) return refuse(PlayerAssetReservationService::RESERVED);
    if (is_pending()) return refuse("Selling…");
    if (!can_request_sale(buyer_id)) return refuse("Selling is not supported by this server.");
    if (catch_ids.empty()) return refuse(FAILED);

    Request request;
    request.buyer_id = buyer_id;
    for (const std::string& id : catch_ids) {
        const auto fish_catch = _with.owned.inventory->get_catch_by_id(id);
        // One missing catch refuses the whole sale before anything is sent.
        if (!fish_catch) return refuse(GONE);
        request.catches.push_back(fish_catch->to_network_dict());
    }
    return ask(std::move(request));
}

std::string NetworkSaleService::check(const Request& asked, const Answer& granted) {
    // The grant must name the same buyer and the same catches in the same order. _add appends the
    // ids in request order, which makes this hold.
    if (granted.buyer_id != asked.buyer_id || granted.catch_ids != ids_of(asked.catches)) return FAILED;
    for (const std::string& id : granted.catch_ids)
        if (_with.owned.reservations->is_fish_reserved(id)) return PlayerAssetReservationService::RESERVED;
    // Reservations and the inventory may have changed since the request, so the batch is previewed
    // again from what the seller owns now. Both payout and base value must agree exactly.
    const FishSaleResult own =
        _with.owned.fish_sale_service->preview_batch(granted.catch_ids, _get_buyer(asked.buyer_id));
    if (!own.success) return own.status == FishSaleResult::FAVORITED ? FAVORITE : GONE;
    return own.payout == granted.payout && own.base_value == granted.base_value ? "" : FAILED;
}

bool NetworkSaleService::apply(const Answer& granted) {
    // Dereferencing buyer_id needs a grant that names a buyer, which check establishes by matching
    // it with the request.
    return _with.owned.fish_sale_service->sell_batch(granted.catch_ids, _get_buyer(*granted.buyer_id))
        .success;
}

void NetworkSaleService::on_finished(const Request& asked, const Answer& answer, bool accepted,
                                     const std::string& message) {
    FishSaleOutcome outcome{asked.request_id, accepted, message};
    // Ids and payout are passed on only for an accepted sale, so listeners cannot take a refused
    // one for income.
    if (accepted) {
        outcome.catch_ids = answer.catch_ids;
        outcome.payout = answer.payout;
    }
    local_sale_finished.emit(outcome);
}

// ---- The host

std::string NetworkSaleService::decide(int peer, const Request& request, Answer& answer) {
    const FishBuyerProfile* buyer = _get_buyer(request.buyer_id);
    if (!buyer) return "The buyer is unavailable.";
    // Only the main shop asks the seller to stand at the counter; other buyers are served at any
    // distance.
    if (buyer->id == MAIN_SHOP_BUYER_ID && !_with.counter.serves(peer))
        return "Move closer to the fishing shop.";
    for (const Value& record : request.catches)
        if (std::string refusal = _add(record, *buyer, answer); !refusal.empty()) return refusal;
    answer.buyer_id = buyer->id;
    answer.message = "Sale complete.";
    return {};
}

// The price follows from what the seller's own game says of his fish. It will pay him, and looks again.
std::string NetworkSaleService::_add(const Value& record, const FishBuyerProfile& buyer,
                                     Answer& answer) const {
    const auto fish_catch = _with.owned.fish_catalog->read_catch(record);
    if (!fish_catch) return FAILED;
    if (record["is_favorited"] == true) return FAVORITE;
    // The recorded sale value already includes quality. It is taken out first because the buyer's
    // offer is given the quality separately, and would otherwise count it twice.
    const int64_t offer = buyer.get_quality_offer(
        value_before_quality(fish_catch->sale_value, fish_catch->quality), fish_catch->quality);
    // Both sums are tested before either is changed, so a catch that does not fit adds to neither.
    if (!fits_within(answer.payout, offer) || !fits_within(answer.base_value, fish_catch->sale_value))
        return FAILED;
    answer.payout += offer;
    answer.base_value += fish_catch->sale_value;
    answer.catch_ids.push_back(fish_catch->catch_id);
    return {};
}
