#pragma once

#include "engine/core/Entries.h"
#include "game/drawing/SurfaceGrid.h"

// What players and host tell each other about drawings, and how much there may be of them. Drawings last as
// long as the session; nothing of them is saved.
namespace SurfaceDrawingProtocol {

constexpr int DEFAULT_GRID_SIZE = 16, MAX_GRID_SIZE = 128; // cells across and down
constexpr size_t MAX_ACTIVE_CANVASES = 24;                 // not finished
constexpr size_t MAX_CANVASES = 48;
constexpr int MAX_SESSION_GRID_CELLS = 49152; // painted or not
constexpr size_t MAX_EDITS_PER_REQUEST = 16;  // what the largest brush covers
constexpr size_t MAX_CELLS_PER_STRETCH = 64;  // of a quick stroke, for hosts that take more at once
constexpr size_t MAX_CELLS_PER_PIECE = 2048;  // of a canvas that somebody new is shown: 8 KB
constexpr float MAX_COORDINATE = 10000;

// Each entry type below says what a sound one is; what is not is dropped without an answer.

struct Request {
    std::string request_id, session_id;

    template <class Record>
    static void describe_request(Entries<Record>& entries) {
        entries.add("request_id", &Record::request_id, 1, 64);
        entries.add("session_id", &Record::session_id, 1, 96);
    }
};

struct GridPlace {
    Vec3 origin{0, 0, 0}, normal{0, 0, 0}, tangent{0, 0, 0};
    int width = DEFAULT_GRID_SIZE, height = DEFAULT_GRID_SIZE;
    double cell_size = SurfaceGrid::CELL_SIZE;

    void set(const SurfaceGrid& grid);
    std::optional<SurfaceGrid> to_grid() const { return SurfaceGrid::make(origin, normal, tangent, width); }
    bool is_sound() const;

    template <class Record>
    static void describe_place(Entries<Record>& entries) {
        entries.add("origin", &Record::origin);
        entries.add("normal", &Record::normal);
        entries.add("tangent", &Record::tangent);
        entries.add("width", &Record::width);
        entries.add("height", &Record::height);
        entries.add("cell_size", &Record::cell_size);
        entries.must([](const Record& record) { return record.is_sound(); });
    }
};

// ---- From a player to the host

struct CanvasRequest : Request, GridPlace {
    static void describe(Entries<CanvasRequest>& entries) {
        describe_request(entries);
        describe_place(entries);
    }
};

struct CellEdit {
    int x = 0, y = 0;
    std::string color_id; // none erases

    static void describe(Entries<CellEdit>& entries);
};

struct EditRequest : Request {
    std::string canvas_id, stroke_id; // one stroke from press to release
    int brush_size = 1;
    std::vector<CellEdit> edits; // all in one colour, if there are more than the largest brush covers

    static void describe(Entries<EditRequest>& entries);
};

struct GuideRequest : Request {
    std::string canvas_id;
    bool guide_visible = false, finalized = false;

    static void describe(Entries<GuideRequest>& entries);
};

struct UndoRequest : Request {
    std::string stroke_id;

    static void describe(Entries<UndoRequest>& entries);
};

// ---- From the host to everybody

// Painted and erased cells, packed: four bytes for each, and every author once.
class DrawnCells {
public:
    struct Cell {
        Vec2i place{0, 0};
        int color = 0;             // its place in the palette from 1 on; 0 when erased
        std::string_view author{}; // the fingerprint of who painted it
    };

    bool add(const Cell& cell); // false when it is full
    size_t size() const { return _cells.size() / BYTES; }
    Cell operator[](size_t index) const;

    static void describe(Entries<DrawnCells>& entries);

private:
    static constexpr size_t BYTES = 4, MOST_AUTHORS = 255;
    bool _is_sound() const;

    std::vector<std::string> _authors;
    Bytes _cells; // column, row, colour, and place among the authors
};

struct CanvasState : GridPlace {
    std::string session_id, canvas_id;
    int64_t revision = 0;
    bool guide_visible = true, finalized = false;
    int layer = 0; // later ones lie above
    std::string creator_fingerprint;

    static void describe(Entries<CanvasState>& entries);
};

struct CanvasUpdate {
    std::string session_id, canvas_id;
    int64_t revision = 0;
    DrawnCells edits;

    static void describe(Entries<CanvasUpdate>& entries);
};

struct GuideUpdate {
    std::string session_id, canvas_id;
    int64_t revision = 0;
    bool guide_visible = false, finalized = false;

    static void describe(Entries<GuideUpdate>& entries);
};

} // namespace SurfaceDrawingProtocol
