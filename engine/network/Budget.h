#pragma once

#include <algorithm>

// How often something may happen: so many times at once, and so many a second in the long run.
struct Budget {
    double at_once = 40, per_second = 20;
};

// What somebody has spent of a budget lately.
class Purse {
public:
    bool can_spend(const Budget& budget, double now_seconds, double cost = 1) const {
        return _spent_until(budget, now_seconds) + cost <= budget.at_once;
    }
    // False when he can't.
    bool spend(const Budget& budget, double now_seconds, double cost = 1) {
        if (!can_spend(budget, now_seconds, cost)) return false;
        _spent = _spent_until(budget, now_seconds) + cost;
        _seconds = now_seconds;
        return true;
    }

private:
    double _spent_until(const Budget& budget, double now_seconds) const {
        return std::max(_spent - (now_seconds - _seconds) * budget.per_second, 0.0);
    }

    double _spent = 0, _seconds = 0; // and when that was
};
