/*
 * Draws the depths that the sun sees into a square texture, which shaders later compare with.
 * begin() sets the view and clears the map, use_shader() hands over that view and to_texture()
 * derives places on the map from it, so both need begin() first.
 */
#include "engine/drawing/SunMap.h"

#include <epoxy/gl.h>

#include <glm/gtc/matrix_transform.hpp>

#include "engine/drawing/Window.h"

SunMap::SunMap(Window& window)
    : _context(window.context()), _texture(_context, DrawingThing::Kind::TEXTURE),
      _framebuffer(_context, DrawingThing::Kind::FRAMEBUFFER), _shader(window, "shadow") {
    bind(0);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_DEPTH_COMPONENT16, SIZE, SIZE, 0, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT,
                 nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    // A shader reads the outcome of the comparison below instead of a depth.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer.name());
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, _texture.name(), 0);
    const GLenum none = GL_NONE;
    // Desktop GL calls a framebuffer incomplete if its draw or read buffer names a missing colour
    // attachment.
    glDrawBuffers(1, &none);
    glReadBuffer(GL_NONE);
}

void SunMap::begin(Vec3 to_sun, Vec3 center, float radius) {
    _to_sun = to_sun;
    // lookAt() needs an up that isn't parallel to the view, as UP nearly is below a high sun.
    const Vec3 up = std::abs(to_sun.y) > 0.99f ? FORWARD : UP;
    _view = glm::ortho(-radius, radius, -radius, radius, -radius * 2, radius * 2) *
            glm::lookAt(center, center - to_sun, up);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer.name());
    glViewport(0, 0, SIZE, SIZE);
    // glClear() leaves depths alone while their mask is off.
    glDepthMask(true);
    glClear(GL_DEPTH_BUFFER_BIT);
}

Shader& SunMap::use_shader() {
    _shader.use();
    _shader.set("camera", _view);
    return _shader;
}

void SunMap::bind(int slot) const {
    glActiveTexture(GLenum(GL_TEXTURE0 + slot));
    glBindTexture(GL_TEXTURE_2D, _texture.name());
}

Mat4 SunMap::to_texture() const {
    return glm::translate(Mat4(1), Vec3(0.5f)) * glm::scale(Mat4(1), Vec3(0.5f)) * _view;
}
