// Two beams that turn around a lighthouse: wedges that fade in flat steps.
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
    float far = abs(from_middle.x);
    if (abs(from_middle.y) > far * 0.9 + 0.1) discard;
    result = vec4(1.0, 0.88, 0.62, color.a * (far < 0.35 ? 0.30 : far < 0.68 ? 0.18 : 0.08));
}
#endif
