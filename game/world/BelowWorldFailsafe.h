/*
 * Keeps the trigger's depth test and rescue signal as they are, and adds only a path and its
 * check.
 */
#pragma once

#include "game/world/Authored.h"
#include "game/world/PlayerWaterTrigger.h"

// Catches whoever falls below the world.
class BelowWorldFailsafe : public PlayerWaterTrigger, public Authored {
public:
    static void describe(Fields& fields);

    std::string coverage_shape_path = "Coverage";

    std::vector<std::string> authoring_warnings() override;
};
