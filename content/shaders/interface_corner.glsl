// What every shader of the interface begins with: corners in pixels from the upper left.
PASSED vec2 texture_place;
PASSED vec4 color;

#ifdef VERTEX
uniform vec2 target_size;
layout(location = 0) in vec2 corner;
layout(location = 1) in vec2 corner_texture_place;
layout(location = 2) in vec4 corner_color;

void main() {
    texture_place = corner_texture_place;
    color = corner_color;
    gl_Position = vec4(corner / target_size * 2.0 - 1.0, 0.0, 1.0);
}
#endif
