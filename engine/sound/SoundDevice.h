#pragma once

#include <AL/alc.h>

#include <future>
#include <memory>
#include <string>
#include <vector>

// What the process's sounds come out of. Until somebody listens, nothing is sent to a loudspeaker: then, and
// where there is none, what would be heard can be asked for.
class SoundDevice {
public:
    SoundDevice() = default;
    ~SoundDevice();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;

    static constexpr int RATE = 48000;

    // From now on through the loudspeakers, when there are any. Too late once it is open. That takes as long
    // as some frames, so it goes on beside them until somebody has something to play.
    void open_loudspeaker();
    // Opens it, silently, unless it is open. Players do so in their first frame.
    bool prepare();
    // What is heard next without a loudspeaker: left and right in turn, at RATE. Empty when there is one.
    std::vector<float> listen(double seconds);

private:
    bool _open_silent();
    bool _make_current(ALCdevice* device, const int* attributes);
    void _close();

    ALCdevice* _device = nullptr;
    ALCcontext* _context = nullptr;
    bool _has_loudspeaker = false;
    std::future<void> _opening;
};
