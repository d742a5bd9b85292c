#include "game/fish/FishPool.h"

#include "engine/core/Content.h"
#include "game/fish/FishSpecies.h"

std::shared_ptr<const FishData> FishPool::get_fish_by_id(std::string_view fish_id) const {
    if (fish_id.empty()) return nullptr;
    for (const auto& fish : candidates)
        if (fish && fish->id == fish_id) return fish;
    return nullptr;
}

std::shared_ptr<FishCatch> FishPool::read_catch(const Value& record) const {
    const auto fish = get_fish_by_id(record["fish_id"].text_or(""));
    const auto fish_catch = FishCatch::from_network_dict(record, fish);
    if (!fish_catch || !fish_catch->catch_id.starts_with(fish->id + ":") ||
        fish_catch->weight_lb < fish->get_minimum_weight() ||
        fish_catch->weight_lb > fish->get_maximum_weight())
        return nullptr;
    const int64_t worth = fish->get_sale_value_for_weight(fish_catch->weight_lb);
    const bool is_worth_it =
        fish_catch->sale_value == FishQuality::apply_sale_value(worth, fish_catch->quality);
    return is_worth_it ? fish_catch : nullptr;
}

std::shared_ptr<const FishPool> FishPool::load(Content& content, const std::string& path) {
    const std::string name = path.substr(path.rfind('/') + 1);
    auto pool = std::make_shared<FishPool>();
    for (const auto& fish : content.get<FishSpecies>("fish/species")->candidates)
        if (std::ranges::find(fish->lives, name) != fish->lives.end()) pool->candidates.push_back(fish);
    if (pool->candidates.empty()) content.log().error("%s: no species lives there", path);
    return pool;
}
