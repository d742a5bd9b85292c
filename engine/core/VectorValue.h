#pragma once

#include <cfloat>
#include <cmath>
#include <optional>

#include "engine/core/Math.h"
#include "engine/core/Value.h"

// Places and speeds travel as lists of numbers.

template <class Vector>
List list_of(const Vector& vector) {
    List list;
    for (int i = 0; i < Vector::length(); ++i) list.push_back(vector[i]);
    return list;
}

// Nothing unless it is as many finite numbers, none of them larger than this in either direction.
template <class Vector = Vec3>
std::optional<Vector> to_vector(const Value& value, float largest = FLT_MAX) {
    const List* list = value.to_list();
    if (!list || list->size() != size_t(Vector::length())) return std::nullopt;
    Vector vector;
    for (int i = 0; i < Vector::length(); ++i) {
        vector[i] = float((*list)[size_t(i)].to_number().value_or(NAN));
        if (!(std::abs(vector[i]) <= largest)) return std::nullopt;
    }
    return vector;
}
