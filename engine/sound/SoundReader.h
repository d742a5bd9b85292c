#pragma once

#include <memory>
#include <vector>

#include "engine/sound/Sound.h"

// Reads a sound piece by piece, once or round and round between two of its frames.
class SoundReader {
public:
    SoundReader(std::shared_ptr<const Sound> sound, bool loops, int64_t loop_begin, int64_t loop_end);
    SoundReader(SoundReader&&) noexcept;
    ~SoundReader();

    // The next frames; fewer only at the end.
    std::vector<int16_t> read(size_t frames);
    const Sound& sound() const { return *_sound; }

    // Fills in rate, channels and length of a packed sound.
    static void describe(Sound& sound);

private:
    struct Unpacker;
    size_t _read_on(int16_t* out, size_t frames);
    void _go_to(int64_t frame);

    std::shared_ptr<const Sound> _sound;
    std::unique_ptr<Unpacker> _unpacker; // of a packed sound
    bool _loops;
    int64_t _loop_begin, _loop_end, _frame = 0;
};
