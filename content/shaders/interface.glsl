// Boxes, letters and pictures of the interface. Colours come premultiplied.
#include "interface_corner"

#ifdef FRAGMENT
uniform sampler2D picture;
out vec4 result;

void main() {
#ifdef PLAIN
    result = color;
#else
    result = texture(picture, texture_place) * color;
#endif
}
#endif
