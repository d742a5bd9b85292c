/*
 * One running total is stored, and level and progress are computed from it whenever they are asked
 * for, so they cannot disagree. Awards are cut at the highest total, while restoring rejects a
 * total out of range.
 */
#include "game/progression/PlayerExperience.h"

int64_t PlayerExperience::experience_required_for_next_level(int64_t level) {
    const int64_t done = std::clamp<int64_t>(level, 1, MAX_LEVEL) - 1;
    return 100 + 25 * done + 5 * done * done;
}

// The sum of what all levels before it take.
int64_t PlayerExperience::total_experience_for_level(int64_t level) {
    // Closed forms of the sums of 0..done-1 and of their squares. For level 3 done is 2: 200 + 25
    // + 5 = 230, which is the 100 of level 1 plus the 130 of level 2.
    const int64_t done = std::clamp<int64_t>(level, 1, MAX_LEVEL) - 1;
    return 100 * done + 25 * (done * (done - 1) / 2) + 5 * ((done - 1) * done * (2 * done - 1) / 6);
}

int64_t PlayerExperience::level_for_total_experience(int64_t total_experience) {
    const int64_t total = std::clamp<int64_t>(total_experience, 0, MAX_TOTAL_EXPERIENCE);
    int64_t low = 1, high = MAX_LEVEL;
    while (low < high) {
        // Rounded up, because with low 1 and high 2 a middle of 1 would leave low where it is and
        // the loop would not end.
        const int64_t middle = low + (high - low + 1) / 2;
        if (total_experience_for_level(middle) <= total)
            low = middle;
        else
            high = middle - 1;
    }
    return low;
}

double PlayerExperience::progress_for_total_experience(int64_t total_experience) {
    const int64_t level = level_for_total_experience(total_experience);
    const double done = double(total_experience - total_experience_for_level(level));
    return std::clamp(done / double(experience_required_for_next_level(level)), 0.0, 1.0);
}

bool PlayerExperience::award_experience(int64_t amount) {
    const int64_t added = std::min(amount, MAX_TOTAL_EXPERIENCE - _total);
    if (added <= 0) return false;
    const int64_t previous_total = _total, previous_level = get_level();
    _total += added;
    // Copied before the signals, so both report the same award even if a listener changes the
    // total.
    const int64_t total = _total, level = get_level();
    experience_changed.emit(total, level);
    experience_awarded.emit({added, previous_total, total, previous_level, level});
    return true;
}

bool PlayerExperience::restore_total_experience(int64_t total_experience) {
    if (total_experience < 0 || total_experience > MAX_TOTAL_EXPERIENCE) return false;
    if (std::exchange(_total, total_experience) != total_experience)
        experience_changed.emit(_total, get_level());
    return true;
}
