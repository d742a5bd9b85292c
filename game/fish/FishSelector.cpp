/*
 * Draws a species by weight from those that can bite under the given conditions, then makes a
 * single fish of a species. Both steps draw from one generator, which begin_roll() seeds, so a
 * fixed seed repeats a decision only while the order of the draws stays the same. select_fish()
 * also keeps the bait tags, which create_catch() uses when it is given none.
 */
#include "game/fish/FishSelector.h"

#include "game/collection/CollectionLog.h"
#include "game/fish/FishPool.h"
#include "game/fishing/FishingContext.h"

void FishSelector::begin_roll() {
    _rng.set_seed(use_deterministic_test_seed ? deterministic_test_seed : secure_random_seed());
}

std::shared_ptr<const FishData> FishSelector::select_fish(const FishPool* pool, const FishingContext* context,
                                                          const CollectionLog* log) {
    if (!pool || !context || !log) return nullptr;
    _bait_tags = context->active_bait_tags;
    // Needs the bait tags of the line above, as they choose the rarity table.
    const int rarity = _roll_rarity();

    struct Biting {
        std::vector<std::shared_ptr<const FishData>> fish;
        std::vector<double> weights;
    } all, of_rarity;
    for (const auto& fish : pool->candidates) {
        if (!fish || !fish->is_selectable() || !fish->is_allowed_in_water(context->water_type)) continue;
        if (fish->availability && !fish->availability->is_available(context)) continue;
        double weight = fish->base_catch_weight;
        if (!log->has_discovered(fish->id)) weight *= std::max(undiscovered_weight_multiplier, 0.0);
        // A multiplier of 0 takes the rarity out altogether. Among fish of one rarity it scales
        // all weights alike, so there it shifts nothing; it matters when the draw is over all.
        weight *= _rarity_multiplier(fish->rarity);
        if (weight <= 0) continue;
        for (Biting* biting : {&all, &of_rarity}) {
            if (biting == &of_rarity && fish->rarity != rarity) continue;
            biting->fish.push_back(fish);
            biting->weights.push_back(weight);
        }
    }
    // If no fish of the rolled rarity can bite, all that can bite compete, so an unlucky rarity
    // doesn't cost the bite.
    const Biting& chosen = of_rarity.fish.empty() ? all : of_rarity;
    const std::optional<size_t> place = _rng.pick(chosen.weights);
    return place ? chosen.fish[*place] : nullptr;
}

std::shared_ptr<FishCatch> FishSelector::create_catch(const std::shared_ptr<const FishData>& fish,
                                                      const std::vector<std::string>& bait_tags) {
    if (!fish || !fish->is_selectable()) return nullptr;
    auto made = std::make_shared<FishCatch>();
    made->fish = fish;
    made->fish_id = fish->id;
    made->ensure_identity();
    made->weight_lb = _rng.real(fish->get_minimum_weight(), fish->get_maximum_weight());
    // With no tags here and none from a selection, the table without bait applies and the quality
    // is BORING.
    made->quality = FishQuality::roll(
        &_rng, FishQuality::roll_weights_for_bait(bait_tags.empty() ? _bait_tags : bait_tags));
    made->appraise();
    return made;
}

double FishSelector::_rarity_multiplier(int rarity) const {
    // A negative rarity becomes a huge place and so counts as 1, like one past the end.
    const size_t place = size_t(rarity);
    return place < rarity_weight_multipliers.size() ? std::max(rarity_weight_multipliers[place], 0.0) : 1.0;
}

int FishSelector::_roll_rarity() {
    std::vector<double> weights = FishQuality::rarity_weights_for_bait(_bait_tags);
    for (size_t i = 0; i < weights.size(); ++i) weights[i] *= _rarity_multiplier(int(i));
    return int(_rng.pick(weights).value_or(FishData::COMMON));
}
