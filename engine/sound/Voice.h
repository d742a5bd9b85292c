#pragma once

#include <array>
#include <cstdint>

#include "engine/sound/SoundReader.h"

// One sound on its way to the loudspeaker. It is read a little ahead, so that a slow frame isn't heard.
class Voice {
public:
    static constexpr float HEADROOM = 8; // how much louder than recorded a sound can be

    Voice(SoundReader reader, float pitch);
    ~Voice();
    Voice(const Voice&) = delete;
    Voice& operator=(const Voice&) = delete;

    void set_volume_db(float volume);
    void set_pitch(float pitch);
    // Sends on what is due.
    void feed();
    // Whether everything has been heard.
    bool is_over() const;

private:
    static constexpr size_t BUFFERS = 6;
    bool _fill(uint32_t buffer);

    SoundReader _reader;
    uint32_t _source = 0;
    std::array<uint32_t, BUFFERS> _buffers{};
    bool _is_read = false; // to its end
};
