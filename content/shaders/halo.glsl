// The glow around a lamp: two flat rings.
#include "light"

PASSED vec2 from_middle;

#ifdef VERTEX
void main() {
    from_middle = vertex_picture * 2.0 - 1.0;
    gl_Position = camera * (placed() * vec4(vertex_position, 1.0));
}
#endif

#ifdef FRAGMENT
uniform vec4 color;
out vec4 result;

void main() {
    float far = dot(from_middle, from_middle);
    if (far > 1.0) discard;
    result = vec4(1.0, 0.80, 0.47, color.a * (far < 0.30 ? 0.42 : 0.17));
}
#endif
