/*
 * Lets a texture be drawn into, with a depth buffer if wanted, and holds the helpers that set
 * blending and clipping for whatever is bound. Each begin() makes the target the place for all
 * drawing that follows, until another framebuffer is bound. read() does so too.
 */
#include "engine/drawing/Target.h"

#include <epoxy/gl.h>

#include "engine/drawing/Window.h"

Target::Target(Window& window, Vec2i size, Depth depth, Texture::Look look)
    : _texture(window, size, look), _framebuffer(window.context(), DrawingThing::Kind::FRAMEBUFFER) {
    // With its bytes in the window's order, a software driver enlarges the world into the window in a third
    // of the time.
    if (depth == Depth::WITH_DEPTH && !window.context()->is_embedded())
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, size.x, size.y, 0, GL_BGRA, GL_UNSIGNED_BYTE, nullptr);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer.name());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture._texture.name(), 0);
    // _depth stays without a name, by which begin() knows that there is no depth to clear.
    if (depth == Depth::NONE) return;
    _depth = DrawingThing(window.context(), DrawingThing::Kind::RENDERBUFFER);
    glBindRenderbuffer(GL_RENDERBUFFER, _depth.name());
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH_COMPONENT24, size.x, size.y);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, _depth.name());
}

void Target::begin() {
    _texture._context->make_current();
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer.name());
    glViewport(0, 0, size().x, size().y);
    set_clip(std::nullopt);
}

void Target::begin(const Color& background, const std::optional<Rect>& part) {
    begin();
    // Comes before glClear(), which obeys the scissor: only the part is cleared.
    set_clip(part);
    glClearColor(background.r, background.g, background.b, background.a);
    glDepthMask(true);
    glClear(_depth.name() ? GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT);
}

Picture Target::read() {
    begin();
    Picture picture(size());
    glReadPixels(0, 0, size().x, size().y, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels().data());
    return picture;
}

void set_blend(Blend blend) {
    if (blend == Blend::NONE) return glDisable(GL_BLEND);
    glEnable(GL_BLEND);
    // Alpha has factors of its own, so that it adds up as coverage: half over half gives 0.5 + 0.5
    // * 0.5 = 0.75.
    glBlendFuncSeparate(blend == Blend::ALPHA ? GL_SRC_ALPHA : GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ONE,
                        GL_ONE_MINUS_SRC_ALPHA);
}

void set_clip(const std::optional<Rect>& clip) {
    if (!clip) return glDisable(GL_SCISSOR_TEST);
    glEnable(GL_SCISSOR_TEST);
    // Rounding both corners instead of the size lets neighbours meet: one ends at 1.6 and the next
    // begins there, both at pixel 2.
    const Vec2i corner = glm::round(clip->position), end = glm::round(clip->end());
    // GL refuses a negative size and would keep the old clip.
    glScissor(corner.x, corner.y, std::max(end.x - corner.x, 0), std::max(end.y - corner.y, 0));
}
