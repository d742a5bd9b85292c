/*
 * Draws a folder tab as a polygon with a caption and slides it up and down by one number,
 * _visual_offset. Pointer, focus and selection lead to refresh_state, which picks a height from
 * the button's state and moves there through _move_to. _visual_offset only shifts what is drawn;
 * the control itself stays in its place. Until on_ready's deferred step or animate_entrance allows
 * motion, changes of state only redraw.
 */
#include "game/ui/OrganizerTab.h"

#include "engine/core/Fields.h"
#include "engine/interface/Painter.h"
#include "game/ui/UIMotion.h"

namespace {

constexpr Color PALETTE[] = {Color::from_hex("b9deea"), Color::from_hex("3d9ca0"), Color::from_hex("4f9b72")};
constexpr Color TEXT_COLOR = Color::from_hex("102b35"), DISABLED_COLOR = Color::from_hex("8a978f");
constexpr double RISE_DURATION = UIMotion::UTILITY_ENTER_DURATION;
// Distances downwards, so the smallest stands highest: selected at 1, hovered or focused at 5, at
// rest at 7, sunk away at 30.
constexpr float SELECTED_SETTLE_Y = 1, HOVER_SETTLE_Y = 5, INACTIVE_SETTLE_Y = 7, HIDDEN_SETTLE_Y = 30;
constexpr float CAP_HEIGHT = 22, FONT_SIZE = 15;

} // namespace

OrganizerTab::OrganizerTab() : _visual_offset(INACTIVE_SETTLE_Y) {
    set_toggle(true);
    set_font_size(FONT_SIZE);
    set_styles({}); // it draws itself
}

void OrganizerTab::describe(Fields& fields) {
    Button::describe(fields);
    fields.add("palette_index", &OrganizerTab::set_palette_index);
}

void OrganizerTab::on_ready() {
    _is_selected = is_pressed();
    for (Signal<>* change : {&pointer_entered, &pointer_left, &focus_entered, &focus_left})
        change->connect(this, [this] { refresh_state(); });
    toggled.connect(this, &OrganizerTab::_on_toggled);
    // Put off until later, and then without animation, so the tab first appears at its height and
    // doesn't slide there.
    later([this] {
        _is_motion_ready = true;
        refresh_state(false);
    });
}

void OrganizerTab::set_palette_index(int index) {
    // Keeps the index within the palette: -1 becomes 0 and 5 becomes 2.
    _palette_index = std::clamp(index, 0, int(std::size(PALETTE)) - 1);
    redraw();
}

void OrganizerTab::set_selected(bool is_selected, bool animate) {
    _is_selected = is_selected;
    // Has to come before refresh_state, which reads the pressed state for both height and colour.
    set_pressed_quietly(is_selected);
    refresh_state(animate);
}

// A click on the selected tab leaves it selected.
void OrganizerTab::_on_toggled(bool is_pressed) {
    // The selected tab, when clicked, reports false while _is_selected is still true: it is
    // pressed again, and without animation, since its height doesn't change. Another tab reports
    // true and rises.
    const bool stays = !is_pressed && _is_selected;
    set_selected(stays || is_pressed, !stays);
}

// ---- Motion

float OrganizerTab::_target_offset() const {
    if (is_pressed()) return SELECTED_SETTLE_Y;
    return is_hovered() || has_focus() ? HOVER_SETTLE_Y : INACTIVE_SETTLE_Y;
}

void OrganizerTab::_set_visual_offset(float offset) {
    _visual_offset = offset;
    redraw();
}

void OrganizerTab::_move_to(float offset, double seconds, Curve curve, double delay) {
    // The motion before is stopped first, or two of them would write the same offset.
    motion.stop();
    motion = animate();
    if (delay > 0) motion.wait(delay);
    motion.change(*this, &OrganizerTab::visual_offset, &OrganizerTab::_set_visual_offset, offset, seconds,
                  curve);
}

void OrganizerTab::refresh_state(bool animate) {
    redraw();
    if (!_is_motion_ready) return;
    if (animate) return _move_to(_target_offset(), RISE_DURATION, Curve::SINE_OUT);
    // A motion still running would carry the tab away again from the height set here.
    motion.stop();
    _set_visual_offset(_target_offset());
}

// Drops the tab to 30 at once and lets it rise after the delay: to 1 when it is selected, to 7
// when it is at rest.
void OrganizerTab::animate_entrance(double delay) {
    _is_motion_ready = true;
    _set_visual_offset(HIDDEN_SETTLE_Y);
    _move_to(_target_offset(), RISE_DURATION, Curve::SINE_OUT, delay);
}

void OrganizerTab::settle_for_close() {
    if (_is_motion_ready) _move_to(HIDDEN_SETTLE_Y, UIMotion::UTILITY_EXIT_DURATION, Curve::SINE_IN);
}

// ---- Looks

Color OrganizerTab::_color() const {
    const Color plain = PALETTE[_palette_index];
    const Color color = is_pressed() ? plain.lightened(0.06f) : plain.darkened(0.07f);
    // The first match wins: disabled before focused, focused before hovered.
    if (is_disabled()) return color.mixed(DISABLED_COLOR, 0.62f);
    if (has_focus()) return color.lightened(0.12f);
    return is_hovered() ? color.lightened(0.08f) : color;
}

// Clockwise from the upper left corner.
std::vector<Vec2> OrganizerTab::_outline(float inset) const {
    // With a width of 100 and no inset the top edge runs from 10 to 90, the sides stand at 5 and
    // 95, and the foot widens to the full 0 to 100.
    const float left = inset, right = size().x - inset;
    const float top = _visual_offset + inset, bottom = _visual_offset + size().y - inset;
    return {{left + 10, top},     {right - 10, top},  {right - 5, top + 5}, {right - 5, top + 17},
            {right, top + 26},    {right, bottom},    {left, bottom},       {left, top + 26},
            {left + 5, top + 17}, {left + 5, top + 5}};
}

void OrganizerTab::draw_focus(Painter& painter) {
    std::vector<Vec2> outline = _outline(2);
    outline.insert(outline.end(), {outline[0], outline[1]}); // once round and a little further: no gap
    painter.line(outline, 2, TEXT_COLOR);
}

void OrganizerTab::draw(Painter& painter) {
    const float y = _visual_offset, w = size().x;
    painter.polygon(_outline(0), _color());

    const TextLayout caption(text(), font(), FONT_SIZE);
    if (caption.lines().empty()) return;
    // The middle of the cap plus about a third of the font size: 11 + 5.25 puts the baseline 16.25
    // below the tab's top. The text is placed by its upper edge, so the first line's own baseline
    // is taken off below.
    const float baseline = y + CAP_HEIGHT * 0.5f + FONT_SIZE * 0.35f;
    painter.text(caption, {(w - caption.size().x) / 2, baseline - caption.lines()[0].baseline},
                 TEXT_COLOR.with_alpha(is_disabled() ? 0.52f : 1));
}
