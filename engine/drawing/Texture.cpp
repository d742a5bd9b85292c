/*
 * Makes textures from pictures or empty ones, with filters, edges and smaller versions that follow
 * from the look. The constructor for pictures first runs the one for sizes, then fills what that
 * has set up. Both and write() work in one slot kept for writing, while bind() serves drawing.
 */
#include "engine/drawing/Texture.h"

#include <epoxy/gl.h>

#include "engine/drawing/Window.h"

namespace {

// No shader reads there, so writing disturbs nothing that is set up for drawing.
constexpr int WRITING_SLOT = 7;

void fill_level(int level, Vec2i size, const uint8_t* pixels) {
    glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, size.x, size.y, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

// Software drivers mix bytes into bytes, which would leave steps between the pixels.
void fill_heights(const Picture& picture) {
    // Each pixel has four bytes and only the first, red, counts: 128 becomes 128 / 255, about
    // 0.502.
    const std::vector<uint8_t>& pixels = picture.pixels();
    std::vector<float> heights(pixels.size() / 4);
    for (size_t i = 0; i < heights.size(); ++i) heights[i] = float(pixels[i * 4]) / 255;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_R16F, picture.size.x, picture.size.y, 0, GL_RED, GL_FLOAT,
                 heights.data());
}

} // namespace

Texture::Texture(Window& window, Vec2i size, Look look)
    : _context(window.context()), _texture(window.context(), DrawingThing::Kind::TEXTURE), _size(size) {
    // What follows goes to the bound texture. It stays bound afterwards, and Target's constructor
    // relies on that when it lays out the bytes anew.
    bind(WRITING_SLOT);
    // Null reserves the room and leaves the pixels undefined until something is written or drawn.
    fill_level(0, size, nullptr);
    const bool repeats = look == Look::TILES || look == Look::SOFT_TILES;
    const bool is_smooth = look != Look::PIXELS && look != Look::TILES;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, is_smooth ? GL_LINEAR : GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, is_smooth ? GL_LINEAR : GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE);
}

Texture::Texture(Window& window, const Picture& picture, Look look) : Texture(window, picture.size, look) {
    if (look == Look::HEIGHTS)
        fill_heights(picture);
    else
        fill_level(0, picture.size, picture.pixels().data());
    if (look == Look::PIXELS || look == Look::SMOOTH || look == Look::HEIGHTS) return;
    Picture smaller = picture;
    int level = 0;
    // Ends only at exactly one by one pixel. A picture of 256 by 256 gets the levels 1 to 8
    // besides its own.
    while (smaller.size != Vec2i(1)) {
        smaller = smaller.halved();
        fill_level(++level, smaller.size, smaller.pixels().data());
    }
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, level);
    // Replaces the filter from the other constructor, which reads level 0 alone and would leave
    // the smaller pictures unused.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                    look == Look::TILES ? GL_NEAREST_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_NEAREST);
}

void Texture::write(Vec2i corner, const Picture& part) {
    _context->make_current();
    bind(WRITING_SLOT);
    glTexSubImage2D(GL_TEXTURE_2D, 0, corner.x, corner.y, part.size.x, part.size.y, GL_RGBA, GL_UNSIGNED_BYTE,
                    part.pixels().data());
}

void Texture::bind(int slot) const {
    glActiveTexture(GLenum(GL_TEXTURE0 + slot));
    glBindTexture(GL_TEXTURE_2D, _texture.name());
}
