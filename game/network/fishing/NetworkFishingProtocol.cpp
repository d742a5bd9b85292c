/*
 * Gives the fishing messages their wire form and says which values are let in. Each describe ties
 * the wire names of a message to its fields, some with limits, and Entries reads and writes by
 * that list. A cast is looked at in two steps: CastRequest::read first takes the types from
 * describe, then tests the limits itself, so that the caster hears what was wrong. Reasons for a
 * refusal cross as text and are turned to and from Refusal by one table.
 */
#include "game/network/fishing/NetworkFishingProtocol.h"

namespace NetworkFishingProtocol {

namespace {

// Both ends belong to the range. NaN fails either comparison and so lies within nothing.
bool lies_within(double number, double least, double most) { return number >= least && number <= most; }
// Takes a Value so that it serves both for the request's own strings and, in all_of, for the
// entries of a list.
bool is_id(const Value& value) { return Text::has_length(value, 1, MAX_ID_LENGTH); }

// The order counts: text_of sends the first row of a refusal, and later rows of the same one are
// only understood. NOT_HERE goes out as "Cannot fish here.", yet "Can't fish there." is read as
// NOT_HERE too. NONE and OTHER have no row.
constexpr std::pair<Refusal, const char*> REFUSALS[] = {
    {Refusal::ENDED, ENDED},
    {Refusal::ENDED, "Fishing cancelled."},
    {Refusal::ENDED, "Fishing failed."},
    {Refusal::ALREADY_FISHING, "Already fishing."},
    {Refusal::COOLER_FULL, COOLER_FULL},
    {Refusal::NO_ROD, "Select a fishing rod to cast."},
    {Refusal::NOT_HERE, "Cannot fish here."},
    {Refusal::NOT_HERE, "Can't fish here."},
    {Refusal::NOT_HERE, "Can't fish there."},
    {Refusal::NOTHING_BITES, "Nothing is biting here."},
    {Refusal::NO_BAIT, "No bait available."},
};

} // namespace

// Empty for what has no row. The service relies on this: text_of(NONE) is "", and an empty refusal
// in its ledger means that the cast was accepted.
std::string text_of(Refusal refusal) {
    const auto found = std::ranges::find(REFUSALS, refusal, &std::pair<Refusal, const char*>::first);
    return found == std::end(REFUSALS) ? "" : found->second;
}

// Case, outer blanks and one final period don't matter: " already fishing" is ALREADY_FISHING. A
// text that matches no row becomes OTHER, so the caller should hand on the text as well.
Refusal refusal_in(const std::string& text) {
    const auto simplified = [](std::string words) {
        words = Text::lower(Text::trim(words));
        if (words.ends_with('.')) words.pop_back();
        return words;
    };
    for (const auto& [refusal, known] : REFUSALS)
        if (simplified(text) == simplified(known)) return refusal;
    return Refusal::OTHER;
}

// Only the types; the limits have words of their own.
void CastRequest::describe(Entries<CastRequest>& entries) {
    // These include the fields inherited from CastEvidence; on the wire they lie side by side with
    // those of the request.
    entries.add("request_id", &CastRequest::request_id);
    entries.add("session_id", &CastRequest::session_id);
    entries.add("origin", &CastRequest::origin);
    entries.add("target", &CastRequest::target);
    entries.add("charge", &CastRequest::charge);
    entries.add("rod_id", &CastRequest::rod_id);
    entries.add("reel_speed", &CastRequest::reel_speed);
    entries.add("barrier_damage", &CastRequest::barrier_damage);
    entries.add("bite_multiplier", &CastRequest::bite_multiplier);
    entries.add("rarity_multipliers", &CastRequest::rarity_multipliers);
    entries.add("discovered_fish_ids", &CastRequest::discovered_fish_ids);
    entries.add("capacity_available", &CastRequest::capacity_available);
    entries.add("bait_id", &CastRequest::bait_id);
}

// Empty means accepted. The caller uses request_id even after a failure, to address its answer,
// and shortens it for that itself.
std::string CastRequest::read(CastRequest& request, const Value& data) {
    if (!Entries<CastRequest>::read_into(request, data)) return "Malformed fishing request.";
    // What passes here is relied on later: _find_water dereferences to_vector of both places
    // without asking, and a barrier damage of 1 to 100 fits the int it is cast to. "Not above 0"
    // also refuses a reel speed that is NaN, which "at most 0" would let through.
    if (!is_id(request.request_id) || !is_id(request.session_id) || !is_id(request.rod_id) ||
        !to_vector(request.origin) || !to_vector(request.target) || !lies_within(request.charge, 0, 1.01) ||
        !(request.reel_speed > 0) || request.reel_speed > MAX_REEL_SPEED ||
        !lies_within(double(request.barrier_damage), 1, MAX_BARRIER_DAMAGE) ||
        !lies_within(request.bite_multiplier, 0.1, MAX_MULTIPLIER) ||
        request.rarity_multipliers.size() > MAX_RARITY_MULTIPLIERS ||
        request.discovered_fish_ids.size() > MAX_EVIDENCE_FISH_IDS)
        return "Fishing request values are outside allowed limits.";
    // An entry that is no number counts as -1 and fails the lower bound; 0 itself is allowed.
    for (const Value& multiplier : request.rarity_multipliers)
        if (!lies_within(multiplier.to_number().value_or(-1), 0, MAX_MULTIPLIER))
            return "Fishing rarity evidence is invalid.";
    // _roll_species dereferences the text of each id, so an entry of another type has to be
    // stopped here.
    if (!std::ranges::all_of(request.discovered_fish_ids, is_id))
        return "Fishing discovery evidence is invalid.";
    return {};
}

void CastAcceptance::describe(Entries<CastAcceptance>& entries) {
    entries.add("request_id", &CastAcceptance::request_id);
    entries.add("attempt_id", &CastAcceptance::attempt_id);
    entries.add("owner_peer_id", &CastAcceptance::owner_peer_id);
    entries.add("origin", &CastAcceptance::origin);
    entries.add("target", &CastAcceptance::target);
}

void FishingInput::describe(Entries<FishingInput>& entries) {
    entries.add("attempt_id", &FishingInput::attempt_id, 1, MAX_ID_LENGTH);
    // Starts at 1 because a new attempt has 0 as its last sequence and takes only what is higher.
    entries.add("sequence", &FishingInput::sequence, 1);
    entries.add("held", &FishingInput::held);
    entries.add("pressed", &FishingInput::pressed);
}

void BiteNotice::describe(Entries<BiteNotice>& entries) {
    entries.add("attempt_id", &BiteNotice::attempt_id);
    entries.add("owner_peer_id", &BiteNotice::owner_peer_id);
}

void FishingSnapshot::describe(Entries<FishingSnapshot>& entries) {
    entries.add("attempt_id", &FishingSnapshot::attempt_id);
    entries.add("owner_peer_id", &FishingSnapshot::owner_peer_id);
    entries.add("phase", &FishingSnapshot::phase);
    // The margin lets a value through that overshoots a little, such as 1.004, instead of losing
    // the whole snapshot.
    entries.add("progress", &FishingSnapshot::progress, -0.01, 1.01);
    entries.add("chase_progress", &FishingSnapshot::chase_progress, -10, 1.01);
    entries.add("barrier_positions", &FishingSnapshot::barrier_positions, 0, MAX_BARRIERS);
    entries.add("barrier_health", &FishingSnapshot::barrier_health, 0, MAX_BARRIERS);
    entries.add("barrier_max_health", &FishingSnapshot::barrier_max_health, 0, MAX_BARRIERS);
    entries.add("active_barrier_index", &FishingSnapshot::active_barrier_index);
    entries.add("visible", &FishingSnapshot::visible);
    entries.add("acknowledged_input_sequence", &FishingSnapshot::acknowledged_input_sequence);
    entries.add("bobber_position", &FishingSnapshot::bobber_position);
    // The three lists run side by side: index i is the same barrier in each. Their sizes are
    // compared first because the loop reads all three by one count. Three positions with two
    // healths are refused, as is a health of 5 where the most is 4; no barriers at all is fine.
    entries.must([](const FishingSnapshot& snapshot) {
        const size_t count = snapshot.barrier_positions.size();
        if (snapshot.barrier_health.size() != count || snapshot.barrier_max_health.size() != count)
            return false;
        for (size_t i = 0; i < count; ++i)
            if (!std::isfinite(snapshot.barrier_positions[i]) || snapshot.barrier_health[i] < 0 ||
                snapshot.barrier_health[i] > snapshot.barrier_max_health[i])
                return false;
        return true;
    });
}

void CapacityProbe::describe(Entries<CapacityProbe>& entries) {
    entries.add("attempt_id", &CapacityProbe::attempt_id);
    // Comes back unchanged with the answer, by which the host knows to which question it belongs.
    entries.add("capacity_nonce", &CapacityProbe::capacity_nonce);
    entries.add("catch_id", &CapacityProbe::catch_id);
}

void TargetOutcome::describe(Entries<TargetOutcome>& entries) {
    entries.add("result_id", &TargetOutcome::result_id);
    entries.add("request_id", &TargetOutcome::request_id);
    entries.add("attempt_id", &TargetOutcome::attempt_id);
    entries.add("owner_peer_id", &TargetOutcome::owner_peer_id);
    entries.add("session_id", &TargetOutcome::session_id);
    // Least and most are the same, so any other number is refused.
    entries.add("outcome", &TargetOutcome::outcome, TargetOutcome::CATCH, TargetOutcome::CATCH);
    // The wire says "catch", which C++ keeps for itself; hence the other name of the member.
    entries.add("catch", &TargetOutcome::fish_catch);
}

void PublicOutcome::describe(Entries<PublicOutcome>& entries) {
    entries.add("attempt_id", &PublicOutcome::attempt_id);
    entries.add("owner_peer_id", &PublicOutcome::owner_peer_id);
    entries.add("outcome", &PublicOutcome::outcome);
    entries.add("message", &PublicOutcome::message);
    // Optional, since only an attempt that ends in a catch has a fish to show.
    entries.add("catch", &PublicOutcome::fish_catch);
}

} // namespace NetworkFishingProtocol
