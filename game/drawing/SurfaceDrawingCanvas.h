#pragma once

#include <deque>
#include <map>

#include "engine/core/Node3D.h"
#include "game/drawing/SurfaceDrawingProtocol.h"

class DrawableSurfaces;
class GroundCover;
struct Picture;

// One grid on the ground and what is painted on it. It decides nothing: it shows what the host tells, but
// for cells by those whom this player blocks.
//
// All cells are one small picture on a skin over the ground, so a change costs what changed.
class SurfaceDrawingCanvas : public Node3D {
public:
    using State = SurfaceDrawingProtocol::CanvasState;
    using Update = SurfaceDrawingProtocol::CanvasUpdate;
    using Guide = SurfaceDrawingProtocol::GuideUpdate;
    using IsHidden = std::function<bool(const std::string& fingerprint)>;

    static constexpr float GUIDED_PIXEL_FILL = 0.88f; // of a cell's edge, so that the lines show
    static constexpr float SURFACE_OFFSET = 0.012f, LAYER_OFFSET_STEP = 0.0002f;

    // False for a grid that can't lie anywhere.
    bool setup(const State& state, const DrawableSurfaces& surfaces, IsHidden is_author_hidden);

    const State& state() const { return _state; }
    const std::string& canvas_id() const { return _state.canvas_id; }
    const SurfaceGrid& grid() const { return _grid; }
    bool is_finalized() const { return _state.finalized; }
    bool is_guide_visible() const { return _state.guide_visible; }
    float lift() const { return SURFACE_OFFSET + float(_state.layer) * LAYER_OFFSET_STEP; }

    // ---- Cells

    struct Cell {
        uint8_t color = 0;   // its place in the palette from 1 on; 0 without paint
        uint16_t author = 0; // his place among the authors of this canvas
        bool operator==(const Cell&) const = default;
    };
    const Cell& cell(Vec2i place) const { return _cells[_key(place)]; }
    const std::string& author(const Cell& cell) const { return _authors[cell.author].fingerprint; }
    Cell make_cell(int color, std::string_view author);
    int painted_count() const { return _painted_count; }

    // Each false, and without effect, for what is older than what is here, or lies outside.
    bool apply_update(const Update& update);
    bool apply_guide_update(const Guide& update);
    // What a newcomer is shown of what is here already.
    bool apply_piece(const Update& piece);

    // Whether a cell already shows what its painter would make of it.
    bool is_painted(Vec2i place, int color, std::string_view author) const;
    // Shows this player his own paint until the host has answered.
    void show_wet(Vec2i place, int color);
    // What was refused gets no answer, so he waits only so long.
    void await_answer(Vec2i place, int color, double seconds);
    void wipe_wet(Vec2i place);

    // ---- What this player sees

    void refresh_relationship_visibility();
    // The lines between the cells, for somebody who paints.
    void set_stencil_visible(bool is_visible);

protected:
    void on_frame(double seconds) override;

private:
    struct Author {
        std::string fingerprint;
        bool is_hidden;
    };
    struct Wet {
        int color;
        double until = INFINITY;
    };

    size_t _key(Vec2i place) const { return size_t(place.y) * size_t(_grid.size) + size_t(place.x); }
    bool _take_cells(const Update& update);
    void _show_cell(Vec2i place);
    void _show_guide();

    State _state;
    SurfaceGrid _grid;
    IsHidden _is_author_hidden;
    std::vector<Cell> _cells;
    std::vector<Author> _authors{{}}; // the first is nobody
    std::map<size_t, Wet> _wet;
    std::deque<Vec2i> _unshown; // cells that have changed
    int _painted_count = 0;
    bool _is_stencil_visible = false;

    std::shared_ptr<Picture> _picture;
    GroundCover *_pixels = nullptr, *_lines = nullptr;
};
