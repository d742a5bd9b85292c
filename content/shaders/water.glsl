// The sea and the pond.
#include "light"

PASSED vec3 point;

#ifdef VERTEX
void main() {
    point = (placed() * vec4(vertex_position, 1.0)).xyz;
    gl_Position = camera * vec4(point, 1.0);
}
#endif

#ifdef FRAGMENT
uniform vec4 environment_tint, environment_brightness;
out vec4 result;

void main() {
    vec3 light = vec3(0.03, 0.25, 0.35) * environment_tint.rgb * environment_brightness.x;
    result = vec4(through_air(light, distance(point, eye)), 1.0);
}
#endif
