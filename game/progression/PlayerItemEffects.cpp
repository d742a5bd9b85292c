#include "game/progression/PlayerItemEffects.h"

namespace {

struct Effect {
    std::string_view item_id;
    double seconds;
};
constexpr std::array<Effect, 4> EFFECTS{{
    {PlayerItemEffects::COFFEE_ID, 90},
    {PlayerItemEffects::ENERGY_DRINK_ID, 90},
    {PlayerItemEffects::SNACK_ID, 60},
    {PlayerItemEffects::FISH_FINDER_ID, 120},
}};
constexpr std::array<double, 5> FISH_FINDER_RARITY_MULTIPLIERS{1.0, 1.1, 1.15, 1.2, 1.25};

std::optional<size_t> find_effect(std::string_view item_id) {
    const auto found = std::ranges::find(EFFECTS, item_id, &Effect::item_id);
    return found == EFFECTS.end() ? std::nullopt : std::optional(size_t(found - EFFECTS.begin()));
}

} // namespace

bool PlayerItemEffects::activate_authoritative(std::string_view item_id, double duration) {
    const auto effect = find_effect(item_id);
    if (!effect || !std::isfinite(duration) || duration <= 0) return false;
    _remaining[*effect] = duration;
    effects_changed.emit();
    return true;
}

void PlayerItemEffects::reset_all() {
    if (std::exchange(_remaining, {}) != decltype(_remaining){}) effects_changed.emit();
}

void PlayerItemEffects::on_frame(double seconds) {
    bool any_ended = false;
    for (double& remaining : _remaining) {
        if (remaining <= 0) continue;
        remaining = std::max(remaining - seconds, 0.0);
        any_ended |= remaining == 0;
    }
    if (any_ended) effects_changed.emit();
}

double PlayerItemEffects::get_effect_duration(std::string_view item_id) {
    const auto effect = find_effect(item_id);
    return effect ? EFFECTS[*effect].seconds : 0;
}

double PlayerItemEffects::get_remaining(std::string_view item_id) const {
    const auto effect = find_effect(item_id);
    return effect ? _remaining[*effect] : 0;
}

double PlayerItemEffects::get_rarity_weight_multiplier(int rarity) const {
    if (!is_active(FISH_FINDER_ID)) return 1.0;
    return FISH_FINDER_RARITY_MULTIPLIERS[std::min(size_t(rarity),
                                                   FISH_FINDER_RARITY_MULTIPLIERS.size() - 1)];
}
