/*
 * Remembers the latest stroke of each peer, and for each cell the number of the stroke that last
 * touched it, so take_back can return the changes that undo a stroke; the caller has to apply
 * them.
 */
#include "game/network/drawing/StrokeHistory.h"

void StrokeHistory::record(int peer, const std::string& stroke_id, const CellChange& change,
                           const SurfaceDrawingCanvas::Cell& now) {
    Stroke& stroke = _latest[peer];
    if (stroke.id != stroke_id) stroke = {stroke_id, ++_stroke_count, {}};
    int& last_stroke = _last_stroke[change.key()];
    // Only the first touch sets what was before: empty, red, then blue in one stroke goes back to
    // empty.
    stroke.changes.try_emplace(change.key(), Change{change, now, last_stroke}).first->second.after = change;
    last_stroke = stroke.number;
}

CellChanges StrokeHistory::take_back(int peer, const std::string& stroke_id) {
    const Stroke stroke = std::exchange(_latest[peer], {});
    _latest.erase(peer);
    CellChanges undone;
    if (stroke.id != stroke_id) return undone;
    for (const auto& [key, change] : stroke.changes) {
        const auto& [canvas, place, painted] = change.after;
        // Cells painted over since by another stroke stay as they are.
        if (_last_stroke[key] != stroke.number || canvas->cell(place) != painted) continue;
        // Lets an earlier stroke below be taken back too.
        _last_stroke[key] = change.stroke_before;
        undone.emplace(key, CellChange{canvas, place, change.before});
    }
    return undone;
}

void StrokeHistory::clear() {
    _latest.clear();
    _last_stroke.clear();
}
