/*
 * Works out where controls lie, how they look and whether they may be pointed at or focused. A
 * rectangle comes from the parent's size, the anchors and the offsets, or from a container through
 * place(). A new size goes down to the children, at once by their anchors or later by a queued
 * arrangement, while a new minimum size climbs through the containers above. Redrawing climbs to
 * the ControlLayer and drops the measured sizes on its way, so whatever changes a measure has to
 * end in redraw(), minimum_size_changed() or content_changed().
 */
#include "engine/interface/Control.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/interface/Button.h"
#include "engine/interface/Font.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Painter.h"

namespace {

// In the order of Align's values, FILL first and END last.
const std::vector<std::string> ALIGNMENTS{"FILL", "BEGIN", "CENTER", "END"};

} // namespace

void Control::describe(Fields& fields) {
    fields.add("at", &Control::set_position);
    fields.add("size", &Control::set_size);
    fields.add<Control, Sides>("fill", [](Control& control, Sides margins) { control.fill_parent(margins); });
    // The two halves of the anchors are separate fields, so each hands the other half back
    // unchanged.
    fields.add<Control, Vec2>("anchors_least", [](Control& control, Vec2 least) {
        control.set_anchors(least, control._anchor_most);
    });
    fields.add<Control, Vec2>("anchors_most", [](Control& control, Vec2 most) {
        control.set_anchors(control._anchor_least, most);
    });
    fields.add("offsets", &Control::set_offsets);
    fields.add("minimum_size", &Control::set_minimum_size);
    fields.add("grow", &Control::set_grow);
    fields.add("align", &Control::_align, ALIGNMENTS);
    fields.add("pivot", &Control::set_pivot);
    // False changes nothing: it does not bring back an earlier pivot.
    fields.add<Control, bool>("pivot_centered", [](Control& control, bool centered) {
        if (centered) control.set_pivot_centered();
    });
    fields.add<Control, float>(
        "turned", [](Control& control, float degrees) { control.set_rotation(glm::radians(degrees)); });
    fields.add("scale", &Control::set_scale);
    fields.add("opacity", &Control::set_opacity);
    fields.add("visible", &Control::set_visible);
    fields.add("z", &Control::set_z);
    fields.add("clips", &Control::set_clips);
    fields.add<Control, std::string>("pointer", [](Control& control, const std::string& mode) {
        constexpr std::string_view MODES[] = {"STOP", "PASS", "IGNORE"};
        const auto found = std::ranges::find(MODES, mode);
        // The index becomes the enum value, so MODES has to keep the order of Pointer: "PASS" is
        // found at 1. An unknown word leaves the mode alone and answers false.
        if (found != std::end(MODES)) control.set_pointer(Pointer(found - MODES));
        return found != std::end(MODES);
    });
    fields.add("can_focus", &Control::set_can_focus);
    fields.add("keeps_focus", &Control::set_keeps_focus);
    fields.add("tooltip", &Control::set_tooltip);
    fields.add("accessible_name", &Control::set_accessible_name);
    // Only the path is kept here; on_enter() loads the theme.
    fields.add("theme", &Control::_theme_path);
    fields.add("font", &Control::set_font);
    fields.add("font_size", &Control::set_font_size);
}

// ---- Place

void Control::set_position(Vec2 position) {
    // All four offsets move by the same distance, so a later _apply_anchors() arrives at this
    // place again. Going from x 10 to x 30 adds 20 to left and right, and the width stays.
    const Vec2 moved = position - _position;
    _offsets = {_offsets.left + moved.x, _offsets.top + moved.y, _offsets.right + moved.x,
                _offsets.bottom + moved.y};
    _set_rect(position, _size);
}

void Control::set_size(Vec2 size) {
    // The size that it would have without a least one.
    const Vec2 wanted = _parent_size() * (_anchor_most - _anchor_least) +
                        Vec2(_offsets.right - _offsets.left, _offsets.bottom - _offsets.top);
    // Only the right and bottom offsets take up the difference. With anchors 0 and 1 in a parent
    // 200 wide and offsets 10 and -10, the wanted width is 180; asking for 150 makes the right
    // offset -40, and 200 - 40 - 10 is 150 again.
    const Vec2 grown = size - wanted;
    _offsets.right += grown.x;
    _offsets.bottom += grown.y;
    // The least size limits the rectangle but not the offsets, so the control can return to the
    // size asked for once its content needs less.
    _set_rect(_position, glm::max(size, minimum_size()));
}

void Control::set_anchors(Vec2 least, Vec2 most) {
    _anchor_least = least;
    _anchor_most = most;
    _apply_anchors();
}

void Control::set_offsets(Sides offsets) {
    _offsets = offsets;
    _apply_anchors();
}

void Control::fill_parent(Sides margins) {
    // Offsets count to the right and down from their anchor, so a margin of 12 at the right edge
    // is an offset of -12. They are written directly, and set_anchors() then applies both
    // together.
    _offsets = {margins.left, margins.top, -margins.right, -margins.bottom};
    set_anchors({0, 0}, {1, 1});
}

// Under any other parent, or none, the size is zero and the offsets alone decide the rectangle.
Vec2 Control::_parent_size() const {
    if (const auto* above = dynamic_cast<const Control*>(parent())) return above->_size;
    if (const auto* layer = dynamic_cast<const ControlLayer*>(parent())) return layer->picture_size();
    return {0, 0};
}

void Control::_apply_anchors() {
    const auto* above = dynamic_cast<const Control*>(parent());
    // A container places its children with place(); applying anchors here would undo that.
    if (above && above->arranges_children()) return;
    const Vec2 room = _parent_size();
    const Vec2 begin = room * _anchor_least + Vec2(_offsets.left, _offsets.top);
    const Vec2 end = room * _anchor_most + Vec2(_offsets.right, _offsets.bottom);
    // The upper left corner stays, so a control that needs more room than its anchors give grows
    // to the right and down.
    _set_rect(begin, glm::max(end - begin, minimum_size()));
}

void Control::_set_rect(Vec2 position, Vec2 size) {
    if (_position != position) {
        _position = position;
        redraw();
    }
    // A mere move ends here: children are placed relative to this control, so nothing in them has
    // to be worked out again.
    if (_size == size) return;
    _size = size;
    redraw();
    // A container is queued and arranges its children later. Otherwise the children follow right
    // away, before on_resized() and the signal, so listeners find those children in their new
    // rectangles.
    if (arranges_children())
        _request_arrangement();
    else
        for (Node* child : children())
            if (auto* control = dynamic_cast<Control*>(child)) control->_apply_anchors();
    on_resized();
    resized.emit();
}

// The child's offsets stay as they were. Where the rectangle is too small for it, the child sticks
// out to the right and down.
void Control::place(Control& child, Rect rect) {
    child._set_rect(rect.position, glm::max(rect.size, child.minimum_size()));
}

void Control::_request_arrangement() {
    // The flag keeps a control from being queued again while it waits. Outside the tree nothing is
    // queued, because on_enter() asks anew.
    if (!is_in_tree() || std::exchange(_needs_arrangement, true)) return;
    interface()._to_arrange.emplace_back(this);
}

Vec2 Control::minimum_size() const {
    if (_known_minimum_size) return *_known_minimum_size;
    const Vec2 size = glm::max(_minimum_size, content_minimum_size());
    if (is_in_tree()) _known_minimum_size = size; // elsewhere nobody tells of changes
    return size;
}

void Control::set_minimum_size(Vec2 size) {
    if (std::exchange(_minimum_size, size) != size) minimum_size_changed();
}

// Climbs as long as the parent is a container. For a label in a column in another column, both
// columns are queued and forget their measured size; the outer one, whose parent arranges nothing,
// then applies its own anchors.
void Control::minimum_size_changed() {
    _known_minimum_size.reset();
    if (!is_in_tree()) return;
    if (auto* above = dynamic_cast<Control*>(parent()); above && above->arranges_children()) {
        above->_request_arrangement();
        above->minimum_size_changed();
    } else {
        _apply_anchors();
    }
}

void Control::content_changed() {
    constexpr float MARGIN = 4; // letters and their shadows stand out a little
    // The old size is taken out before measuring, or minimum_size() would just return it again.
    // Without an old size there is nothing to compare, so the full way is taken.
    const std::optional<Vec2> before = std::exchange(_known_minimum_size, std::nullopt);
    if (!before || minimum_size() != *before) {
        minimum_size_changed();
        return redraw();
    }
    if (!is_visible_in_tree()) return;
    for (Node* node = this; node; node = node->parent())
        if (auto* layer = dynamic_cast<ControlLayer*>(node))
            return layer->redraw(layer_transform().around({Vec2(-MARGIN), _size + Vec2(2 * MARGIN)}));
}

void Control::set_grow(float grow) {
    if (std::exchange(_grow, grow) != grow) minimum_size_changed();
}

// Each transform leads from a control's units to those of its parent, so the outermost stands
// leftmost in the product.
Transform2D Control::layer_transform() const {
    const auto* above = dynamic_cast<const Control*>(parent());
    return above ? above->layer_transform() * transform() : transform();
}

Transform2D Control::window_transform() const {
    const Node* node = this;
    while (node && !dynamic_cast<const ControlLayer*>(node)) node = node->parent();
    // Without a layer above, the factor is 1. With a magnification of 2, the layer's point 10, 5
    // lies at 20, 10 in the window.
    const float size = node ? static_cast<const ControlLayer*>(node)->magnification() : 1;
    return Transform2D{{size, 0}, {0, size}, {0, 0}} * layer_transform();
}

// ---- Being seen

void Control::set_visible(bool visible) {
    if (_is_visible == visible) return;
    if (!visible && is_in_tree()) interface()._control_hidden(*this);
    // Needed on both sides of the change, because redraw() stops at a hidden control: when hiding,
    // the first call reaches the layer; when showing, the second does.
    redraw();
    _is_visible = visible;
    redraw();
    minimum_size_changed();
    for_each<Control>([](Control& control) { control.visibility_changed.emit(); });
}

// Every control up to the layer has to be visible, and the layer too. A parent that is neither
// control nor layer makes the answer false.
bool Control::is_visible_in_tree() const {
    if (!is_in_tree() || !_is_visible) return false;
    if (const auto* layer = dynamic_cast<const ControlLayer*>(parent())) return layer->is_visible();
    const auto* above = dynamic_cast<const Control*>(parent());
    return above && above->is_visible_in_tree();
}

void Control::redraw() {
    for (Node* node = this; node; node = node->parent()) {
        if (auto* layer = dynamic_cast<ControlLayer*>(node)) return layer->redraw();
        auto* control = dynamic_cast<Control*>(node);
        if (!control) continue;
        // Dropped in each control on the way up, since the extent of a parent includes what its
        // children cover.
        control->_known_minimum_size.reset();
        control->_known_extent.reset();
        // Nothing of a hidden control is in the picture, so the layer need not hear of it.
        if (!control->_is_visible) return;
    }
}

const Rect& Control::_extent() const {
    if (_known_extent) return *_known_extent;
    Vec2 least(0), most = _size;
    // A clipping control shows nothing outside its rectangle, so its children can't widen the
    // extent. Otherwise a child 30 wide at x 90 stretches a control 100 wide to 120.
    if (!_clips)
        for (const Control* child : shown_children()) {
            const Rect inside = child->transform().around(child->_extent());
            least = glm::min(least, inside.position);
            most = glm::max(most, inside.end());
        }
    return _known_extent.emplace(least, most - least);
}

std::vector<Control*> Control::shown_children() const {
    std::vector<Control*> shown;
    for (size_t i = 0; i < child_count(); ++i)
        if (auto* control = dynamic_cast<Control*>(child(i)); control && control->_is_visible)
            shown.push_back(control);
    // Stable, so that siblings with the same z keep their order in the tree.
    std::ranges::stable_sort(shown, {}, &Control::_z);
    return shown;
}

void Control::set_theme(std::shared_ptr<Theme> theme) {
    // A theme can be shared and outlive its use here, so the old one must stop calling this
    // control.
    if (_theme) _theme->changed.disconnect(this);
    _theme = std::move(theme);
    if (_theme) _theme->changed.connect(this, &Control::_look_changed);
    _look_changed();
}

void Control::_look_changed() {
    // Fonts and styles decide how much room content needs, so the sizes measured under the old
    // look are void.
    for_each<Control>([](Control& control) { control.minimum_size_changed(); });
    redraw();
}

// The nearest theme on the way up wins, then the interface's own. Outside the tree a plain look
// stands in, so this can be asked before entering.
const Theme::Look& Control::look() const {
    static const Theme::Look PLAIN;
    for (const Node* node = this; node; node = node->parent())
        if (const auto* control = dynamic_cast<const Control*>(node); control && control->_theme)
            return control->_theme->look();
    return is_in_tree() ? interface().theme()->look() : PLAIN;
}

const std::shared_ptr<const Font>& Control::font() const { return _font ? _font : look().font; }

void Control::set_font(std::string path) {
    _font_path = std::move(path);
    // Until the control is in the tree only the path is stored; on_enter() fetches the font.
    if (!is_in_tree()) return;
    _font = instance().content().get<Font>(_font_path);
    minimum_size_changed();
    redraw();
}

void Control::set_font_size(float size) {
    if (std::exchange(_font_size, size) == size) return;
    minimum_size_changed();
    redraw();
}

// ---- Pointer and focus

Control::Pointer Control::pointer() const {
    // typeid compares the exact class, so a Button that was told nothing gives STOP.
    return _pointer.value_or(typeid(*this) == typeid(Control) ? Pointer::IGNORE : Pointer::STOP);
}

void Control::set_pointer(Pointer mode) {
    if (std::exchange(_pointer, mode) == mode || !is_in_tree()) return;
    // Another control may be under the pointer now, although the pointer stands still.
    interface()._may_have_moved = true;
    if (mode == Pointer::IGNORE) interface()._control_ignores_pointer(*this);
}

bool Control::is_hovered() const {
    return is_in_tree() && interface().hovered() == this && !interface().is_led_by_keys();
}
bool Control::has_focus() const { return is_in_tree() && interface().focused() == this; }

void Control::set_tooltip(std::string text) {
    if (text == _tooltip) return;
    _tooltip = std::move(text);
    if (is_hovered() || has_focus()) interface()._show_tooltip();
}

std::string Control::accessible_name() const {
    if (!_accessible_name.empty()) return _accessible_name;
    const std::string words = own_words();
    return words.empty() ? _tooltip : words;
}

void Control::set_can_focus(bool can_focus) {
    _can_focus = can_focus;
    if (!can_focus && has_focus()) interface()._focus.lose(*this);
}

void Control::set_usable(bool usable) {
    _is_usable = usable;
    if (!usable && is_in_tree()) interface()._control_hidden(*this);
}

bool Control::may_take_focus() const {
    if (!_can_focus || !is_visible_in_tree()) return false;
    // The whole way up is searched, since one control that isn't usable bars everything inside it.
    for (const Node* node = this; node; node = node->parent())
        if (const auto* control = dynamic_cast<const Control*>(node); control && !control->_is_usable)
            return false;
    return true;
}

void Control::grab_focus() {
    // may_take_focus() is false outside the tree, so interface() is asked only inside it.
    if (may_take_focus()) interface().set_focused(this);
}

void Control::release_focus() {
    if (has_focus()) interface().set_focused(nullptr);
}

void Control::draw_focus(Painter& painter) { painter.ring(rect(), {}, look().text); }

void Control::when_pressed(std::string_view button, std::function<void()> answer) {
    require<Button>(button).pressed.connect(this, std::move(answer));
}

// ---- The tree

Interface& Control::interface() const { return instance().interface(); }

void Control::on_enter() {
    // Font and theme come first, because the minimum size that _apply_anchors() asks for depends
    // on them.
    Content& content = instance().content();
    if (!_font_path.empty()) _font = content.get<Font>(_font_path);
    // The path is emptied as it is used, so entering again doesn't replace a theme that was set
    // since. The look is copied into a Theme that belongs to this control.
    if (!_theme_path.empty())
        if (const auto look = content.get<Theme::Look>(std::exchange(_theme_path, {})))
            set_theme(std::make_shared<Theme>(*look));
    _apply_anchors();
    if (arranges_children()) _request_arrangement();
    redraw();
}

void Control::on_leave() {
    // Cleared so that the control can be queued again when it comes back.
    _needs_arrangement = false;
    interface()._control_left(*this);
    redraw();
}

void Control::on_child_added(Node& child) {
    if (!is_in_tree()) return;
    // What comes from elsewhere in the tree may look different here.
    if (auto* control = dynamic_cast<Control*>(&child); control && child.is_in_tree())
        control->_look_changed();
    minimum_size_changed();
    // The call above tells only the container around this one, or applies this control's anchors.
    // If its size stays the same, nothing but this request gets the new child placed.
    if (arranges_children()) _request_arrangement();
    redraw();
}

void Control::on_child_removed(Node&) {
    if (!is_in_tree()) return;
    minimum_size_changed();
    // Those that are left may have to close the gap, even if this control keeps its size.
    if (arranges_children()) _request_arrangement();
    redraw();
}
