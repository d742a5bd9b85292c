/*
 * Checks a sale of one or more fish and then carries it out: the fish leave the cooler first, then
 * the wallet is paid. Preview and sale share one check, so both refuse for the same reasons and
 * the sale pays the sum that the check made. If the wallet refuses after the removal, the cooler
 * is restored from what was read before. Until setup has been called, a check ends in
 * TRANSACTION_FAILED.
 */
#include "game/economy/FishSaleService.h"

#include <set>

#include "engine/core/Instance.h"
#include "game/progression/PlayerAssetReservationService.h"

void FishSaleService::setup(FishInventory& cooler, PlayerWallet& wallet,
                            PlayerAssetReservationService* reservations) {
    _cooler = &cooler;
    _wallet = &wallet;
    _reservations = reservations;
}

FishSaleResult FishSaleService::preview_batch(const std::vector<std::string>& catch_ids,
                                              const FishBuyerProfile* buyer) const {
    FishSaleResult result;
    result.catch_ids = catch_ids;
    // The count must be set before the check, which goes by it to fill in the fields for a single
    // fish and to choose the message.
    result.fish_count = int(catch_ids.size());
    result.status = _check(buyer, result);
    result.success = result.status == FishSaleResult::SUCCESS;
    return result;
}

// Fills in the result as far as the checks come.
FishSaleResult::Status FishSaleService::_check(const FishBuyerProfile* buyer, FishSaleResult& result) const {
    using enum FishSaleResult::Status;
    if (!_cooler || !_wallet) return TRANSACTION_FAILED;
    if (result.catch_ids.empty()) return INVALID_SELECTION;
    if (!buyer || !buyer->is_valid()) return INVALID_BUYER;
    result.buyer_id = buyer->id;
    result.buyer_display_name = buyer->display_name;
    result.buyer_animal_name = buyer->get_animal_name();

    // A favorite is only noted here and reported after the loop, so other faults go first: a
    // favorite followed by a missing fish gives NOT_FOUND.
    bool any_favorite = false;
    // Holds views into result.catch_ids, which therefore must not change during the loop.
    std::set<std::string_view> seen;
    for (const std::string& catch_id : result.catch_ids) {
        // An id named twice would be paid twice for one fish.
        if (catch_id.empty() || !seen.insert(catch_id).second) return INVALID_SELECTION;
        const auto fish_catch = _cooler->get_catch_by_id(catch_id);
        if (!fish_catch) return NOT_FOUND;
        if (_reservations && _reservations->is_fish_reserved(catch_id)) return RESERVED;
        any_favorite |= fish_catch->is_favorited;
        if (fish_catch->sale_value < 0) return INVALID_VALUE;
        // The offer starts from the worth without quality, because get_quality_offer adds the
        // quality itself. The stored sale_value already contains it and would count it twice.
        const int64_t worth = fish_catch->fish->get_sale_value_for_weight(fish_catch->weight_lb);
        const int64_t offer = buyer->get_quality_offer(worth, fish_catch->quality);
        if (offer < 0) return INVALID_OFFER;
        // Compares with the room that is left, since adding first could overflow. This needs
        // sale_value and offer to be at least 0, which the checks above ensure.
        if (fish_catch->sale_value > INT64_MAX - result.base_value || offer > INT64_MAX - result.payout)
            return TRANSACTION_FAILED;
        // When a later fish is refused, these sums stay in the result and cover only the fish
        // before it.
        result.base_value += fish_catch->sale_value;
        result.payout += offer;
        if (result.fish_count == 1) {
            result.catch_id = catch_id;
            result.fish_name = fish_catch->fish->display_name;
        }
    }
    if (any_favorite) return FAVORITED;
    if (!_wallet->can_credit(result.payout)) return TRANSACTION_FAILED;
    result.sale_message = result.fish_count == 1
                              ? buyer->get_sale_message(result.fish_name, result.payout)
                              : format("you sold %d fish to the %s for $%d.", result.fish_count,
                                       result.buyer_animal_name, result.payout);
    return SUCCESS;
}

FishSaleResult FishSaleService::sell_batch(const std::vector<std::string>& catch_ids,
                                           const FishBuyerProfile* buyer) {
    FishSaleResult result = preview_batch(catch_ids, buyer);
    if (!result.success) return result;
    // Catches and next number are both read before the removal, because the rollback needs the
    // cooler as it was.
    const FishInventory::Catches catches = _cooler->get_all_catches();
    const int64_t next_sequence = _cooler->get_next_catch_sequence();
    const bool removed = _cooler->remove_catches_by_ids(catch_ids).size() == catch_ids.size();
    // The wallet is paid only when as many fish came out as were named. A refused credit leaves
    // the balance as it was, so only the cooler needs restoring.
    if (removed && _wallet->credit(result.payout)) return result;
    if (removed && !_cooler->replace_all_catches(catches, next_sequence))
        instance().log().error("Unable to roll back a failed fish batch sale.");
    // Takes back the success that the check had granted. Payout and sale message stay filled in,
    // so callers must go by the status.
    result.success = false;
    result.status = FishSaleResult::TRANSACTION_FAILED;
    return result;
}
