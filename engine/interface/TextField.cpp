/*
 * Keeps a text that a person edits, with caret, selection, undo and the unfinished text of an
 * input method, and draws it. Places in the text count code points, not bytes, and the selection
 * lies between _caret and _anchor. Typing, pasting and deleting come together in
 * _replace_selection, which remembers the old state, changes the text, moves the caret and emits
 * text_changed. _move scrolls the caret into view, restarts its blinking and tells the input
 * method where it is. _layout makes the layout anew when something it depends on has changed.
 */
#include "engine/interface/TextField.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/drawing/Window.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Painter.h"

namespace {

constexpr double BLINK_SECONDS = 0.53;
constexpr size_t MOST_MEMORIES = 100;
constexpr float WHEEL_LINES = 3;

std::string part_of(const std::string& text, size_t from, size_t to) {
    const std::u32string points = Text::code_points(text);
    return Text::from_code_points(std::u32string_view(points).substr(from, to - from));
}

} // namespace

void TextArea::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("text", &TextArea::set_text);
    fields.add("placeholder", &TextArea::set_placeholder);
    fields.add("most_characters", &TextArea::set_most_characters);
    fields.add("editable", &TextArea::set_editable);
}

TextArea::TextArea(bool has_lines) : _has_lines(has_lines) {
    set_can_focus(true);
    set_clips(true);
}

void TextArea::on_ready() {
    Control::on_ready();
    focus_entered.connect(this, [this] {
        // A key that was already down when the focus came must not type here: _take_key lets a key
        // write only once it has been pressed anew.
        _last_pressed = Key::NONE;
        _tell_input_method();
        _move(Text::length(_text), false); // a pointer says at once where else
    });
    focus_left.connect(this, [this] {
        _composed.clear();
        _blinking.stop();
        if (Window* window = instance().window()) window->end_text_input();
        redraw();
    });
}

// ---- The text

void TextArea::set_text(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    // The caret stays where it can: at 9, with a new text of 5 characters, it goes to 5. The
    // selection ends, and the memories go because they belong to another text.
    _caret = _anchor = std::min(_caret, Text::length(_text));
    _undo.clear();
    _redo.clear();
    _keep_caret_in_view();
    redraw();
}

void TextArea::set_placeholder(std::string text) {
    _placeholder = std::move(text);
    redraw();
}

// Limits only what is inserted from now on; a longer text that is already there stays whole.
void TextArea::set_most_characters(int count) { _most_characters = count; }

void TextArea::set_editable(bool editable) {
    _is_editable = editable;
    redraw();
}

void TextArea::set_styles(const FieldStyles& styles) {
    _styles = styles;
    minimum_size_changed();
    redraw();
}

void TextArea::set_caret(size_t character) { _move(std::min(character, Text::length(_text)), false); }

void TextArea::select_all() {
    _anchor = 0;
    _move(Text::length(_text), true);
}

std::string TextArea::selected_text() const {
    return part_of(_text, std::min(_caret, _anchor), std::max(_caret, _anchor));
}

void TextArea::clear() { set_text(""); }

void TextArea::_remember() {
    _undo.push_back({_text, _caret});
    // The oldest goes first. What could be redone goes too, because it followed from another text.
    if (_undo.size() > MOST_MEMORIES) _undo.erase(_undo.begin());
    _redo.clear();
}

void TextArea::_restore(std::vector<Memory>& from, std::vector<Memory>& to) {
    if (from.empty() || !_is_editable) return;
    // The present state goes to the other list before it is overwritten, so one can go back and
    // forth. What one list gains the other loses, so together they don't grow.
    to.push_back({_text, _caret});
    _text = from.back().text;
    const size_t caret = from.back().caret;
    from.pop_back();
    _move(caret, false);
    text_changed.emit();
}

void TextArea::_replace_selection(std::string_view inserted) {
    if (!_is_editable) return;
    std::u32string points = Text::code_points(_text), added;
    for (const char32_t point : Text::code_points(inserted)) {
        if (point == '\r') continue;
        // Tabs and the like still part words.
        const bool is_control = point < ' ' || point == 127;
        added += is_control && !(point == '\n' && _has_lines) ? U' ' : point;
    }
    const size_t first = std::min(_caret, _anchor), last = std::max(_caret, _anchor);
    if (_most_characters > 0) {
        // With a limit of 10, a text of 8 and 3 of them selected, 10 - 5 leaves room for 5. If the
        // text is already over the limit, the minimum makes the room 0 instead of a huge unsigned
        // number.
        const size_t room =
            size_t(_most_characters) - std::min(points.size() - (last - first), size_t(_most_characters));
        added.resize(std::min(added.size(), room));
    }
    // Without this, Backspace at the very start would leave a memory that undoes nothing. With a
    // selection it goes on and deletes that.
    if (added.empty() && first == last) return;
    _remember();
    points.replace(first, last - first, added);
    _text = Text::from_code_points(points);
    _move(first + added.size(), false);
    text_changed.emit();
}

void TextArea::_write(std::string_view text) {
    _composed.clear();
    _replace_selection(text);
}

void TextArea::_delete(size_t from, size_t to) {
    // An existing selection is what gets deleted, and from and to don't count. Otherwise the range
    // becomes the selection.
    if (_caret == _anchor) {
        _anchor = from;
        _caret = to;
    }
    _replace_selection("");
}

// ---- Moving about

size_t TextArea::_next_character(size_t from, int way) const {
    const std::u32string points = Text::code_points(_text);
    if (from == (way < 0 ? 0 : points.size())) return from;
    // size_t(-1) wraps round, so adding it goes back by one. From 0 in e, U+0301, x the loop goes
    // on to 2, so the caret doesn't stop between a letter and its accent.
    do from += size_t(way);
    while (from > 0 && from < points.size() && TextLayout::joins_previous(points[from]));
    return from;
}

size_t TextArea::_next_word(size_t from, int way) const {
    const std::u32string points = Text::code_points(_text);
    const auto is_gap = [&](size_t i) { return points[i] <= ' '; };
    // Back passes the gap and then the word, forward the word and then the gap, so both stop at
    // the start of a word or an end of the text: in "ab cd" both 5 going back and 0 going forward
    // reach 3.
    if (way < 0) {
        while (from > 0 && is_gap(from - 1)) --from;
        while (from > 0 && !is_gap(from - 1)) --from;
    } else {
        while (from < points.size() && !is_gap(from)) ++from;
        while (from < points.size() && is_gap(from)) ++from;
    }
    return from;
}

// The word that a place touches.
void TextArea::_select_word(size_t place) {
    if (shown_text() != _text) return select_all(); // nobody learns where its words end
    const std::u32string points = Text::code_points(_text);
    // Both ends grow until a gap, so the edge of a word still takes it: 2 in "ab cd" selects 0 to
    // 2. Between two gaps nothing is selected.
    size_t end = place;
    while (place > 0 && points[place - 1] > ' ') --place;
    while (end < points.size() && points[end] > ' ') ++end;
    _anchor = place;
    _move(end, true);
}

void TextArea::_move(size_t to, bool selects) {
    _caret = to;
    if (!selects) _anchor = to;
    _keep_caret_in_view();
    redraw();
    // Stopped and started anew, so the caret stays in sight for a whole BLINK_SECONDS after a
    // move.
    _blinking.stop();
    _is_caret_shown = true;
    if (!has_focus()) return;
    _tell_input_method();
    // Each blink sets up the next one. The function is handed to itself and copied into the
    // callback, because the local one is gone when the callback runs.
    const auto blink = [this](auto& self) -> void {
        _blinking = after(BLINK_SECONDS, [this, self] {
            _is_caret_shown = !_is_caret_shown;
            content_changed();
            self(self);
        });
    };
    blink(blink);
}

void TextArea::_tell_input_method() {
    Window* window = instance().window();
    if (window && _is_editable) window->begin_text_input(_caret_on_window());
    if (interface().is_keyboard_shown()) interface().show_keyboard(_writes_at());
}

// What must stay in sight: the whole field, or the line of a long text.
Rect TextArea::_writes_at() const {
    return _has_lines ? _caret_on_window() : window_transform().around(rect());
}

Rect TextArea::_caret_on_window() const {
    // From layout to field: add the corner of the room, take off what is scrolled away. on_input
    // does the reverse for the pointer, so the two must agree.
    const Vec2 caret = _room().position - _offset + _layout().caret(_caret);
    return window_transform().around({caret, {1, _layout().line_height()}});
}

Rect TextArea::_room() const {
    // The normal style gives the margins in every state, so the text doesn't jump when the box for
    // focus has others.
    const Sides& margins = styles().normal.margins;
    return {margins.corner(), size() - margins.size()};
}

void TextArea::_keep_caret_in_view() {
    const Rect room = _room();
    if (room.size.x <= 0 || !font()) return;
    const Vec2 caret = _layout().caret(_caret), end = caret + Vec2(2, _layout().line_height());
    // The minimum scrolls back to a caret before the view, the maximum on to one behind it: with
    // 100 of room and a caret at 150, end is 152 and the offset becomes 52.
    _offset = glm::max(glm::min(_offset, caret), end - room.size);
    const Vec2 most = glm::max(_layout().size() + Vec2(2, 0) - room.size, Vec2(0));
    // Keeps the view from staying past the end after a deletion. Spaces at the end of a line don't
    // count in the layout's size, so the caret may stand beyond it, and then its own end widens
    // the limit.
    _offset = glm::clamp(_offset, Vec2(0), glm::max(most, end - room.size));
}

// False when there is nothing more to see that way.
bool TextArea::_scroll(float by) {
    const float most = std::max(_layout().size().y - _room().size.y, 0.0f);
    const float before = std::exchange(_offset.y, std::clamp(_offset.y + by, 0.0f, most));
    redraw();
    return _offset.y != before;
}

const TextLayout& TextArea::_layout() const {
    const std::string shown = shown_text();
    // At least 1, as a width of 0 tells the layout not to break lines.
    const float width = _has_lines ? std::max(_room().size.x, 1.0f) : 0;
    if (_made.font() != font() || _made.font_size() != font_size() || _made_text != shown ||
        _made_width != width) {
        // Paragraphs that the old layout shares with the new text are copied from it, so typing
        // shapes only what changed. The old one is replaced once the new one is complete.
        _made = TextLayout(shown, font(), font_size(), width, TextAlign::LEFT, &_made);
        _made_text = shown;
        _made_width = width;
    }
    return _made;
}

// ---- Input

void TextArea::on_input(InputEvent& event) {
    using Type = InputEvent::Type;
    if (event.type == Type::MOUSE_BUTTON && event.button == MouseButton::LEFT) {
        event.handled = true;
        // A double click doesn't begin a drag, so motions before the release leave the selected
        // word alone.
        _is_selecting = event.pressed && !event.is_double_click;
        if (!event.pressed) return;
        const size_t place = _layout().character_at(event.position - _room().position + _offset);
        if (event.is_double_click)
            _select_word(place);
        else
            _move(place, event.shift);
    } else if (event.type == Type::MOUSE_MOTION && _is_selecting) {
        _move(_layout().character_at(event.position - _room().position + _offset), true);
        event.handled = true;
    } else if (event.type == Type::MOUSE_BUTTON && event.pressed) {
        // 1 for down, -1 for up and 0 for another button, which scrolls nothing and so leaves the
        // event unhandled, as does a wheel at the end of the text.
        const int way = (event.button == MouseButton::WHEEL_DOWN) - (event.button == MouseButton::WHEEL_UP);
        event.handled = _scroll(float(way) * WHEEL_LINES * _layout().line_height());
    } else if (event.type == Type::TEXT && _is_editable) {
        _write(event.text);
        event.handled = true;
    } else if (event.type == Type::COMPOSITION && _is_editable) {
        _composed = event.text;
        redraw();
        event.handled = true;
    } else if (event.type == Type::CONTROLLER_BUTTON && event.presses("ui_accept") && _is_editable) {
        interface().show_keyboard(_writes_at());
        event.handled = true;
    } else if (event.type == Type::KEY && event.pressed) {
        event.handled = _take_key(event);
    }
}

bool TextArea::types_with(const InputEvent& key) const {
    if (!_is_editable) return false;
    // Until an input method is done, every key is its own.
    return key.is_character() || (key.type == InputEvent::Type::KEY && !_composed.empty());
}

// True for keys that belong to the field. Escape and Tab never do.
bool TextArea::_take_key(const InputEvent& event) {
    const bool is_modifier = event.key >= Key::LEFT_CTRL; // Shift may join a letter that is held down
    if (!event.repeated && !is_modifier) _last_pressed = event.key;
    // While an input method is at work, arrows and the like are its own, so they are taken here
    // without effect.
    if (!_composed.empty() && event.text.empty()) return true;
    // AltGr may come as Ctrl and Alt together, and types.
    if (event.ctrl && !event.alt && _take_shortcut(event)) return true;
    const bool erases = event.key == Key::BACKSPACE || event.key == Key::DELETE;
    // Whoever still holds down the key that led him here isn't typing yet.
    if ((erases || !event.text.empty()) && _last_pressed != event.key) return true;
    if (!event.text.empty() && _is_editable) {
        _write(event.text);
        return true;
    }
    const size_t length = Text::length(_text);
    const TextLayout& layout = _layout();
    switch (event.key) {
    case Key::LEFT:
    case Key::RIGHT: {
        // In a line that runs from right to left, Left goes on in the text: both sides are true
        // there, and way is 1.
        const int way = (event.key == Key::LEFT) != layout.line_of(_caret).is_backwards ? -1 : 1;
        // Without Shift an arrow first gives up the selection and goes to its edge: with 2 to 6
        // selected in a line from left to right, Left goes to 2 and Right to 6.
        if (_caret != _anchor && !event.shift)
            _move(way < 0 ? std::min(_caret, _anchor) : std::max(_caret, _anchor), false);
        else
            _move(event.ctrl ? _next_word(_caret, way) : _next_character(_caret, way), event.shift);
        return true;
    }
    case Key::UP:
    case Key::DOWN:
    case Key::PAGE_UP:
    case Key::PAGE_DOWN: {
        if (!_has_lines) return false;
        const bool is_up = event.key == Key::UP || event.key == Key::PAGE_UP;
        const bool is_page = event.key == Key::PAGE_UP || event.key == Key::PAGE_DOWN;
        const float way = is_page ? std::max(_room().size.y, layout.line_height()) : layout.line_height();
        // Half a line more aims at the middle of the other line. With lines of 20 and the caret on
        // the second, Down gives 20 + 10 + 20 = 50, inside the third. Up from the first gives -10
        // and is not taken, while a page is held within the text.
        Vec2 there = layout.caret(_caret) + Vec2(0, 0.5f * layout.line_height() + (is_up ? -way : way));
        if (is_page) there.y = std::clamp(there.y, 0.0f, layout.size().y - 1);
        if (there.y < 0 || there.y > layout.size().y) return false;
        _move(layout.character_at(there), event.shift);
        return true;
    }
    case Key::HOME:
        _move(event.ctrl ? 0 : layout.line_of(_caret).first, event.shift);
        return true;
    case Key::END:
        _move(event.ctrl ? length : layout.last_stop(layout.line_of(_caret)), event.shift);
        return true;
    case Key::BACKSPACE:
        // Backspace takes a single code point, so an accent goes before its letter, while Delete
        // takes the letter with its marks. The comparison keeps 0 from wrapping round.
        _delete(event.ctrl ? _next_word(_caret, -1) : _caret - (_caret > 0), _caret);
        return true;
    case Key::DELETE:
        _delete(_caret, event.ctrl ? _next_word(_caret, 1) : _next_character(_caret, 1));
        return true;
    case Key::ENTER:
    case Key::PAD_ENTER:
        if (_has_lines) {
            _replace_selection("\n");
        } else if (!event.repeated) {
            // A held Enter submits only once, but its repeats are still taken.
            interface().hide_keyboard();
            submitted.emit();
        }
        return true;
    default:
        // An accent waits for its letter; until then nobody else may take the key for a shortcut.
        return types_with(event);
    }
}

bool TextArea::_take_shortcut(const InputEvent& event) {
    Window* window = instance().window();
    switch (int(event.latin_key())) {
    case 'a':
        select_all();
        return true;
    case 'c':
    case 'x':
        // Dots differ from the text, so a secret isn't copied. Without a selection the clipboard
        // keeps what it has.
        if (window && _caret != _anchor && shown_text() == _text) window->set_clipboard(selected_text());
        if (event.latin_key() == key_of('x') && _caret != _anchor) _replace_selection("");
        return true;
    case 'v':
        if (window) _replace_selection(window->clipboard());
        return true;
    case 'z':
        _restore(event.shift ? _redo : _undo, event.shift ? _undo : _redo);
        return true;
    case 'y':
        _restore(_redo, _undo);
        return true;
    default:
        return false;
    }
}

// ---- Looks

Vec2 TextArea::content_minimum_size() const {
    return Vec2(40, std::ceil(Font::LINE_HEIGHT * font_size())) + styles().normal.margins.size();
}

void TextArea::draw(Painter& painter) {
    const FieldStyles& all = styles();
    painter.box(rect(), !_is_editable ? all.read_only : has_focus() ? all.focus : all.normal);
    // Letters and the caret may stand out a little, but a long line ends before the edge.
    painter.clip({_room().position - Vec2(4), _room().size + Vec2(8)});
    const Vec2 at = _room().position - _offset;
    const TextLayout& layout = _layout();
    if (_text.empty() && _composed.empty()) {
        painter.text(TextLayout(_placeholder, font(), font_size(), _has_lines ? _room().size.x : 0),
                     _room().position, all.placeholder);
    } else {
        // What is selected matters only to whoever types.
        const size_t other_end = has_focus() ? _anchor : _caret;
        const size_t first = std::min(_caret, other_end), last = std::max(_caret, other_end);
        for (Rect selected : layout.rectangles(first, last)) {
            selected.position += at;
            painter.fill(selected, all.selection);
        }
        const Color& color = _is_editable ? all.text : all.read_only_text;
        // With 2 to 5 selected, the pieces are up to 2, from 2 to 5 and from 5 on. With nothing
        // selected the middle one is empty and the others meet.
        painter.text(layout, at, color, first);
        painter.text(layout, at, all.selected_text, last, first);
        painter.text(layout, at, color, SIZE_MAX, last);
    }
    if (!has_focus() || !_is_editable) return;
    const Vec2 caret = at + layout.caret(_caret);
    float width = 0;
    if (!_composed.empty()) {
        // What an input method is still putting together lies over the text, underlined.
        const TextLayout composed(_composed, font(), font_size());
        width = composed.size().x;
        painter.fill({caret, composed.size()}, all.selection);
        painter.text(composed, caret, all.selected_text);
        painter.fill({caret + Vec2(0, composed.size().y - 2), {width, 2}}, all.caret);
    }
    if (_is_caret_shown) painter.fill({caret + Vec2(width, 2), {2, layout.line_height() - 4}}, all.caret);
}

void TextField::describe(Fields& fields) {
    TextArea::describe(fields);
    fields.add("secret", &TextField::set_secret);
}

void TextField::set_secret(bool is_secret) {
    _is_secret = is_secret;
    // The layout needn't be dropped: _layout compares the shown text and sees the change.
    redraw();
}

std::string TextField::shown_text() const {
    if (!_is_secret) return text();
    std::string dots;
    // One dot for each code point, because a place in the shown text must be the same number in
    // the real one; caret, selection and clicks rely on it.
    for (size_t i = Text::length(text()); i-- > 0;) dots += "•";
    return dots;
}
