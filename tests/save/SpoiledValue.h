#pragma once

#include "engine/core/Random.h"
#include "engine/core/Value.h"

// The same with something in it, at any depth, that doesn't belong there: a wrong type, a huge number,
// nothing.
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
    if (place == size) return ODD[random.integer(0, std::ssize(ODD) - 1)];
    Value& inner = list ? (*list)[place] : *entries->find((entries->begin() + place)->key);
    inner = spoil(std::move(inner), random);
    return value;
}
