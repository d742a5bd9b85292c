#pragma once

#include "engine/drawing/Texture.h"

// A picture that is drawn instead of loaded. As in every picture the top row comes first, so a shader that
// draws into it lets y grow downwards: -1 is the top.
class Target {
public:
    enum class Depth { NONE, WITH_DEPTH };

    Target(Window& window, Vec2i size, Depth depth = Depth::NONE, Texture::Look look = Texture::Look::PIXELS);

    Vec2i size() const { return _texture.size(); }
    const Texture& texture() const { return _texture; }
    // What is drawn from now on goes here.
    void begin();
    void begin(const Color& background, const std::optional<Rect>& part = {}); // cleared
    // Waits for the graphics card: for tools, tests and pictures that are kept, not for every frame.
    Picture read();

private:
    Texture _texture;
    DrawingThing _framebuffer, _depth;
};

// How colours join what is there already. PREMULTIPLIED colours have been multiplied by their alpha.
enum class Blend { NONE, ALPHA, PREMULTIPLIED };
void set_blend(Blend blend);
// Only what lies inside is drawn, in pixels from the upper left of the target. Without one, everything.
void set_clip(const std::optional<Rect>& clip);
