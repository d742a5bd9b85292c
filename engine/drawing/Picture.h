#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"

class Content;

// Pixels in memory: red, green, blue and alpha, a byte each, the top row first.
struct Picture {
    Vec2i size{0, 0};

    Picture() = default;
    explicit Picture(Vec2i size) : size(size), _pixels(size_t(size.x) * size_t(size.y) * 4) {}

    // The PNG file of that name below content/.
    static std::shared_ptr<const Picture> load(Content& content, const std::string& path);
    // Nothing when these bytes are no picture, or one with more pixels than that.
    static std::optional<Picture> decode(std::string_view bytes, int64_t most_pixels = 64 << 20);
    static std::shared_ptr<const Picture> from_png(std::string bytes);

    const std::vector<uint8_t>& pixels() const {
        if (_pixels.empty()) _unpack();
        return _pixels;
    }
    std::vector<uint8_t>& pixels() {
        if (_pixels.empty()) _unpack();
        _png.clear(); // no longer true once they change
        return _pixels;
    }
    // Once the graphics card has the pixels, a picture from a file needs less memory without them. They come
    // back when somebody reads them.
    void pack() const;
    bool is_packed() const { return _pixels.capacity() == 0; }

    std::string to_png() const;
    bool save_png(const std::filesystem::path& file) const;

    uint8_t* at(int x, int y) { return &pixels()[_place(x, y)]; }
    const uint8_t* at(int x, int y) const { return &pixels()[_place(x, y)]; }
    Color color(int x, int y) const;
    // Half as large, each pixel the mean of four.
    Picture halved() const;
    // Cut down to what can be seen, with so many pixels around it. One with nothing to see stays whole.
    Picture without_margins(int kept = 0) const;
    bool operator==(const Picture& other) const;

    // To be called after a change, so that it is seen in the world.
    void changed() { ++version; }
    int version = 0;

private:
    size_t _place(int x, int y) const { return (size_t(y) * size_t(size.x) + size_t(x)) * 4; }
    void _unpack() const;

    mutable std::vector<uint8_t> _pixels; // none while it is packed
    std::string _png;                     // the file that it came from
};
