// What shines in the air: two flat rings around a lamp, or the two beams that turn around a lighthouse, wedges that
// fade in flat steps.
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
uniform vec4 is_beam; // x: 1 for the beams
out vec4 result;

void main() {
    if (is_beam.x > 0.5) {
        float far = abs(from_middle.x);
        if (abs(from_middle.y) > far * 0.9 + 0.1) discard;
        result = vec4(1.0, 0.88, 0.62, color.a * (far < 0.35 ? 0.30 : far < 0.68 ? 0.18 : 0.08));
    } else {
        float far = dot(from_middle, from_middle);
        if (far > 1.0) discard;
        result = vec4(1.0, 0.80, 0.47, color.a * (far < 0.30 ? 0.42 : 0.17));
    }
}
#endif
