#pragma once

#include "engine/core/Math.h"
#include "engine/drawing/Shader.h"

class Window;

// What the sun sees: how far its light reaches before it meets something. Whatever lies farther stands in the
// shade.
class SunMap {
public:
    explicit SunMap(Window& window);

    // What is drawn from now on goes here, as seen against that direction around a point of the world.
    void begin(Vec3 to_sun, Vec3 center, float radius);
    // With which it is drawn there.
    Shader& use_shader();
    void bind(int slot) const;

    const Mat4& view() const { return _view; } // from the world into the picture, from -1 to 1
    Mat4 to_texture() const;                   // from the world to places on the map, from 0 to 1
    // Whether it shows the sun there, or near enough that nobody sees the difference. Long shadows turn
    // faster.
    bool is_of(Vec3 to_sun) const { return 1 - glm::dot(_to_sun, to_sun) < LIKE * to_sun.y * to_sun.y; }

private:
    static constexpr int SIZE = 1024;
    static constexpr float LIKE = 4e-5f; // half a degree

    std::shared_ptr<DrawingContext> _context;
    DrawingThing _texture, _framebuffer;
    Shader _shader;
    Mat4 _view{1};
    Vec3 _to_sun{0, 0, 0};
};
