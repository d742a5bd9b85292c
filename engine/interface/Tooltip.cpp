#include "engine/interface/Tooltip.h"

#include "engine/core/Instance.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"

void Tooltip::show(Control* owner, Place place) {
    constexpr double DELAY = 0.5; // seconds
    constexpr float TALL = 90;
    hide();
    if (!owner || owner->tooltip().empty() || !owner->is_in_tree()) return;
    _owner = owner;
    _timer = _instance.root().after(DELAY, [this, place] {
        const Interface& interface = _instance.interface();
        if (!_owner || interface.is_dragging()) return;
        const Vec2 scale(interface.top_scale());
        const Rect owner = on_window(*_owner);
        if (place == Place::CONTROL) return _place(owner);
        const Vec2 pointer = _instance.input().mouse_position() + Vec2(14, -4) * scale;
        float top = pointer.y, bottom = pointer.y + 18 * scale.y;
        // Clear of what lies beside it, such as the next button, unless that is too far off.
        if (owner.size.y < TALL * scale.y)
            top = std::min(top, owner.position.y), bottom = std::max(bottom, owner.end().y);
        _place({{pointer.x, top}, {0, bottom - top}});
    });
}

void Tooltip::hide() {
    _timer.stop();
    _owner = nullptr;
    if (_box) _box->free();
    _box = nullptr;
}

void Tooltip::_place(const Rect& beside) {
    constexpr float MOST_WIDTH = 460, EDGE = 2, GAP = 6;
    Interface& interface = _instance.interface();
    const Theme::Look& look = _owner->look();
    const Sides& margins = look.tooltip.margins;
    auto& box = interface.top().add_new<Panel>("Tooltip");
    box.set_style(look.tooltip);
    auto& label = box.add_new<Label>("Text");
    label.set_font_size(look.font_size * 0.9f);
    label.set_color(look.tooltip_text);
    label.set_text(_owner->tooltip());

    // Long ones are broken into lines. It lies above, where one has read already, or else below, and always
    // inside the window.
    const float scale = interface.top_scale();
    const Vec2 room = interface.window_size() / scale - Vec2(2 * EDGE);
    const float whole = label.minimum_size().x, most = std::min(MOST_WIDTH, room.x - margins.size().x);
    const float width = std::min(whole, most);
    label.set_wraps(whole > most);
    const TextLayout text(label.text(), label.font(), label.font_size(), width);
    const Vec2 size = Vec2(width, text.size().y) + margins.size();
    const Rect place{beside.position / scale, beside.size / scale};
    Vec2 corner(place.position.x, place.position.y - GAP - size.y);
    if (corner.y + GAP < EDGE) corner.y = place.end().y + GAP;
    box.set_position(glm::max(glm::min(corner, room + Vec2(EDGE) - size), Vec2(EDGE)));
    box.set_size(size);
    _box = &box;
}
