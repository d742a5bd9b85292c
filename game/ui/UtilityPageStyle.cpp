/*
 * Builds the laptop that pages stand on, and moves pages in and out. Both movements share
 * move_page, which changes scale and opacity together about the middle of the page; animate_in and
 * animate_out add the curve, the duration and what follows. The movement is kept in the control's
 * own motion, where the next one finds and stops it.
 */
#include "game/ui/UtilityPageStyle.h"

#include "engine/interface/Button.h"
#include "engine/interface/Panel.h"
#include "game/ui/UIMotion.h"

namespace UtilityPageStyle {

namespace {

Panel& add_box(Control& parent, const char* name, const Style& style) {
    auto& box = parent.add_new<Panel>(name);
    box.set_style(style);
    return box;
}

Animation move_page(Control& page, float scale, float opacity, double seconds, Curve curve) {
    page.motion.stop();
    // animate_in gives the pointer back when it ends. After animate_out it stays off until
    // something else sets it.
    page.set_pointer(Control::Pointer::IGNORE);
    page.set_pivot_centered();
    return page.animate()
        .change(page, &Control::scale, &Control::set_scale, Vec2(scale), seconds, curve)
        .also()
        .change(page, &Control::opacity, &Control::set_opacity, opacity, seconds);
}

} // namespace

Control& build_laptop_screen(Control& root, const Rect& laptop_rect) {
    constexpr float BASE_INSET = 82, BASE_HEIGHT = 14, BASE_OVERLAP = 6;
    Style frame_style = Style::flat(UIPalette::OCEAN_PANEL_MID, 24),
          screen_style = Style::flat(UIPalette::OCEAN_FIELD, 16);
    frame_style.margins = {20, 18, 20, 24};
    screen_style.margins = {24, 18, 24, 18};
    Panel& frame = add_box(root, "LaptopFrame", frame_style);
    frame.set_position(laptop_rect.position);
    frame.set_size(laptop_rect.size);
    Panel& screen = add_box(frame, "LaptopScreen", screen_style);

    Panel& base = add_box(root, "LaptopBase", Style::flat(UIPalette::OCEAN_PANEL_MID, 0));
    // The base overlaps the frame, so that no gap shows: with LAPTOP_RECT, which ends at 652, it
    // reaches from 646 to 660, and from 148 to 1132 across.
    base.set_position({laptop_rect.position.x + BASE_INSET, laptop_rect.end().y - BASE_OVERLAP});
    base.set_size({laptop_rect.size.x - 2 * BASE_INSET, BASE_HEIGHT});
    base.set_pointer(Control::Pointer::IGNORE);

    const auto add_mark = [&](const char* name, const Color& color, const Rect& place) {
        Panel& mark = add_box(root, name, Style::flat(color, 3));
        mark.set_position(place.position);
        mark.set_size(place.size);
        mark.set_pointer(Control::Pointer::IGNORE);
    };
    const float middle = laptop_rect.center().x;
    add_mark("Notch", UIPalette::OCEAN_PANEL_DEEP, {{middle - 80, laptop_rect.end().y + 2}, {160, 6}});
    add_mark("Camera", UIPalette::OCEAN_TEXT_SECONDARY.with_alpha(0.6f),
             {{middle - 3, laptop_rect.position.y + 6}, {6, 6}});
    return screen;
}

void animate_in(Control& control) {
    // Set before the movement begins, so that it has a way to go even if the page was fully shown.
    control.set_scale(Vec2(UIMotion::UTILITY_ENTER_SCALE));
    control.set_opacity(0);
    control.motion =
        move_page(control, 1, 1, UIMotion::UTILITY_ENTER_DURATION, Curve::QUADRATIC_OUT).finished([&control] {
            control.set_pointer(Control::Pointer::PASS);
        });
}

void animate_out(Control& control, std::function<void()> completed) {
    control.motion = move_page(control, UIMotion::UTILITY_ENTER_SCALE, 0, UIMotion::UTILITY_EXIT_DURATION,
                               Curve::QUADRATIC_IN)
                         .finished(std::move(completed));
}

Style row_style(bool selected) { return Style::from(selected ? UIPalette::CARD_SELECTED : UIPalette::CARD); }

void apply_ocean_button(Button& button, const Sides& margins, float corner_radius) {
    // Works on a copy of the present look, so that colours and the rest remain. All five states
    // get the same margins and corners, or the button would change its shape when it is hovered or
    // pressed.
    ButtonStyles styles = button.look().button;
    for (StateStyle* state :
         {&styles.normal, &styles.hover, &styles.pressed, &styles.focus, &styles.disabled}) {
        state->box.margins = margins;
        state->box.corner_radius = corner_radius;
    }
    button.set_styles(styles);
}

} // namespace UtilityPageStyle
