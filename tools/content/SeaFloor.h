#pragma once

#include "engine/drawing/Picture.h"

class Node;

// A map of how deep the water is, from which its colour follows. Brightness tells the height: 0 at LOWEST,
// 255 at HIGHEST. It lies around the world's middle.
struct SeaFloor {
    static constexpr float LOWEST = -4.4f, HIGHEST = 2, SPAN = 128;
    static constexpr int PIXELS = 768;

    // Takes the ground below a region, and what stands in its sea, which has a shallow rim.
    static Picture make(Node& region);
};
