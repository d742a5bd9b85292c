#pragma once

#include "engine/core/Random.h"
#include "engine/core/Value.h"

// The same with something in it, at any depth, that doesn't belong there: a wrong type, a huge number,
// nothing, or nearly the truth.
inline Value spoil(Value value, Random& random) {
    static const Value ODD[] = {nullptr,
                                true,
                                -1,
                                1000000000000,
                                INT64_MAX,
                                1e300,
                                0.5,
                                "",
                                std::string(100000, 'x'),
                                List{},
                                List{List{}, nullptr},
                                Dictionary{},
                                Dictionary{{"", Dictionary{}}}};
    List* list = value.to_list();
    Dictionary* entries = value.to_dictionary();
    const size_t size = list ? list->size() : entries ? entries->size() : 0;
    const size_t place = size_t(random.integer(0, int64_t(size)));
    if (place == size && random.integer(0, 1)) {
        if (const auto number = value.to_integer(); number && *number != INT64_MAX)
            return *number + random.integer(0, 1) * 2 - 1;
        if (const auto is_so = value.to_boolean()) return !*is_so;
    }
    if (place == size) return ODD[random.integer(0, std::ssize(ODD) - 1)];
    Value& inner = list ? (*list)[place] : *entries->find((entries->begin() + place)->key);
    inner = spoil(std::move(inner), random);
    return value;
}

// As somebody would write it who looks for a way in.
inline Value spoiled(Value value, Random& random) {
    for (int64_t i = random.integer(1, 3); i > 0; --i) value = spoil(std::move(value), random);
    return value;
}
inline List spoiled(const List& words, Random& random) {
    const Value value = spoiled(Value(words), random);
    return value.to_list() ? *value.to_list() : List{value};
}
