#pragma once

#include <array>
#include <cstdint>

#include "engine/sound/SoundReader.h"

// One sound on its way to the loudspeaker. It is read a little ahead, so that a slow frame isn't heard.
class Voice {
public:
    static constexpr float HEADROOM = 8; // how much louder than recorded a sound can be

    explicit Voice(SoundReader reader) : _reader(std::move(reader)) {}
    ~Voice();
    Voice(const Voice&) = delete;
    Voice& operator=(const Voice&) = delete;

    // Sends on what is due, from now on so loud and high.
    void feed(float volume_db, float pitch);
    // Whether everything has been heard.
    bool is_over() const;

private:
    static constexpr size_t BUFFERS = 6;
    void _begin();
    bool _fill(uint32_t buffer);

    SoundReader _reader;
    uint32_t _source = 0;
    std::array<uint32_t, BUFFERS> _buffers{};
    bool _has_begun = false, _is_read = false; // to its end
};
