/*
 * Fills a Look from a named record, entry by entry, over the defaults that a new Look begins with.
 * The font is fetched through the same content, by name. A record that isn't found gives null
 * instead of a plain look, so callers have to check.
 */
#include "engine/interface/Theme.h"

#include "engine/core/Record.h"
#include "engine/interface/Font.h"

std::shared_ptr<const Theme::Look> Theme::Look::load(Content& content, const std::string& path) {
    Record record(content, path);
    auto look = std::make_shared<Look>();
    // Set before the read, so that there is a name to fetch when the record gives none.
    std::string font = "fonts/standard";
    record.read("font", font);
    look->font = content.get<Font>(font);
    record.read("font_size", look->font_size);
    record.read("text", look->text);
    record.read("panel", look->panel);
    // Copied once the panel is read and before the dialog is, so that a dialog without a style of
    // its own looks like the panel.
    look->dialog = look->panel;
    record.read("dialog", look->dialog);

    record.read("button", look->button.normal);
    record.read("button_hover", look->button.hover);
    record.read("button_pressed", look->button.pressed);
    record.read("button_focus", look->button.focus);
    record.read("button_disabled", look->button.disabled);

    record.read("field", look->field.normal);
    record.read("field_focus", look->field.focus);
    record.read("field_read_only", look->field.read_only);
    record.read("field_text", look->field.text);
    record.read("field_read_only_text", look->field.read_only_text);
    record.read("field_placeholder", look->field.placeholder);
    record.read("field_caret", look->field.caret);
    record.read("field_selection", look->field.selection);
    record.read("field_selected_text", look->field.selected_text);

    record.read("progress_trough", look->progress_trough);
    record.read("progress_fill", look->progress_fill);
    record.read("tooltip", look->tooltip);
    record.read("tooltip_text", look->tooltip_text);
    return record.is_found() ? look : nullptr;
}
