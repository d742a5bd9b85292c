// What shines in the air: flat rings around a lamp, more of them in fog, or the two beams that turn around a
// lighthouse, tongues that fade in flat steps, or a lamp in the mirror of the sea.
#include "light"

PASSED vec2 from_middle;
uniform vec4 kind; // x: 0 for a lamp's rings, 1 for beams, 2 for what the sea mirrors

// How many times its radius the glow reaches.
float reach() { return kind.x > 0.5 ? 1.0 : 1.0 + 2.4 * haze; }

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
#ifdef LAMPLIT
    if (kind.x > 1.5) {
        // Flat strokes across the view, which come and go.
        float row = floor(from_middle.y * 9.0), chance = fract(sin(row * 12.9898) * 43758.5453);
        float wide = (1.0 - from_middle.y * from_middle.y) * (0.35 + 0.65 * swell(time * (0.15 + 0.2 * chance) + chance));
        if (abs(from_middle.x + chance * 0.4 - 0.2) > wide || fract(from_middle.y * 9.0) > 0.55) discard;
        result = vec4(1.0, 0.76, 0.42, color.a * 0.55 * (1.0 - haze));
        return;
    }
#endif
    if (kind.x > 0.5) {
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
