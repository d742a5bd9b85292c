/*
 * Draws a sheet fitted around the panel and a centred title on it. Setting up loads the sheet,
 * then gives the margins and the font, and lays out the title last, because the layout needs the
 * font. Painting works out the sheet's place from the current size, while the title's layout is
 * kept until its text is set again.
 */
#include "game/ui/components/InventoryNotepad.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/interface/Label.h"
#include "engine/interface/Painter.h"

namespace {

constexpr float TITLE_SIZE = 20, TITLE_MARGIN = 20, TITLE_BASELINE = 58;

} // namespace

void InventoryNotepad::describe(Fields& fields) {
    Panel::describe(fields);
    fields.add("title_text", &InventoryNotepad::set_title_text);
    fields.add("inset_content", &InventoryNotepad::_inset_content);
}

void InventoryNotepad::on_ready() {
    Panel::on_ready();
    set_pointer(Pointer::PASS);
    _sheet = instance().content().get<Picture>("ui/assets/notepad/notepad");
    set_style(make_layout_style(_inset_content));
    apply_handwritten_to(*this);
    set_title_text(_title_text);
}

void InventoryNotepad::set_title_text(std::string text) {
    _title_text = std::move(text);
    // Before there is a font only the text is kept; on_ready passes it in again once the font is
    // set.
    if (font()) _title = TextLayout(_title_text, font(), TITLE_SIZE);
    redraw();
}

Rect InventoryNotepad::get_art_rect() const {
    return _sheet ? get_art_rect_for_host(size(), _sheet->size) : Rect();
}

Rect InventoryNotepad::get_art_rect_for_host(Vec2 host_size, Vec2 picture_size) {
    if (std::min({host_size.x, host_size.y, picture_size.x, picture_size.y}) <= 0) return {};
    const float fit = std::min(host_size.x / picture_size.x, host_size.y / picture_size.y);
    // A host of 300 by 400 and a picture of 600 by 600 give a fit of 0.5 and a sheet of 360 by
    // 360, placed at (-20, 40).
    const Vec2 drawn = picture_size * fit * NOTEPAD_CANONICAL_OVERSCAN;
    return {(host_size - drawn) * 0.5f + NOTEPAD_ART_OFFSET, drawn};
}

void InventoryNotepad::apply_handwritten_to(Control& root) {
    root.for_each<Control>([&](Control& control) {
        control.set_font(HANDWRITTEN_FONT);
        // The root gets the font but keeps its colour, even if it is a label itself.
        if (auto* label = dynamic_cast<Label*>(&control); label && label != &root)
            label->set_color(INK_COLOR);
    });
}

Style InventoryNotepad::make_layout_style(bool with_content_margins) {
    Style style;
    if (with_content_margins)
        style.margins = {CONTENT_MARGIN_LEFT, CONTENT_MARGIN_TOP, CONTENT_MARGIN_RIGHT,
                         CONTENT_MARGIN_BOTTOM};
    return style;
}

void InventoryNotepad::draw(Painter& painter) {
    if (const Rect sheet = get_art_rect(); sheet.size.x > 0) painter.picture(_sheet, sheet);
    if (_title.lines().empty()) return;
    const float room = size().x - 2 * TITLE_MARGIN;
    // Taking off the first line's baseline puts the words on the same height whatever the font
    // measures.
    painter.text(_title,
                 {TITLE_MARGIN + (room - _title.size().x) / 2, TITLE_BASELINE - _title.lines()[0].baseline},
                 INK_COLOR);
}
