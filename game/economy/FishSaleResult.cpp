/*
 * Puts the status of a sale into words: a success gives the message stored in the result, a
 * failure a fixed sentence.
 */
#include "game/economy/FishSaleResult.h"

std::string FishSaleResult::get_message() const {
    // There is no default case: TRANSACTION_FAILED and a number outside the enum both end at the
    // last return.
    switch (status) {
    case SUCCESS:
        return sale_message;
    case NOT_FOUND:
        return "fish no longer exists.";
    case FAVORITED:
        return "favorited fish cannot be sold.";
    case INVALID_VALUE:
        return "invalid sale value.";
    case INVALID_BUYER:
        return "buyer is unavailable.";
    case INVALID_OFFER:
        return "invalid buyer offer.";
    case INVALID_SELECTION:
        return "the fish selection is invalid.";
    case RESERVED:
        return "reserved fish cannot be sold.";
    case TRANSACTION_FAILED:
        break;
    }
    return "transaction failed.";
}
