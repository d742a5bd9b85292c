/*
 * Shows one fish of the cooler as a button that swims to its place and bobs there. The place is
 * eased on the control itself, while bob, tilt and size go to _visual_root, so the two motions
 * never mix. Data comes from scene fields, applied in on_ready, or from configure,
 * set_target_position and set_item_state. The owner then has to call advance_presentation
 * regularly for anything to move. Dragging hands over the catch's id.
 */
#include "game/ui/components/CoolerFishSprite.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/PictureBox.h"
#include "game/ui/components/DragPreview.h"
#include "game/ui/UIPalette.h"

namespace {

constexpr double RESPONSE = 9; // how fast a fish swims to its place, per second

// The shadow falls 2 below the box; with a size and alpha of 0 there is none to see.
Style quality_box(const Color& fill, float shadow_size, float shadow_alpha) {
    Style style = Style::flat(fill, 128);
    style.shadow = {0.01f, 0.045f, 0.06f, shadow_alpha};
    style.shadow_size = shadow_size;
    style.shadow_offset = {0, 2};
    return style;
}

} // namespace

void CoolerFishSprite::describe(Fields& fields) {
    Button::describe(fields);
    fields.add("catch_id", &CoolerFishSprite::_catch_id);
    fields.add("display_name", &CoolerFishSprite::_display_name);
    fields.add("texture", &CoolerFishSprite::_texture_path);
    fields.add("quality_color", &CoolerFishSprite::_quality_color);
    fields.add("phase", &CoolerFishSprite::_phase);
    fields.add("batch_selected", &CoolerFishSprite::_is_batch_selected);
    fields.add("focused_catch", &CoolerFishSprite::_is_focused_catch);
    fields.add("favorite", &CoolerFishSprite::_is_favorite);
}

void CoolerFishSprite::on_ready() {
    Button::on_ready();
    _visual_root = &require<Control>("VisualRoot");
    if (!_texture_path.empty()) {
        const auto texture = instance().content().get<Picture>(_texture_path);
        configure(_catch_id, _display_name, texture, _phase, _depth_scale, _quality_color);
        // Takes the scene's position as both start and target. Otherwise advance_presentation
        // would overwrite it with a place that has nothing to do with the scene.
        set_target_position(position(), true);
    }
    // Also needed without a texture: the fields set only the flags, and this brings the marker and
    // the styles into line with them.
    set_item_state(_is_batch_selected, _is_focused_catch, _is_favorite);
    on_resized();
}

void CoolerFishSprite::on_resized() {
    if (_visual_root) _visual_root->set_pivot(size() * 0.5f);
}

void CoolerFishSprite::configure(std::string catch_id, std::string display_name,
                                 std::shared_ptr<const Picture> texture, double phase, double depth_scale,
                                 const Color& quality_color) {
    _catch_id = std::move(catch_id);
    _display_name = std::move(display_name);
    // Fish and shadow share one picture, so the shadow always has the outline of the fish.
    for (const char* name : {"FishTexture", "FishShadow"}) require<PictureBox>(name).set_picture(texture);
    _phase = phase;
    _depth_scale = depth_scale;
    _quality_color = quality_color;
    _refresh_look();
}

// Without immediate only the goal changes, and the fish stays where it is until
// advance_presentation moves it there.
void CoolerFishSprite::set_target_position(Vec2 target, bool immediate) {
    _target_position = target;
    if (immediate) _neutral_position = target;
    set_position(_neutral_position);
}

// Sets all three flags together, so a caller must pass on those it doesn't mean to change. The
// focused catch has no style of its own here; it shows in lift and size.
void CoolerFishSprite::set_item_state(bool is_batch_selected, bool is_focused_catch, bool is_favorite) {
    _is_batch_selected = is_batch_selected;
    _is_focused_catch = is_focused_catch;
    _is_favorite = is_favorite;
    require<Label>("FavoriteMarker").set_visible(is_favorite);
    _refresh_look();
}

void CoolerFishSprite::_refresh_look() {
    // What will be sold lies on a disc with a golden rim, and what the pointer touches on a faint one. Keys
    // have their own ring, in the colour of the caption.
    Style selected = quality_box(_quality_color.lightened(0.12f), 6, 0.46f);
    selected.border = UIPalette::REWARD;
    selected.border_width = 5;
    const Style faint = quality_box(_quality_color.with_alpha(0.4f), 0, 0);
    const StateStyle chosen{selected, UIPalette::OCEAN_FIELD};
    // A batch-selected fish keeps its disc in every state. Any other has no disc at rest and the
    // faint one when hovered or pressed.
    const StateStyle resting = _is_batch_selected ? chosen : StateStyle{{}, UIPalette::WHITE};
    const StateStyle touched = _is_batch_selected ? chosen : StateStyle{faint, UIPalette::WHITE};
    set_styles(
        {.normal = resting, .hover = touched, .pressed = touched, .focus = resting, .disabled = resting});
}

void CoolerFishSprite::advance_presentation(double delta_seconds, double elapsed_seconds) {
    // Covers a share of the remaining way that depends on time, not on the number of frames: about
    // 14% in a sixtieth of a second. It can't overshoot, however long the frame.
    _neutral_position +=
        (_target_position - _neutral_position) * float(1 - std::exp(-RESPONSE * delta_seconds));
    set_position(_neutral_position);

    // Selection adds to focus or hover, but focus and hover don't add up. Selected and focused
    // gives a lift of 4.5 and a size of 1.12; selected and hovered gives 3.8 and 1.13.
    double lift = _is_batch_selected ? 3 : 0, emphasis = _is_batch_selected ? 1.085 : 1;
    if (_is_focused_catch || has_focus()) {
        lift += 1.5;
        emphasis += 0.035;
    } else if (is_hovered()) {
        lift += 0.8;
        emphasis += 0.045;
    }
    const double turns = elapsed_seconds * 2 * PI;
    // Up is negative, so the lift is subtracted. A fish lifted by 3 bobs between -1.9 and -4.1.
    _visual_root->set_position({0, std::sin(turns / 7.2 + _phase) * 1.1 - lift});
    _visual_root->set_rotation(float(std::sin(turns / 9.0 + _phase * 1.31) * 0.018));
    _visual_root->set_scale(Vec2(_depth_scale * emphasis));
}

bool CoolerFishSprite::has_point(Vec2 point) const {
    // A circle around the middle, measured by the shorter side. At 100 by 60 its radius is 28.8,
    // so a point 30 to the right of the middle misses.
    const float side = std::min(size().x, size().y);
    return side > 0 && glm::distance(point, size() * 0.5f) <= 0.48f * side;
}

std::optional<Value> CoolerFishSprite::drag_data(Vec2) {
    const auto& texture = require<PictureBox>("FishTexture").picture();
    // Checked before the preview is set, so a refused drag leaves none behind. A fish without an
    // id, a disabled one and one without a picture all stay put.
    if (_catch_id.empty() || is_disabled() || !texture) return std::nullopt;
    interface().set_drag_preview(make_drag_preview(texture, {72, 52}, _display_name));
    return Dictionary{{"kind", "cooler_fish"}, {"catch_id", _catch_id}};
}
