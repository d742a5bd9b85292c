/*
 * Decides whether a species can bite under the conditions of a context. Hour, rain, fog, place,
 * events and bait must all suit, and one that doesn't is enough to refuse. Empty tag lists set no
 * limit, and without a context nothing bites.
 */
#include "game/fish/FishAvailability.h"

#include "game/fishing/FishingContext.h"

namespace {

using Tags = std::vector<std::string>;

bool has(const Tags& tags, const std::string& tag) { return std::ranges::find(tags, tag) != tags.end(); }

bool share_one(const Tags& wanted, const Tags& present) {
    return std::ranges::any_of(wanted, [&](const std::string& tag) { return has(present, tag); });
}

// With nothing wanted this is true, while share_one is then false. That is why locations and baits
// need their own test for an empty list and required events don't.
bool has_all(const Tags& present, const Tags& wanted) {
    return std::ranges::all_of(wanted, [&](const std::string& tag) { return has(present, tag); });
}

// A rule that both requires and forbids something refuses everything.
bool suits(bool required, bool forbidden, bool present) { return present ? !forbidden : !required; }

} // namespace

bool FishAvailability::is_available(const FishingContext* context) const {
    if (!context || (require_rain && forbid_rain) || (require_fog && forbid_fog)) return false;
    // In the transition either permission is enough, whatever is_night says: a species of the
    // night alone can bite then too.
    const bool suits_hour = context->is_day_night_transition ? allow_day || allow_night
                            : context->is_night              ? allow_night
                                                             : allow_day;
    return suits_hour && suits(require_rain, forbid_rain, context->is_raining) &&
           suits(require_fog, forbid_fog, context->is_foggy) &&
           (allowed_location_tags.empty() || share_one(allowed_location_tags, context->location_tags)) &&
           has_all(context->active_event_tags, required_event_tags) &&
           !share_one(forbidden_event_tags, context->active_event_tags) &&
           (required_bait_tags.empty() || share_one(required_bait_tags, context->active_bait_tags));
}
