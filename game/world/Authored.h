#pragma once

#include <string>
#include <vector>

// Something that can tell the people who build scenes what is wrong with it. The game itself never asks.
class Authored {
public:
    virtual ~Authored() = default;
    virtual std::vector<std::string> authoring_warnings() = 0;
};
