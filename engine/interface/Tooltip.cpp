/*
 * Shows a box of text for one control at a time, half a second after it was asked for. show()
 * drops what was there, remembers the owner and starts the timer. When that fires, the area to
 * stay beside is worked out in window coordinates, and _place() builds, measures and positions the
 * box, asking _hides_any() which spots are free. hide() undoes whatever stage has been reached, so
 * it may come before there is a box.
 */
#include "engine/interface/Tooltip.h"

#include "engine/core/Instance.h"
#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"

void Tooltip::show(Control* owner, Place place) {
    constexpr double DELAY = 0.5; // seconds
    constexpr float TALL = 120;
    hide();
    if (!owner || owner->tooltip().empty() || !owner->is_in_tree()) return;
    _owner = owner;
    _timer = _instance.root().after(DELAY, [this, place] {
        const Interface& interface = _instance.interface();
        // The owner may have gone during the delay, and _place() reads from it.
        if (!_owner || interface.is_dragging()) return;
        const Vec2 scale(interface.top_scale());
        const Rect owner = on_window(*_owner);
        if (place == Place::CONTROL) return _place(owner);
        const Vec2 pointer = _instance.input().mouse_position() + Vec2(14, -4) * scale;
        // A strip without width. At a scale of 1 and with the mouse at (100, 200) it stands at x
        // 114 from 196 to 214, and an owner from 190 to 220 stretches it to that.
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

    // Long ones are broken into lines.
    const float scale = interface.top_scale();
    const Vec2 room = interface.window_size() / scale - Vec2(2 * EDGE);
    // Measured before wrapping is set, to get the unbroken width. In a window 400 wide at a scale
    // of 1, room is 396 wide; margins of 16 leave 380, so a text of 600 is broken at 380.
    const float whole = label.minimum_size().x, most = std::min(MOST_WIDTH, room.x - margins.size().x);
    const float width = std::min(whole, most);
    label.set_wraps(whole > most);
    // The height depends on where lines break, and the sides below can't be tried without it.
    const TextLayout text(label.text(), label.font(), label.font_size(), width);
    const Vec2 size = Vec2(width, text.size().y) + margins.size();
    const Rect place{beside.position / scale, beside.size / scale}, whole_owner = on_window(*_owner);
    const Rect owner{whole_owner.position / scale, whole_owner.size / scale};

    // It lies above, where one has read already, or else below or beside it, where there is nothing to press.
    const float above = place.position.y - GAP - size.y, below = place.end().y + GAP;
    const float leftward = place.end().x - size.x, middle = owner.center().y - size.y / 2;
    constexpr int X = 0, Y = 1; // along which it has to stay clear of its owner
    // In order of preference. The first four lie beside the given place, the last two beside the
    // whole owner.
    const std::pair<Vec2, int> sides[] = {{{place.position.x, above}, Y},
                                          {{place.position.x, below}, Y},
                                          {{leftward, above}, Y},
                                          {{leftward, below}, Y},
                                          {{owner.position.x - GAP - size.x, middle}, X},
                                          {{owner.end().x + GAP, middle}, X}};
    const auto in_window = [&](Vec2 corner) {
        // The upper bound is applied first, so that a box too large for the window still shows its
        // top left corner.
        return glm::max(glm::min(corner, room + Vec2(EDGE) - size), Vec2(EDGE));
    };
    std::optional<Vec2> corner;
    for (const auto& [wanted, axis] : sides) {
        const Vec2 found = in_window(wanted);
        // A shift of up to GAP only uses up the space between. For a box 30 high above a place
        // that begins at 33, -3 becomes 2 and it ends at 32; above one that begins at 20 it would
        // shift by 18.
        if (std::abs(found[axis] - wanted[axis]) > GAP) continue; // it would hide its owner
        const bool is_free = !_hides_any({found * scale, size * scale});
        // The first side that fits is kept in case none is free.
        if (is_free || !corner) corner = found;
        if (is_free) break;
    }
    box.set_position(corner.value_or(in_window({place.position.x, below})));
    box.set_size(size);
    _box = &box;
}

bool Tooltip::_hides_any(const Rect& place) const {
    constexpr float STEPS = 12;
    // Samples thirteen points in each of two rows, from the left edge to the right one, instead of
    // comparing areas.
    for (float step = 0; step <= STEPS; ++step)
        for (const float height : {0.1f, 0.9f}) {
            const Vec2 point = place.position + place.size * Vec2(step / STEPS, height);
            const Control* hidden = _instance.interface().control_at(point);
            if (!hidden || hidden == _owner.get()) continue;
            if (hidden->may_take_focus() || dynamic_cast<const Button*>(hidden)) return true;
        }
    return false;
}
