#pragma once

#include <span>
#include <vector>

#include "engine/drawing/DrawingContext.h"

class Window;

// Points on the graphics card, and the triangles or lines between them.
//
//     struct Corner { Vec2 place, texture_place; uint8_t color[4]; };
//     Vertices corners(window, {{2}, {2}, {4, Vertices::BYTES}});
//     corners.write<Corner>(list);
//     shader.use();
//     corners.draw(Vertices::TRIANGLES, 0, list.size());
class Vertices {
public:
    enum Type { REALS, BYTES }; // a byte reaches the shader as 0 to 1
    enum Shape { TRIANGLES, LINES };

    // How many numbers of what type each input of the shader takes, by its location from 0, packed one after
    // another.
    struct Input {
        int count;
        Type type = REALS;
    };

    Vertices(Window& window, std::vector<Input> inputs);

    template <class Vertex>
    void write(std::span<const Vertex> vertices) {
        _write_vertices(vertices.data(), vertices.size_bytes(), sizeof(Vertex));
    }
    template <class Vertex>
    void write(const std::vector<Vertex>& vertices) {
        write(std::span<const Vertex>(vertices));
    }
    // With these, draw() counts indices instead of vertices.
    void write_indices(std::span<const uint32_t> indices);

    void draw(Shape shape, size_t first, size_t count) const;

private:
    void _write_vertices(const void* data, size_t bytes, size_t stride);

    std::shared_ptr<DrawingContext> _context;
    DrawingThing _array, _buffer, _index_buffer;
    std::vector<Input> _inputs;
    size_t _stride = 0;
};
