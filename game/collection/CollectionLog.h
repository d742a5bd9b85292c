#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Node.h"

// Which species a player has discovered, and in which qualities.
class CollectionLog : public Node {
public:
    using Masks = std::map<std::string, int, std::less<>>; // one bit for each quality caught

    Signal<const std::string&> fish_discovered; // species id, before collection_changed
    Signal<> collection_changed;

    bool has_discovered(std::string_view fish_id) const;
    bool has_discovered_quality(std::string_view fish_id, int quality) const;
    int get_quality_mask(std::string_view fish_id) const;
    // Caught in every quality.
    bool has_mastered(std::string_view fish_id) const;

    void mark_discovered(const std::string& fish_id);
    void mark_quality_discovered(const std::string& fish_id, int quality);

    // What is stored, and put back as a whole or not at all.
    std::vector<std::string> get_discovered_ids() const; // in ascending order
    Masks get_discovered_quality_masks() const { return _quality_masks; }
    bool replace_discovery_state(const std::vector<std::string>& species_ids, const Masks& quality_masks);

private:
    std::set<std::string, std::less<>> _discovered;
    Masks _quality_masks; // none is 0
};
