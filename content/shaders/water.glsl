// The sea and the pond: flat shades by depth, short strokes that drift, the sky from afar, and the road of a low sun.
#include "light"

PASSED vec3 point;

#ifdef VERTEX
void main() {
    point = (placed() * vec4(vertex_position, 1.0)).xyz;
    gl_Position = camera * vec4(point, 1.0);
}
#endif

#ifdef FRAGMENT
uniform vec4 environment_light;
uniform sampler2D picture; // the height of the floor
uniform sampler2D detail;  // soft blobs
uniform mat4 eye_turn;
uniform vec4 floor_map;    // its corner and span, its lowest height and how far up it reaches
uniform vec4 steps, last_step;
uniform vec4 shades[6];
out vec4 result;

// Flat strokes that lie across the view, however one turns. Each square of the water has one, which grows and goes.
// Row is how far over the water a pixel reaches. The larger it is, the larger the squares: so strokes stay apart.
float strokes_at(vec2 at, float row, float longest, float level) {
    float size = exp2(floor(level)), part = fract(level);
    vec2 across = vec2(eye_turn[0].x, eye_turn[2].x), square = floor(at / size), chance = fract(square * 0.1031);
    chance += dot(chance, chance.yx + 33.33);
    chance = fract((chance.x + chance.y) * chance);
    vec2 from = (at / size - square - 0.35 - 0.3 * chance) * size;
    float along = dot(from, across), beyond = dot(from, vec2(across.y, -across.x));
    // Squares of one size give way to the next, and strokes are there half of the time.
    float grown = min(2.0 - abs(part * 4.0 - 2.0), 1.0);
    grown *= 1.0 - 2.0 * abs(fract(time * 0.08 + chance.x * 9.0) * 2.0 - 1.0);
    return step(abs(along), min(size * 0.34, longest) * grown) * step(abs(beyond), max(row * 0.5, 0.05));
}

// Rings that drops leave, one in each square at a time.
float ring(vec2 at) {
    vec2 square = floor(at * 1.6);
    float chance = fract(sin(dot(square, vec2(12.9898, 78.233))) * 43758.5453);
    float age = fract(time * 1.3 + chance * 7.0);
    vec2 drop = (square + 0.3 + 0.4 * vec2(chance, fract(chance * 17.0))) / 1.6;
    return step(abs(distance(at, drop) - age * 0.19), 0.018) * step(age, 0.8);
}

void main() {
    vec3 look = point - eye;
    float far = length(look);
    look /= far;
    float steep = max(-look.y, 0.0);
    float seen = far * pixel / sqrt(max(steep, 0.02));
    vec2 at = point.xz;

    float blob = textureLod(detail, (at + vec2(time * 0.15, time * 0.1)) / 18.0, log2(max(seen * 3.5, 1.0))).r - 0.5;
    float depth = point.y - texture(picture, (at - floor_map.x) / floor_map.y).r * floor_map.w - floor_map.z;
    float deep = depth * (1.0 + blob * 0.6);
    int shade = int(dot(step(steps, vec4(deep)), vec4(1.0)) + step(last_step.x, deep));
    vec3 color = shades[shade].rgb, lighter = shades[max(shade - 1, 0)].rgb;
    color *= color;
    lighter *= lighter;

    float row = far * pixel / max(steep, 0.01), longest = far * pixel * 9.0 + 0.35;
    float level = max(log2(row * 5.0), 1.25);
    vec2 drifting = at + vec2(time * 0.25, time * 0.1);
    float stroke = strokes_at(drifting, row, longest, level);
    stroke = max(stroke, strokes_at(drifting + 7.3, row, longest, level + 0.5));
    color = mix(color, lighter, stroke * 0.8);
#ifdef WET
    if (rain > 0.3 && far < 22.0) color = mix(color, vec3(0.75, 0.9, 0.92), ring(at) * 0.45 * rain);
#endif
    if (depth < 0.07 + blob * 0.1) color = vec3(0.88, 0.97, 0.90);
    color *= environment_light.rgb;

    // The flatter one looks, the more of the sky one sees.
    float away = 1.0 - steep, mirrored = away * away * away;
    mirrored *= mix(away * away * 0.62, 0.80, low_sun * towards_sun(look));
    color = mix(color, sky_light(vec3(look.x, steep, look.z)), mirrored);
    color = mix(color, vec3(0.11, 0.077, 0.17), 0.30 * low_sun * clamp(1.0 - seen * 4.0, 0.0, 1.0));

    float air_part = 1.0; // the road shines through most of the haze
#ifdef DARK
    float aside = aside_of_road(look), shine = shine_of_road(look, aside), near = clamp(1.5 - row * 4.0, 0.0, 1.0);
    color = mix(color, road.rgb * 1.25, shine * 0.35 * (1.0 - near));
    stroke = max(stroke, strokes_at(drifting + 3.1, row, longest, level - 0.7));
    if (shine * stroke * near > 0.3 || glitters_afar(look, aside, shine * (1.0 - near))) {
        color = road.rgb * 3.0;
        air_part = 0.3;
    }
#endif
    result = vec4(through_air(color, (point - eye) * air_part), 1.0);
}
#endif
