#include "game/drawing/SurfaceDrawings.h"

#include <numeric>

SurfaceDrawingCanvas* SurfaceDrawings::get_canvas(std::string_view canvas_id) const {
    const auto found = std::ranges::find(_canvases, canvas_id, &SurfaceDrawingCanvas::canvas_id);
    return found == _canvases.end() ? nullptr : *found;
}

std::vector<SurfaceGrid> SurfaceDrawings::get_grids() const {
    std::vector<SurfaceGrid> grids;
    for (const SurfaceDrawingCanvas* canvas : _canvases) grids.push_back(canvas->grid());
    return grids;
}

SurfaceDrawingCanvas* SurfaceDrawings::add_canvas(const State& state) {
    auto& canvas = add_new<SurfaceDrawingCanvas>("Drawing_" + state.canvas_id);
    if (!canvas.setup(state, _is_author_hidden)) {
        canvas.free();
        return nullptr;
    }
    canvas.set_stencil_visible(_is_stencil_visible);
    if (SurfaceDrawingCanvas* older = get_canvas(state.canvas_id)) {
        std::ranges::replace(_canvases, older, &canvas);
        older->free();
    } else {
        _canvases.push_back(&canvas);
    }
    return &canvas;
}

void SurfaceDrawings::clear() {
    for (SurfaceDrawingCanvas* canvas : std::exchange(_canvases, {})) canvas->free();
}

int SurfaceDrawings::get_painted_cell_count() const {
    return std::accumulate(_canvases.begin(), _canvases.end(), 0,
                           [](int sum, const auto* canvas) { return sum + canvas->painted_count(); });
}

void SurfaceDrawings::refresh_relationship_visibility() {
    for (SurfaceDrawingCanvas* canvas : _canvases) canvas->refresh_relationship_visibility();
}

void SurfaceDrawings::set_stencil_visible(bool is_visible) {
    _is_stencil_visible = is_visible;
    for (SurfaceDrawingCanvas* canvas : _canvases) canvas->set_stencil_visible(is_visible);
}
