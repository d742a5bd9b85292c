/*
 * Keeps a countdown for each running item and combines their effects when asked, with nothing
 * cached. Activation sets a countdown, on_frame runs it down and removes what has ended, and the
 * getters go over what is left. The keys point at catalog items, so the catalog must live as long
 * as they are in use.
 */
#include "game/progression/PlayerItemEffects.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "game/items/ItemCatalog.h"

namespace {

// Starts at 1, so no running effect means no change; factors of 1.2 and 1.5 together give 1.8.
double product_of(const std::map<const ItemData*, double>& running, double ItemData::Effect::*factor) {
    double product = 1;
    for (const auto& [item, remaining] : running) product *= item->effect.*factor;
    return product;
}

} // namespace

void PlayerItemEffects::describe(Fields& fields) {
    Node::describe(fields);
    fields.add<PlayerItemEffects, std::string>(
        "items", [](PlayerItemEffects& effects, const std::string& path) {
            effects.items = effects.game()->content().get<ItemCatalog>(path);
        });
}

bool PlayerItemEffects::activate_authoritative(std::string_view item_id, double duration) {
    const ItemData* item = items ? items->get_item_by_id(item_id) : nullptr;
    // An infinite or NaN duration would never count down to 0, so it is refused, as is an item
    // whose effect has no time.
    if (!item || item->effect.seconds <= 0 || !std::isfinite(duration) || duration <= 0) return false;
    // Replaces what was left instead of adding to it: 30 seconds on top of 10 remaining give 30.
    _remaining[item] = duration;
    effects_changed.emit();
    return true;
}

void PlayerItemEffects::reset_all() {
    if (!std::exchange(_remaining, {}).empty()) effects_changed.emit();
}

void PlayerItemEffects::on_frame(double seconds) {
    for (auto& [item, remaining] : _remaining) remaining -= seconds;
    // Several effects that end in the same frame cause one signal.
    if (std::erase_if(_remaining, [](const auto& running) { return running.second <= 0; }) > 0)
        effects_changed.emit();
}

double PlayerItemEffects::get_remaining(std::string_view item_id) const {
    for (const auto& [item, remaining] : _remaining)
        if (item->item_id == item_id) return remaining;
    return 0;
}

double PlayerItemEffects::get_movement_multiplier() const {
    return product_of(_remaining, &ItemData::Effect::walk);
}
double PlayerItemEffects::get_reel_multiplier() const {
    return product_of(_remaining, &ItemData::Effect::reel);
}
double PlayerItemEffects::get_bite_time_multiplier() const {
    return product_of(_remaining, &ItemData::Effect::wait);
}

int PlayerItemEffects::get_barrier_bonus() const {
    int bonus = 0;
    for (const auto& [item, remaining] : _remaining) bonus += item->effect.hit;
    return bonus;
}

// A rarity outside the known range counts as the nearest end of it.
double PlayerItemEffects::get_rarity_weight_multiplier(int rarity) const {
    double product = 1;
    for (const auto& [item, remaining] : _remaining)
        product *=
            item->effect.rarities[size_t(std::clamp<int>(rarity, FishData::COMMON, FishData::LEGENDARY))];
    return product;
}
