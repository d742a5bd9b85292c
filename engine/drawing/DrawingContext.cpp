#include "engine/drawing/DrawingContext.h"

#include <epoxy/gl.h>

#include <SDL2/SDL.h>

DrawingContext::DrawingContext(void* window) : _window(window) {
    struct Version {
        int profile, major, minor;
    };
    for (const Version& version :
         {Version{SDL_GL_CONTEXT_PROFILE_CORE, 3, 3}, Version{SDL_GL_CONTEXT_PROFILE_ES, 3, 0}}) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, version.profile);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, version.major);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, version.minor);
        _context = SDL_GL_CreateContext(static_cast<SDL_Window*>(window));
        _is_embedded = version.profile == SDL_GL_CONTEXT_PROFILE_ES;
        if (_context) break;
    }
    if (!_context) return;
    SDL_GL_SetSwapInterval(1);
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
