/*
 * Builds a column of a picture and an optional caption, and hands its ownership to the caller.
 */
#include "game/ui/components/DragPreview.h"

#include "engine/interface/Label.h"
#include "engine/interface/PictureBox.h"
#include "engine/interface/Stack.h"
#include "game/ui/UIPalette.h"

std::unique_ptr<Control> make_drag_preview(std::shared_ptr<const Picture> picture, Vec2 least_size,
                                           const std::string& name) {
    auto preview = std::make_unique<Column>();
    preview->set_gap(2);
    auto& box = preview->add_new<PictureBox>("Picture");
    box.set_minimum_size(least_size);
    box.set_picture(std::move(picture));
    // Without a name the column ends here, so no empty caption takes up room under the picture.
    if (name.empty()) return preview;
    auto& label = preview->add_new<Label>("Name");
    label.set_font_size(12);
    label.set_alignment(TextAlign::CENTER);
    label.set_shadow(UIPalette::OCEAN_FIELD); // it comes over anything
    label.set_text(name);
    return preview;
}
