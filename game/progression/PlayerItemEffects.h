#pragma once

#include "engine/core/Node.h"

// What a player has eaten, drunk or switched on, and for how long it still works. Every copy of an avatar
// runs its own; nothing of it is saved.
class PlayerItemEffects : public Node {
public:
    static constexpr std::string_view COFFEE_ID = "coffee", ENERGY_DRINK_ID = "energy_drink",
                                      SNACK_ID = "snack", FISH_FINDER_ID = "fish_finder";
    static constexpr double COFFEE_MOVEMENT_MULTIPLIER = 1.1;
    static constexpr double ENERGY_REEL_MULTIPLIER = 1.15;
    static constexpr int SNACK_BARRIER_BONUS = 1;
    static constexpr double FISH_FINDER_BITE_MULTIPLIER = 0.8;

    PlayerItemEffects() { set_frame_enabled(true); }

    Signal<> effects_changed; // one began or ended

    // What the host has decided. An effect that still runs begins anew.
    bool activate_authoritative(std::string_view item_id, double duration);
    void reset_all();

    // In seconds; 0 for an item without effect.
    static double get_effect_duration(std::string_view item_id);
    double get_remaining(std::string_view item_id) const;
    bool is_active(std::string_view item_id) const { return get_remaining(item_id) > 0; }

    double get_movement_multiplier() const { return is_active(COFFEE_ID) ? COFFEE_MOVEMENT_MULTIPLIER : 1.0; }
    double get_reel_multiplier() const { return is_active(ENERGY_DRINK_ID) ? ENERGY_REEL_MULTIPLIER : 1.0; }
    int get_barrier_bonus() const { return is_active(SNACK_ID) ? SNACK_BARRIER_BONUS : 0; }
    double get_bite_time_multiplier() const {
        return is_active(FISH_FINDER_ID) ? FISH_FINDER_BITE_MULTIPLIER : 1.0;
    }
    double get_rarity_weight_multiplier(int rarity) const;

protected:
    void on_frame(double seconds) override;

private:
    std::array<double, 4> _remaining{}; // seconds
};
