// The shape of a picture in one colour.
#include "interface_corner"

#ifdef FRAGMENT
uniform sampler2D picture;
out vec4 result;

void main() { result = texture(picture, texture_place).a * color; }
#endif
