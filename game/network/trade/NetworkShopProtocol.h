#pragma once

#include "game/network/HostRequests.h"

// What a buyer and his host say to each other.
namespace NetworkShopProtocol {

constexpr Capability CAPABILITY = NetworkProtocol::SHOP_CAPABILITY,
                     ART_CAPABILITY = NetworkProtocol::ART_SHOP_CAPABILITY;
constexpr int64_t MAX_QUANTITY = 99;

enum ProductCategory : int {
    SUPPLY, // baits and consumables
    ROD,
    REEL_SPEED_UPGRADE,
    BARRIER_POWER_UPGRADE,
    COOLER_CAPACITY_UPGRADE,
    ART_KIT,
    ART_UPGRADE,
};

struct Request : HostRequest {
    std::string shop_id, product_id;
    ProductCategory category = SUPPLY;
    int64_t quantity = 1;
    // As the buyer tells: his coins, and how many of it he has, or which level, or what he has unlocked.
    int64_t wallet_balance = 0, current_state = 0;
    std::optional<bool> bait_unlocked; // of a bait only

    static void describe(Entries<Request>& entries) {
        describe_ids(entries);
        entries.add("shop_id", &Request::shop_id, 1, MAX_ID_LENGTH);
        entries.add("product_id", &Request::product_id, 1, MAX_ID_LENGTH);
        entries.add("category", &Request::category, SUPPLY, ART_UPGRADE);
        entries.add("quantity", &Request::quantity, 1, MAX_QUANTITY);
        entries.add("wallet_balance", &Request::wallet_balance, 0);
        entries.add("current_state", &Request::current_state, 0);
        entries.add("bait_unlocked", &Request::bait_unlocked);
    }
};

struct Answer : HostAnswer {
    std::string product_id;
    ProductCategory category = SUPPLY;
    int64_t quantity = 0, total_cost = 0;
    int64_t expected_wallet = 0, expected_state = 0; // what the buyer told
    int64_t resulting_state = 0;

    static void describe(Entries<Answer>& entries) {
        describe_answer(entries);
        entries.add("product_id", &Answer::product_id, 1, HostRequest::MAX_ID_LENGTH);
        entries.add("category", &Answer::category, SUPPLY, ART_UPGRADE);
        entries.add("quantity", &Answer::quantity, 0, MAX_QUANTITY);
        entries.add("total_cost", &Answer::total_cost, 0);
        entries.add("expected_wallet", &Answer::expected_wallet, 0);
        entries.add("expected_state", &Answer::expected_state, 0);
        entries.add("resulting_state", &Answer::resulting_state, 0);
    }
};

} // namespace NetworkShopProtocol
