/*
 * Turns a text into a timed row of short sounds. speak_text() works out a blip for each character
 * in advance and queues it on an animation of the owner; when its turn comes, the blip is looked
 * up among the recordings that on_ready() loaded, and played if the player has room.
 */
#include "game/ui/AnimaleseVoice.h"

#include "engine/core/Instance.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/sound/SoundPlayer.h"
#include "game/ui/TypewriterReveal.h"

namespace {

constexpr std::string_view SAMPLE_FOLDER = "sound/dialogue/animalese/placeholder";
constexpr std::string_view SUPPORTED_LETTERS = "abcdefghijklmnopqrstuvwxyz", SILENT_MARKS = ".,!?:;-_";
constexpr const char* OTHER_CHARACTER = "fallback";

// The same for a text every time, from minus half the range to half of it.
double variation(const std::string& text, double range) {
    // The remainder runs from 0 to 1000: with a range of 0.16, 750 gives 0.25 * 0.16 = 0.04.
    return (text_hash(text) % 1001 / 1000.0 - 0.5) * range;
}

} // namespace

void AnimaleseVoice::on_ready() {
    const auto load = [this](const std::string& name) {
        const auto sample = instance().content().get<Sound>(format("%s/%s", SAMPLE_FOLDER, name));
        // A recording that is missing is not entered, so its letter stays silent later.
        if (sample) _samples[name] = sample;
    };
    for (const char letter : SUPPORTED_LETTERS) load({letter});
    load(OTHER_CHARACTER);
    _audio = &add_new<SoundPlayer>("AnimaleseAudio");
    _audio->polyphony = POLYPHONY;
}

Animation AnimaleseVoice::speak_text(Node& owner, const std::string& text, const std::string& voice_key,
                                     std::string_view voice_profile_id, double characters_per_second) {
    const double pace =
        characters_per_second > 0 ? characters_per_second : _reveal.get_characters_per_second();
    // At 20 characters a second this is 0.05 seconds; rates below 1 count as 1, which also keeps
    // the division sound.
    const double step = 1 / std::max(pace, 1.0);
    const double voice_pitch = base_pitch * AnimaleseVoiceProfiles::pitch_for(voice_profile_id);
    const std::u32string characters = Text::code_points(text);

    Animation speech = owner.animate();
    for (size_t i = 0; i < characters.size(); ++i) {
        const Blip blip = get_blip(characters, i, voice_key, voice_pitch);
        // Silent characters wait too, or the babble would run ahead of the text. The owner's
        // animation can outlast this node, hence the Ref that is checked before use.
        speech.wait(step).call([self = Ref(this), blip] {
            if (!self || !self->_audio || !self->_audio->has_room()) return;
            const auto sample = self->_samples.find(blip.sample);
            if (sample == self->_samples.end()) return;
            self->_audio->set_volume_db(self->volume_db);
            self->_audio->play(sample->second, float(blip.pitch));
        });
    }
    return speech;
}

AnimaleseVoice::Blip AnimaleseVoice::get_blip(std::u32string_view text, size_t index,
                                              const std::string& voice_key, double voice_pitch) {
    const std::string letter = Text::lower(Text::from_code_points(text.substr(index, 1)));
    if (text[index] <= U' ' || SILENT_MARKS.find(letter) != SILENT_MARKS.npos) return {};

    const bool is_supported = SUPPORTED_LETTERS.find(letter) != SUPPORTED_LETTERS.npos;
    // The first variation belongs to the speaker, up to 0.08 either way, the second to the
    // position, up to 0.05.
    double pitch =
        voice_pitch + variation(voice_key, 0.16) + variation(format("%s:%d", voice_key, index), 0.1);
    // A question rises over its last quarter. With 12 characters, index 9 gains 0.14 * 9 / 11,
    // about 0.115, and index 10 about 0.127; the mark itself is silent.
    const bool is_end_of_question = text.back() == U'?' && index >= 3 * text.size() / 4;
    if (is_end_of_question) pitch += 0.14 * double(index) / double(std::max<size_t>(text.size() - 1, 1));
    return {is_supported ? letter : OTHER_CHARACTER, std::clamp(pitch, 0.72, 1.45)};
}
