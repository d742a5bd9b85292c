// The picture behind the title, under water that moves it a little. Beyond its sides it goes on mirrored.
#include "interface_corner"

#ifdef FRAGMENT
uniform sampler2D picture;
uniform vec2 size;
uniform float time;
out vec4 result;

void main() {
    vec2 known = vec2(textureSize(picture, 0));
    vec2 place = (texture_place * size - vec2(size.x / 2.0, 0.0)) * known.y / size.y;
    // Nothing moves at the ground, and the leaves most.
    float depth = place.y / known.y;
    place.x += known.x / 2.0 + 1.6 * sin(depth * 15.0 - time * 0.7) * smoothstep(0.93, 0.6, depth);
    float across = mod(place.x, known.x * 2.0);
    place.x = min(across, known.x * 2.0 - across);
    result = texelFetch(picture, ivec2(min(place, known - 1.0)), 0);
}
#endif
