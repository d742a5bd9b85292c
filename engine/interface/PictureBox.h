#pragma once

#include "engine/drawing/Texture.h"
#include "engine/interface/Control.h"

// A picture, as large as it fits without changing its shape, or so large that its middle covers the box, or
// stretched, or repeated until the box is full.
//
// A shader of content/shaders/ may draw it, such as "silhouette"; it gets the tint as its colour.
class PictureBox : public Control {
public:
    enum class Fit { INSIDE, COVER, STRETCH, TILE };

    PictureBox() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);

    const std::shared_ptr<const Picture>& picture() const { return _picture; }
    void set_picture(std::shared_ptr<const Picture> picture);
    void set_tint(const Color& tint);
    void set_tile_size(Vec2 size); // of one repetition
    void set_smooth(bool is_smooth);
    void set_shader(std::string name); // not for a repeated picture

protected:
    void draw(Painter& painter) override;
    void on_enter() override;

private:
    std::string _shader;
    std::string _path; // from a scene file, loaded on entering
    std::shared_ptr<const Picture> _picture;
    Color _tint;
    Fit _fit = Fit::INSIDE;
    Vec2 _tile_size{64, 64};
    bool _is_smooth = false;
};

// The largest rectangle of a picture's shape in the middle of another one.
Rect fit_inside(Vec2 picture_size, const Rect& room);
