#pragma once

#include <cstdint>
#include <string>

// The kinds of water. Records keep them as these numbers.
namespace WaterType {

enum Type : int { FRESH_WATER, SALT_WATER, OTHER };

// Where a species lives is a mask of one bit for each kind that can be fished.
constexpr int FRESH_WATER_MASK = 1, SALT_WATER_MASK = 2, ALL_FISHABLE_MASK = 3;

int mask_for(int type);
std::string label(int type);

} // namespace WaterType
