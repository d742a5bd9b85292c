// Puts a picture over another one, each of its pixels as large as it wants to be.
uniform vec2 size;
uniform float top_row; // where the first row lies: 0, or the height when rows are counted from below

#ifdef VERTEX
void main() {
    // One triangle that covers everything.
    gl_Position = vec4(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0, 0.0, 1.0);
}
#endif

#ifdef FRAGMENT
uniform sampler2D below, above;
uniform vec2 below_pixel, above_pixel;
out vec4 color;

vec4 pixel_of(sampler2D picture, vec2 place, vec2 pixel) {
    return texelFetch(picture, min(ivec2(place / pixel), textureSize(picture, 0) - 1), 0);
}

void main() {
    vec2 place = vec2(gl_FragCoord.x, abs(top_row - gl_FragCoord.y));
    vec4 over = pixel_of(above, place, above_pixel);
    color = over + pixel_of(below, place, below_pixel) * (1.0 - over.a);
}
#endif
