/*
 * Shows the stage of a StageView inside it as a picture over its own rectangle, drawn anew on each
 * frame while the box can be seen.
 */
#include "engine/interface/StageBox.h"

#include "engine/core/Fields.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/StageView.h"
#include "engine/interface/Painter.h"

void StageBox::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("picture_size", &StageBox::set_picture_size);
}

void StageBox::set_picture_size(Vec2i size) {
    _picture_size = size;
    redraw();
}

void StageBox::on_ready() {
    Control::on_ready();
    _view = first<StageView>();
    set_frame_enabled(_view); // what lives in there moves
    auto* camera = first<Camera>();
    // A camera that the stage already has is kept.
    if (camera && !_view->stage().camera()) camera->make_current();
}

void StageBox::on_frame(double) {
    if (is_visible_in_tree()) redraw();
}

void StageBox::draw(Painter& painter) {
    if (!_view) return;
    const Vec2i own(glm::round(size() / painter.pixel()));
    // A picture_size with a width above 0 sets the resolution, and the picture is stretched over
    // the box; otherwise it has the box's size in pixels. At least 1 by 1, even when the box has
    // no size yet.
    _view->size = glm::max(_picture_size.x > 0 ? _picture_size : own, Vec2i(1));
    painter.texture(_view->draw(painter.window()), rect());
}
