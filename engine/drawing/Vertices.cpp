/*
 * Keeps vertices and, if given, indices in buffers, and draws ranges of them. An array object
 * remembers the buffers and the layout of the inputs, so draw() has only to bind that. It expects
 * the right context to be current, while the writing methods see to it themselves.
 */
#include "engine/drawing/Vertices.h"

#include <epoxy/gl.h>

#include "engine/drawing/Window.h"

Vertices::Vertices(Window& window, std::vector<Input> inputs)
    : _context(window.context()), _array(_context, DrawingThing::Kind::VERTICES),
      _buffer(_context, DrawingThing::Kind::BUFFER), _inputs(std::move(inputs)) {}

void Vertices::_write_vertices(const void* data, size_t bytes, size_t stride) {
    _context->make_current();
    glBindVertexArray(_array.name());
    glBindBuffer(GL_ARRAY_BUFFER, _buffer.name());
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(bytes), data, GL_DYNAMIC_DRAW);
    // The array object still knows the layout, unless the stride has changed. It starts at 0, so
    // the first write sets it.
    if (std::exchange(_stride, stride) == stride) return;
    size_t offset = 0;
    for (GLuint place = 0; place < _inputs.size(); ++place) {
        const auto [count, type] = _inputs[place];
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, count, type == REALS ? GL_FLOAT : GL_UNSIGNED_BYTE, type == BYTES,
                              GLsizei(stride), reinterpret_cast<const void*>(offset));
        // Inputs of 2 reals, 2 reals and 4 bytes begin at 0, 8 and 16.
        offset += size_t(count) * (type == REALS ? 4 : 1);
    }
}

void Vertices::write_indices(std::span<const uint32_t> indices) {
    if (!_index_buffer.name()) _index_buffer = DrawingThing(_context, DrawingThing::Kind::BUFFER);
    _context->make_current();
    // The binding of an index buffer belongs to the bound array object, so this must come first.
    glBindVertexArray(_array.name());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _index_buffer.name());
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size_bytes()), indices.data(), GL_DYNAMIC_DRAW);
}

void Vertices::draw(Shape shape, size_t first, size_t count) const {
    if (count == 0) return;
    const GLenum mode = shape == TRIANGLES ? GL_TRIANGLES : GL_LINES;
    glBindVertexArray(_array.name());
    // GL wants the first index as an offset in bytes: 6 becomes 24.
    if (_index_buffer.name())
        glDrawElements(mode, GLsizei(count), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(first * sizeof(uint32_t)));
    else
        glDrawArrays(mode, GLint(first), GLsizei(count));
}
