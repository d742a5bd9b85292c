#pragma once

#include "engine/drawing/DrawingContext.h"
#include "engine/drawing/Picture.h"

class Window;

// A picture on the graphics card. Its first row is the top one: (0, 0) is the upper left corner.
class Texture {
public:
    enum class Look {
        PIXELS, // big square pixels
        SMOOTH,
        FINE,       // smooth, and made to be seen smaller than it is
        TILES,      // square pixels that repeat and grow calm in the distance
        SOFT_TILES, // the same without edges
        HEIGHTS     // its red tells how high something is, exactly between its pixels too
    };

    Texture(Window& window, const Picture& picture, Look look = Look::PIXELS);
    // Empty, to be written or drawn into.
    Texture(Window& window, Vec2i size, Look look = Look::PIXELS);

    Vec2i size() const { return _size; }
    // Replaces a part, beginning at a corner. Only the first picture of FINE and tiles has smaller versions.
    void write(Vec2i corner, const Picture& part);
    void bind(int slot) const;

private:
    friend class Target;

    std::shared_ptr<DrawingContext> _context;
    DrawingThing _texture;
    Vec2i _size;
};
