#pragma once

#include "game/fish/FishPool.h"

// Every species that the game knows, in the order of the logbook, read from one table.
struct FishSpecies : FishPool {
    static std::shared_ptr<const FishSpecies> load(Content& content, const std::string& path);
};
