// The ground and everything on it, lit by the sun. There are fewer corners than pixels, so what changes little between
// them is worked out there.
#include "light"

PASSED vec3 point;
PASSED vec3 normal;
PASSED vec2 picture_place;
PASSED vec4 tint;    // its alpha is below 1 on what the wind moves
PASSED vec3 on_sun_map;
PASSED vec3 around;  // the light without the sun's
PASSED float turned; // towards the sun
PASSED vec4 veil;    // of air

#ifdef WET
// What is wet is darker, and where it lies open to the sky it shines of it.
vec4 behind_wetness(vec4 veil, float look_down, float still) {
    float away = 1.0 + look_down, left = 1.0 - veil.a;
    float shine = 0.3 * rain * away * away * away * step(0.8, normal.y) * step(0.99, still);
    return vec4(veil.rgb + sky_horizon * (shine * left), 1.0 - left * (1.0 - 0.25 * rain) * (1.0 - shine));
}
#endif

#ifdef VERTEX
#include "wind"

void main() {
    mat4 to_world = placed();
    point = (to_world * vec4(vertex_position, 1.0)).xyz;
    point.xz += swaying(point.xz, 1.0 - vertex_color.a);
    normal = normalize(mat3(to_world) * vertex_normal);
    around = light_around(normal);
#if defined(LAMPLIT) && !defined(BROAD)
    around += lamp_light(point, normal, 99.0);
#endif
    turned = dot(normal, to_beam);
    veil = veil_before(point - eye);
#ifdef WET
    veil = behind_wetness(veil, normalize(point - eye).y, vertex_color.a);
#endif
    picture_place = vertex_picture;
    tint = vertex_color;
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

// Where a drop bursts just now, one in each square at a time and each time elsewhere.
float burst(vec2 at, float size) {
    vec2 square = floor(at);
    float turns = time * 1.6 + dot(square, vec2(0.754, 0.569)), turn = floor(turns);
    vec2 drop = 0.1 + 0.8 * fract((square.yx + turn) * vec2(0.618, 0.382) + turn * 0.27);
    return step(distance(at - square, drop), size) * step(turns - turn, 0.2);
}

void main() {
    vec4 painted = texture(picture, picture_place) * color;
    float shade = is_shaded == 1 ? texture(sun_map, on_sun_map) : 1.0;
    vec3 light = around + sunlight(turned) * shade;
#if defined(LAMPLIT) && defined(BROAD)
    light += lamp_light(point, normalize(normal), 16.0);
#endif
    light *= painted.rgb * painted.rgb * tint.rgb;
#if defined(WET) && defined(BROAD)
    float size = max(0.08, distance(point, eye) * pixel * 2.6);
    light += 0.5 * rain * burst(point.xz * 2.6, size) * step(0.8, normal.y) * step(0.99, tint.a) * light_of_hour;
#endif
#if defined(FOGGY) && defined(BROAD)
    vec4 veil = veil_before(point - eye); // banks have edges
#ifdef WET
    veil = behind_wetness(veil, normalize(point - eye).y, tint.a);
#endif
#endif
    result = vec4(through_veil(light, veil), painted.a);
}
#endif
