/*
 * Draws one picture into the control's rectangle by way of the painter. The picture is either
 * loaded from a path on entering the tree or handed over by set_picture, which forgets the path.
 * When drawing, a shader is looked at first and the fit after it, and fit_inside does the sums for
 * every fit that keeps the picture's shape.
 */
#include "engine/interface/PictureBox.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/interface/Painter.h"

void PictureBox::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("picture", &PictureBox::_path);
    fields.add("tint", &PictureBox::set_tint);
    fields.add("fit", &PictureBox::_fit, {"INSIDE", "COVER", "STRETCH", "TILE"});
    fields.add("tile_size", &PictureBox::set_tile_size);
    fields.add("smooth", &PictureBox::set_smooth);
    fields.add("shader", &PictureBox::set_shader);
}

void PictureBox::on_enter() {
    Control::on_enter();
    // A picture that is already there stays, so entering the tree again loads nothing.
    if (_path.empty() || _picture) return;
    _picture = instance().content().get<Picture>(_path);
    if (!_picture) instance().log().error("There is no picture %s", _path);
}

void PictureBox::set_picture(std::shared_ptr<const Picture> picture) {
    if (_picture == picture) return;
    _picture = std::move(picture);
    _path.clear();
    redraw();
}

void PictureBox::set_tint(const Color& tint) {
    _tint = tint;
    redraw();
}

void PictureBox::set_tile_size(Vec2 size) {
    // At least 1 each way, because draw steps by this size and a step of 0 would never reach the
    // end of the box.
    _tile_size = glm::max(size, Vec2(1));
    redraw();
}

void PictureBox::set_smooth(bool is_smooth) {
    _is_smooth = is_smooth;
    redraw();
}

void PictureBox::set_shader(std::string name) {
    _shader = std::move(name);
    redraw();
}

void PictureBox::draw(Painter& painter) {
    if (!_picture) return;
    const Texture::Look look = _is_smooth ? Texture::Look::SMOOTH : Texture::Look::PIXELS;
    if (!_shader.empty()) {
        // With a shader only STRETCH is told apart; the other fits are all drawn as INSIDE.
        const Rect place = _fit == Fit::STRETCH ? rect() : fit_inside(_picture->size, rect());
        return painter.shaded(place, _shader, {}, _picture, false, _tint);
    }
    if (_fit == Fit::COVER) {
        // The roles are swapped here: a box of 200x100 and a picture of 100x100 give the part
        // 100x50 at (0, 25), which then fills the box.
        const Rect part = fit_inside(size(), {{0, 0}, _picture->size}); // of the picture, in the box' shape
        return painter.picture(_picture, rect(), _tint, part, look);
    }
    if (_fit != Fit::TILE)
        return painter.picture(_picture, _fit == Fit::STRETCH ? rect() : fit_inside(_picture->size, rect()),
                               _tint, {}, look);
    for (Vec2 corner(0); corner.y < size().y; corner.y += _tile_size.y)
        for (corner.x = 0; corner.x < size().x; corner.x += _tile_size.x) {
            // The last tiles are cut, not squeezed: in a box 100 wide with tiles of 64, the second
            // is 36 wide and shows 36/64 of the picture.
            const Vec2 shown = glm::min(_tile_size, size() - corner);
            painter.picture(_picture, {corner, shown}, _tint,
                            {{0, 0}, Vec2(_picture->size) * shown / _tile_size}, look);
        }
}

Rect fit_inside(Vec2 picture_size, const Rect& room) {
    // A picture without a size would divide by zero below, so it gets an empty place in the
    // middle.
    if (picture_size.x <= 0 || picture_size.y <= 0) return {room.center(), {0, 0}};
    const Vec2 size = picture_size * std::min(room.size.x / picture_size.x, room.size.y / picture_size.y);
    return {room.center() - size * 0.5f, size};
}
