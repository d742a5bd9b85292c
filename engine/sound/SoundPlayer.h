#pragma once

#include "engine/core/Node.h"
#include "engine/sound/Sound.h"

class Voice;

// Plays a sound that is equally loud everywhere. In scenes:
//
//     WavesAudio: SoundPlayer, sound = audio/ambience/waves, bus = SFX, volume_db = -8, loops = true
class SoundPlayer : public Node {
public:
    SoundPlayer();
    ~SoundPlayer() override;
    static void describe(Fields& fields);

    std::string bus = "SFX"; // or "MUSIC"
    bool loops = false;
    int loop_begin = 0, loop_end = 0; // in frames; the whole sound when the end isn't after the beginning
    int polyphony = 1;                // so many at once, then the oldest gives way

    // None, when there is no such sound.
    const std::shared_ptr<const Sound>& sound() const { return _sound; }
    void set_sound(const std::string& path);
    // May change while it plays, every frame.
    float volume_db() const { return _volume_db; }
    void set_volume_db(float volume) { _volume_db = volume; }
    float pitch() const { return _pitch; }
    void set_pitch(float pitch) { _pitch = pitch; }

    // From the beginning, heard from the next frame on.
    void play() { play(_sound, 1); }
    // Another sound, at its own pitch on top of the player's.
    void play(const std::shared_ptr<const Sound>& sound, float pitch);
    void stop();
    // By the time of the game, so it is the same with and without a loudspeaker.
    bool is_playing() const { return _count_playing() > 0; }
    // Whether one more cuts off none that plays.
    bool has_room() const { return _count_playing() < polyphony; }

protected:
    void on_enter() override;
    void on_leave() override { stop(); }
    void on_frame(double seconds) override;

private:
    struct Played {
        std::unique_ptr<Voice> voice;
        float pitch;
        double left; // in seconds at a pitch of 1; below 0 the loudspeaker still has to catch up
        bool goes_on() const { return left > 0; }
    };

    int _count_playing() const;

    std::string _path;
    std::shared_ptr<const Sound> _sound;
    float _volume_db = 0, _pitch = 1;
    std::vector<Played> _played;
};
