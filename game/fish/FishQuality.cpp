/*
 * Derives a name, a mask bit, a price and a barrier strength from a quality number, and draws
 * qualities by weight. The lookups ask is_valid() before they index a table, so a number out of
 * range gets a neutral answer. For bait, rarity_weights_for_bait() chooses a table,
 * roll_weights_for_bait() turns it into multipliers, and roll() applies these to its base weights.
 */
#include "game/fish/FishQuality.h"

#include "engine/core/Random.h"

namespace FishQuality {

bool is_valid(int64_t quality) { return quality >= BORING && quality <= SHINY; }

std::string display_name(int quality) {
    return is_valid(quality) ? std::string(DISPLAY_NAMES[size_t(quality)]) : "unknown";
}

// IMPRESSIVE gives 1 << 2 = 4. A bad quality gives 0, which changes nothing when it is joined to a
// mask by OR.
int bit_for(int quality) { return is_valid(quality) ? 1 << quality : 0; }

double sale_multiplier(int quality) { return is_valid(quality) ? SALE_MULTIPLIERS[size_t(quality)] : 1.0; }

int64_t apply_sale_value(int64_t base_value, int quality) {
    if (base_value <= 0 || !is_valid(quality)) return std::max<int64_t>(base_value, 0);
    if (quality == BORING) return base_value;
    const double raised = std::ceil(double(base_value) * sale_multiplier(quality));
    // The steps win for cheap fish: 3 coins at EXCEPTIONAL raise to ceil(4.5) = 5, but 3 + 3 = 6
    // is returned. For 100 coins at SHINY, 200 beats 104.
    return std::max(base_value + quality, round_to_integer(raised));
}

int barrier_health_for_catch(int quality, int rarity, double weight_percentile, double variance) {
    const size_t tier = is_valid(quality) ? size_t(quality) : 0;
    const double rare = std::clamp(rarity / 4.0, 0.0, 1.0), heavy = std::clamp(weight_percentile, 0.0, 1.0);
    // The weights add up to 1, so the share runs from 0.7 to 1. EXCEPTIONAL with rarity 2 and
    // percentile 0.5 has 0.7 + 0.1 + 0.05 = 0.85 of 200, which is 170 at variance 1.
    const double share =
        BARRIER_QUALITY_WEIGHT + BARRIER_RARITY_WEIGHT * rare + BARRIER_WEIGHT_WEIGHT * heavy;
    const double health = BARRIER_HEALTH_MAXIMUMS[tier] * share * std::clamp(variance, 0.8, 1.2);
    return std::clamp(int(round_to_integer(health)), BARRIER_HEALTH_MINIMUMS[tier],
                      BARRIER_HEALTH_MAXIMUMS[tier]);
}

int roll(Random* rng, const std::vector<double>& weight_multipliers) {
    if (!rng) return BORING;
    PerTier<double> weights = BASE_ROLL_WEIGHTS;
    for (size_t i = 0; i < std::min(weights.size(), weight_multipliers.size()); ++i)
        weights[i] *= std::max(weight_multipliers[i], 0.0);
    return int(rng->pick(weights).value_or(BORING));
}

std::vector<double> roll_weights_for_bait(const std::vector<std::string>& active_bait_tags) {
    std::vector<double> multipliers = rarity_weights_for_bait(active_bait_tags);
    // Cancels the base weight that roll() multiplies in again: shrimp's 3 for SHINY becomes 3 / 2
    // = 1.5, and 2 * 1.5 is 3. No base weight may therefore be 0.
    for (size_t i = 0; i < multipliers.size(); ++i) multipliers[i] /= BASE_ROLL_WEIGHTS[i];
    return multipliers;
}

std::vector<double> rarity_weights_for_bait(const std::vector<std::string>& active_bait_tags) {
    static constexpr std::pair<std::string_view, const PerTier<double>*> BEST_FIRST[] = {
        {"bait_rarity_6", &LUMINOUS_ROE_ROLL_WEIGHTS}, {"bait_rarity_5", &SARDINE_ROLL_WEIGHTS},
        {"bait_rarity_4", &ANCHOVY_ROLL_WEIGHTS},      {"bait_rarity_3", &SQUID_ROLL_WEIGHTS},
        {"bait_rarity_2", &SHRIMP_ROLL_WEIGHTS},       {"bait_rarity_1", &SNAIL_ROLL_WEIGHTS},
    };
    const PerTier<double>* weights = active_bait_tags.empty() ? &NO_BAIT_ROLL_WEIGHTS : &WORM_ROLL_WEIGHTS;
    // The first match ends the search, so the list must stay sorted from best to worst: a hook
    // with tags for 2 and 5 uses the table of 5.
    for (const auto& [tag, table] : BEST_FIRST) {
        if (std::ranges::find(active_bait_tags, tag) == active_bait_tags.end()) continue;
        weights = table;
        break;
    }
    return {weights->begin(), weights->end()};
}

std::string qualified_name(std::string_view fish_name, int quality) {
    return display_name(quality) + " " + std::string(fish_name);
}

std::string qualified_name_with_article(std::string_view fish_name, int quality) {
    const std::string name = qualified_name(fish_name, quality);
    // name[0] exists even for an empty fish name, since display_name() gives at least "unknown".
    return (std::string_view("aeiou").find(name[0]) != std::string_view::npos ? "an " : "a ") + name;
}

} // namespace FishQuality
