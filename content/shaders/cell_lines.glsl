// The lines between the cells of a grid on the ground, or a mark on each of its cells.
#include "light"

PASSED vec2 place_in_grid; // counted in cells

#ifdef VERTEX
#include "wind"

void main() {
    place_in_grid = vertex_picture;
    vec4 point = placed() * vec4(vertex_position, 1.0);
    point.xz += swaying(point.xz, 1.0 - vertex_color.a); // with what they lie on
    gl_Position = camera * point;
}
#endif

#ifdef FRAGMENT
uniform vec4 color;
uniform vec4 inside; // the colour between the lines
uniform vec4 rim;    // x: how wide a line is on each side, as a share of a cell; at least half a pixel
uniform vec4 size;   // x: cells across, for the outermost lines
out vec4 result;

void main() {
    vec2 pixels = fwidth(place_in_grid);
    vec2 from_line = abs(fract(place_in_grid + 0.5) - 0.5);
    vec2 from_end = min(place_in_grid, size.xx - place_in_grid);
    vec2 line = max(step(from_line, max(rim.xx, pixels * 0.5)), step(from_end, pixels));
    // Lines that lie too close for the eye become an even veil.
    line = mix(line, min(pixels * 0.6, 0.8), smoothstep(0.25, 0.5, pixels));
    result = mix(inside, color, max(line.x, line.y));
    if (result.a < 0.01) discard;
}
#endif
