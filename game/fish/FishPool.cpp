/*
 * Gathers the species of one pool and reads catches that arrive as network records. take_catch
 * accepts only species of this pool and works out size and worth anew. read_catch keeps the weight
 * and worth that were sent and also accepts species that this pool lacks.
 */
#include "game/fish/FishPool.h"

#include "engine/core/Content.h"
#include "game/fish/FishSpecies.h"

std::shared_ptr<const FishData> FishPool::get_fish_by_id(std::string_view fish_id) const {
    if (fish_id.empty()) return nullptr;
    for (const auto& fish : candidates)
        if (fish && fish->id == fish_id) return fish;
    return nullptr;
}

std::shared_ptr<FishCatch> FishPool::take_catch(const Value& record) const {
    const auto fish = get_fish_by_id(record["fish_id"].text_or(""));
    const auto fish_catch = FishCatch::from_network_dict(record, fish);
    // The species can be used here because from_network_dict returns nothing without one. The id
    // must begin with it, as ensure_identity makes it.
    if (!fish_catch || !fish_catch->catch_id.starts_with(fish->id + ":")) return nullptr;
    fish_catch->appraise();
    return fish_catch;
}

// What it weighs and is worth follows from the tables of its owner's game, which may be older or newer than
// this one and know more species.
std::shared_ptr<FishCatch> FishPool::read_catch(const Value& record) const {
    const std::string id = record["fish_id"].text_or("");
    std::shared_ptr<const FishData> fish = get_fish_by_id(id);
    // An unknown species gets just an id, which also serves as its name. Its default weights and
    // prices don't touch the catch, as nothing is appraised here. An empty id is still refused by
    // is_valid.
    if (!fish) fish = std::make_shared<FishData>(FishData{.id = id, .display_name = id});
    const auto fish_catch = FishCatch::from_network_dict(record, fish);
    return fish_catch && fish_catch->catch_id.starts_with(id + ":") ? fish_catch : nullptr;
}

std::shared_ptr<const FishPool> FishPool::load(Content& content, const std::string& path) {
    const std::string name = path.substr(path.rfind('/') + 1);
    auto pool = std::make_shared<FishPool>();
    // A species belongs here when its list holds the last part of the path. Pools share the
    // species objects and don't copy them.
    for (const auto& fish : content.get<FishSpecies>("fish/species")->candidates)
        if (std::ranges::find(fish->lives, name) != fish->lives.end()) pool->candidates.push_back(fish);
    // An empty pool is logged but still returned, so callers get a pool without candidates and not
    // null.
    if (pool->candidates.empty()) content.log().error("%s: no species lives there", path);
    return pool;
}
