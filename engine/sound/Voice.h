#pragma once

#include <array>
#include <cstdint>

#include "engine/sound/SoundReader.h"

class SoundDevice;

// One sound on its way to the loudspeaker. It is read a little ahead, so that a slow frame isn't heard.
class Voice {
public:
    static constexpr float HEADROOM = 8; // how much louder than recorded a sound can be

    Voice(const SoundDevice& device, SoundReader reader) : _device(device), _reader(std::move(reader)) {}
    ~Voice();
    Voice(const Voice&) = delete;
    Voice& operator=(const Voice&) = delete;

    // Sends on what is due, from now on so loud and high.
    void feed(float volume_db, float pitch);
    // Whether everything that was sent on has been heard.
    bool is_over() const;
    // Within a few milliseconds. False when it was silent already.
    bool fall_silent();

private:
    static constexpr size_t BUFFERS = 6;
    bool _is_open() const; // and nobody has opened the device anew
    void _begin();
    bool _fill(uint32_t buffer);

    const SoundDevice& _device;
    SoundReader _reader;
    int _opening = -1; // of the device that it began on
    uint32_t _source = 0;
    std::array<uint32_t, BUFFERS> _buffers{};
    bool _is_read = false; // to its end
};
