/*
 * Remembers which species were found and, as a bit mask, in which qualities, and signals changes.
 * Both mark methods put the id into the set before anything is announced, so a species with a mask
 * is also in the set. Replacing the state checks that same rule before it touches the stored data.
 */
#include "game/collection/CollectionLog.h"

#include "game/fish/FishQuality.h"

bool CollectionLog::has_discovered(std::string_view fish_id) const { return _discovered.contains(fish_id); }

bool CollectionLog::has_discovered_quality(std::string_view fish_id, int quality) const {
    return get_quality_mask(fish_id) & FishQuality::bit_for(quality);
}

int CollectionLog::get_quality_mask(std::string_view fish_id) const {
    const auto found = _quality_masks.find(fish_id);
    return found == _quality_masks.end() ? 0 : found->second;
}

bool CollectionLog::has_mastered(std::string_view fish_id) const {
    return get_quality_mask(fish_id) == FishQuality::ALL_TIERS_MASK;
}

// A species marked this way has no mask yet, so its quality mask reads 0.
void CollectionLog::mark_discovered(const std::string& fish_id) {
    if (fish_id.empty() || !_discovered.insert(fish_id).second) return;
    fish_discovered.emit(fish_id);
    collection_changed.emit();
}

void CollectionLog::mark_quality_discovered(const std::string& fish_id, int quality) {
    if (fish_id.empty() || !FishQuality::is_valid(quality) || has_discovered_quality(fish_id, quality))
        return;
    // Both containers are updated before the first signal, so a listener already finds the new
    // quality. A further quality of a known species emits collection_changed alone.
    const bool is_new = _discovered.insert(fish_id).second;
    _quality_masks[fish_id] |= FishQuality::bit_for(quality);
    if (is_new) fish_discovered.emit(fish_id);
    collection_changed.emit();
}

std::vector<std::string> CollectionLog::get_discovered_ids() const {
    return {_discovered.begin(), _discovered.end()};
}

bool CollectionLog::replace_discovery_state(const std::vector<std::string>& species_ids,
                                            const Masks& quality_masks) {
    // Works on a copy, so a refusal leaves the old state whole. Repeated ids merge into one.
    std::set<std::string, std::less<>> discovered(species_ids.begin(), species_ids.end());
    if (discovered.contains("")) return false;
    for (const auto& [fish_id, mask] : quality_masks)
        if (!discovered.contains(fish_id) || mask < 0 || mask > FishQuality::ALL_TIERS_MASK) return false;
    _discovered = std::move(discovered);
    _quality_masks = quality_masks;
    // A mask of 0 is accepted but not kept, since a missing entry already reads as 0.
    std::erase_if(_quality_masks, [](const auto& entry) { return entry.second == 0; });
    collection_changed.emit();
    return true;
}
