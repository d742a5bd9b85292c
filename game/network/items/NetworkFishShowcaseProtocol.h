/*
 * Describes the message about a held-up fish, with the limits of each field and a rule that ties
 * the fields together. The limits here are broad; whether a weight suits the species is left to
 * the service, which has the catalog.
 */
#pragma once

#include "game/fish/FishQuality.h"
#include "game/network/OwnerRelay.h"

// What is said of a fish that is held up.
namespace NetworkFishShowcaseProtocol {

constexpr Capability CAPABILITY = NetworkProtocol::FISH_SHOWCASE_CAPABILITY;
constexpr size_t MAX_FISH_ID_LENGTH = 96;
constexpr double MAX_WEIGHT_LB = 1000, MAX_DISPLAY_SCALE = 20;

struct State : OwnerState {
    bool visible = false; // without a fish all that follows is empty
    std::string fish_id;
    double weight_lb = 0, display_scale = 0;
    int quality = FishQuality::BORING;

    static void describe(Entries<State>& entries) {
        describe_owner(entries);
        entries.add("visible", &State::visible);
        entries.add("fish_id", &State::fish_id, 0, MAX_FISH_ID_LENGTH);
        entries.add("weight_lb", &State::weight_lb, 0, MAX_WEIGHT_LB);
        entries.add("display_scale", &State::display_scale, 0, MAX_DISPLAY_SCALE);
        entries.add("quality", &State::quality, FishQuality::BORING, FishQuality::SHINY);
        // A visible fish needs a weight and a scale above 0. A hidden one must have every other
        // field at its default: visible false with weight 2 is refused.
        entries.must([](const State& state) {
            if (state.visible) return state.weight_lb > 0 && state.display_scale > 0;
            return state.fish_id.empty() && state.weight_lb == 0 && state.display_scale == 0 &&
                   state.quality == FishQuality::BORING;
        });
    }
};

} // namespace NetworkFishShowcaseProtocol
