#pragma once

#include <AL/alc.h>

#include <chrono>
#include <future>
#include <memory>
#include <vector>

class Voice;

// What the process's sounds come out of. Until somebody listens, nothing is sent to a loudspeaker: then, and
// where there is none, what would be heard can be asked for.
class SoundDevice {
public:
    SoundDevice();
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    static constexpr int RATE = 48000;

    // From now on through the loudspeakers, when there are any, also when others take their place. Too late
    // once it is open. That takes as long as some frames, so it goes on beside them.
    void open_loudspeaker();
    // Opens it, silently, unless it is open. False while a loudspeaker is being opened. Players ask every
    // frame.
    bool prepare();
    // Lets a voice that is no longer wanted fall silent: cut off in the middle of a wave, it would click.
    void let_go(std::unique_ptr<Voice> voice);
    // What is heard next without a loudspeaker: left and right in turn, at RATE. Empty when there is one.
    std::vector<float> listen(double seconds);
    // Changes whenever it is opened anew, and what was made on it before is gone.
    int opening() const { return _openings; }

private:
    bool _is_loudspeaker_lost();
    bool _open_silent();
    bool _make_current(ALCdevice* device, std::vector<int> attributes);
    void _close();

    ALCdevice* _device = nullptr;
    ALCcontext* _context = nullptr;
    bool _has_loudspeaker = false, _had_loudspeaker = false;
    int _openings = 0;
    std::future<void> _opening;
    std::chrono::steady_clock::time_point _next_look;
    std::vector<std::unique_ptr<Voice>> _fading;
};
