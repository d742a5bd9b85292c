#pragma once

#include <array>
#include <string>
#include <vector>

// What came of checking or performing a sale.
struct FishSaleResult {
    enum Status : int {
        SUCCESS,
        NOT_FOUND,
        FAVORITED,
        INVALID_VALUE,
        INVALID_BUYER,
        INVALID_OFFER,
        INVALID_SELECTION,
        RESERVED,
        TRANSACTION_FAILED
    };

    bool success = false;
    Status status = TRANSACTION_FAILED;
    std::string catch_id; // of a sale of one fish
    std::vector<std::string> catch_ids;
    int fish_count = 0;
    std::string fish_name; // of a sale of one fish
    std::string buyer_id;
    std::string buyer_display_name;
    std::string buyer_animal_name;
    int64_t base_value = 0; // what the fish are worth
    int64_t payout = 0;     // what the buyer pays
    std::string sale_message;

    bool is_success() const { return success && status == SUCCESS; }
    std::string get_message() const;
};
