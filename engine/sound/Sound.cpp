/*
 * Loads a recording by its path without an ending, looking for ".wav" first and ".ogg" second.
 * Samples of the former are cut out of the file at once, while the latter is kept whole and only
 * measured. A ".wav" that exists but can't be read ends in the error, without a look at the
 * ".ogg".
 */
#include "engine/sound/Sound.h"

#include "engine/core/Content.h"
#include "engine/sound/SoundReader.h"

namespace {

// Lowest byte first; bytes beyond the end count as 0.
uint32_t number(std::string_view bytes, size_t at, size_t size) {
    uint32_t result = 0;
    for (size_t i = 0; i < size && at + i < bytes.size(); ++i)
        result |= uint32_t(uint8_t(bytes[at + i])) << 8 * i;
    return result;
}

bool read_wav(std::string_view file, Sound& sound) {
    if (!file.starts_with("RIFF") || file.substr(8, 4) != "WAVE") return false;
    for (size_t at = 12; at + 8 <= file.size();) {
        const std::string_view name = file.substr(at, 4);
        const size_t size = number(file, at + 4, 4);
        at += 8;
        if (name == "fmt ") {
            if (number(file, at, 2) != 1 || number(file, at + 14, 2) != 16) return false;
            sound.channels = int(number(file, at + 2, 2));
            sound.rate = int(number(file, at + 4, 4));
        } else if (name == "data" && sound.channels > 0) {
            // Cut short when the file ends early, so frames are counted from what is really there.
            sound.data = file.substr(at, size);
            sound.frames = int64_t(sound.data.size()) / (2 * sound.channels);
        }
        // Chunks start at even places: one of 5 bytes takes up 6.
        at += size + size % 2;
    }
    return sound.rate > 0 && sound.channels <= 2 && sound.frames > 0;
}

} // namespace

std::shared_ptr<const Sound> Sound::load(Content& content, const std::string& path) {
    auto sound = std::make_shared<Sound>();
    if (const auto wav = content.read(path + ".wav")) {
        sound->is_wav = true;
        if (read_wav(*wav, *sound)) return sound;
    } else if (auto ogg = content.read(path + ".ogg")) {
        sound->data = std::move(*ogg);
        SoundReader::describe(*sound);
        if (sound->frames > 0) return sound;
    }
    content.log().error("There is no sound %s", path);
    return nullptr;
}
