/*
 * Shows a grid of 5 rows and 12 columns and turns a click or a controller's choice into typed
 * letters and key presses, which go to the interface's take_key. The four upper rows come from a
 * page of letters or signs, the last one from the wide command keys. _row and _column hold the
 * cell that is reached, and _place_at widens any cell to its whole key, so that moving, clicking
 * and drawing agree on where a key begins and ends.
 */
#include "engine/interface/ScreenKeyboard.h"

#include "engine/core/Text.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Painter.h"
#include "engine/interface/TextLayout.h"

namespace {

constexpr int COLUMNS = 12, ROWS = 5, LAST_ROW = ROWS - 1;
constexpr Vec2 KEY_SIZE(46, 44), MARGIN(16, 14);
constexpr float GAP = 6;

// Rows of letters. Scripts without capitals have the same twice.
using Page = std::array<std::u32string_view, ROWS - 1>;
struct Script {
    const char* caption;
    Page letters, capitals;
};
// Each string has to fill all 12 columns, since _caption picks one element by its column. In
// UTF-32 one element is one code point, whatever the script.
constexpr Script SCRIPTS[] = {{"abc",
                               {U"1234567890-+", U"qwertyuiop()", U"asdfghjkl'\":", U"zxcvbnm,.?!/"},
                               {U"1234567890-+", U"QWERTYUIOP()", U"ASDFGHJKL'\":", U"ZXCVBNM,.?!/"}},
                              {"абв",
                               {U"1234567890-.", U"йцукенгшщзхъ", U"фывапролджэё", U"ячсмитьбюіїє"},
                               {U"1234567890,?", U"ЙЦУКЕНГШЩЗХЪ", U"ФЫВАПРОЛДЖЭЁ", U"ЯЧСМИТЬБЮІЇЄ"}},
                              {"αβγ",
                               {U"1234567890-.", U"ςερτυθιοπάέή", U"ασδφγηξκλίόύ", U"ζχψωβνμώϊϋ,;"},
                               {U"1234567890-.", U"ΣΕΡΤΥΘΙΟΠΆΈΉ", U"ΑΣΔΦΓΗΞΚΛΊΌΎ", U"ΖΧΨΩΒΝΜΏΪΫ,;"}},
                              {"אבג",
                               {U"1234567890-.", U"קראטוןםפ()?!", U"שדגכעיחלךף'\"", U"זסבהנמצתץ,.:"},
                               {U"1234567890-.", U"קראטוןםפ()?!", U"שדגכעיחלךף'\"", U"זסבהנמצתץ,.:"}},
                              {"ابج",
                               {U"1234567890-.", U"ضصثقفغعهخحجد", U"شسيبلاتنمكطذ", U"ئءؤرىةوزظأإآ"},
                               {U"١٢٣٤٥٦٧٨٩٠،؟", U"ضصثقفغعهخحجد", U"شسيبلاتنمكطذ", U"ئءؤرىةوزظأإآ"}}};
constexpr Page SIGNS = {U"!@#$%^&*()_=", U"+/\\|:;\"'<>[]", U"äöüßéèêëàâçñ", U"åøæœíìîóòôúù"};

enum Command { CAPITAL, SIGN, SCRIPT, SPACE, BACK, ON, ERASE, ENTER };
struct WideKey {
    int first, end;
    const char* caption;
};
// In the order of Command, as the index found here is used as one. The ends rise and the last is
// 12, so each column belongs to one key. The empty caption is replaced in _caption.
constexpr WideKey COMMANDS[] = {{0, 2, "ABC"}, {2, 3, "#+="}, {3, 4, ""},       {4, 6, "space"},
                                {6, 7, "←"},   {7, 8, "→"},   {8, 10, "erase"}, {10, 12, "enter"}};

// The first key that ends beyond the column: 5 is not below the ends 2, 3 and 4 but below 6, which
// gives index 3, SPACE.
int command_at(int column) {
    return int(std::ranges::find_if(COMMANDS, [&](const WideKey& key) { return column < key.end; }) -
               COMMANDS);
}

} // namespace

ScreenKeyboard::ScreenKeyboard(int& script) : _script(script) {
    // Gaps lie only between keys, one fewer than there are keys: 12 * 46 + 11 * 6 + 2 * 16 = 650
    // across and 5 * 44 + 4 * 6 + 2 * 14 = 272 down.
    set_size(KEY_SIZE * Vec2(COLUMNS, ROWS) + GAP * Vec2(COLUMNS - 1, ROWS - 1) + 2.0f * MARGIN);
    set_first_input_enabled(true, Interface::KEYBOARD_PRIORITY);
}

// ---- Keys

ScreenKeyboard::Place ScreenKeyboard::_place_at(int row, int column) const {
    if (row != LAST_ROW) return {row, column, column + 1};
    const WideKey& key = COMMANDS[command_at(column)];
    return {row, key.first, key.end};
}

Rect ScreenKeyboard::_rect_of(const Place& place) const {
    const int width = place.end - place.first;
    // A wide key also covers the gaps it spans, so one of two columns is 2 * 46 + 6 = 98 wide and
    // lines up with the letters above.
    return {MARGIN + (KEY_SIZE + GAP) * Vec2(place.first, place.row),
            {KEY_SIZE.x * float(width) + GAP * float(width - 1), KEY_SIZE.y}};
}

std::string ScreenKeyboard::_caption(const Place& place) const {
    if (place.row == LAST_ROW) {
        const int command = command_at(place.first);
        // The next script, which the key leads to.
        return command == SCRIPT ? SCRIPTS[size_t(_script + 1) % std::size(SCRIPTS)].caption
                                 : COMMANDS[command].caption;
    }
    const Script& script = SCRIPTS[_script];
    // Signs come before capitals, so _is_upper has no effect on the page while they are shown.
    const Page& page = _has_signs ? SIGNS : _is_upper ? script.capitals : script.letters;
    return Text::from_code_points(page[size_t(place.row)].substr(size_t(place.first), 1));
}

void ScreenKeyboard::_press(const Place& place) {
    redraw();
    if (place.row == LAST_ROW) return _press_command(command_at(place.first));
    // The caption is read before the capitals end, because it depends on them.
    InputEvent letter = InputEvent::typed(_caption(place));
    _is_upper = false; // for one letter, as most names want it
    interface().take_key(letter);
}

void ScreenKeyboard::_press_command(int command) {
    const auto send = [this](InputEvent event) { interface().take_key(event); };
    switch (Command(command)) {
    case CAPITAL:
        // From the signs this leads to the capitals, whatever was set before; otherwise it
        // switches them on or off.
        _is_upper = !_is_upper || _has_signs;
        _has_signs = false;
        return;
    case SIGN:
        _has_signs = !_has_signs;
        return;
    case SCRIPT:
        // After the last script comes the first again. The capitals stay as they are.
        _script = (_script + 1) % int(std::size(SCRIPTS));
        _has_signs = false;
        return;
    case SPACE:
        return send(InputEvent::typed(" "));
    case BACK:
        return send(InputEvent::key_press(Key::LEFT));
    case ON:
        return send(InputEvent::key_press(Key::RIGHT));
    case ERASE:
        return send(InputEvent::key_press(Key::BACKSPACE));
    case ENTER:
        return send(InputEvent::key_press(Key::ENTER));
    }
}

// ---- Input

void ScreenKeyboard::_move(int across, int down) {
    const Place from = _place_at(_row, _column);
    // Steps over the whole key: from "space", columns 4 to 5, right leads to 6 and left to 3.
    // Adding COLUMNS keeps the remainder from being negative, so left of column 0 is 11.
    if (across != 0) _column = ((across > 0 ? from.end : from.first - 1) + COLUMNS) % COLUMNS;
    // The column is kept, even in the middle of a wide key, so going down from column 5 to "space"
    // and up again returns to column 5.
    _row = (_row + down + ROWS) % ROWS;
    redraw();
}

// Only events of a controller are used here, even if other keys are bound to the same actions. The
// result tells whether the event was used.
bool ScreenKeyboard::take(const InputEvent& event) {
    if (event.type != InputEvent::Type::CONTROLLER_BUTTON && event.type != InputEvent::Type::CONTROLLER_AXIS)
        return false;
    if (event.presses("ui_left", true))
        _move(-1, 0);
    else if (event.presses("ui_right", true))
        _move(1, 0);
    else if (event.presses("ui_up", true))
        _move(0, -1);
    else if (event.presses("ui_down", true))
        _move(0, 1);
    else if (event.presses("ui_accept"))
        _press(_place_at(_row, _column));
    else
        return false;
    return true;
}

// Before the screen, which would close itself and not only the keyboard.
void ScreenKeyboard::on_first_input(InputEvent& event) {
    if (event.presses("ui_cancel")) {
        event.handled = true;
        return interface().hide_keyboard();
    }
    // Whatever else a controller has would turn the page below. Only what is around the field hears of it.
    constexpr const char* OWN[] = {"ui_accept", "ui_left", "ui_right", "ui_up", "ui_down"};
    const auto is_own = [&](const char* action) { return event.presses(action); };
    // Releases, axes and the five actions of the keyboard itself pass on unhandled.
    if (event.type != InputEvent::Type::CONTROLLER_BUTTON || !event.pressed ||
        std::ranges::any_of(OWN, is_own))
        return;
    interface().take_key(event);
    event.handled = true;
}

void ScreenKeyboard::on_input(InputEvent& event) {
    if (event.type != InputEvent::Type::MOUSE_BUTTON || event.button != MouseButton::LEFT || !event.pressed)
        return;
    // Set before a key is looked for, so a click on a gap or the margin goes no further either.
    event.handled = true;
    for (int row = 0; row < ROWS; ++row)
        for (int column = 0; column < COLUMNS; ++column) {
            const Place place = _place_at(row, column);
            // Each key is tested once, at its first column; its rectangle already spans the
            // others.
            if (column != place.first || !_rect_of(place).contains(event.position)) continue;
            // The reached key follows the click, so a controller goes on from there.
            _row = row;
            _column = column;
            return _press(place);
        }
}

// ---- Looks

void ScreenKeyboard::draw(Painter& painter) {
    painter.box(rect(), look().panel);
    for (int row = 0; row < ROWS; ++row)
        for (int column = 0; column < COLUMNS; ++column) {
            const Place place = _place_at(row, column);
            if (column != place.first) continue;
            // Compared with the key's whole range, since _column may be any column of a wide key.
            const bool is_reached = row == _row && _column >= place.first && _column < place.end;
            // -1 equals no command, so letters are never shown as switched on.
            const int command = row == LAST_ROW ? command_at(column) : -1;
            const bool is_on =
                (command == CAPITAL && _is_upper && !_has_signs) || (command == SIGN && _has_signs);
            const ButtonStyles& styles = look().button;
            // Being reached outweighs being switched on, so that the place of the controller stays
            // visible.
            const StateStyle& style = is_reached ? styles.focus : is_on ? styles.hover : styles.normal;
            const Rect key = _rect_of(place);
            painter.box(key, style.box);
            if (is_reached) painter.ring(key, style.box, style.text);
            const TextLayout caption(_caption(place), font(), font_size());
            painter.text(caption, key.center() - caption.size() * 0.5f, style.text);
        }
}
