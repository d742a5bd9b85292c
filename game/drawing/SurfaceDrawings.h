#pragma once

#include "game/drawing/DrawableSurfaces.h"
#include "game/drawing/SurfaceDrawingCanvas.h"

// Everything that is drawn on the ground in the current game. Stands where the world does.
class SurfaceDrawings : public Node3D {
public:
    using State = SurfaceDrawingCanvas::State;

    // The world that is drawn on, and whose cells this player doesn't want to see.
    SurfaceDrawings(Node& world, SurfaceDrawingCanvas::IsHidden is_author_hidden)
        : _world(world), _is_author_hidden(std::move(is_author_hidden)) {}

    // The world is read behind the title, a thing a frame. Whoever asks earlier waits for the rest.
    const DrawableSurfaces& surfaces();

    // In the order in which they came.
    const std::vector<SurfaceDrawingCanvas*>& canvases() const { return _canvases; }
    SurfaceDrawingCanvas* get_canvas(std::string_view canvas_id) const;
    std::vector<SurfaceGrid> get_grids() const;
    // Takes the place of an older one with its id. Nothing for a grid that can't lie anywhere.
    SurfaceDrawingCanvas* add_canvas(const State& state);
    void clear();

    int get_painted_cell_count() const;
    // What keeps one more grid of this size out of the game.
    enum class Crowding { NONE, MANY_OPEN, TOO_LARGE, FULL };
    Crowding get_crowding(int grid_size) const;
    void refresh_relationship_visibility();
    // Shows the lines of all grids, also of those to come.
    void set_stencil_visible(bool is_visible);

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    Node& _world;
    SurfaceDrawingCanvas::IsHidden _is_author_hidden;
    std::optional<DrawableSurfaces> _surfaces;
    std::vector<SurfaceDrawingCanvas*> _canvases;
    bool _is_stencil_visible = false;
};
