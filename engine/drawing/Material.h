#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/core/Math.h"

class Content;
struct Picture;

// How a surface looks: a shader of content/shaders/ with its parameters. Everything in this world is matte.
//
// Materials below content/ are texts such as
//
//     shader = water
//     environment_tint = 1 1 1
//     picture = art/exported/environment/ripples
//
// Instance::own<Material>(path) gives the game's own copy, which all its nodes share and which may be
// changed.
struct Material {
    std::string shader = "lit"; // "lit" by the sun, or "flat", which shows colour and picture as they are
    Color color;
    std::shared_ptr<const Picture> picture;
    std::shared_ptr<const Picture> detail; // a second one for shaders that ask for it, made of tiles
    bool is_smooth = false;                // the picture is finer than the world's pixels
    bool is_tiled = true;                  // the picture repeats
    bool has_heights = false;              // the picture's red tells heights
    bool is_see_through = false;           // blended, drawn after everything solid
    bool is_two_sided = false;
    std::map<std::string, Vec4> parameters; // by the shader's own names

    static std::shared_ptr<const Material> load(Content& content, const std::string& path);

    void set(const std::string& name, float value) { parameters[name] = Vec4(value, 0, 0, 0); }
    void set(const std::string& name, Vec3 value) { parameters[name] = Vec4(value, 0); }
    void set(const std::string& name, const Color& value) {
        parameters[name] = {value.r, value.g, value.b, value.a};
    }
    Vec4 get(const std::string& name) const {
        const auto found = parameters.find(name);
        return found == parameters.end() ? Vec4(0) : found->second;
    }
};
