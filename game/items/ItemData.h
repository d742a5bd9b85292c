#pragma once

#include <array>
#include <string>
#include <vector>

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

    bool is_valid() const;
    bool is_bait() const { return category == BAIT && !bait_tags.empty(); }
    std::string get_category_name() const { return std::string(CATEGORY_NAMES[size_t(category)]); }
    // The most that one stack may hold.
    int get_stack_limit() const { return stackable ? max_stack : 1; }
};
