#pragma once

#include <cstdint>
#include <memory>
#include <string>

class Content;

// Someone who buys fish, and what he pays.
struct FishBuyerProfile {
    std::string id;
    std::string display_name;
    std::string animal_name_singular;
    std::string animal_name_plural;
    double payout_multiplier = 1.0;
    std::string sale_message_template; // for one fish, with {fish} and {payout}; empty for the usual words

    bool is_valid() const;
    // Offers in fish coins; -1 when there can be none.
    int64_t get_offer(int64_t base_value) const;
    // For a fish whose worth before quality is this: at least one coin more for every step of quality.
    int64_t get_quality_offer(int64_t base_value, int quality) const;
    std::string get_sale_message(std::string_view fish_name, int64_t payout) const;
    // The name that messages call him by.
    const std::string& get_animal_name() const {
        return animal_name_plural.empty() ? display_name : animal_name_plural;
    }

    // "economy/buyers/pelicans" is the row "pelicans" of the table "economy/buyers".
    static std::shared_ptr<const FishBuyerProfile> load(Content& content, const std::string& path);
};
