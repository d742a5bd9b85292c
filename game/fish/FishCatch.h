#pragma once

#include <memory>
#include <string>

#include "engine/core/Value.h"
#include "game/fish/FishData.h"
#include "game/fish/FishQuality.h"

// One caught fish. The host makes it at the bite; then it lies in a cooler, is saved, sold or given away.
struct FishCatch {
    static constexpr double MAX_SAFE_WEIGHT_LB = 1000000.0;
    static constexpr double MAX_SAFE_DISPLAY_SCALE = 10000.0;
    static constexpr int64_t MAX_SAFE_SALE_VALUE = 1000000000;
    static constexpr int64_t MAX_SAFE_SEQUENCE = 2147483647; // every sequence stays below it
    static constexpr size_t MAX_NETWORK_ID_LENGTH = 160;

    std::shared_ptr<const FishData> fish;
    std::string fish_id;
    std::string catch_id;       // "bluegill:" and 32 hex digits, never changed
    int64_t catch_sequence = 0; // its number in the cooler's order; 0 until a cooler has it
    double weight_lb = 0;
    double display_scale = 1;
    int quality = FishQuality::BORING;
    int64_t sale_value = 0; // with the quality's share, fixed at the bite
    bool is_favorited = false;

    // Gives the catch its id when it has none yet.
    void ensure_identity();
    // Makes size and worth follow from weight and quality by the tables of this game. Another version of it
    // may have caught the fish, with other tables.
    void appraise();
    bool is_valid() const;

    // For the player's save, and for other players, who don't see its number.
    Dictionary to_save_dict() const;
    Dictionary to_network_dict() const;
    // Nothing unless everything in it is sound. The species is the one that the record names. What was saved
    // is appraised anew.
    static std::shared_ptr<FishCatch> from_save_dict(const Value& data,
                                                     std::shared_ptr<const FishData> resolved_fish);
    static std::shared_ptr<FishCatch> from_network_dict(const Value& data,
                                                        std::shared_ptr<const FishData> resolved_fish);
    // Of a record that others sent, only what a catch is made of: what else stands in it isn't to be kept.
    static Dictionary network_part_of(const Value& data);
};
