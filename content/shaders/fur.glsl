// Animals, in four flat shades that shift in hue. They take no sunlight, only the light of the hour.
#include "light"

PASSED vec3 point;
PASSED vec3 facing; // the normal as the camera sees it
PASSED vec4 marks;  // openness, cream, pink, 0 where the fur is darker, and between where white fur has spots
PASSED vec3 hour;   // the light, the same all over the animal
uniform vec4 color;

#ifdef VERTEX
uniform mat4 eye_turn;

void main() {
    mat4 to_world = placed();
    point = (to_world * vec4(vertex_position, 1.0)).xyz;
    facing = mat3(eye_turn) * (mat3(to_world) * vertex_normal);
    marks = vertex_color;
    hour = light_of_hour + lamp_light((place * vec4(0.0, 1.0, 0.0, 1.0)).xyz, vec3(0.0, 1.0, 0.0), 99.0);
    // Dark fur would be a hole in the night.
    float paleness = dot(color.rgb, vec3(0.3333)), day = dot(hour, vec3(0.3333));
    hour *= 1.0 + 6.0 * max(0.5 - paleness, 0.0) * clamp(1.5 - 2.0 * day, 0.0, 1.0);
    gl_Position = camera * vec4(point, 1.0);
}
#endif

#ifdef FRAGMENT
out vec4 result;

const vec3 LAMP = vec3(-0.4163, 0.7732, 0.4560); // over the left shoulder of who looks

void main() {
    vec3 fur = color.rgb * color.rgb;
    float brightness = dot(fur, vec3(0.3333));
    bool is_green = color.g > color.r * 1.15 && color.g > color.b * 1.15;
    vec3 coat = fur;
    if (brightness < 0.65) coat *= marks.a < 0.2 ? vec3(0.62, 0.60, 0.66) : vec3(1.0);
    else if (marks.a > 0.2 && marks.a < 0.8) coat *= vec3(0.95, 0.70, 0.50); // only white fur has spots
    coat = mix(coat, vec3(1.0, 0.908, 0.704), marks.g * (brightness < 0.5 ? 0.72 : 0.60));
    bool is_cheek = marks.b > 0.05 && marks.b < 0.8;
    coat = mix(coat, vec3(0.886, 0.394, 0.301), is_green && is_cheek ? 0.0 : marks.b * 0.62);

    float far = distance(point, eye);
    float lit = (dot(normalize(facing), LAMP) * 0.5 + 0.5) * marks.r;
    bool is_far = far * pixel > 0.028;
    vec3 shade = vec3(1.0);
    if (lit < 0.40 && !is_far) shade = vec3(0.52, 0.50, 0.64);
    else if (lit < 0.60) shade = vec3(0.80, 0.75, 0.83);
    else if (lit > 0.90 && !is_far) shade = vec3(1.20, 1.17, 1.10);
    vec3 light = coat * shade * hour;
    result = vec4(through_air(light, point - eye), 1.0);
}
#endif
