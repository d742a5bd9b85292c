#pragma once

#include "engine/core/Entries.h"

// What somebody puts into a letter: so many coins, one fish, or some of a consumable.
struct LetterGift {
    enum Type : int { NONE, FISH_COIN, FISH, CONSUMABLE };

    int type = NONE; // whatever others call a gift
    int64_t amount = 0;
    std::string catch_id{};
    Dictionary fish{}; // the catch, as it travels
    std::string item_id{};
    int64_t quantity = 0;

    static LetterGift coins(int64_t amount) { return {.type = FISH_COIN, .amount = amount}; }
    static LetterGift items(const std::string& item_id, int64_t quantity) {
        return {.type = CONSUMABLE, .item_id = item_id, .quantity = quantity};
    }
    static LetterGift caught(const std::string& catch_id, const Dictionary& fish) {
        return {.type = FISH, .catch_id = catch_id, .fish = fish};
    }
    static void describe(Entries<LetterGift>& entries);
    bool operator==(const LetterGift&) const = default;
};
