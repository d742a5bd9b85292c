#pragma once

#include "engine/interface/Control.h"

class StageView;

// Shows the small world of the StageView that stands in it, such as an animal in its profile.
class StageBox : public Control {
public:
    static void describe(Fields& fields);

    // How many pixels it has across and down, for a coarse picture. Without a size it has those of its layer.
    void set_picture_size(Vec2i size);

protected:
    void on_ready() override;
    void on_frame(double seconds) override;
    void draw(Painter& painter) override;

private:
    Vec2i _picture_size{0, 0};
    StageView* _view = nullptr;
};
