#include "engine/sound/SoundDevice.h"

#include <AL/al.h>
#include <AL/alext.h>

#include <thread>

#include "engine/sound/Voice.h"

SoundDevice::SoundDevice() = default;

SoundDevice::~SoundDevice() {
    if (_opening.valid()) _opening.wait();
    // The last that was let go is still on its way.
    if (_has_loudspeaker && !_fading.empty()) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    _fading.clear();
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
        _has_loudspeaker = device && _make_current(device, {});
        if (!_has_loudspeaker) _open_silent();
    });
}

bool SoundDevice::prepare() {
    using namespace std::chrono_literals;
    if (_opening.valid()) {
        if (_opening.wait_for(0s) != std::future_status::ready) return false;
        _opening.get();
        _had_loudspeaker |= _has_loudspeaker;
    }
    if (_is_loudspeaker_lost()) {
        _fading.clear();
        _close();
        ++_openings;
        open_loudspeaker();
        return false;
    }
    std::erase_if(_fading, [](const auto& voice) { return voice->is_over(); });
    return _device || _open_silent();
}

// Headphones are pulled out, and sound servers start anew.
bool SoundDevice::_is_loudspeaker_lost() {
    using namespace std::chrono_literals;
    const auto now = std::chrono::steady_clock::now();
    if (!_had_loudspeaker || now < _next_look) return false;
    _next_look = now + 2s;
    int is_connected = false;
    if (_has_loudspeaker) alcGetIntegerv(_device, ALC_CONNECTED, 1, &is_connected);
    return !is_connected;
}

bool SoundDevice::_open_silent() {
    const auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(
        alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    ALCdevice* device = open ? open(nullptr) : nullptr;
    return device && _make_current(device, {ALC_FORMAT_CHANNELS_SOFT, ALC_STEREO_SOFT, ALC_FORMAT_TYPE_SOFT,
                                            ALC_FLOAT_SOFT, ALC_FREQUENCY, RATE});
}

bool SoundDevice::_make_current(ALCdevice* device, std::vector<int> attributes) {
    // No echoes, which take a megabyte, and no model of a head, which colours what headphones play.
    attributes.insert(attributes.end(), {ALC_MAX_AUXILIARY_SENDS, 0, ALC_HRTF_SOFT, ALC_FALSE, 0});
    _device = device;
    _context = alcCreateContext(device, attributes.data());
    if (!_context || !alcMakeContextCurrent(_context)) {
        _close();
        return false;
    }
    // A source can't be made louder than it is, so all of them are softer and the listener makes up for it.
    alListenerf(AL_GAIN, Voice::HEADROOM);
    return true;
}

void SoundDevice::let_go(std::unique_ptr<Voice> voice) {
    constexpr size_t MOST = 8; // where nobody listens, none of them ever ends
    if (!voice->fall_silent()) return;
    if (_fading.size() == MOST) _fading.erase(_fading.begin());
    _fading.push_back(std::move(voice));
}

std::vector<float> SoundDevice::listen(double seconds) {
    if (_opening.valid()) _opening.wait();
    if (!prepare() || _has_loudspeaker) return {};
    static const auto render =
        reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    std::vector<float> result(2 * size_t(seconds * RATE));
    render(_device, result.data(), int(result.size() / 2));
    return result;
}
