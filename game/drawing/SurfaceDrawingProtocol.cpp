/*
 * Ties the fields of each message to their names on the wire, their bounds and the checks that go
 * beyond one field. Common parts come from shared helpers: describe_request, describe_place and
 * describe_canvas. Two records pack their cells into bytes to stay small: EditRequest for the tail
 * of a long stroke, and DrawnCells for what the host sends out.
 */
#include "game/drawing/SurfaceDrawingProtocol.h"

#include "game/drawing/SurfaceDrawingPalette.h"
#include "game/progression/PlayerArtUnlocks.h"

namespace SurfaceDrawingProtocol {

namespace {

constexpr size_t FINGERPRINT_LENGTH = 64;

// The least revision differs: a guide update must carry at least 1, while a state or painted cells
// may carry 0.
template <class Record>
void describe_canvas(Entries<Record>& entries, int64_t least_revision) {
    entries.add("session_id", &Record::session_id, 1, 96);
    entries.add("canvas_id", &Record::canvas_id, 1, 64);
    entries.add("revision", &Record::revision, least_revision);
}

} // namespace

// ---- Where a grid lies

void GridPlace::set(const SurfaceGrid& grid) {
    origin = grid.origin;
    normal = grid.normal;
    tangent = grid.tangent;
    width = height = grid.size;
}

// Directions need no length of 1 here, since SurfaceGrid::make brings them to it. A coordinate
// that is not a number fails as well, because each comparison with it is false.
bool GridPlace::is_sound() const {
    const auto is_near = [](const Vec3& vector) {
        return glm::all(glm::lessThanEqual(glm::abs(vector), Vec3(MAX_COORDINATE)));
    };
    const auto& sizes = PlayerArtUnlocks::GRID_SIZES;
    // The cell size is compared with some slack, as it is a double that stands for a float
    // constant.
    return is_near(origin) && is_near(normal) && is_near(tangent) && height == width &&
           std::ranges::find(sizes, width) != sizes.end() &&
           std::abs(cell_size - double(SurfaceGrid::CELL_SIZE)) <= 1e-5;
}

// ---- From a player to the host

void CellEdit::describe(Entries<CellEdit>& entries) {
    entries.add("x", &CellEdit::x, 0, MAX_GRID_SIZE - 1);
    entries.add("y", &CellEdit::y, 0, MAX_GRID_SIZE - 1);
    entries.add("color_id", &CellEdit::color_id);
    // An empty colour must pass, as it is how a cell is erased.
    entries.must([](const CellEdit& edit) {
        return edit.color_id.empty() || SurfaceDrawingPalette::has_color(edit.color_id);
    });
}

void EditRequest::describe(Entries<EditRequest>& entries) {
    describe_request(entries);
    entries.add("canvas_id", &EditRequest::canvas_id, 1, 64);
    entries.add("stroke_id", &EditRequest::stroke_id, 1, 64);
    entries.add("brush_size", &EditRequest::brush_size, 1, 4);
    // A stroke of 20 cells is split: the first 16 go here with their colours, the other 4 go into
    // "cells" as 8 bytes. This entry has to stay ahead of "cells", whose reader appends to these
    // edits and takes its colour from the first of them.
    entries.add(
        "edits",
        [](const EditRequest& request) {
            const auto end = std::min(request.edits.size(), MAX_EDITS_PER_REQUEST);
            return to_value(std::vector(request.edits.begin(), request.edits.begin() + ptrdiff_t(end)));
        },
        [](EditRequest& request, const Value& value, Integers integers) {
            return from_value(value, request.edits, integers) && !request.edits.empty() &&
                   request.edits.size() <= MAX_EDITS_PER_REQUEST;
        });
    // The rest of a long stroke: a column and a row for each cell, in the colour of the first.
    entries.add(
        "cells",
        [](const EditRequest& request) {
            Bytes cells;
            for (size_t i = MAX_EDITS_PER_REQUEST; i < request.edits.size(); ++i)
                for (const int place : {request.edits[i].x, request.edits[i].y})
                    cells.push_back(uint8_t(place));
            // Up to 16 edits leave nothing to add, so the value is empty.
            return cells.empty() ? Value() : Value(cells);
        },
        [](EditRequest& request, const Value& value, Integers) {
            const Bytes* cells = value.to_bytes();
            constexpr size_t MOST = 2 * (MAX_CELLS_PER_STRETCH - MAX_EDITS_PER_REQUEST);
            // An odd count would leave a column without its row. At most 48 cells may follow the
            // first 16, which makes 96 bytes, and without a first edit there would be no colour to
            // give them.
            if (!cells || cells->size() % 2 != 0 || cells->size() > MOST || request.edits.empty() ||
                std::ranges::any_of(*cells, [](int place) { return place >= MAX_GRID_SIZE; }))
                return false;
            for (size_t i = 0; i < cells->size(); i += 2)
                request.edits.push_back({(*cells)[i], (*cells)[i + 1], request.edits[0].color_id});
            return true;
        });
    entries.may_lack();
}

void GuideRequest::describe(Entries<GuideRequest>& entries) {
    describe_request(entries);
    entries.add("canvas_id", &GuideRequest::canvas_id, 1, 64);
    entries.add("guide_visible", &GuideRequest::guide_visible);
    entries.add("finalized", &GuideRequest::finalized);
}

void UndoRequest::describe(Entries<UndoRequest>& entries) {
    describe_request(entries);
    entries.add("stroke_id", &UndoRequest::stroke_id, 1, 64);
}

// ---- Cells

bool DrawnCells::add(const Cell& cell) {
    // Whatever is refused here or below leaves the piece as it was, so the caller can put the same
    // cell into a new one.
    if (size() == MAX_CELLS_PER_PIECE) return false;
    size_t author = 0;
    if (cell.color > 0) {
        author = size_t(std::ranges::find(_authors, cell.author) - _authors.begin());
        // Only an author who isn't listed yet can get this number, and only once 255 are. Those
        // already listed have places 0 to 254, which fit into a byte, and can go on adding cells.
        if (author == MOST_AUTHORS) return false;
        if (author == _authors.size()) _authors.emplace_back(cell.author);
    }
    // Each part is cut to one byte, so columns and rows must stay below 256. An erased cell keeps
    // 0 as its author, which is not looked up again.
    for (const size_t part : {size_t(cell.place.x), size_t(cell.place.y), size_t(cell.color), author})
        _cells.push_back(uint8_t(part));
    return true;
}

// The index must be below size(). The author is a view into _authors, so it must not be kept
// beyond a change to these cells or their end.
DrawnCells::Cell DrawnCells::operator[](size_t index) const {
    const uint8_t* cell = &_cells[index * BYTES];
    return {{cell[0], cell[1]}, cell[2], cell[2] > 0 ? _authors[cell[3]] : std::string_view()};
}

bool DrawnCells::_is_sound() const {
    if (_cells.size() % BYTES != 0) return false;
    for (const std::string& author : _authors)
        if (!Text::is_hex(author, FINGERPRINT_LENGTH)) return false;
    // Makes sure that operator[] finds an author for each painted cell. With two authors and eight
    // colours, the bytes 3, 4, 2, 2 fail for want of a third author, while 3, 4, 0, 7 pass, as an
    // erased cell has none.
    for (size_t i = 0; i < _cells.size(); i += BYTES)
        if (_cells[i + 2] > SurfaceDrawingPalette::COLORS.size() ||
            (_cells[i + 2] > 0 && _cells[i + 3] >= _authors.size()))
            return false;
    return true;
}

void DrawnCells::describe(Entries<DrawnCells>& entries) {
    entries.add("authors", &DrawnCells::_authors, 0, MOST_AUTHORS);
    // At least one whole cell and at most 2048 of them, which is 8192 bytes. The list of authors
    // may be empty, for when all cells are erased.
    entries.add("cells", &DrawnCells::_cells, BYTES, MAX_CELLS_PER_PIECE * BYTES);
    entries.must([](const DrawnCells& cells) { return cells._is_sound(); });
}

// ---- From the host to everybody

void CanvasState::describe(Entries<CanvasState>& entries) {
    describe_canvas(entries, 0);
    describe_place(entries);
    entries.add("guide_visible", &CanvasState::guide_visible);
    entries.add("finalized", &CanvasState::finalized);
    entries.add("layer", &CanvasState::layer, 0, int(MAX_CANVASES));
    entries.add("creator_fingerprint", &CanvasState::creator_fingerprint);
    entries.must(
        [](const CanvasState& state) { return Text::is_hex(state.creator_fingerprint, FINGERPRINT_LENGTH); });
}

void CanvasUpdate::describe(Entries<CanvasUpdate>& entries) {
    describe_canvas(entries, 0);
    entries.add("edits", &CanvasUpdate::edits);
}

void GuideUpdate::describe(Entries<GuideUpdate>& entries) {
    describe_canvas(entries, 1);
    entries.add("guide_visible", &GuideUpdate::guide_visible);
    entries.add("finalized", &GuideUpdate::finalized);
}

} // namespace SurfaceDrawingProtocol
