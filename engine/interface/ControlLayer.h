#pragma once

#include "engine/core/Node.h"
#include "engine/drawing/Window.h"
#include "engine/interface/Painter.h"
#include "engine/interface/Transform2D.h"

class Control;
class Target;

// A surface above the world on which controls are drawn, the higher orders over the lower ones.
//
// It is drawn into a picture of its own and then enlarged without smoothing, so that a layer can have coarse
// pixels. Without a picture size it has the window's. A layer that didn't change is not drawn again.
class ControlLayer : public Node, public Layer {
public:
    ControlLayer();
    ~ControlLayer() override;
    static void describe(Fields& fields);

    int order() const { return _order; }
    void set_order(int order);
    void raise(); // over the others of its order
    bool is_visible() const { return _is_visible; }
    void set_visible(bool visible);

    // The picture's size in its own pixels, and how many pixels of the window each of them covers.
    void set_picture(Vec2i size, float magnification);
    Vec2i picture_size() const;
    float magnification() const { return _magnification; }

    // How the pointer meets the whole layer; see Control::Pointer.
    enum class Pointer { STOP, PASS, IGNORE };
    Pointer pointer() const { return _pointer; }
    void set_pointer(Pointer mode);

    void redraw();
    void redraw(const Rect& part); // of its picture, where nothing else has changed

    Result draw(Window& window) override;

protected:
    void on_enter() override;
    void on_leave() override;

private:
    friend class Interface;

    int _order = 0;
    Vec2i _picture_size{0, 0};
    float _magnification = 1;
    Pointer _pointer = Pointer::PASS;
    bool _is_visible = true, _is_stale = true;
    std::optional<Rect> _stale_part;
    std::unique_ptr<Target> _target; // while there is something to see
    Vec2i _painted_size{0, 0};
    Painter::Painted _painted;
};
