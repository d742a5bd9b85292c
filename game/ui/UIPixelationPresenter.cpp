/*
 * Draws the interface into a picture of its own and enlarges that to the window, keeping the
 * 1280x720 layout whatever the window's size. A resized window, a new pixel size and on_ready all
 * lead to _resize_presentation, which works out the scale, then the picture, then the places of
 * the nodes inside. Apart from that, three flags say who gets the pointer; each setter ends in
 * _refresh_mouse_filter, so the order in which they are called doesn't matter.
 */
#include "game/ui/UIPixelationPresenter.h"

#include "engine/core/Instance.h"
#include "engine/interface/Control.h"
#include "engine/interface/Interface.h"
#include "game/ui/UIReferencePresentation.h"

using UIReferencePresentation::REFERENCE_SIZE;

namespace {

int get_render_height(int pixel_size, float scale) {
    // At least 1, since _resize_presentation divides by a scale made of this height. At a scale of
    // 1.5 it is 1080.
    const int displayed = std::max(int(round_to_integer(REFERENCE_SIZE.y * scale)), 1);
    if (pixel_size == 1) return displayed;
    return std::min(displayed, PlayerSettings::get_ui_render_height(pixel_size, int(REFERENCE_SIZE.y)));
}

void place_from_corner(Control* control, Vec2 position, Vec2 size) {
    if (!control) return;
    control->set_anchors({0, 0}, {0, 0});
    control->set_position(position);
    control->set_size(size);
}

} // namespace

void UIPixelationPresenter::on_ready() {
    instance().interface().window_resized.connect(this, &UIPixelationPresenter::_resize_presentation);
    _refresh_mouse_filter();
    _resize_presentation();
}

void UIPixelationPresenter::set_pixel_size(int pixel_size) {
    _pixel_size =
        std::clamp(pixel_size, PlayerSettings::MIN_UI_PIXEL_SIZE, PlayerSettings::MAX_UI_PIXEL_SIZE);
    _resize_presentation();
}

void UIPixelationPresenter::_resize_presentation() {
    // set_pixel_size can come before this is in the tree. The value is kept, and on_ready does the
    // work later.
    if (!is_in_tree()) return;
    const Vec2 window = instance().interface().window_size();
    if (window.x <= 0 || window.y <= 0) return;

    const float scale = UIReferencePresentation::get_scale(window);
    // Pixels of the small picture for one unit.
    const float render_scale = float(get_render_height(_pixel_size, scale)) / REFERENCE_SIZE.y;
    const Vec2 visible = UIReferencePresentation::get_visible_reference_size(window);
    const Vec2i picture(round_to_integer(visible.x * render_scale),
                        round_to_integer(visible.y * render_scale));
    // The second value is how much the picture is enlarged: at pixel size 1 in a window of
    // 1920x1080 both scales are 1.5, which gives 1.
    set_picture(picture, scale / render_scale);

    if (auto* root = at<Control>("UIViewport/GameUI/UIRoot")) {
        root->set_scale(Vec2(render_scale));
        place_from_corner(root, {0, 0}, visible);
        const Vec2 stage = UIReferencePresentation::get_stage_position(window);
        place_from_corner(root->at<Control>("CanonicalStage"), stage, REFERENCE_SIZE);
        place_from_corner(root->at<Control>("TitleScreen/ResponsiveTitleStage"), stage, REFERENCE_SIZE);
        if (auto* chat = dynamic_cast<ShownAtScale*>(root->node_at("ChatUI"))) chat->set_output_scale(scale);
    }
}

void UIPixelationPresenter::set_gameplay_active(bool active) {
    _is_gameplay_active = active;
    _refresh_mouse_filter();
}

void UIPixelationPresenter::set_interactive_ui_open(bool is_open) {
    _is_interactive_ui_open = is_open;
    _refresh_mouse_filter();
}

void UIPixelationPresenter::set_passive_pointer_ui_enabled(bool is_enabled) {
    _is_passive_pointer_ui_enabled = is_enabled;
    _refresh_mouse_filter();
}

void UIPixelationPresenter::_refresh_mouse_filter() {
    if (!_is_gameplay_active || _is_interactive_ui_open)
        set_pointer(Pointer::STOP);
    else
        set_pointer(_is_passive_pointer_ui_enabled ? Pointer::PASS : Pointer::IGNORE);
}
