#pragma once

#include "engine/drawing/Mesh.h"

// How thin something has to be before a camera that follows an animal: from 0, as it is, to 1, not to be
// seen. It thins out where it hides the animal or fills much of the picture, the more the nearer it is.
namespace Thinness {

constexpr float THINNEST = 0.72f; // enough to see an animal through it

// As round as an egg that fills this box.
float of_egg(const Transform& place, const Bounds& box, Vec3 eye, Vec3 animal);
// Upright, like a trunk.
float of_post(Vec3 place, Vec3 eye, Vec3 animal);

} // namespace Thinness
