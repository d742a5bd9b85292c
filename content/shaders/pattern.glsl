// Small shapes in one tone that drift behind a menu, in pixels as coarse as the world's.
#include "interface_corner"

#ifdef FRAGMENT
uniform sampler2D picture;   // the tile: solid where a shape is
uniform vec4 ground, shapes; // colours
uniform vec2 size;
uniform float display_scale;
uniform vec2 scroll_velocity_pixels; // a second
uniform float time;
out vec4 result;

void main() {
    float world_pixel = size.y / 360.0;
    vec2 cell = floor(texture_place * size / world_pixel) - floor(scroll_velocity_pixels * time / world_pixel);
    vec2 tile = vec2(textureSize(picture, 0));
    ivec2 place = ivec2(mod(floor((cell + 0.5) / display_scale), tile));
    vec4 mixed = mix(ground, shapes, texelFetch(picture, place, 0).a);
    result = vec4(mixed.rgb * mixed.a, mixed.a) * color.a;
}
#endif
