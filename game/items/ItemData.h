#pragma once

#include <string>
#include <vector>

#include "game/fish/FishData.h"

// One kind of thing that a player can own besides fish and coins.
struct ItemData {
    enum Category : int { ROD, TOOL, BAIT, CONSUMABLE, UTILITY, QUEST, COSMETIC, LURE };
    static constexpr std::array<std::string_view, 8> CATEGORY_NAMES{
        "rod", "tool", "bait", "consumable", "utility", "quest", "cosmetic", "lure"};

    std::string item_id;
    std::string display_name;
    std::string description;
    Category category = UTILITY;
    std::vector<std::string> bait_tags; // decide what bites on it
    std::string icon;                   // path of its picture; empty while there is none
    bool stackable = false;
    int max_stack = 1;
    bool usable = false;
    bool equippable = false;
    bool hotbar_allowed = false;
    int64_t price = -1;        // in fish coins, for one; -1 when no shop sells it
    int64_t unlock_price = -1; // of a bait's first stack; -1 when it needs no unlocking

    // What it does for a while to whoever uses it.
    struct Effect {
        double seconds = 0;
        std::string caption;                 // on the screen meanwhile
        double walk = 1, reel = 1, wait = 1; // times how fast, and how long for a bite
        int hit = 0;                         // more on a barrier
        std::array<double, FishData::RARITY_COUNT> rarities{1, 1, 1, 1, 1}; // times how often they bite
    };
    Effect effect;

    bool is_valid() const;
    bool is_bait() const { return category == BAIT && !bait_tags.empty(); }
    std::string get_category_name() const { return std::string(CATEGORY_NAMES[size_t(category)]); }
    // The most that one stack may hold.
    int get_stack_limit() const { return stackable ? max_stack : 1; }
};
