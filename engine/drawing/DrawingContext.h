#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

// One game's OpenGL context. Several games share a process but no context.
class DrawingContext {
public:
    // window is an SDL_Window. Check is_valid() before anything else.
    explicit DrawingContext(void* window);
    ~DrawingContext();
    DrawingContext(const DrawingContext&) = delete;
    DrawingContext& operator=(const DrawingContext&) = delete;

    bool is_valid() const { return _context != nullptr; }
    // True for OpenGL ES, which handhelds have.
    bool is_embedded() const { return _is_embedded; }
    void make_current();

private:
    friend class DrawingThing;

    void* _window;
    void* _context = nullptr;
    bool _is_embedded = false;
};

// The name of a texture, buffer or the like within its context. Such a thing may be dropped at any time,
// whatever context is current then; it is also fine to drop it after its window.
class DrawingThing {
public:
    enum class Kind { TEXTURE, BUFFER, VERTICES, FRAMEBUFFER, RENDERBUFFER, PROGRAM };

    DrawingThing() = default;
    // Makes the context current and the thing in it.
    DrawingThing(const std::shared_ptr<DrawingContext>& context, Kind kind);
    DrawingThing(DrawingThing&& other) noexcept
        : _context(std::move(other._context)), _kind(other._kind), _name(std::exchange(other._name, 0)) {}
    DrawingThing& operator=(DrawingThing&& other) noexcept {
        std::swap(_context, other._context);
        std::swap(_kind, other._kind);
        std::swap(_name, other._name);
        return *this;
    }
    ~DrawingThing();

    uint32_t name() const { return _name; }

private:
    std::weak_ptr<DrawingContext> _context;
    Kind _kind = Kind::TEXTURE;
    uint32_t _name = 0;
};
