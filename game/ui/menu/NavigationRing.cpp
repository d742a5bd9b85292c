/*
 * Lays the bubbles in a row, gives them one look and links them into a circle for the keys.
 * on_ready hands them to configure first, because the layout and the styles go through bubbles().
 * Afterwards mark tells which is chosen, and advance enlarges it in every frame.
 */
#include "game/ui/menu/NavigationRing.h"

namespace {

constexpr float SELECTED_SCALE = 1.02f;

StateStyle bubble_look(const Color& fill, float shadow_size, float shadow_opacity, const Color& text) {
    Style style = Style::flat(fill, 128);
    style.shadow = {0.015f, 0.06f, 0.09f, shadow_opacity};
    style.shadow_size = shadow_size;
    style.shadow_offset = {0, 2};
    return {style, text};
}

} // namespace

void NavigationRing::on_ready() {
    std::vector<BubbleButton*> all;
    for_each<BubbleButton>([&](BubbleButton& bubble) { all.push_back(&bubble); });
    configure(all);
    _lay_out();
    _apply_styles();
    for (size_t i = 0; i < all.size(); ++i) {
        // The size is added before 1 is taken away, as an unsigned index can't go below 0: of 5
        // bubbles, the first leads left to (0 + 4) % 5 = 4.
        all[i]->set_neighbor(Side::LEFT, all[(i + all.size() - 1) % all.size()]);
        all[i]->set_neighbor(Side::RIGHT, all[(i + 1) % all.size()]);
        // Itself, so that the focus stays when there is nothing above.
        all[i]->set_neighbor(Side::TOP, all[i]);
    }
}

// Side by side; the more there are, the further the ring reaches to both sides.
void NavigationRing::_lay_out() {
    constexpr float APART = 104, BORDER = 48;
    for (size_t i = 0; i < bubbles().size(); ++i) {
        bubbles()[i]->desktop_anchor = {BORDER + APART * float(i), size().y / 2};
        bubbles()[i]->motion_phase = double(i);
    }
    desktop_reference_size = {2 * BORDER + APART * float(bubbles().size() - 1), size().y};
    // Half the difference in width keeps the middle where it was. It needs the old size, so it has
    // to come before set_size. Five bubbles make 2 * 48 + 104 * 4 = 512.
    set_position(position() + (size() - desktop_reference_size) * scale() * 0.5f);
    set_size(desktop_reference_size);
    apply_layout(size());
}

void NavigationRing::_apply_styles() {
    const Color normal = profile->normal_fill, hover = profile->hover_fill.lightened(0.025f);
    const ButtonStyles styles{
        .normal = bubble_look(normal, 2, 0.24f, profile->text_color),
        .hover = bubble_look(hover, 4, 0.34f, profile->text_hover_color),
        .pressed = bubble_look(profile->pressed_fill.lightened(0.055f), 5, 0.4f, profile->text_pressed_color),
        .focus = bubble_look(hover, 4, 0.34f, profile->text_hover_color),
        .disabled = bubble_look(profile->disabled_fill, 1, 0.14f, profile->text_disabled_color)};
    for (BubbleButton* bubble : bubbles()) bubble->set_styles(styles);
}

void NavigationRing::mark(std::string_view marked, Control* below) {
    for (BubbleButton* bubble : bubbles()) {
        bubble->set_pressed_quietly(bubble->name() == marked);
        bubble->set_neighbor(Side::BOTTOM, below);
    }
}

void NavigationRing::advance(double seconds) {
    advance_motion(seconds); // sets every scale anew
    // Each frame starts from a fresh scale, so the factor is applied once and doesn't pile up.
    for (BubbleButton* bubble : bubbles())
        if (bubble->is_pressed()) bubble->set_scale(bubble->scale() * SELECTED_SCALE);
}
