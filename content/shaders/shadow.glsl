// How far the sun reaches: only depths are kept.
#ifdef VERTEX
uniform mat4 camera, place;
layout(location = 0) in vec3 vertex_position;
void main() { gl_Position = camera * (place * vec4(vertex_position, 1.0)); }
#endif

#ifdef FRAGMENT
void main() {}
#endif
