#include "game/ui/logbook/LogbookCatalog.h"

#include "engine/core/Table.h"

std::shared_ptr<const LogbookCatalog> LogbookCatalog::load(Content& content, const std::string& path) {
    auto catalog = std::make_shared<LogbookCatalog>();
    Table table(content, path);
    for (Table::Row& row : table.rows())
        catalog->_entries.push_back({row.get<std::string>("id"), row.get<std::string>("fact")});
    return catalog;
}

int LogbookCatalog::catalog_number(std::string_view fish_id) const {
    const auto found = std::ranges::find(_entries, fish_id, &Entry::fish_id);
    return found == _entries.end() ? 0 : int(found - _entries.begin()) + 1;
}

std::string LogbookCatalog::facts_for(std::string_view fish_id) const {
    const auto found = std::ranges::find(_entries, fish_id, &Entry::fish_id);
    return found == _entries.end() || found->fact.empty() ? "unknown" : found->fact;
}

std::vector<std::shared_ptr<const FishData>>
LogbookCatalog::ordered_species(const FishPool& candidates) const {
    std::vector<std::shared_ptr<const FishData>> species;
    for (const Entry& entry : _entries)
        if (auto fish = candidates.get_fish_by_id(entry.fish_id)) species.push_back(std::move(fish));
    return species;
}
