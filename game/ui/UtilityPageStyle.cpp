#include "game/ui/UtilityPageStyle.h"

#include "engine/interface/Button.h"
#include "engine/interface/Panel.h"
#include "engine/interface/TextField.h"
#include "game/ui/UIMotion.h"

namespace UtilityPageStyle {

namespace {

Panel& add_box(Control& parent, const char* name, const Style& style) {
    auto& box = parent.add_new<Panel>(name);
    box.set_style(style);
    return box;
}

FieldStyles ocean_field_styles() {
    FieldStyles styles;
    styles.normal = ocean_button_style(OCEAN_FIELD);
    styles.focus = ocean_button_style(OCEAN_SELECTED);
    styles.text = styles.caret = OCEAN_TEXT_PRIMARY;
    styles.placeholder = OCEAN_TEXT_SECONDARY.with_alpha(0.78f);
    styles.selection = OCEAN_PANEL_MID; // OCEAN_SELECTED is the field itself while somebody types
    styles.selected_text = WHITE;
    return styles;
}

Animation move_page(Control& page, float scale, float opacity, double seconds, Curve curve) {
    page.motion.stop();
    page.set_pointer(Control::Pointer::IGNORE);
    page.set_pivot_centered();
    return page.animate()
        .change(page, &Control::scale, &Control::set_scale, Vec2(scale), seconds, curve)
        .also()
        .change(page, &Control::opacity, &Control::set_opacity, opacity, seconds);
}

} // namespace

// ---- Pages

void apply_page(Control& root) { root.set_font(TuffyFont); }

Control& build_laptop_screen(Control& root, const Rect& laptop_rect) {
    constexpr float BASE_INSET = 82, BASE_HEIGHT = 14, BASE_OVERLAP = 6;
    Style frame_style = rounded_style(OCEAN_PANEL_MID, 24), screen_style = rounded_style(OCEAN_FIELD, 16);
    frame_style.margins = {20, 18, 20, 24};
    screen_style.margins = {24, 18, 24, 18};
    Panel& frame = add_box(root, "LaptopFrame", frame_style);
    frame.set_position(laptop_rect.position);
    frame.set_size(laptop_rect.size);
    Panel& screen = add_box(frame, "LaptopScreen", screen_style);

    Panel& base = add_box(root, "LaptopBase", rounded_style(OCEAN_PANEL_MID, 0));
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

// ---- Boxes

Style rounded_style(const Color& color, float corner_radius) { return Style::flat(color, corner_radius); }
Style panel_style() { return Style::from(PANEL); }
Style row_style(bool selected) { return Style::from(selected ? CARD_SELECTED : CARD); }
Style ocean_button_style(const Color& color) {
    Style style = Style::from(BUTTON);
    style.fill = color;
    return style;
}

// ---- Buttons and fields

void apply_ocean_button(Button& button) {
    constexpr float LEAST_HEIGHT = 40;
    button.set_font(TuffyFont);
    button.set_minimum_size(glm::max(button.own_minimum_size(), Vec2(0, LEAST_HEIGHT)));
    button.set_styles(
        {.normal = {ocean_button_style(OCEAN_BUTTON), OCEAN_TEXT_PRIMARY},
         .hover = {ocean_button_style(OCEAN_BUTTON_HOVER), WHITE},
         .pressed = {ocean_button_style(OCEAN_SELECTED), WHITE},
         .focus = {ocean_button_style(OCEAN_SELECTED), WHITE},
         .disabled = {ocean_button_style(OCEAN_DISABLED), OCEAN_TEXT_SECONDARY.with_alpha(0.52f)}});
}

void apply_compact_ocean_button(Button& button) {
    constexpr float HEIGHT = 34;
    apply_ocean_button(button);
    ButtonStyles styles = button.styles();
    for (StateStyle* state :
         {&styles.normal, &styles.hover, &styles.pressed, &styles.focus, &styles.disabled})
        state->box.margins = {10, 4};
    button.set_styles(styles);
    button.set_minimum_size({button.own_minimum_size().x, HEIGHT});
}

void apply_ocean_line_edit(TextArea& edit) {
    FieldStyles styles = ocean_field_styles();
    styles.read_only = ocean_button_style(OCEAN_FIELD.with_alpha(0.82f));
    styles.read_only_text = OCEAN_TEXT_SECONDARY;
    edit.set_font(TuffyFont);
    edit.set_styles(styles);
}

void apply_text_edit(TextArea& edit) {
    FieldStyles styles = ocean_field_styles();
    styles.read_only = styles.normal;
    styles.read_only_text = styles.text;
    edit.set_font(TuffyFont);
    edit.set_styles(styles);
}

} // namespace UtilityPageStyle
