#pragma once

#include "game/player/AnimaleseVoiceProfiles.h"
#include "game/save/PortableStore.h"

// The player's own profile: an id for life, the name that others see, and the voice. Without it nobody plays.
class NetworkProfilePreferences : public PortableStore {
public:
    static constexpr int FORMAT_VERSION = 1;
    static constexpr const char* UNCHOSEN_NAME = "Player"; // of everybody who never chose one

    std::string profile_id, display_name = UNCHOSEN_NAME;
    std::string voice_id{AnimaleseVoiceProfiles::DEFAULT_ID},
        speech_speed_id{AnimaleseVoiceProfiles::DEFAULT_SPEED_ID};
    int64_t created_at_unix = 0;

    // 1 to 24 characters between the blanks at its ends, one of them to be seen, and no control character.
    static bool is_valid_display_name(std::string_view name);

    // True when there is a profile, old or new.
    bool load_or_create();
    // Why there is none, and on a second line what the player can do about it. Empty when there is one.
    const std::string& get_problem() const { return _problem; }
    // All of it or nothing, also when it can't be saved. False when that is clear already.
    bool set_profile_identity(const std::string& name, const std::string& voice_id,
                              const std::string& speech_speed_id, Told finished = {});
    bool set_display_name(const std::string& name) {
        return set_profile_identity(name, voice_id, speech_speed_id);
    }

private:
    enum class Reading { DONE, NEWER_FORMAT, UNREADABLE };

    Reading _read();
    Value content() const override;

    std::string _problem;
};
