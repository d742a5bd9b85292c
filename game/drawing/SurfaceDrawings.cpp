/*
 * Keeps the canvases of the current game as child nodes, with a list of them in the order in which
 * they came. The world's drawable surfaces are read bit by bit in on_frame, or to the end at once
 * when surfaces() is called, as add_canvas does. What holds for all canvases, such as the stencil
 * lines, is passed on to each and given to new ones as they are added. Counts and limits are
 * worked out from the list whenever somebody asks.
 */
#include "game/drawing/SurfaceDrawings.h"

#include <numeric>

#include "engine/core/Instance.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Picture.h"

// A shader is made when something is first drawn with it, and that takes long. So it happens while the title
// shows, with a triangle that has no area.
void SurfaceDrawings::on_ready() {
    constexpr double LONG_ENOUGH = 20; // for all hours and weathers
    set_frame_enabled(true);
    const auto nothing = std::make_shared<Mesh>();
    Surface& surface = nothing->surfaces.emplace_back();
    // All three corners are left at the same point, so nothing can be seen of it.
    surface.vertices.resize(3);
    surface.indices = {0, 1, 2};
    instance().own<Material>("drawing/paint")->picture = std::make_shared<Picture>(Vec2i(2)); // as on a grid
    for (const char* material : {"drawing/paint", "drawing/guide"}) {
        auto& node = add_new<MeshNode>(material);
        node.throws_shadow = false;
        node.set_mesh(nothing);
        node.set_override_material(instance().own<Material>(material));
        node.after(LONG_ENOUGH, [&node] { node.free(); });
    }
}

void SurfaceDrawings::on_frame(double) {
    if (!_surfaces) _surfaces.emplace(_world);
    // Frames are wanted only for this reading, so they stop once nothing is left.
    if (!_surfaces->read_next()) set_frame_enabled(false);
}

const DrawableSurfaces& SurfaceDrawings::surfaces() {
    if (!_surfaces) _surfaces.emplace(_world);
    // Frames may still be on after this. The next one then finds nothing to read and turns them
    // off.
    while (_surfaces->read_next()) {
    }
    return *_surfaces;
}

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
    // The new canvas is set up before the older one is touched, so a state that can't be laid out
    // leaves the older one in place.
    if (!canvas.setup(state, surfaces(), _is_author_hidden)) {
        canvas.free();
        return nullptr;
    }
    canvas.set_stencil_visible(_is_stencil_visible);
    if (SurfaceDrawingCanvas* older = get_canvas(state.canvas_id)) {
        // Put into the same position, so that the order of the list survives. The new canvas isn't
        // in the list yet, so get_canvas can only have found the older one.
        std::ranges::replace(_canvases, older, &canvas);
        older->free();
    } else {
        _canvases.push_back(&canvas);
    }
    return &canvas;
}

void SurfaceDrawings::clear() {
    // The list is emptied first, so that it never holds a canvas that has been freed.
    for (SurfaceDrawingCanvas* canvas : std::exchange(_canvases, {})) canvas->free();
}

SurfaceDrawings::Crowding SurfaceDrawings::get_crowding(int grid_size) const {
    using namespace SurfaceDrawingProtocol;
    size_t open = 0;
    // Three grids of 128 use up all 49152 cells. Two of 128 and one of 16 leave 16128: too few for
    // another 128, enough for a 16.
    int room = MAX_SESSION_GRID_CELLS;
    for (const SurfaceDrawingCanvas* canvas : _canvases) {
        open += !canvas->is_finalized();
        room -= canvas->grid().size * canvas->grid().size;
    }
    // FULL means that not even a grid of the default size would fit. It is tested first, so that
    // TOO_LARGE tells the player that a smaller one still can.
    if (_canvases.size() >= MAX_CANVASES || room < DEFAULT_GRID_SIZE * DEFAULT_GRID_SIZE)
        return Crowding::FULL;
    if (room < grid_size * grid_size) return Crowding::TOO_LARGE;
    return open < MAX_ACTIVE_CANVASES ? Crowding::NONE : Crowding::MANY_OPEN;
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
