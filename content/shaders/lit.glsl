// The ground and everything on it, lit by the sun.
#include "light"

PASSED vec3 point;
PASSED vec3 normal;
PASSED vec2 picture_place;
PASSED vec3 tint;
PASSED vec3 on_sun_map;

#ifdef VERTEX
uniform float wind;

// From 0 to 1 and back, once a turn.
float wave(float turns) {
    float part = abs(fract(turns) * 2.0 - 1.0);
    return part * part * (3.0 - 2.0 * part);
}

// Neighbours sway almost together. What hangs loose moves most; trunks and feet stand still.
vec2 swaying(vec2 at, float loose) {
    float gust = wave(time * 0.22 + dot(at, vec2(0.06, 0.05))) + 0.4 * wave(time * 0.53 + dot(at, vec2(0.2, -0.17)));
    return vec2(0.16, 0.09) * ((gust - 0.7) * wind * loose * (2.0 - loose));
}

void main() {
    mat4 to_world = placed();
    point = (to_world * vec4(vertex_position, 1.0)).xyz;
    point.xz += swaying(point.xz, 1.0 - vertex_color.a);
    normal = mat3(to_world) * vertex_normal;
    picture_place = vertex_picture;
    tint = vertex_color.rgb;
    // Crowns throw no shadow on themselves: theirs begins beyond them.
    float shaded_from = mix(4.0, 0.09, vertex_color.a);
    on_sun_map = (to_sun_map * vec4(point + normal * 0.03 + to_beam * shaded_from, 1.0)).xyz;
    gl_Position = camera * vec4(point, 1.0);
}
#endif

#ifdef FRAGMENT
uniform vec4 color;
uniform sampler2D picture;
uniform sampler2DShadow sun_map;
out vec4 result;

void main() {
    vec4 painted = texture(picture, picture_place) * color;
    float shade = is_shaded == 1 ? texture(sun_map, on_sun_map) : 1.0;
    vec3 light = painted.rgb * painted.rgb * tint * light_on(point, normalize(normal), shade);
    result = vec4(through_air(light, point - eye), painted.a);
}
#endif
