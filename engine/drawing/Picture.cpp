/*
 * Turns PNG bytes into pixels and back with stb, and computes smaller pictures. One made by
 * from_png() keeps its file bytes, so pack() can drop the pixels and the next read brings them
 * back through _unpack() and decode(). Access that may change the pixels clears those bytes; from
 * then on the pixels are the only copy and pack() leaves them. A reference to the pixels does not
 * outlast a pack().
 */
#include "engine/drawing/Picture.h"

#include <fstream>

#include "engine/core/Content.h"

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#pragma GCC diagnostic ignored "-Wmissing-field-initializers"
#define STB_IMAGE_STATIC
#define STB_IMAGE_IMPLEMENTATION
#define STBI_ONLY_PNG
#define STBI_NO_STDIO
#include <stb_image.h>
#define STB_IMAGE_WRITE_STATIC
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STBI_WRITE_NO_STDIO
#include <stb_image_write.h>
#pragma GCC diagnostic pop

namespace {

const stbi_uc* start_of(std::string_view png) { return reinterpret_cast<const stbi_uc*>(png.data()); }

// Reads only the header, without decoding. stb takes the length as an int, hence the limit.
std::optional<Vec2i> size_of(std::string_view png) {
    Vec2i size;
    int channels = 0;
    const bool is_picture = png.size() <= INT_MAX && stbi_info_from_memory(start_of(png), int(png.size()),
                                                                           &size.x, &size.y, &channels);
    return is_picture ? std::optional(size) : std::nullopt;
}

} // namespace

std::shared_ptr<const Picture> Picture::load(Content& content, const std::string& path) {
    std::optional<std::string> bytes = content.read(path + ".png");
    return bytes ? from_png(std::move(*bytes)) : nullptr;
}

// Only the header is checked here, so null means that it could not be read. Files above 30'000
// bytes are unpacked at once, smaller ones when first read.
std::shared_ptr<const Picture> Picture::from_png(std::string bytes) {
    constexpr size_t READ_IN_NO_TIME = 30'000;
    const std::optional<Vec2i> size = size_of(bytes);
    if (!size) return nullptr;
    auto picture = std::make_shared<Picture>();
    picture->size = *size;
    picture->_png = std::move(bytes);
    if (picture->_png.size() > READ_IN_NO_TIME) picture->_unpack(); // others may never be seen
    return picture;
}

void Picture::pack() const {
    if (!_png.empty()) _pixels = std::vector<uint8_t>(); // "{}" would keep the room
}

void Picture::_unpack() const {
    // When decoding fails, the picture becomes fully transparent at its known size, so that at()
    // still finds its pixels.
    if (!_png.empty()) _pixels = decode(_png).value_or(Picture(size))._pixels;
}

std::optional<Picture> Picture::decode(std::string_view bytes, int64_t most_pixels) {
    const std::optional<Vec2i> size = size_of(bytes);
    // Checked before stb takes memory for the pixels, and in 64 bits, as the product may not fit
    // an int. By default 8192 x 8192 just passes.
    if (!size || int64_t(size->x) * size->y > most_pixels) return {};
    int width = 0, height = 0, channels = 0;
    // The 4 asks for red, green, blue and alpha, whatever the file has.
    stbi_uc* decoded =
        stbi_load_from_memory(start_of(bytes), int(bytes.size()), &width, &height, &channels, 4);
    if (!decoded) return {};
    Picture picture;
    picture.size = *size;
    picture._pixels.assign(decoded, decoded + size_t(width) * size_t(height) * 4);
    stbi_image_free(decoded);
    return picture;
}

std::string Picture::to_png() const {
    std::string png;
    // stb may hand over the file in several pieces, so each is appended.
    const auto append = [](void* out, void* data, int size) {
        static_cast<std::string*>(out)->append(static_cast<const char*>(data), size_t(size));
    };
    stbi_write_png_to_func(append, &png, size.x, size.y, 4, pixels().data(), size.x * 4);
    return png;
}

bool Picture::save_png(const std::filesystem::path& file) const {
    std::ofstream out(file, std::ios::binary);
    out << to_png();
    // Flushed before asking, so that false also covers what fails only when the buffer is written.
    return bool(out.flush());
}

Color Picture::color(int x, int y) const {
    const uint8_t* pixel = at(x, y);
    return {pixel[0] / 255.0f, pixel[1] / 255.0f, pixel[2] / 255.0f, pixel[3] / 255.0f};
}

bool Picture::operator==(const Picture& other) const {
    // Pixels decide, not the version or the file bytes; packed pictures of equal size are unpacked
    // for this.
    return size == other.size && pixels() == other.pixels();
}

Picture Picture::halved() const {
    // A side of 1 stays 1, and `last` then makes both corners the same pixel. Of 5 columns the
    // fifth is not used.
    Picture half(glm::max(size / 2, Vec2i(1)));
    const Vec2i last = size - 1;
    for (int y = 0; y < half.size.y; ++y)
        for (int x = 0; x < half.size.x; ++x) {
            const int left = x * 2, top = y * 2, right = std::min(left + 1, last.x),
                      bottom = std::min(top + 1, last.y);
            const uint8_t* corners[] = {at(left, top), at(right, top), at(left, bottom), at(right, bottom)};
            uint8_t* const mean = half.at(x, y);
            for (int channel = 0; channel < 4; ++channel) {
                // Starting at 2 rounds to the nearest: 10, 10, 11 and 11 give 44 / 4 = 11.
                int sum = 2;
                for (const uint8_t* corner : corners) sum += corner[channel];
                mean[channel] = uint8_t(sum / 4);
            }
        }
    return half;
}

Picture Picture::without_margins(int kept) const {
    Vec2i least = size, most(0);
    for (int y = 0; y < size.y; ++y)
        for (int x = 0; x < size.x; ++x) {
            if (at(x, y)[3] == 0) continue;
            least = glm::min(least, Vec2i(x, y));
            // One past the last visible pixel, so a most.x of 0 means that none was found.
            most = glm::max(most, Vec2i(x, y) + 1);
        }
    if (most.x == 0) return *this;
    least = glm::max(least - kept, Vec2i(0));
    most = glm::min(most + kept, size);
    Picture cut(most - least);
    for (int y = 0; y < cut.size.y; ++y)
        std::copy_n(at(least.x, least.y + y), size_t(cut.size.x) * 4, cut.at(0, y));
    // Reading has unpacked this picture; its pixels are dropped again if they can come back from
    // the file.
    pack();
    return cut;
}
