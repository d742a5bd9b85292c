/*
 * Looks up voice pitches and speaking speeds by their ids. Both lists share the same two helpers:
 * the is_valid functions report whether an id is known, while the others fall back to the default
 * entry, so unknown or empty ids still give a usable result.
 */
#include "game/player/AnimaleseVoiceProfiles.h"

namespace AnimaleseVoiceProfiles {

namespace {

// The pointer leads into the given array and is null for an unknown id.
const Option* find(const std::array<Option, 5>& options, std::string_view id) {
    const auto found = std::ranges::find(options, id, &Option::id);
    return found == options.end() ? nullptr : &*found;
}

const Option& find_or_default(const std::array<Option, 5>& options, std::string_view id,
                              std::string_view default_id) {
    const Option* found = find(options, id);
    // The default id must be in the list, since its lookup is dereferenced directly; renaming an
    // option means checking the default too.
    return found ? *found : *find(options, default_id);
}

} // namespace

bool is_valid(std::string_view voice_id) { return find(OPTIONS, voice_id); }
std::string sanitized_id(std::string_view voice_id) {
    return std::string(find_or_default(OPTIONS, voice_id, DEFAULT_ID).id);
}
double pitch_for(std::string_view voice_id) { return find_or_default(OPTIONS, voice_id, DEFAULT_ID).value; }

bool is_valid_speed(std::string_view speed_id) { return find(SPEED_OPTIONS, speed_id); }
std::string sanitized_speed_id(std::string_view speed_id) {
    return std::string(find_or_default(SPEED_OPTIONS, speed_id, DEFAULT_SPEED_ID).id);
}
double speed_for(std::string_view speed_id) {
    return find_or_default(SPEED_OPTIONS, speed_id, DEFAULT_SPEED_ID).value;
}

} // namespace AnimaleseVoiceProfiles
