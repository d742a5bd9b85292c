#include "engine/sound/SoundDevice.h"

#include <AL/al.h>
#include <AL/alext.h>

#include "engine/sound/Voice.h"

SoundDevice::~SoundDevice() {
    if (_opening.valid()) _opening.wait();
    _close();
}

void SoundDevice::_close() {
    alcMakeContextCurrent(nullptr);
    if (_context) alcDestroyContext(std::exchange(_context, nullptr));
    if (_device) alcCloseDevice(std::exchange(_device, nullptr));
}

void SoundDevice::open_loudspeaker() {
    if (_opening.valid() || _device) return;
    _opening = std::async(std::launch::async, [this] {
        ALCdevice* device = alcOpenDevice(nullptr);
        const int attributes[] = {ALC_MAX_AUXILIARY_SENDS, 0, 0}; // no echoes, which take a megabyte
        _has_loudspeaker = device && _make_current(device, attributes);
        if (!_has_loudspeaker) _open_silent();
    });
}

bool SoundDevice::prepare() {
    if (_opening.valid()) _opening.get();
    return _device || _open_silent();
}

bool SoundDevice::_open_silent() {
    const auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(
        alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    ALCdevice* device = open ? open(nullptr) : nullptr;
    const int attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                              ALC_STEREO_SOFT,
                              ALC_FORMAT_TYPE_SOFT,
                              ALC_FLOAT_SOFT,
                              ALC_FREQUENCY,
                              RATE,
                              ALC_MAX_AUXILIARY_SENDS,
                              0,
                              0};
    return device && _make_current(device, attributes);
}

bool SoundDevice::_make_current(ALCdevice* device, const int* attributes) {
    _device = device;
    _context = alcCreateContext(device, attributes);
    if (!_context || !alcMakeContextCurrent(_context)) {
        _close();
        return false;
    }
    // A source can't be made louder than it is, so all of them are softer and the listener makes up for it.
    alListenerf(AL_GAIN, Voice::HEADROOM);
    return true;
}

std::vector<float> SoundDevice::listen(double seconds) {
    if (!prepare() || _has_loudspeaker) return {};
    static const auto render =
        reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    std::vector<float> result(2 * size_t(seconds * RATE));
    render(_device, result.data(), int(result.size() / 2));
    return result;
}
