/*
 * Draws words on an optional ground, through a layout that is kept between calls. Measuring and
 * drawing both fetch it from _layout(), which makes it anew once the text, font, width or
 * alignment differs from what it was made for. Setters that can alter the size report this to the
 * control, the others ask only for a redraw.
 */
#include "engine/interface/Label.h"

#include "engine/core/Fields.h"
#include "engine/interface/Painter.h"

void Label::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("text", &Label::set_text);
    fields.add<Label, Color>("color", [](Label& label, Color color) { label.set_color(color); });
    fields.add("shadow", &Label::set_shadow);
    fields.add<Label, Style>("ground", [](Label& label, const Style& ground) { label.set_ground(ground); });
    fields.add("across", &Label::_across, {"LEFT", "CENTER", "RIGHT"});
    fields.add("up", &Label::_up, {"FILL", "BEGIN", "CENTER", "END"});
    fields.add("wraps", &Label::set_wraps);
    fields.add("line_height", &Label::set_line_height);
    fields.add("indent", &Label::set_indent);
    fields.add("shortens", &Label::set_shortens);
}

void Label::set_text(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    content_changed();
}

void Label::set_color(std::optional<Color> color) {
    if (_color == color) return;
    _color = color;
    redraw();
}

void Label::set_shadow(const Color& color) {
    // std::exchange stores the new value and returns the old one, so equal colors cause no redraw.
    if (std::exchange(_shadow, color) != color) redraw();
}

void Label::set_ground(const Style& ground) {
    _ground = ground;
    content_changed();
}

void Label::set_alignment(TextAlign across, Align up) {
    _across = across;
    _up = up;
    // The minimum size stays as it is, and _layout() notices a changed _across by itself.
    redraw();
}

void Label::set_wraps(bool wraps) {
    _wraps = wraps;
    minimum_size_changed();
    redraw();
}

void Label::set_line_height(float height) {
    _line_height = height;
    // _layout() does not compare the line height, so the kept layout is thrown away here. The
    // indent needs the same.
    _made = {};
    content_changed();
}

void Label::set_indent(float indent) {
    _indent = indent;
    _made = {};
    content_changed();
}

void Label::set_shortens(bool shortens) {
    _shortens = shortens;
    minimum_size_changed();
    redraw();
}

void Label::set_visible_characters(int count) {
    if (std::exchange(_visible_characters, count) != count) redraw();
}

const TextLayout& Label::_layout() const {
    const float room = std::max(size().x - _ground.margins.size().x, 0.0f);
    const float width = _wraps || _shortens ? room : 0; // on one line until it has a width
    if (_made.font() != font() || _made.font_size() != font_size() || _made_text != _text ||
        _made_width != width || _made_across != _across) {
        // Wrapping wins over shortening. The old layout can be passed in because it is overwritten
        // only after the new one is complete.
        _made = _shortens && !_wraps && width > 0
                    ? TextLayout::shortened(_text, font(), font_size(), width)
                    : TextLayout(_text, font(), font_size(), width, _across, &_made, _line_height, _indent);
        _made_text = _text;
        _made_width = width;
        _made_across = _across;
    }
    return _made;
}

void Label::on_resized() {
    if (_wraps) minimum_size_changed(); // another width needs another height
}

Vec2 Label::content_minimum_size() const {
    const Vec2 size = _layout().size();
    // A label that wraps or shortens asks for no width, or it could never become narrower than its
    // words. Otherwise the width is rounded up so that the words fit.
    return {_wraps || _shortens ? 0 : std::ceil(size.x) + _ground.margins.size().x, size.y};
}

void Label::draw(Painter& painter) {
    const TextLayout& layout = _layout();
    // A width of 200 with words of 120 and margins of 20 leaves 60: centered words move by 30,
    // those at the right by 60.
    const float spare = size().x - layout.size().x - _ground.margins.size().x;
    Vec2 at(_ground.margins.left, 0);
    // Wrapped lines were already aligned within the layout, so moving them here would shift them
    // twice.
    if (!_wraps && _across != TextAlign::LEFT) at.x += spare * (_across == TextAlign::CENTER ? 0.5f : 1.0f);
    if (_up == Align::CENTER || _up == Align::END)
        at.y = (size().y - layout.size().y) * (_up == Align::CENTER ? 0.5f : 1.0f);
    if (!_text.empty() && !_ground.is_empty())
        painter.box(
            {{at.x - _ground.margins.left, 0}, {layout.size().x + _ground.margins.size().x, size().y}},
            _ground);
    const size_t characters = _visible_characters < 0 ? SIZE_MAX : size_t(_visible_characters);
    // The shadow comes first, so that the words lie over it.
    if (_shadow.a > 0) painter.text(layout, at + Vec2(painter.pixel()), _shadow, characters);
    painter.text(layout, at, color(), characters);
}
