#pragma once

#include "engine/interface/Interface.h"

// Every screen is laid out on a stage of 1280x720 units, whatever the window's size. The stage is as large as
// it fits into the window and stands in its middle; what the window shows beside it belongs to the interface
// too.
namespace UIReferencePresentation {

constexpr Vec2 REFERENCE_SIZE = Interface::STAGE;

// Pixels of the window for one unit.
float get_scale(Vec2 display_size);
// Where the stage's corner lies, in pixels of the window.
Vec2 get_offset(Vec2 display_size);
// How many units the window shows.
Vec2 get_visible_reference_size(Vec2 display_size);
// Where the stage's corner lies, in units.
Vec2 get_stage_position(Vec2 display_size);

} // namespace UIReferencePresentation
