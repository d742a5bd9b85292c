/*
 * Fades a reset button in while the settings are open and out when they close, and keeps it in the
 * lower right corner of the stage. set_settings_open stores the wanted state, and _finish_fade
 * reads it to settle opacity and visibility. Presses and upward keys leave as signals; the reset
 * itself is up to whoever listens.
 */
#include "game/ui/PixelationResetOverlay.h"

#include "engine/core/Instance.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "game/ui/UIReferencePresentation.h"

void PixelationResetOverlay::on_ready() {
    _root = &require<Control>("ResetPresentationRoot");
    _button = &require<Button>("ResetPixelationButton");
    _button->pressed.connect(this, [this] { reset_requested.emit(); });
    _button->input_received.connect(this, &PixelationResetOverlay::_on_button_input);
    instance().interface().window_resized.connect(this, &PixelationResetOverlay::_update_responsive_layout);
    _root->set_opacity(0);
    _set_interactive(false);
    _update_responsive_layout();
}

void PixelationResetOverlay::_update_responsive_layout() {
    if (!is_in_tree()) return;
    const Vec2 window = instance().interface().window_size();
    // A window without any real area keeps the last layout.
    if (window.x <= 1 || window.y <= 1) return;
    const float scale = UIReferencePresentation::get_scale(window);
    // Reckoned in units of the stage and scaled afterwards, so at a scale of 2 the margin of 16
    // becomes 32 pixels.
    const Vec2 place = UIReferencePresentation::REFERENCE_SIZE - _root->size() - Vec2(SCREEN_MARGIN);
    _root->set_scale(Vec2(scale));
    _root->set_position(UIReferencePresentation::get_offset(window) + place * scale);
}

void PixelationResetOverlay::_set_interactive(bool is_interactive) {
    _button->set_can_focus(is_interactive);
    _button->set_pointer(is_interactive ? Control::Pointer::STOP : Control::Pointer::IGNORE);
}

void PixelationResetOverlay::set_settings_open(bool is_open) {
    _is_settings_open = is_open;
    _fade.stop();
    if (is_open) set_visible(true);
    // Switched before the fade, so a button that is still fading out can't be clicked or focused
    // any more.
    _set_interactive(is_open);
    const float target = is_open ? 1 : 0;
    // With nothing to fade the end is still needed: closing at opacity 0 has to hide the layer.
    if (std::abs(_root->opacity() - target) < 1e-5f) return _finish_fade();
    _fade = animate();
    _fade.change(*_root, &Control::opacity, &Control::set_opacity, target, FADE_DURATION, Curve::CUBIC_IN_OUT)
        .finished([this] { _finish_fade(); });
}

void PixelationResetOverlay::_finish_fade() {
    _root->set_opacity(_is_settings_open ? 1 : 0);
    if (!_is_settings_open) set_visible(false);
}

void PixelationResetOverlay::focus_reset_button() {
    if (is_visible() && _is_settings_open) _button->grab_focus();
}

void PixelationResetOverlay::_on_button_input(InputEvent& event) {
    if (!event.presses("ui_up") && !event.presses("ui_focus_prev")) return;
    event.handled = true;
    return_to_settings_requested.emit();
}
