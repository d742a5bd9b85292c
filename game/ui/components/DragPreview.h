#pragma once

#include "engine/drawing/Picture.h"
#include "engine/interface/Control.h"

// What follows the pointer while something is carried: its picture, and below it its name when it has one.
std::unique_ptr<Control> make_drag_preview(std::shared_ptr<const Picture> picture, Vec2 least_size,
                                           const std::string& name = "");
