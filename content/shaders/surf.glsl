// Foam on the ribbon along the coast: an edge that breathes, and a line of it that rolls in and fades.
#include "light"

PASSED vec3 point;
PASSED vec2 shore; // metres along the coast; 0 on land to 1 in the water

#ifdef VERTEX
void main() {
    point = (placed() * vec4(vertex_position, 1.0)).xyz;
    shore = vertex_picture;
    gl_Position = camera * vec4(point, 1.0);
}
#endif

#ifdef FRAGMENT
uniform vec4 environment_light;
uniform sampler2D detail;
out vec4 result;

void main() {
    float blob = textureLod(detail, point.xz / 7.0 + time * vec2(0.010, 0.006), 0.0).r - 0.5;
    float fine = textureLod(detail, point.zx / 2.6 - time * vec2(0.008, 0.012), 0.0).r - 0.5;
    float swell = sin(time * 0.9 + shore.x * 0.12);
    float edge = 0.20 + 0.05 * swell + blob * 0.16 + fine * 0.06;

    // Every seven seconds or so another line rolls in.
    float age = fract(time * 0.14 + shore.x * 0.009);
    float line = mix(0.95, edge, sqrt(age)) + blob * 0.22 + fine * 0.08;
    float thick = 0.055 * (1.0 - age * 0.5);
    bool is_line = abs(shore.y - line) < thick && age + fine < 0.92;

    if (shore.y > edge && !is_line) discard;
    vec3 foam = vec3(0.89, 0.97, 0.90) * environment_light.rgb;
    result = vec4(through_air(foam, point - eye), is_line && shore.y > edge ? 0.8 : 1.0);
}
#endif
