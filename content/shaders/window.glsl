// Puts a part of a picture into the window, each of its pixels as large as it wants to be.
PASSED vec2 texture_place;

#ifdef VERTEX
uniform vec2 window_size, picture_size; // both in pixels of the window
uniform vec4 part;                      // the same, from corner to corner
uniform bool is_upside_down;            // when rows are counted from below

void main() {
    vec2 place = vec2(gl_VertexID % 3 == 0 ? part.x : part.z, gl_VertexID < 2 ? part.y : part.w);
    texture_place = place / picture_size;
    vec2 seen = place / window_size * 2.0 - 1.0;
    gl_Position = vec4(seen.x, is_upside_down ? -seen.y : seen.y, 0.0, 1.0);
}
#endif

#ifdef FRAGMENT
uniform sampler2D picture;
out vec4 color;

void main() { color = texture(picture, texture_place); }
#endif
