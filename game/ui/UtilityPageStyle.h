#pragma once

#include <functional>

#include "engine/interface/Style.h"
#include "game/ui/UIPalette.h"

class Button;
class Control;
class TextArea;

// The plain look of the game's readable screens: one font, the colours of the sea, flat rounded boxes, and
// one way in which pages come and go.
namespace UtilityPageStyle {

constexpr const char* TuffyFont = "fonts/standard";

using namespace UIPalette; // OCEAN_FIELD and the others

// Where the laptop stands on the stage.
constexpr Rect LAPTOP_RECT{{66, 132}, {1148, 520}};

// ---- Pages

void apply_page(Control& root);
// Adds a laptop to a page. The page puts its content into the control that this gives back.
Control& build_laptop_screen(Control& root, const Rect& laptop_rect = LAPTOP_RECT);

// A new one stops the one before it. A page takes no pointer while it comes or goes.
void animate_in(Control& control);
void animate_out(Control& control, std::function<void()> completed = {});

// ---- Boxes

Style rounded_style(const Color& color, float corner_radius);
Style panel_style();
Style row_style(bool selected = false);
Style ocean_button_style(const Color& color);

// ---- Buttons and fields

void apply_ocean_button(Button& button);
void apply_compact_ocean_button(Button& button);
void apply_ocean_line_edit(TextArea& edit);
void apply_text_edit(TextArea& edit);

} // namespace UtilityPageStyle
