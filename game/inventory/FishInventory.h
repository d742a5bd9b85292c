#pragma once

#include "engine/core/Node.h"
#include "game/fish/FishCatch.h"

class PlayerAssetReservationService;

// The cooler: a player's caught fish, in the order in which they were caught. It holds the records
// themselves, so whoever keeps one sees it change. How many fit is the business of those who add them.
class FishInventory : public Node {
public:
    using Catch = std::shared_ptr<FishCatch>;
    using Catches = std::vector<Catch>;

    Signal<> catches_changed;

    // Keeps fish that lie in letters out of reach.
    void set_reservation_service(PlayerAssetReservationService* service);

    // Numbers the catch. Ignores an unsound one and one that is here already.
    void add_catch(const Catch& fish_catch);
    // All of them, in the order of the ids, or none.
    Catches remove_catches_by_ids(const std::vector<std::string>& catch_ids);
    // The way by which a fish leaves with its letter.
    Catch remove_reserved_catch_for_mail_transfer(const std::string& catch_id,
                                                  const std::string& reservation_id,
                                                  const std::string& transfer_id);
    bool set_catch_favorited(std::string_view catch_id, bool is_favorited);

    Catches get_all_catches() const { return _catches; }
    int64_t get_next_catch_sequence() const { return _next_sequence; }
    // What was stored, put back as a whole or not at all.
    bool replace_all_catches(const Catches& catches, int64_t requested_next_sequence);

    Catch get_catch_by_id(std::string_view catch_id) const;
    Catch get_catch(std::string_view catch_id) const { return get_catch_by_id(catch_id); }
    bool contains_catch_id(std::string_view catch_id) const { return bool(get_catch_by_id(catch_id)); }
    Catches get_catches_by_fish_id(std::string_view fish_id) const;
    int get_count(std::string_view fish_id) const { return int(get_catches_by_fish_id(fish_id).size()); }
    int64_t get_total_sale_value() const;

private:
    Catches _remove(const std::vector<std::string>& catch_ids, const std::string& reservation_id,
                    const std::string& transfer_id);
    void _renumber();

    Catches _catches;
    int64_t _next_sequence = 1;
    Ref<PlayerAssetReservationService> _reservations;
};
