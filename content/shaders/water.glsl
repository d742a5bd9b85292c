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
uniform vec4 environment_tint, environment_brightness;
uniform sampler2D picture; // the height of the floor
uniform sampler2D detail;  // strokes, other strokes, soft blobs
uniform vec4 floor_map;    // its corner and span, its lowest height and how far up it reaches
uniform vec4 steps, last_step, far_ripples;
uniform vec4 rain; // x: how much of it falls
uniform vec4 shades[6];
uniform vec4 road; // of the low sun or the moon: its colour, and how strong it is
out vec4 result;

// As finely as a pixel of the picture can show it.
vec4 drawn(vec2 at, float size, float seen) { return textureLod(detail, at / size, log2(max(seen * 64.0 / size, 1.0))); }

// Short ones and, for the far view, long ones.
vec2 strokes_at(vec2 at, float seen) {
    return vec2(drawn(at * vec2(0.8, 1.5) + vec2(time * 0.25, 0.0), 9.0, seen * 0.7).r,
                drawn(at * vec2(0.5, 2.0) - vec2(time * 0.3, 0.0), 34.0, seen * 0.5).g);
}

// Rings that drops leave, one in each square at a time.
float ring(vec2 at) {
    vec2 square = floor(at * 1.6);
    float chance = fract(sin(dot(square, vec2(12.9898, 78.233))) * 43758.5453);
    float age = fract(time * 1.3 + chance * 7.0);
    vec2 drop = (square + 0.3 + 0.4 * vec2(chance, fract(chance * 17.0))) / 1.6;
    return step(abs(distance(at, drop) - age * 0.26), 0.022) * step(age, 0.8);
}

void main() {
    vec3 look = point - eye;
    float far = length(look);
    look /= far;
    float steep = max(-look.y, 0.0);
    float seen = far * pixel / sqrt(max(steep, 0.02));
    vec2 at = point.xz;

    float blob = drawn(at + vec2(time * 0.15, time * 0.1), 18.0, seen).b - 0.5;
    float depth = point.y - texture(picture, (at - floor_map.x) / floor_map.y).r * floor_map.w - floor_map.z;
    float deep = depth * (1.0 + blob * 0.6);
    int shade = int(dot(step(steps, vec4(deep)), vec4(1.0)) + step(last_step.x, deep));
    vec3 color = shades[shade].rgb, lighter = shades[max(shade - 1, 0)].rgb;
    color *= color;
    lighter *= lighter;

    // Some strokes lie along x, others along z: those that lie across the view are drawn.
    float north = smoothstep(0.3, 0.7, look.z * look.z / dot(look.xz, look.xz));
    vec2 strokes = vec2(0.0);
    if (north > 0.0) strokes += north * strokes_at(at, seen);
    if (north < 1.0) strokes += (1.0 - north) * strokes_at(at.yx, seen);
    float stroke = strokes.x, far_stroke = strokes.y;
    color = mix(color, lighter, min(stroke * 0.85 + far_stroke * far_ripples.x, 1.0));
    if (rain.x > 0.3 && far < 22.0) color = mix(color, vec3(0.75, 0.9, 0.92), ring(at) * 0.6 * rain.x);
    if (depth < 0.07 + blob * 0.1) color = vec3(0.88, 0.97, 0.90);
    color *= environment_tint.rgb * environment_brightness.x;

    // The flatter one looks, the more of the sky one sees.
    float away = 1.0 - steep, mirrored = away * away * away;
    mirrored *= mix(away * away * 0.62, 0.80, low_sun * towards_sun(look));
    color = mix(color, sky_light(vec3(look.x, steep, look.z)), mirrored);
    color = mix(color, vec3(0.11, 0.077, 0.17), 0.30 * low_sun * clamp(1.0 - seen * 4.0, 0.0, 1.0));

    // The road is made of flat strokes.
    if (road.w > 0.0) {
        vec2 towards = normalize(to_beam.xz), ahead = normalize(look.xz);
        float aside = (ahead.x * towards.y - ahead.y * towards.x) / (0.075 + 0.10 * clamp(steep * 3.0, 0.0, 1.0));
        float shine = dot(ahead, towards) > 0.0 ? max(1.0 - aside * aside * 0.4, 0.0) : 0.0;
        shine *= shine * road.w;
        float glow = floor(0.3 + shine * (3.6 + max(stroke, far_stroke) * 1.6 + blob * 2.0));
        color = mix(color, road.rgb * 1.25, glow * 0.10);
        float glitter = max(stroke, far_stroke * 1.2);
        if (seen > 0.25) glitter = fract(at.y * 0.37 + blob * 3.0 + sin(at.x * 0.35 + time * 0.4)) * 0.9;
        if (shine * (0.30 + glitter) > 0.62) color = road.rgb * 3.0;
    }
    result = vec4(through_air(color, point - eye), 1.0);
}
#endif
