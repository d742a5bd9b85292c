/*
 * Numbers species by their place in one shared FishSpecies and sorts other pools by that same
 * order. The lookups read _species, so an object has to come from load.
 */
#include "game/ui/logbook/LogbookCatalog.h"

#include "engine/core/Content.h"

std::shared_ptr<const LogbookCatalog> LogbookCatalog::load(Content& content, const std::string& path) {
    auto catalog = std::make_shared<LogbookCatalog>();
    catalog->_species = content.get<FishSpecies>(path);
    return catalog;
}

// The first candidate gets 1 and the third 3, so reordering the candidates renumbers the book.
int LogbookCatalog::catalog_number(std::string_view fish_id) const {
    const auto& all = _species->candidates;
    const auto found = std::ranges::find(all, fish_id, [](const auto& fish) { return fish->id; });
    return found == all.end() ? 0 : int(found - all.begin()) + 1;
}

std::string LogbookCatalog::facts_for(std::string_view fish_id) const {
    const auto fish = _species->get_fish_by_id(fish_id);
    return fish && !fish->fact.empty() ? fish->fact : "unknown";
}

// Follows the logbook's order but returns the pool's own FishData; a species missing on either
// side drops out.
std::vector<std::shared_ptr<const FishData>>
LogbookCatalog::ordered_species(const FishPool& candidates) const {
    std::vector<std::shared_ptr<const FishData>> ordered;
    for (const auto& species : _species->candidates)
        if (auto fish = candidates.get_fish_by_id(species->id)) ordered.push_back(std::move(fish));
    return ordered;
}
