// Sky, clouds, sun, moon and stars, wherever nothing stands before them.
#include "light"

uniform vec3 right, down, ahead; // what half a picture spans, and its middle
PASSED vec3 way;

#ifdef VERTEX
uniform vec2 rows; // from the upper one to the lower one

void main() {
    vec2 corner = vec2(gl_VertexID % 3 == 0 ? -1.0 : 1.0, gl_VertexID < 2 ? rows.x : rows.y);
    way = ahead + right * corner.x + down * corner.y;
    gl_Position = vec4(corner, 1.0, 1.0);
}
#endif

#ifdef FRAGMENT
uniform sampler2D picture; // the clouds around the horizon
uniform float energy;
uniform vec4 sky_horizon_color, ground_bottom_color, ground_horizon_color;
uniform vec4 sun_direction, sun_color, sun_visibility;
uniform vec4 moon_direction, moon_color, moon_visibility;
uniform vec4 cloud_cover; // 0 for a few white clouds, 1 for a grey sky
out vec4 result;

const float TURN = 6.2831853;

// Few bright stars and many faint ones, all the size of a pixel or two.
float star(vec3 look) {
    vec3 cell = floor(look * 190.0);
    float chance = fract(sin(dot(cell, vec3(12.9898, 78.233, 37.719))) * 43758.5453);
    return chance > 0.995 ? 0.12 + step(0.9988, chance) * 0.9 : 0.0;
}

vec3 with_stars(vec3 light, vec3 look) {
    float night = moon_visibility.x;
    if (night <= 0.5 || look.y <= 0.02) return light;
    return light + vec3(0.55, 0.65, 0.8) * star(look) * night * clamp(look.y * 4.0, 0.0, 1.0);
}

// A low sun is larger, and the sky around it glows.
vec3 with_sun(vec3 light, vec3 look, float low) {
    float towards = dot(look, sun_direction.xyz);
    vec3 disc = sun_color.rgb * sun_color.rgb;
    float near = max(towards, 0.0);
    near *= near;
    near *= near;
    near *= near;
    float halo = near * near * near;
    light += disc * (0.22 * near + 0.30 * halo * halo) * low * 2.0;
    if (towards < mix(0.99912, 0.99731, low)) return light;
    return mix(light, disc * mix(1.4, 3.4, low), min(sun_visibility.x * 2.0, 1.0));
}

vec3 with_moon(vec3 light, vec3 look) {
    if (dot(look, moon_direction.xyz) < 0.9991) return light;
    vec3 right = normalize(cross(moon_direction.xyz, vec3(0.0, 1.0, 0.0)));
    vec2 on_disc = vec2(dot(look, right), dot(look, cross(right, moon_direction.xyz)));
    bool is_crater = distance(on_disc, vec2(0.014, 0.012)) < 0.012 ||
                     distance(on_disc, vec2(-0.017, 0.004)) < 0.008 ||
                     distance(on_disc, vec2(0.002, -0.021)) < 0.009;
    return mix(light, moon_color.rgb * moon_color.rgb * (is_crater ? 0.78 : 1.0), moon_visibility.x);
}

vec3 with_clouds(vec3 light, vec3 look, float low, out bool is_clouded) {
    float towards = towards_sun(look), cover = cloud_cover.x;
    vec3 top = mix(sky_top_away, sky_top, towards), horizon = mix(sky_horizon_away, sky_horizon, towards);
    vec2 on_strip = vec2(atan(look.x, -look.z) / TURN + 0.5 + time * 0.00012, 1.0 - asin(look.y) / TURN * 12.8);
    // A second, higher layer closes the sky.
    if (cover > 0.0) {
        light = mix(light, horizon * 1.05, cover * 0.55);
        vec2 higher = on_strip * vec2(1.0, 0.5) + vec2(0.13 - time * 0.00005, 0.42);
        float above = on_strip.y > -0.85 ? textureLod(picture, higher, 0.0).r : 0.0;
        if (above > 0.1) light = mix(light, horizon * (above > 0.6 ? 1.22 : 0.98), cover * 0.8);
    }
    // The sun shines through the clouds before it, and upon the others.
    float behind = low * towards, day = clamp((sky_horizon_color.g - 0.17) * 3.2, 0.03, 1.0);
    vec3 white = mix(vec3(1.0), vec3(0.60, 0.74, 0.78), cover) * energy, cloud = light;
    float shade = on_strip.y > 0.0 ? textureLod(picture, on_strip, 0.0).r : 0.0;
    is_clouded = shade > 0.1;
    if (shade > 0.9) cloud = mix(horizon, white, mix(0.72, 0.44, behind) * day) * mix(1.30, 1.42, low);
    else if (shade > 0.5) cloud = mix(horizon, white, mix(0.38, 0.06, behind) * day) * mix(1.26, 1.12, behind);
    else if (is_clouded) cloud = mix(horizon, top, mix(0.10, 0.66, behind)) * mix(1.30, 1.05, behind);
    return cloud;
}

// Beyond the end of the sea: as hazy as its farthest part.
vec3 below_horizon(vec3 look) {
    vec3 ground = mix(ground_horizon_color.rgb, ground_bottom_color.rgb, clamp(-look.y * 2.0, 0.0, 1.0));
    vec3 hazy = air_towards(look);
#ifdef DARK
    float aside = aside_of_road(look);
    if (glitters_afar(look, aside, shine_of_road(look, aside))) return mix(road.rgb * 3.0, hazy, air_before(90.0));
#endif
    return mix(hazy, ground * ground * energy, clamp(-look.y * 8.0 - 0.2, 0.0, 1.0));
}

// Fog lies on the horizon and thins out above. The sun is a pale disc in it, unless a cloud stands before that.
vec3 behind_fog(vec3 light, vec3 look, bool is_clouded) {
    float depth = haze * haze * 0.6 + 1e-5, height = max(look.y, 0.0), thick = depth / (depth + height * height);
    light = mix(light, air_towards(look), thick);
    if (is_clouded) return light;
    float towards = dot(look, sun_direction.xyz);
    float disc = 0.2 * step(0.9973, towards) + 0.06 * smoothstep(0.95, 1.0, towards);
    return light * (1.0 + haze * sun_visibility.x * disc);
}

void main() {
    vec3 look = normalize(way);
    bool is_clouded = false;
#ifdef LOW
    vec3 light = below_horizon(look);
#else
    float low = low_sun * sun_visibility.x;
    vec3 light = with_sun(sky_light(look), look, low);
#ifdef DARK
    light = with_moon(with_stars(light, look), look);
#endif
    light = with_clouds(light, look, low, is_clouded);
#endif
#ifdef FOGGY
    light = behind_fog(light, look, is_clouded);
#endif
    result = vec4(to_screen(light), 1.0);
}
#endif
