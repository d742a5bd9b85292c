#pragma once

#include "game/fish/FishSpecies.h"

// The species as the logbook numbers them, and a fact about each.
class LogbookCatalog {
public:
    static std::shared_ptr<const LogbookCatalog> load(Content& content, const std::string& path);

    // From 1 on, or 0 for a species that the logbook leaves out.
    int catalog_number(std::string_view fish_id) const;
    std::string facts_for(std::string_view fish_id) const;
    std::vector<std::shared_ptr<const FishData>> ordered_species(const FishPool& candidates) const;

private:
    std::shared_ptr<const FishSpecies> _species;
};
