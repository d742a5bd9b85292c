#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Math.h"

class Content;
struct Material;

struct Bounds {
    Vec3 least{1e30f, 1e30f, 1e30f}, most{-1e30f, -1e30f, -1e30f};

    bool is_empty() const { return least.x > most.x; }
    Vec3 center() const { return (least + most) * 0.5f; }
    Vec3 size() const { return most - least; }
    void add(Vec3 point) {
        least = glm::min(least, point);
        most = glm::max(most, point);
    }
};

// One corner of a triangle.
struct Vertex {
    Vec3 position{0, 0, 0}, normal{0, 1, 0};
    Vec2 texture_place{0, 0}; // (0, 0) is the upper left corner of the picture
    uint8_t color[4] = {255, 255, 255, 255};
    uint8_t bones[4] = {0, 0, 0, 0}, weights[4] = {0, 0, 0, 0}; // the weights of a skinned mesh add up to 255
};

// Triangles, or lines, that share one material.
struct Surface {
    std::string name;
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices; // three for each triangle, two for each line
    std::shared_ptr<const Material> material;
};

// A shape to draw, which everybody may read. Those that come from content/ are shared and never change.
struct Mesh {
    std::vector<Surface> surfaces;
    bool is_skinned = false;
    bool is_lines = false;           // one pixel wide
    std::optional<Vec2> plane;       // its size, when it is a flat plane that looks up
    std::shared_ptr<const Mesh> far; // a simpler shape, for where nobody sees the difference

    static std::shared_ptr<Mesh> make_plane(Vec2 size);
    static std::shared_ptr<Mesh> make_screen(Vec2 size = {1, 1}); // stands upright and looks along +Z
    static std::shared_ptr<Mesh> make_box(Vec3 size);
    static std::shared_ptr<Mesh> make_sphere(float radius);

    // The ".mesh" file of that name below content/, as to_bytes() writes it: positions, places on the
    // picture, indices.
    static std::shared_ptr<const Mesh> load(Content& content, const std::string& path);
    std::string to_bytes() const;

    Bounds bounds() const;
    // All triangles of all surfaces, three corners each.
    std::vector<Vec3> triangles() const;

    // To be called after a change, so that it is seen.
    void changed() { ++version; }
    int version = 0;
};
