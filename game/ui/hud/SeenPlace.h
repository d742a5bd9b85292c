#pragma once

#include <optional>

#include "engine/core/Math.h"

class Control;
class Player;

// Where a player sees a place of the world, in the units of a control; nothing when it lies behind the
// camera.
std::optional<Vec2> seen_place(const Control& inside, const Player& player, Vec3 place);
