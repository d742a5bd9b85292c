#pragma once

#include "engine/core/Node.h"

// A player's fish coins. What it cannot do changes nothing.
class PlayerWallet : public Node {
public:
    static constexpr int64_t MAX_SAFE_BALANCE = 1000000000000; // the most that a save holds

    static void describe(Fields& fields);

    Signal<int64_t, int64_t> balance_changed; // the new balance, and by how much it changed

    int64_t current_balance = 0; // what it starts with

    int64_t get_balance() const { return current_balance; }
    bool can_afford(int64_t amount) const { return amount >= 0 && amount <= current_balance; }
    bool can_credit(int64_t amount) const { return amount >= 0 && amount <= INT64_MAX - current_balance; }
    bool credit(int64_t amount);
    bool debit(int64_t amount);
    bool restore_balance(int64_t balance);

protected:
    void on_ready() override { current_balance = std::max<int64_t>(current_balance, 0); }
};
