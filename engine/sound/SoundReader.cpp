/*
 * Hands out 16-bit samples from a sound, straight from memory for a wav and through vorbisfile for
 * a packed one. The reader holds the sound and its own position, so several readers can share one
 * recording. Reading runs up to the end or the loop's end, and a loop then jumps back and goes on
 * filling the same request.
 */
#include "engine/sound/SoundReader.h"

#include <vorbis/vorbisfile.h>

// Lets vorbisfile read from memory as if from a file. The library keeps the address of this
// object, so it must not move; the reader holds it by pointer and can itself be moved. The data is
// only referred to and has to outlive it.
struct SoundReader::Unpacker {
    explicit Unpacker(const std::string& data) : data(data) {
        const ov_callbacks callbacks{
            [](void* to, size_t size, size_t count, void* self) -> size_t {
                Unpacker& from = *static_cast<Unpacker*>(self);
                // Only whole items are handed over, as fread does, and a size of 0 must not
                // divide.
                count = size ? std::min(count, (from.data.size() - from.at) / size) : 0;
                std::memcpy(to, from.data.data() + from.at, size * count);
                from.at += size * count;
                return count;
            },
            [](void* self, ogg_int64_t offset, int whence) {
                Unpacker& from = *static_cast<Unpacker*>(self);
                const int64_t start = whence == SEEK_SET   ? 0
                                      : whence == SEEK_CUR ? int64_t(from.at)
                                                           : int64_t(from.data.size());
                if (start + offset < 0 || start + offset > int64_t(from.data.size())) return -1;
                from.at = size_t(start + offset);
                return 0;
            },
            nullptr, [](void* self) { return long(static_cast<Unpacker*>(self)->at); }};
        is_open = ov_open_callbacks(this, &file, nullptr, 0, callbacks) == 0;
    }
    ~Unpacker() {
        if (is_open) ov_clear(&file);
    }

    const std::string& data;
    size_t at = 0;
    OggVorbis_File file{};
    bool is_open;
};

SoundReader::SoundReader(std::shared_ptr<const Sound> sound, bool loops, int64_t loop_begin, int64_t loop_end)
    : _sound(std::move(sound)), _loops(loops),
      _loop_begin(std::clamp<int64_t>(loop_begin, 0, _sound->frames - 1)),
      _loop_end(std::min(loop_end, _sound->frames)) {
    // The defaults 0 and 0 end up here and loop the whole sound.
    if (_loop_end <= _loop_begin) _loop_begin = 0, _loop_end = _sound->frames;
    if (!_sound->is_wav) _unpacker = std::make_unique<Unpacker>(_sound->data);
}

SoundReader::SoundReader(SoundReader&&) noexcept = default;
SoundReader::~SoundReader() = default;

void SoundReader::describe(Sound& sound) {
    Unpacker unpacker(sound.data);
    if (!unpacker.is_open) return;
    const vorbis_info* info = ov_info(&unpacker.file, -1);
    sound.rate = int(info->rate);
    sound.channels = info->channels;
    // A length of 0 makes loading fail for more than two channels.
    sound.frames = info->channels <= 2 ? ov_pcm_total(&unpacker.file, -1) : 0;
}

std::vector<int16_t> SoundReader::read(size_t frames) {
    std::vector<int16_t> result(frames * size_t(_sound->channels));
    size_t done = 0;
    while (done < frames) {
        const int64_t end = _loops ? _loop_end : _sound->frames;
        const size_t most = std::min(frames - done, size_t(std::max<int64_t>(end - _frame, 0)));
        const size_t got = most ? _read_on(result.data() + done * size_t(_sound->channels), most) : 0;
        done += got;
        _frame += int64_t(got);
        if (got) continue;
        // Looping from 100 to 300, a request for 120 frames at 250 gets 50, jumps to 100 and gets
        // 70 more, ending at 170. Getting nothing at the loop's beginning itself means that
        // another jump wouldn't help.
        if (!_loops || _frame <= _loop_begin) break; // a damaged file must not be read for ever
        _go_to(_loop_begin);
    }
    result.resize(done * size_t(_sound->channels));
    return result;
}

size_t SoundReader::_read_on(int16_t* out, size_t frames) {
    const size_t frame_size = 2 * size_t(_sound->channels);
    if (!_unpacker) {
        std::memcpy(out, _sound->data.data() + size_t(_frame) * frame_size, frames * frame_size);
        return frames;
    }
    int section;
    // Asks for little-endian, signed samples of 2 bytes. It may deliver less than asked, and
    // read() then asks again; errors count as nothing read.
    const long got = _unpacker->is_open ? ov_read(&_unpacker->file, reinterpret_cast<char*>(out),
                                                  int(frames * frame_size), 0, 2, 1, &section)
                                        : 0;
    return got > 0 ? size_t(got) / frame_size : 0;
}

void SoundReader::_go_to(int64_t frame) {
    _frame = frame;
    if (_unpacker) ov_pcm_seek(&_unpacker->file, frame);
}
