#pragma once

#include "engine/core/Value.h"
#include "game/player/AnimaleseVoiceProfiles.h"

// Who a player is to the others, saved or still being edited.
struct ProfileDraft {
    std::string name;
    Dictionary appearance; // a look of the CharacterCustomizationCatalog
    std::string voice_id{AnimaleseVoiceProfiles::DEFAULT_ID},
        speech_speed_id{AnimaleseVoiceProfiles::DEFAULT_SPEED_ID};

    bool operator==(const ProfileDraft&) const = default;
};
