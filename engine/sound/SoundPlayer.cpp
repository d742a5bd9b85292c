/*
 * Starts voices for a sound and keeps them in the order in which they began. Each frame feeds them
 * and counts down their remaining time, which alone decides whether they count as playing. Frames
 * are enabled by playing and disabled again once no voice is left.
 */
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
    // Without a game there is no content to ask, so the path is kept and looked up again on
    // entering the tree.
    _sound = game() && !path.empty() ? game()->content().get<Sound>(path) : nullptr;
}

void SoundPlayer::on_enter() { set_sound(_path); }

void SoundPlayer::play(const std::shared_ptr<const Sound>& sound, float pitch) {
    if (!sound || !is_in_tree()) return;
    SoundDevice& device = instance().platform().sound();
    // Voices that only wait for the loudspeaker to catch up are passed over here. Asking
    // is_playing() first ends the loop even when polyphony is 0.
    while (is_playing() && !has_room()) {
        const auto oldest = std::ranges::find_if(_played, &Played::goes_on);
        device.let_go(std::move(oldest->voice));
        _played.erase(oldest);
    }
    auto voice = std::make_unique<Voice>(device, SoundReader(sound, loops, loop_begin, loop_end));
    _played.push_back({std::move(voice), pitch, loops ? INFINITY : sound->seconds()});
    set_frame_enabled(true);
}

void SoundPlayer::stop() {
    for (Played& played : std::exchange(_played, {}))
        instance().platform().sound().let_go(std::move(played.voice));
    set_frame_enabled(false);
}

int SoundPlayer::_count_playing() const { return int(std::ranges::count_if(_played, &Played::goes_on)); }

void SoundPlayer::on_frame(double seconds) {
    constexpr double LONGEST_LAG = 3; // in seconds; whoever is further behind has no loudspeaker
    const bool is_ready = instance().platform().sound().prepare();
    for (Played& played : _played) {
        if (is_ready) played.voice->feed(_volume_db, played.pitch * _pitch);
        // Counted in the sound's own seconds: 2 seconds at a pitch of 2 are over after 1. It goes
        // on while the device isn't ready.
        played.left -= seconds * double(played.pitch * _pitch);
    }
    std::erase_if(_played, [](const Played& played) {
        // A voice whose time is up stays until it has been heard, but no longer than the lag
        // allows.
        return played.left < -LONGEST_LAG || (played.left <= 0 && played.voice->is_over());
    });
    if (_played.empty()) set_frame_enabled(false);
}
