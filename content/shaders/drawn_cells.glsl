// What people painted on the ground, cell by cell. What is not painted stays free, and so do gaps between the cells.
#include "light"

PASSED vec3 point;
PASSED vec2 place_in_grid; // counted in cells

#ifdef VERTEX
#include "wind"

void main() {
    point = (placed() * vec4(vertex_position, 1.0)).xyz;
    point.xz += swaying(point.xz, 1.0 - vertex_color.a); // with what they lie on
    place_in_grid = vertex_picture;
    gl_Position = camera * vec4(point, 1.0);
}
#endif

#ifdef FRAGMENT
uniform vec4 gap; // x: on each side of a cell, as a share of it
uniform sampler2D picture;
out vec4 result;

void main() {
    ivec2 cell = clamp(ivec2(place_in_grid), ivec2(0), textureSize(picture, 0) - 1);
    vec4 painted = texelFetch(picture, cell, 0);
    if (painted.a < 0.5) discard;
    if (gap.x > 0.0) {
        // Never less than a pixel, or gaps would come and go; and none where cells are only a few pixels large.
        vec2 pixels = fwidth(place_in_grid);
        vec2 from_edge = 0.5 - abs(fract(place_in_grid) - 0.5);
        vec2 wide = max(gap.xx, pixels * 0.5) * step(pixels, vec2(0.3));
        if (any(lessThan(from_edge, wide))) discard;
    }
    result = vec4(through_air(painted.rgb * painted.rgb * light_of_hour, point - eye), 1.0);
}
#endif
