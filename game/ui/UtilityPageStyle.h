#pragma once

#include <functional>

#include "engine/interface/Style.h"
#include "game/ui/UIPalette.h"

class Button;
class Control;

// What the game's readable pages share beside the colours of the sea: the laptop that some stand on, and one
// way in which they come and go.
namespace UtilityPageStyle {

// Where the laptop stands on the stage.
constexpr Rect LAPTOP_RECT{{66, 132}, {1148, 520}};

// Adds a laptop to a page. The page puts its content into the control that this gives back.
Control& build_laptop_screen(Control& root, const Rect& laptop_rect = LAPTOP_RECT);

// A new one stops the one before it. A page takes no pointer while it comes or goes.
void animate_in(Control& control);
void animate_out(Control& control, std::function<void()> completed = {});

Style row_style(bool selected = false);
// The usual button with other room around what it shows, and other corners.
void apply_ocean_button(Button& button, const Sides& margins, float corner_radius = 7);

} // namespace UtilityPageStyle
