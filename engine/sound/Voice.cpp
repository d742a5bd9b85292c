/*
 * Streams a reader's samples through an OpenAL source with a short queue of buffers. Feeding
 * refills the buffers that have been heard, so it must be called again before the queue runs dry.
 * Source and buffers belong to one opening of the device; after a new one they are made afresh,
 * and the sound goes on from where the reader stands.
 */
#include "engine/sound/Voice.h"

#include <AL/al.h>

#include "engine/sound/SoundDevice.h"

Voice::~Voice() {
    if (!_is_open()) return;
    alDeleteSources(1, &_source);
    alDeleteBuffers(BUFFERS, _buffers.data());
}

bool Voice::_is_open() const { return _source && _opening == _device.opening(); }

void Voice::_begin() {
    _opening = _device.opening();
    _source = 0;
    // Clears an older error, which would otherwise be taken for a failure of the next call.
    alGetError();
    alGenSources(1, &_source);
    if (alGetError() != AL_NO_ERROR) return; // more voices than anybody could tell apart
    alGenBuffers(BUFFERS, _buffers.data());
    alSourcei(_source, AL_SOURCE_RELATIVE, AL_TRUE);
    for (const uint32_t buffer : _buffers)
        if (!_fill(buffer)) break;
}

bool Voice::_fill(uint32_t buffer) {
    const Sound& sound = _reader.sound();
    // An eighth of a second, so six full buffers last 0.75 seconds at a pitch of 1.
    const std::vector<int16_t> samples = _reader.read(size_t(sound.rate) / 8);
    _is_read = samples.empty();
    if (_is_read) return false;
    alBufferData(buffer, sound.channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 int(samples.size() * sizeof(int16_t)), sound.rate);
    alSourceQueueBuffers(_source, 1, &buffer);
    return true;
}

void Voice::feed(float volume_db, float pitch) {
    if (_opening != _device.opening()) _begin();
    if (!_source) return;
    // At 0 dB the gain is 1 / 8, which the listener's gain of 8 brings back to 1.
    alSourcef(_source, AL_GAIN, std::min(std::pow(10.0f, volume_db / 20) / HEADROOM, 1.0f));
    alSourcef(_source, AL_PITCH, std::clamp(pitch, 0.05f, 8.0f));
    int heard = 0, state = 0;
    alGetSourcei(_source, AL_BUFFERS_PROCESSED, &heard);
    for (; heard > 0 && !_is_read; --heard) {
        uint32_t buffer;
        alSourceUnqueueBuffers(_source, 1, &buffer);
        _fill(buffer);
    }
    alGetSourcei(_source, AL_SOURCE_STATE, &state);
    if (state == AL_INITIAL || (state == AL_STOPPED && !_is_read))
        alSourcePlay(_source); // it begins, or had run dry
}

bool Voice::is_over() const {
    int state = AL_STOPPED;
    // A voice that hasn't begun, or whose device was opened anew, counts as over.
    if (_is_open()) alGetSourcei(_source, AL_SOURCE_STATE, &state);
    return state == AL_STOPPED;
}

bool Voice::fall_silent() {
    if (is_over()) return false;
    alSourcef(_source, AL_GAIN, 0); // which the library never reaches in one leap
    return true;
}
