#include "engine/sound/SoundPlayer.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "engine/sound/SoundDevice.h"
#include "engine/sound/Voice.h"

SoundPlayer::SoundPlayer() = default;
SoundPlayer::~SoundPlayer() = default;

void SoundPlayer::describe(Fields& fields) {
    Node::describe(fields);
    fields.add<SoundPlayer, std::string>(
        "sound", [](SoundPlayer& node, const std::string& path) { node.set_sound(path); });
    fields.add("bus", &SoundPlayer::bus);
    fields.add("loops", &SoundPlayer::loops);
    fields.add("loop_begin", &SoundPlayer::loop_begin);
    fields.add("loop_end", &SoundPlayer::loop_end);
    fields.add("polyphony", &SoundPlayer::polyphony);
    fields.add("volume_db", &SoundPlayer::set_volume_db);
    fields.add("pitch", &SoundPlayer::set_pitch);
}

void SoundPlayer::set_sound(const std::string& path) {
    _path = path;
    _sound = is_in_tree() && !path.empty() ? instance().content().get<Sound>(path) : nullptr;
}

void SoundPlayer::on_enter() { set_sound(_path); }

void SoundPlayer::play(const std::shared_ptr<const Sound>& sound, float pitch) {
    if (!sound || !is_in_tree() || !instance().platform().sound().prepare()) return;
    while (!_played.empty() && int(_played.size()) >= polyphony) _played.erase(_played.begin());
    auto voice = std::make_unique<Voice>(SoundReader(sound, loops, loop_begin, loop_end), pitch * _pitch);
    _played.push_back({std::move(voice), pitch, loops ? INFINITY : sound->seconds()});
    on_frame(0);
    set_frame_enabled(true);
}

void SoundPlayer::stop() {
    _played.clear();
    _fading.clear();
    set_frame_enabled(false);
}

void SoundPlayer::on_frame(double seconds) {
    const float volume = _volume_db + instance().platform().sound().bus_volume_db(bus);
    for (Played& played : _played) {
        played.voice->set_volume_db(volume);
        played.voice->set_pitch(played.pitch * _pitch);
        played.voice->feed();
        played.left -= seconds * double(played.pitch * _pitch);
        if (played.left <= 0) _fading.push_back(std::move(played.voice));
    }
    std::erase_if(_played, [](const Played& played) { return !played.voice; });
    std::erase_if(_fading, [](const auto& voice) {
        voice->feed();
        return voice->is_over();
    });
    if (_played.empty() && _fading.empty()) set_frame_enabled(false);
}
