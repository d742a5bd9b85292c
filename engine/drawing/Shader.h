#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Math.h"
#include "engine/drawing/DrawingContext.h"

class Texture;
class Window;

// A program for the graphics card, from content/shaders/NAME.glsl.
//
// One file holds both stages, apart by `#ifdef VERTEX` and `#ifdef FRAGMENT`. The game writes the first
// lines, so that it runs on OpenGL 3.3 and ES 3.0 alike. PASSED stands before what goes from the one stage to
// the other, and a line `#include "light"` brings in content/shaders/light.glsl.
class Shader {
public:
    // Each define is a word that the file can ask for by #ifdef. A fault goes to the log, and nothing is
    // drawn.
    Shader(Window& window, const std::string& name, const std::vector<std::string>& defines = {});
    // The text of such a file, with what it includes.
    static std::string read(Window& window, const std::string& name, int depth = 0);

    bool is_valid() const { return _is_valid; }
    // What is drawn from now on is drawn with this.
    void use();

    // Sets one of the shader's parameters, after use(). One that the shader doesn't have is passed over.
    void set(std::string_view name, int value);
    void set(std::string_view name, float value);
    void set(std::string_view name, Vec2 value);
    void set(std::string_view name, Vec3 value);
    void set(std::string_view name, Vec4 value);
    void set(std::string_view name, const Color& value) {
        set(name, Vec4(value.r, value.g, value.b, value.a));
    }
    void set(std::string_view name, const Mat4& value);
    void set(std::string_view name, std::span<const Vec4> values);
    void set(std::string_view name, std::span<const Mat4> values);
    // Each texture of a shader has a slot of its own, from 0.
    void set(std::string_view name, const Texture& texture, int slot);

private:
    int _place_of(std::string_view name);

    std::shared_ptr<DrawingContext> _context;
    DrawingThing _program;
    std::vector<std::pair<std::string, int>> _places;
    bool _is_valid = false;
};
