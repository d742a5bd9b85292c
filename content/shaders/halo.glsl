// What shines in the air: flat rings around a lamp, more of them in fog, or the two beams that turn around a
// lighthouse, tongues that fade in flat steps.
#include "light"

PASSED vec2 from_middle;
uniform vec4 is_beam; // x: 1 for the beams

// How many times its radius the glow reaches.
float reach() { return is_beam.x > 0.5 ? 1.0 : 1.0 + 2.4 * haze; }

#ifdef VERTEX
void main() {
    from_middle = (vertex_picture * 2.0 - 1.0) * reach();
    gl_Position = camera * (placed() * vec4(vertex_position * reach(), 1.0));
}
#endif

#ifdef FRAGMENT
uniform vec4 color;
out vec4 result;

void main() {
    if (is_beam.x > 0.5) {
        float far = abs(from_middle.x), aside = from_middle.y / (far * 0.9 + 0.1);
        float shine = floor((1.0 - far) * (1.0 - aside * aside) * 6.0 + 0.4) / 6.0;
        if (shine <= 0.0) discard;
        result = vec4(1.0, 0.88, 0.62, color.a * shine * (0.34 + 0.2 * haze));
    } else {
        float far = length(from_middle);
        if (far > reach()) discard;
        result = vec4(1.0, 0.80, 0.47, color.a * (far < 0.55 ? 0.42 : far < 1.0 ? 0.17 : far < 1.7 ? 0.10 : 0.05));
    }
}
#endif
