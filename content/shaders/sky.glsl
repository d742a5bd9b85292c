// Sky, clouds, sun, moon and stars, wherever nothing stands before them.
#include "light"

uniform vec3 right, down, ahead; // what half a picture spans, and its middle
PASSED vec3 way;

#ifdef VERTEX
void main() {
    vec2 corner = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
    way = ahead + right * corner.x + down * corner.y;
    gl_Position = vec4(corner, 1.0, 1.0);
}
#endif

#ifdef FRAGMENT
uniform sampler2D picture; // the clouds around the horizon
uniform float energy;
uniform vec4 sky_top_color, sky_horizon_color, ground_bottom_color, ground_horizon_color;
uniform vec4 sun_direction, sun_color, sun_visibility;
uniform vec4 moon_direction, moon_color, moon_visibility;
out vec4 result;

const float TURN = 6.2831853;

float star(vec3 look) {
    vec3 cell = floor(look * 90.0);
    float chance = fract(sin(dot(cell, vec3(12.9898, 78.233, 37.719))) * 43758.5453);
    return chance > 0.9965 ? (chance - 0.9965) * 285.0 : 0.0;
}

void main() {
    vec3 look = normalize(way);
    vec3 top = sky_top_color.rgb * sky_top_color.rgb * energy;
    vec3 horizon = sky_horizon_color.rgb * sky_horizon_color.rgb * energy;
    vec3 light = sky_light(max(look.y, 0.0));
    float low = low_sun() * sun_visibility.x;
    float night = moon_visibility.x;

    float to_disc = dot(look, sun_direction.xyz);
    vec3 disc = sun_color.rgb * sun_color.rgb;
    float near_sun = max(to_disc, 0.0);
    near_sun *= near_sun;
    near_sun *= near_sun;
    near_sun *= near_sun;
    float halo = near_sun * near_sun * near_sun;
    light += disc * (0.22 * near_sun + 0.30 * halo * halo) * low * 2.0;

    if (night > 0.0 && look.y > 0.02) light += vec3(0.55, 0.65, 0.8) * star(look) * night * clamp(look.y * 4.0, 0.0, 1.0);
    if (sun_visibility.x > 0.0 && to_disc > mix(0.99912, 0.99731, low)) light = mix(light, disc * mix(1.4, 3.4, low), min(sun_visibility.x * 2.0, 1.0));
    float to_moon = dot(look, moon_direction.xyz);
    if (to_moon > 0.9991) {
        // Two flat craters.
        vec3 across = look - moon_direction.xyz;
        bool is_crater = distance(across, vec3(0.010, 0.012, -0.004)) < 0.011 || distance(across, vec3(-0.014, -0.008, 0.006)) < 0.007;
        light = mix(light, moon_color.rgb * moon_color.rgb * (is_crater ? 0.78 : 1.0), night);
    }

    vec2 on_strip = vec2(atan(look.x, -look.z) / TURN + 0.5 + time * 0.00012, 1.0 - asin(clamp(look.y, 0.0, 1.0)) / TURN * 12.8);
    if (on_strip.y > 0.0 && look.y > 0.0) {
        float shade = textureLod(picture, on_strip, 0.0).r;
        vec3 white = vec3(1.0) * energy;
        if (shade > 0.9) light = mix(horizon, white, mix(0.72, 0.34, low) * (1.0 - night * 0.85)) * 1.30;
        else if (shade > 0.5) light = mix(horizon, white, mix(0.38, 0.06, low) * (1.0 - night * 0.85)) * mix(1.26, 1.12, low);
        else if (shade > 0.1) light = mix(horizon, top, mix(0.10, 0.66, low)) * mix(1.30, 1.05, low);
    }
    if (look.y < 0.0) {
        vec3 ground = mix(ground_horizon_color.rgb, ground_bottom_color.rgb, clamp(-look.y * 2.0, 0.0, 1.0));
        light = ground * ground * energy;
    }
    result = vec4(to_screen(light), 1.0);
}
#endif
