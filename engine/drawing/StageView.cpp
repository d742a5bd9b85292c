/*
 * Gives the nodes below it a stage of their own and draws that into a target, which is kept until
 * the size changes.
 */
#include "engine/drawing/StageView.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Target.h"
#include "engine/drawing/Window.h"

StageView::StageView() = default;
StageView::~StageView() = default;

void StageView::on_enter() { _stage = std::make_unique<Stage>(instance()); }

const Texture& StageView::draw(Window& window) {
    if (!_target || _target->size() != size)
        _target = std::make_unique<Target>(window, size, Target::Depth::WITH_DEPTH);
    // Otherwise seen_size() would answer with the window's size.
    _stage->set_seen_size(size);
    _target->begin(background);
    window.renderer().draw(*_stage, *_target);
    return _target->texture();
}
