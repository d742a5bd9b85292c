// The name of the game, as if it lay under water: its rows sway, and all of it bobs, by whole pixels.
#include "interface_corner"

#ifdef FRAGMENT
uniform sampler2D picture;
uniform vec2 size; // with room for the motion around the picture
uniform float room; // in pixels of the picture
uniform float sway, bob; // in pixels of the picture
uniform float time;
out vec4 result;

void main() {
    vec2 known = vec2(textureSize(picture, 0));
    vec2 place = floor(texture_place * (known + 2.0 * room) - room);
    place.y -= round(bob * sin(time * 1.1));
    place.x -= round(sway * sin(place.y * 0.09 + time * 1.7));
    bool is_outside = any(lessThan(place, vec2(0.0))) || any(greaterThanEqual(place, known));
    result = is_outside ? vec4(0.0) : texelFetch(picture, ivec2(place), 0) * color;
}
#endif
