#pragma once

#include <map>

#include "engine/core/Node.h"

struct ItemCatalog;
struct ItemData;

// What a player has eaten, drunk or switched on, and for how long it still works. Every copy of an avatar
// runs its own; nothing of it is saved.
class PlayerItemEffects : public Node {
public:
    PlayerItemEffects() { set_frame_enabled(true); }
    static void describe(Fields& fields);

    std::shared_ptr<const ItemCatalog> items; // what there is to use

    Signal<> effects_changed; // one began or ended

    // What the host has decided. An effect that still runs begins anew.
    bool activate_authoritative(std::string_view item_id, double duration);
    void reset_all();

    // Seconds, by item, in the order of the catalog.
    const std::map<const ItemData*, double>& get_all_remaining() const { return _remaining; }
    double get_remaining(std::string_view item_id) const;
    bool is_active(std::string_view item_id) const { return get_remaining(item_id) > 0; }

    double get_movement_multiplier() const;
    double get_reel_multiplier() const;
    int get_barrier_bonus() const;
    double get_bite_time_multiplier() const;
    double get_rarity_weight_multiplier(int rarity) const;

protected:
    void on_frame(double seconds) override;

private:
    std::map<const ItemData*, double> _remaining; // all of them lie in one row, so this is their order
};
