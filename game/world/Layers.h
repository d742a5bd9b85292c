#pragma once

#include <cstdint>

// On which layers the things of the world lie. Animals walk through each other, so they lie on none that
// anybody bumps into. What can be drawn on lies on one of its own, in the form in which it is seen.
namespace Layers {
constexpr uint32_t SOLID = 1, AVATARS = 2, WATER = 4, RECOVERY = 8, SHOP = 16, DRAWABLE = 32;
}
