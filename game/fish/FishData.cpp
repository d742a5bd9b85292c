/*
 * Answers from a species' numbers whether it can be chosen, which water it lives in, and what a
 * weight means as a rank, a shown size and a price. The price builds on the rank, and the rank on
 * the guarded lightest and heaviest weights, so the sums hold even for a species that
 * is_selectable refuses.
 */
#include "game/fish/FishData.h"

bool FishData::is_selectable() const {
    return !id.empty() && base_catch_weight > 0 && catch_profile && weight_min_lb > 0 &&
           weight_max_lb >= weight_min_lb && display_scale_min > 0 &&
           display_scale_max >= display_scale_min && display_scale_curve > 0 && sell_value_min >= 0 &&
           sell_value_max >= sell_value_min && sell_value_curve > 0;
}

bool FishData::is_allowed_in_water(int type) const { return allowed_water_types & WaterType::mask_for(type); }

WaterType::Type FishData::get_primary_water_type() const {
    // A species allowed in both counts as a freshwater fish, since that is asked first.
    for (const auto type : {WaterType::FRESH_WATER, WaterType::SALT_WATER})
        if (is_allowed_in_water(type)) return type;
    return WaterType::OTHER;
}

double FishData::get_minimum_weight() const { return std::max(weight_min_lb, 0.01); }

// Never below the minimum, because FishCatch::appraise clamps between the two and std::clamp needs
// its bounds in order.
double FishData::get_maximum_weight() const { return std::max(weight_max_lb, get_minimum_weight()); }

double FishData::get_weight_percentile(double weight_lb) const {
    const double lightest = get_minimum_weight(), heaviest = get_maximum_weight();
    // Avoids a division by zero. A species with a single weight ranks as lightest and so brings
    // its lowest price.
    if (heaviest <= lightest) return 0;
    return std::clamp((weight_lb - lightest) / (heaviest - lightest), 0.0, 1.0);
}

double FishData::get_display_scale_for_weight(double weight_lb) const {
    // The exponent is close to a cube root: 8 lb gives about 0.85 × 2 = 1.7, and 64 lb would give
    // 3.4 but stops at 3.
    const double weight = std::max(weight_lb, 0.01) / DISPLAY_REFERENCE_WEIGHT_LB;
    return std::clamp(DISPLAY_REFERENCE_SCALE * std::pow(weight, DISPLAY_WEIGHT_EXPONENT), DISPLAY_MIN_SCALE,
                      DISPLAY_MAX_SCALE);
}

int64_t FishData::get_sale_value_for_weight(double weight_lb) const {
    const int64_t least = std::max<int64_t>(sell_value_min, 0), most = std::max(sell_value_max, least);
    // A curve above 1 favors heavy fish. With prices from 10 to 50, a curve of 2 and a weight
    // halfway, the part is 0.25 and the price 20.
    const double part = std::pow(get_weight_percentile(weight_lb), std::max(sell_value_curve, 0.01));
    return std::clamp(round_to_integer(double(least) + double(most - least) * part), least, most);
}

std::string FishData::get_rarity_name() const {
    return std::string(RARITY_NAMES[size_t(std::clamp<int>(rarity, COMMON, LEGENDARY))]);
}
