// How the wind moves what grows.
uniform float wind;

// From 0 to 1 and back, once a turn.
float wave(float turns) {
    float part = abs(fract(turns) * 2.0 - 1.0);
    return part * part * (3.0 - 2.0 * part);
}

// Neighbours sway almost together. What hangs loose moves most; trunks and feet stand still.
vec2 swaying(vec2 at, float loose) {
    float gust = wave(time * 0.22 + dot(at, vec2(0.06, 0.05))) + 0.4 * wave(time * 0.53 + dot(at, vec2(0.2, -0.17)));
    return vec2(0.16, 0.09) * ((gust - 0.7) * wind * loose * (2.0 - loose));
}
