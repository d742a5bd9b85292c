#pragma once

#include <memory>

#include "engine/drawing/Stage.h"

class Target;
class Texture;
class Window;

// A small world of its own: what lies below this node is seen only in this node's picture, through its own
// camera and in its own light. The animal in the profile stands in one.
class StageView : public Node {
public:
    StageView();
    ~StageView() override;

    Stage& stage() { return *_stage; }
    Vec2i size{256, 256}; // of the picture
    Color background{0, 0, 0, 0};

    // Draws the picture anew. Its colours have been multiplied by their alpha.
    const Texture& draw(Window& window);

protected:
    void on_enter() override;

private:
    std::unique_ptr<Stage> _stage;
    std::unique_ptr<Target> _target;
};
