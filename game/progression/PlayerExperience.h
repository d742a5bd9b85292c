#pragma once

#include "engine/core/Node.h"

// What a player has learned, and the level that follows from it.
class PlayerExperience : public Node {
public:
    static constexpr int64_t MAX_TOTAL_EXPERIENCE = 1000000000000;
    static constexpr int64_t MAX_LEVEL = 100000;

    Signal<int64_t, int64_t> experience_changed; // total, level
    struct Award {
        int64_t amount, previous_total, new_total, previous_level, new_level;
    };
    Signal<const Award&> experience_awarded;

    static int64_t experience_required_for_next_level(int64_t level);
    // The total at which a level begins.
    static int64_t total_experience_for_level(int64_t level);
    static int64_t level_for_total_experience(int64_t total_experience);
    // How much of its level is done, from 0 to 1.
    static double progress_for_total_experience(int64_t total_experience);

    int64_t get_total_experience() const { return _total; }
    int64_t get_level() const { return level_for_total_experience(_total); }
    int64_t get_experience_in_level() const { return _total - total_experience_for_level(get_level()); }
    int64_t get_experience_for_next_level() const { return experience_required_for_next_level(get_level()); }
    double get_level_progress() const { return progress_for_total_experience(_total); }

    // False when nothing could be added.
    bool award_experience(int64_t amount);
    bool restore_total_experience(int64_t total_experience);

private:
    int64_t _total = 0;
};
