#pragma once

#include "engine/core/Animation.h"
#include "engine/core/Node.h"
#include "game/player/AnimaleseVoiceProfiles.h"

class SoundPlayer;
class TypewriterReveal;
struct Sound;

// Babbles a text while it appears: a short sound for each letter, as high as the speaker's voice.
class AnimaleseVoice : public Node {
public:
    static constexpr int POLYPHONY = 8; // in a crowd; what begins then is left out, so that each blip ends

    explicit AnimaleseVoice(const TypewriterReveal& reveal, double base_pitch = 1)
        : base_pitch(base_pitch), _reveal(reveal) {}

    double base_pitch;     // of all who speak with it
    float volume_db = -13; // of each blip

    // The key is the speaker's, who always sounds the same. A rate of 0 or less is that at which texts
    // appear. What has not been said yet is dropped when the owner goes or the animation is stopped.
    Animation speak_text(Node& owner, const std::string& text, const std::string& voice_key,
                         std::string_view voice_profile_id = AnimaleseVoiceProfiles::DEFAULT_ID,
                         double characters_per_second = -1);

    // One letter of a text: which recording, and how high. Without a recording it is silent.
    struct Blip {
        std::string sample;
        double pitch = 1;
    };
    static Blip get_blip(std::u32string_view text, size_t index, const std::string& voice_key,
                         double voice_pitch);

protected:
    void on_ready() override;

private:
    const TypewriterReveal& _reveal;
    SoundPlayer* _audio = nullptr;
    std::map<std::string, std::shared_ptr<const Sound>> _samples;
};
