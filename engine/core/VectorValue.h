#pragma once

#include <cfloat>
#include <cmath>
#include <optional>

#include "engine/core/Math.h"
#include "engine/core/Value.h"

// Places and speeds travel as lists of three numbers.

inline List list_of(const Vec3& vector) { return {vector.x, vector.y, vector.z}; }

// Nothing unless it is three finite numbers, none of them larger than this in either direction.
inline std::optional<Vec3> to_vector(const Value& value, float largest = FLT_MAX) {
    const List* list = value.to_list();
    if (!list || list->size() != 3) return std::nullopt;
    Vec3 vector;
    for (int i = 0; i < 3; ++i) {
        vector[i] = float((*list)[size_t(i)].to_number().value_or(NAN));
        if (!(std::abs(vector[i]) <= largest)) return std::nullopt;
    }
    return vector;
}
