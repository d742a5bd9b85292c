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
uniform vec3 sun, to_sun;
uniform vec3 moonlight; // from the other side
uniform vec3 sky_horizon, sky_top;
uniform vec3 fog_color;
uniform vec4 fog; // where it begins, one over its depth, its curve, and how much of the sky's colour it takes
uniform vec2 adjustment; // brightness and saturation
uniform int lamp_count;
uniform vec4 lamp_places[4];
uniform vec4 lamp_colors[4];

// How low the sun stands: 1 at the horizon, 0 from half an hour's way above or below.
float low_sun() { return clamp(1.0 - abs(to_sun.y) * 7.6, 0.0, 1.0); }

vec3 lamp_light(vec3 point, vec3 normal) {
    vec3 light = vec3(0.0);
    for (int i = 0; i < lamp_count; ++i) {
        vec3 way = lamp_places[i].xyz - point;
        float far = length(way);
        float near = max(1.0 - far * lamp_places[i].w, 0.0);
        float shine = near * near * clamp(dot(way / far, normal) * 0.7 + 0.3, 0.0, 1.0);
        light += lamp_colors[i].rgb * floor(shine * 9.0 + 0.5) / 9.0;
    }
    return light * 1.5;
}

// The light on the ground and on things. Shade is 1 in the open sun.
vec3 light_on(vec3 point, vec3 normal, float shade) {
    float facing = max(dot(normal, to_sun), 0.0);
    float low = low_sun();
    vec3 around = mix(ambient, ambient_above, clamp(normal.y, 0.0, 1.0) * 0.8) * (0.62 * (0.84 + 0.16 * normal.y));
    float direct = shade * step(0.015, facing) * (0.30 + 0.55 * low + 0.70 * facing * (1.0 - 0.6 * low));
    vec3 moon = moonlight * vec3(0.10, 0.17, 0.30) * (0.35 + 0.65 * max(-dot(normal, to_sun), 0.0));
    return around + sun * (6.4 * direct) + moon + lamp_light(point, normal);
}

// The light of the hour on what the sun doesn't shade.
vec3 light_of_hour() { return mix(ambient, ambient_above, 0.35) * 0.62 + sun * 5.0 + moonlight * vec3(0.09, 0.14, 0.24); }

vec3 sky_light(float height) {
    float low = 1.0 - clamp(height / 0.62, 0.0, 1.0);
    return mix(sky_top, sky_horizon, low * low) * (1.28 - 0.16 * low_sun());
}

// Light as the screen wants it.
vec3 to_screen(vec3 light) {
    vec3 color = sqrt(light * adjustment.x);
    float grey = dot(color, vec3(0.299, 0.587, 0.114));
    return mix(vec3(grey), color, adjustment.y + 0.06);
}

#if defined(SPARSE) && defined(FRAGMENT)
uniform float presence; // the share of its pixels that a solid thing keeps while it fades

void thin_out() {
    const float ORDER[16] = float[](0.0, 8.0, 2.0, 10.0, 12.0, 4.0, 14.0, 6.0, 3.0, 11.0, 1.0, 9.0, 15.0, 7.0, 13.0, 5.0);
    ivec2 pixel = ivec2(gl_FragCoord.xy) & 3;
    if ((ORDER[pixel.y * 4 + pixel.x] + 0.5) / 16.0 > presence) discard;
}
#else
void thin_out() {}
#endif

vec3 through_air(vec3 light, float far) {
    thin_out();
    float part = clamp((far - fog.x) * fog.y, 0.0, 1.0);
    part = mix(part, part * part, fog.z - 1.0); // close to a power between 1 and 2
    return to_screen(mix(light, mix(fog_color * 1.32, sky_light(0.01), fog.w), part));
}
