/*
 * Finds the stage on which a node stands, tells how large its picture is and draws those of its
 * visuals that are visible.
 */
#include "engine/drawing/Stage.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/StageView.h"
#include "engine/drawing/Visual.h"
#include "engine/drawing/Window.h"

Stage& Stage::of(const Node& node) {
    // The nearest StageView above wins. The search begins at the parent, so a StageView itself
    // stands on the outer stage.
    for (Node* above = node.parent(); above; above = above->parent())
        if (auto* view = dynamic_cast<StageView*>(above)) return view->stage();
    return node.instance().stage();
}

Camera* Stage::camera() const { return _camera.get(); }
void Stage::set_camera(Camera* camera) { _camera = camera; }

Vec2i Stage::seen_size() const {
    if (_seen_size) return *_seen_size;
    return _instance.window() ? _instance.window()->size() : UNSEEN_SIZE;
}

Vec2i Stage::picture_size() const { return _picture_size.value_or(seen_size()); }

void Stage::draw(Renderer& renderer) {
    for (Visual* visual : visuals)
        if (visual->is_visible_in_tree()) visual->draw(renderer);
}
