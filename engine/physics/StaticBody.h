#pragma once

#include "engine/physics/Collider.h"

// What stands still and is in the way: ground, walls, trees.
class StaticBody : public Collider {};
