// The ground and everything on it, lit by the sun.
#include "light"

PASSED vec3 point;
PASSED vec3 normal;
PASSED vec2 picture_place;
PASSED vec3 tint;

#ifdef VERTEX
void main() {
    mat4 to_world = placed();
    point = (to_world * vec4(vertex_position, 1.0)).xyz;
    normal = mat3(to_world) * vertex_normal;
    picture_place = vertex_picture;
    tint = vertex_color.rgb;
    gl_Position = camera * vec4(point, 1.0);
}
#endif

#ifdef FRAGMENT
uniform vec4 color;
uniform sampler2D picture;
out vec4 result;

void main() {
    vec4 painted = texture(picture, picture_place) * color;
    vec3 light = painted.rgb * painted.rgb * tint * light_on(point, normalize(normal), 1.0);
    result = vec4(through_air(light, distance(point, eye)), painted.a);
}
#endif
