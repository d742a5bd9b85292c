#pragma once

#include <map>

#include "game/drawing/SurfaceDrawingCanvas.h"

// One cell that is about to change.
struct CellChange {
    SurfaceDrawingCanvas* canvas;
    Vec2i place;
    SurfaceDrawingCanvas::Cell next;

    // Unique among all canvases, in the order in which changes are told.
    int key() const { return (canvas->state().layer * 128 + place.y) * 128 + place.x; }
};
using CellChanges = std::map<int, CellChange>; // by their keys

// What each player's latest stroke has changed, so that he can take it back.
class StrokeHistory {
public:
    // Before the cell, which holds this now, is changed.
    void record(int peer, const std::string& stroke_id, const CellChange& change,
                const SurfaceDrawingCanvas::Cell& now);
    // The changes that undo a player's latest stroke, if it is this one: every cell that nobody has painted
    // since. Forgets the stroke in any case.
    CellChanges take_back(int peer, const std::string& stroke_id);

    void forget(int peer) { _latest.erase(peer); }
    void clear();

private:
    struct Change {
        CellChange after;
        SurfaceDrawingCanvas::Cell before;
        int stroke_before;
    };
    struct Stroke {
        std::string id;
        int number = 0; // ids are the players' own, and two may choose the same
        std::map<int, Change> changes;
    };

    std::map<int, Stroke> _latest;   // by player
    std::map<int, int> _last_stroke; // that changed a cell, by its key
    int _stroke_count = 0;
};
