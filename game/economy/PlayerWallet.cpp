/*
 * Adds and takes coins. Both first test the amount and then go through restore_balance, which
 * refuses a negative balance and tells listeners of the change.
 */
#include "game/economy/PlayerWallet.h"

#include "engine/core/Fields.h"

void PlayerWallet::describe(Fields& fields) { fields.add("current_balance", &PlayerWallet::current_balance); }

bool PlayerWallet::credit(int64_t amount) {
    if (!can_credit(amount)) return false;
    // An amount of 0 succeeds without a signal.
    return amount == 0 || restore_balance(current_balance + amount);
}

bool PlayerWallet::debit(int64_t amount) {
    if (!can_afford(amount)) return false;
    return amount == 0 || restore_balance(current_balance - amount);
}

bool PlayerWallet::restore_balance(int64_t balance) {
    if (balance < 0) return false;
    const int64_t change = balance - current_balance;
    // Stored before the signal, so that a listener who asks for the balance gets the new one.
    current_balance = balance;
    balance_changed.emit(balance, change);
    return true;
}
