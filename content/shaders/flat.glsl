// Flat pictures and colours: as bright all over as the hour is, or by themselves.
#include "light"

PASSED vec3 point;
PASSED vec2 picture_place;
PASSED vec4 tint;

#ifdef VERTEX
void main() {
    point = (placed() * vec4(vertex_position, 1.0)).xyz;
    picture_place = vertex_picture;
    tint = vertex_color;
    gl_Position = camera * vec4(point, 1.0);
}
#endif

#ifdef FRAGMENT
uniform vec4 color;
uniform vec4 glow; // x: 1 for what shines by itself
uniform sampler2D picture;
out vec4 result;

void main() {
    // Black lies around what is painted.
#ifdef SKINNED
    // Faces: finer than the pixels of the world, but with clean edges.
    vec4 painted = texture(picture, picture_place, -0.75);
    painted = vec4(painted.rgb / max(painted.a, 0.01), step(0.5, painted.a));
#else
    vec4 painted = texture(picture, picture_place);
    painted = vec4(painted.rgb / max(painted.a, 0.01), painted.a) * tint;
#endif
    painted *= color;
    if (painted.a < 0.02) discard;
    vec3 light = painted.rgb * painted.rgb * mix(light_of_hour, vec3(1.0), glow.x);
#ifdef SKINNED
    result = vec4(through_air(light, point - eye), painted.a);
#else
    result = vec4(through_even_air(light, point - eye), painted.a);
#endif
}
#endif
