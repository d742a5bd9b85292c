/*
 * Fills a profile from a record and builds the styles of a bubble's states from it. The result is
 * handed out as const, so everybody who shares it sees the same values.
 */
#include "game/ui/components/bubble_menu/BubbleMenuProfile.h"

#include "engine/core/Record.h"

// The names given to the record are the keys in the data, so renaming one here needs the same
// change there. A new member needs a line here, or it stays at its default.
std::shared_ptr<const BubbleMenuProfile> BubbleMenuProfile::load(Content& content, const std::string& path) {
    Record record(content, path);
    auto profile = std::make_shared<BubbleMenuProfile>();
    record.read("font_size_ratio", profile->font_size_ratio);
    record.read("hover_focus_scale", profile->hover_focus_scale);
    record.read("hover_focus_lift", profile->hover_focus_lift);
    record.read("emphasis_speed", profile->emphasis_speed);
    record.read("emphasized_deformation_scale", profile->emphasized_deformation_scale);
    record.read("position_response", profile->position_response);
    record.read("contact_gap", profile->contact_gap);
    record.read("maximum_separation", profile->maximum_separation);
    record.read("content_margin", profile->content_margin);
    record.read("corner_radius", profile->corner_radius);
    record.read("normal_border_width", profile->normal_border_width);
    record.read("emphasized_border_width", profile->emphasized_border_width);
    record.read("normal_fill", profile->normal_fill);
    record.read("normal_border", profile->normal_border);
    record.read("hover_fill", profile->hover_fill);
    record.read("hover_border", profile->hover_border);
    record.read("pressed_fill", profile->pressed_fill);
    record.read("pressed_border", profile->pressed_border);
    record.read("disabled_fill", profile->disabled_fill);
    record.read("disabled_border", profile->disabled_border);
    record.read("text_color", profile->text_color);
    record.read("text_hover_color", profile->text_hover_color);
    record.read("text_pressed_color", profile->text_pressed_color);
    record.read("text_disabled_color", profile->text_disabled_color);
    // Asked only after the reads: without a record the filled object is dropped and the caller
    // gets null, not a profile of defaults.
    return record.is_found() ? profile : nullptr;
}

// Margin and corner radius are common to all four states, so a change of state alters only colors
// and border width. With the defaults the border grows from 2 to 3 under the pointer or when
// pressed.
Style BubbleMenuProfile::_make_style(const Color& fill, const Color& border, float border_width) const {
    Style style = Style::flat(fill, corner_radius, Sides(content_margin));
    style.border = border;
    style.border_width = border_width;
    return style;
}
