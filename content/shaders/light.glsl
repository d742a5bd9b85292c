// What all things of the world share: their place, the light on them, and the air before them.
// Colours are reckoned as light, which is about the square of what a screen is told.

uniform mat4 camera;
uniform mat4 place;
uniform vec3 eye;
uniform float pixel; // how large a pixel is, one unit away
uniform float time;

#ifdef VERTEX
layout(location = 0) in vec3 vertex_position;
layout(location = 1) in vec3 vertex_normal;
layout(location = 2) in vec2 vertex_picture;
layout(location = 3) in vec4 vertex_color;
layout(location = 4) in vec4 vertex_bones;
layout(location = 5) in vec4 vertex_weights;

#ifdef SKINNED
uniform mat4 bones[24];

mat4 placed() {
    ivec4 bone = ivec4(vertex_bones * 255.0 + 0.5);
    return place * (bones[bone.x] * vertex_weights.x + bones[bone.y] * vertex_weights.y +
                    bones[bone.z] * vertex_weights.z + bones[bone.w] * vertex_weights.w);
}
#else
mat4 placed() { return place; }
#endif
#endif

uniform mat4 to_sun_map;
uniform int is_shaded;

uniform vec3 ambient, ambient_above;
uniform vec3 beam, to_beam; // of the sun, or by night of the moon
uniform vec3 light_of_hour; // on what takes no shadow
uniform vec3 to_sun;
uniform float low_sun; // 1 at the horizon, 0 from half an hour's way above or below
// The sky, and what far things fade into: towards the sun, and on the other side.
uniform vec3 sky_horizon, sky_top, air;
uniform vec3 sky_horizon_away, sky_top_away, air_away;
uniform vec3 fog;        // where it begins, one over its depth, and its curve
uniform float haze;      // 0 in clear air, 0.7 in thick fog
uniform vec2 adjustment; // brightness and saturation
uniform vec4 lamp_places[4];
uniform vec4 lamp_colors[4];

// Falls off in steps whose edges are as ragged as grass.
vec3 lamp_light(vec3 point, vec3 normal, float steps) {
    vec3 light = vec3(0.0);
    float ragged = fract(dot(floor(point * 8.0 + 0.03), vec3(0.8192, 0.6710, 0.5497))) * 0.6 + 0.2;
    for (int i = 0; i < 4; ++i) {
        vec3 way = lamp_places[i].xyz - point;
        float far = length(way);
        float near = max(1.0 - far * lamp_places[i].w, 0.0);
        float shine = floor(near * (dot(way / far, normal) * 0.5 + 0.5) * steps + ragged) / steps;
        light += lamp_colors[i].rgb * shine * shine;
    }
    return light * 2.4;
}

// The light that also reaches what stands in the shade.
vec3 light_around(vec3 normal) {
    // What looks up or away from the sun takes the colour of the sky there.
    float from_above = clamp(0.55 + 0.45 * normal.y - 0.35 * dot(normal, to_beam), 0.0, 1.0);
    return mix(ambient, ambient_above, from_above) * (0.62 * (0.84 + 0.16 * normal.y));
}

// What the sun adds where nothing stands before it. Turned is how far one looks towards it, from -1 to 1.
vec3 sunlight(float turned) {
    float facing = max(turned, 0.0);
    return beam * (step(0.015, facing) * (0.30 + 0.55 * low_sun + 0.70 * facing * (1.0 - 0.6 * low_sun)));
}

float towards_sun(vec3 look) { return clamp(0.5 + 0.62 * dot(look.xz, to_sun.xz), 0.0, 1.0); }

vec3 sky_light(vec3 look) {
    float low = 1.0 - clamp(look.y / 0.62, 0.0, 1.0), towards = towards_sun(look);
    return mix(mix(sky_top_away, sky_top, towards), mix(sky_horizon_away, sky_horizon, towards), low * low) *
           (1.28 - 0.16 * low_sun);
}

uniform float rain; // how much of it falls

// Light as the screen wants it.
vec3 to_screen(vec3 light) {
    vec3 color = sqrt(light * adjustment.x);
    float grey = dot(color, vec3(0.299, 0.587, 0.114));
    return mix(vec3(grey), color, adjustment.y + 0.06);
}

#if defined(SPARSE) && defined(FRAGMENT)
uniform float presence; // the share of its pixels that a solid thing keeps while it fades

void thin_out() {
    const float ORDER[16] =
        float[](0.0, 8.0, 2.0, 10.0, 12.0, 4.0, 14.0, 6.0, 3.0, 11.0, 1.0, 9.0, 15.0, 7.0, 13.0, 5.0);
    ivec2 pixel = ivec2(gl_FragCoord.xy) & 3;
    if ((ORDER[pixel.y * 4 + pixel.x] + 0.5) / 16.0 > presence) discard;
}
#else
void thin_out() {}
#endif

vec3 air_towards(vec3 look) { return mix(air_away, air, towards_sun(look)); }

// How much of a thing the air hides.
float air_before(float far) {
    float part = clamp((far - fog.x) * fog.y, 0.0, 1.0);
    return mix(part, part * part, fog.z - 1.0); // close to a power between 1 and 2
}

// From 0 to 0.7 and back, once a turn, and never at once.
float swell(float turns) {
    float part = abs(fract(turns) * 2.0 - 1.0);
    return 0.7 * part * part * (3.0 - 2.0 * part);
}

// Fog lies low, in banks that drift, one behind the other. What is near or stands high shows through a little.
uniform vec2 banks; // how many there are, and how much each of them hides
float in_banks(float part, float nearness, vec3 at) {
    part = min(part, 1.0 - haze * min((12.0 + 2.2 * at.y) * nearness, 0.7));
#ifdef FOGGY
    part = floor(part * banks.x + swell(at.x * 0.05 + at.z * 0.03 + time * 0.015)) * banks.y;
#endif
    return part;
}

// What the air adds to the light of a thing, and the share that it takes. Way is where the light comes from, as seen
// from the eye.
vec4 veil_before(vec3 way) {
    float far = length(way), nearness = 1.0 / far, part = in_banks(air_before(far), nearness, eye + way);
    return vec4(air_towards(way * nearness) * part, part);
}

vec3 through_veil(vec3 light, vec4 veil) {
    thin_out();
    return to_screen(light * (1.0 - veil.a) + veil.rgb);
}

vec3 through_air(vec3 light, vec3 way) { return through_veil(light, veil_before(way)); }

// The same for what is thin and many, such as rain, where banks of fog would cost much and not be seen.
vec3 through_even_air(vec3 light, vec3 way) {
    thin_out();
    float far = length(way);
    return to_screen(mix(light, air_towards(way / far), min(air_before(far), 1.0 - haze * 0.5)));
}

// The road that a low sun or the moon lays on the water: narrow at the horizon, wide before one's feet.
uniform vec4 road; // its colour, and how strong it is

float aside_of_road(vec3 look) {
    vec2 ahead = normalize(look.xz), towards = normalize(to_beam.xz);
    return dot(ahead, towards) > 0.0 ? ahead.x * towards.y - ahead.y * towards.x : 1.0;
}

float shine_of_road(vec3 look, float aside) {
    aside /= 0.06 + 0.35 * min(-look.y, 0.4);
    return max(1.0 - aside * aside, 0.0) * road.w;
}

// Far away it is made of rows of flat strokes, up to the horizon. Each row has strokes of its own length.
bool glitters_afar(vec3 look, float aside, float shine) {
    float row = floor(look.y / pixel * 0.6), chance = fract(sin(row * 12.9898) * 43758.5453);
    float along = aside / pixel / (10.0 + 10.0 * chance) + chance * 7.0 + time * (chance - 0.5) * 0.4;
    bool is_stroke = abs(fract(along) - 0.5) < 0.2 + 0.2 * chance;
    return is_stroke && shine > 0.3 + 0.6 * fract(floor(along) * 0.618 + chance * 9.0);
}
