/*
 * Creates an OpenGL context for an SDL window, and makes and deletes the GL objects that live in
 * it. A DrawingThing refers to its context weakly and makes it current before it touches its name,
 * because a name means something only within its own context. When the context goes first, its
 * things skip the deletion.
 */
#include "engine/drawing/DrawingContext.h"

#include <epoxy/gl.h>

#include <SDL2/SDL.h>

DrawingContext::DrawingContext(void* window)
    : _window(window), _context(SDL_GL_CreateContext(static_cast<SDL_Window*>(window))) {
    // Everything below needs a current context, so a failed creation leaves the defaults and
    // is_valid() is false.
    if (!_context) return;
    int profile = 0;
    SDL_GL_GetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, &profile);
    _is_embedded = profile == SDL_GL_CONTEXT_PROFILE_ES;
    SDL_GL_SetSwapInterval(1);
    // Rows of pixels lie tightly packed: three one-byte pixels take 3 bytes, where GL's default
    // alignment of 4 would expect 4.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

DrawingContext::~DrawingContext() {
    if (_context) SDL_GL_DeleteContext(_context);
}

void DrawingContext::make_current() {
    if (SDL_GL_GetCurrentContext() != _context)
        SDL_GL_MakeCurrent(static_cast<SDL_Window*>(_window), _context);
}

DrawingThing::DrawingThing(const std::shared_ptr<DrawingContext>& context, Kind kind)
    : _context(context), _kind(kind) {
    context->make_current();
    switch (kind) {
    case Kind::TEXTURE:
        glGenTextures(1, &_name);
        break;
    case Kind::BUFFER:
        glGenBuffers(1, &_name);
        break;
    case Kind::VERTICES:
        glGenVertexArrays(1, &_name);
        break;
    case Kind::FRAMEBUFFER:
        glGenFramebuffers(1, &_name);
        break;
    case Kind::RENDERBUFFER:
        glGenRenderbuffers(1, &_name);
        break;
    case Kind::PROGRAM:
        _name = glCreateProgram();
        break;
    }
}

DrawingThing::~DrawingThing() {
    const std::shared_ptr<DrawingContext> context = _context.lock();
    // The name is 0 after default construction or after being moved from.
    if (!context || !_name) return;
    context->make_current();
    switch (_kind) {
    case Kind::TEXTURE:
        glDeleteTextures(1, &_name);
        break;
    case Kind::BUFFER:
        glDeleteBuffers(1, &_name);
        break;
    case Kind::VERTICES:
        glDeleteVertexArrays(1, &_name);
        break;
    case Kind::FRAMEBUFFER:
        glDeleteFramebuffers(1, &_name);
        break;
    case Kind::RENDERBUFFER:
        glDeleteRenderbuffers(1, &_name);
        break;
    case Kind::PROGRAM:
        glDeleteProgram(_name);
        break;
    }
}
