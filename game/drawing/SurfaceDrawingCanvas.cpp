/*
 * Keeps the cells of a square drawing and shows them as pixels of a picture laid over the ground.
 * Updates change the cells and queue their places, and on_frame brings these into the picture bit
 * by bit. The player's own fresh paint is held apart as wet and covers the cell until an update
 * brings the same colour, its time runs out or it is wiped. Setup has to succeed first, as it
 * makes the cells, the picture and both covers.
 */
#include "game/drawing/SurfaceDrawingCanvas.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Picture.h"
#include "game/drawing/GroundCover.h"
#include "game/drawing/SurfaceDrawingPalette.h"

bool SurfaceDrawingCanvas::setup(const State& state, const DrawableSurfaces& surfaces,
                                 IsHidden is_author_hidden) {
    const std::optional<SurfaceGrid> grid = state.to_grid();
    if (!grid) return false;
    _state = state;
    _grid = *grid;
    _is_author_hidden = std::move(is_author_hidden);
    _cells.resize(size_t(_grid.size) * size_t(_grid.size));
    _picture = std::make_shared<Picture>(Vec2i(_grid.size));

    const auto skins = make_ground_skins(surfaces, _grid, {0, 0}, Vec2i(_grid.size), lift());
    const auto add = [&](const char* name, const char* material) {
        auto& cover = add_new<GroundCover>(name);
        // Each cover gets its own copy of the material, so the picture, size and gap set on it
        // don't reach the shared one.
        cover.set_material(std::make_shared<Material>(*instance().content().get<Material>(material)));
        cover.lay(skins);
        return &cover;
    };
    _pixels = add("Pixels", "drawing/paint");
    _pixels->material()->picture = _picture;
    _lines = add("PixelGrid", "drawing/guide");
    _lines->material()->set("size", float(_grid.size));
    // Both covers use the same skins. Half a lift more keeps the lines from lying in the same
    // plane as the pixels.
    _lines->set_position(_grid.normal * (lift() / 2));
    _show_guide();
    return true;
}

// ---- Cells

SurfaceDrawingCanvas::Cell SurfaceDrawingCanvas::make_cell(int color, std::string_view author) {
    if (color == 0) return {};
    size_t number = size_t(std::ranges::find(_authors, author, &Author::fingerprint) - _authors.begin());
    if (number == _authors.size()) {
        constexpr size_t MOST_AUTHORS = 1000;
        if (number > MOST_AUTHORS) return {};
        const std::string fingerprint(author);
        _authors.push_back({fingerprint, _is_author_hidden(fingerprint)});
    }
    return {uint8_t(color), uint16_t(number)};
}

bool SurfaceDrawingCanvas::_take_cells(const Update& update) {
    const auto& edits = update.edits;
    // All places are checked before the first cell changes, so an update with one bad place is
    // refused whole.
    for (size_t i = 0; i < edits.size(); ++i)
        if (!_grid.has_cell(edits[i].place)) return false;
    for (size_t i = 0; i < edits.size(); ++i) {
        const auto [place, color, author] = edits[i];
        Cell& cell = _cells[_key(place)];
        // Counts the difference, so it must come before the cell is overwritten: empty to painted
        // adds 1, painted to empty takes 1, and one colour over another adds 0.
        _painted_count += (color > 0) - (cell.color > 0);
        cell = make_cell(color, author);
        // Newer paint of one's own is still on its way.
        if (const auto wet = _wet.find(_key(place)); wet != _wet.end() && wet->second.color == color)
            _wet.erase(wet);
        _unshown.push_back(place);
    }
    _state.revision = update.revision;
    set_frame_enabled(true);
    return true;
}

bool SurfaceDrawingCanvas::apply_update(const Update& update) {
    // The revision is compared first, so an old or repeated update changes nothing.
    return update.revision > _state.revision && _take_cells(update);
}

bool SurfaceDrawingCanvas::apply_piece(const Update& piece) {
    // Pieces may share one revision. The first sets it on the state, so a strict comparison would
    // refuse the second.
    return piece.revision >= _state.revision && _take_cells(piece);
}

bool SurfaceDrawingCanvas::is_painted(Vec2i place, int color, std::string_view author) const {
    // Wet paint decides before the stored cell, as it is the player's newest wish. For an empty
    // cell the author doesn't matter.
    if (const auto wet = _wet.find(_key(place)); wet != _wet.end()) return wet->second.color == color;
    const Cell& now = cell(place);
    return now.color == color && (color == 0 || this->author(now) == author);
}

void SurfaceDrawingCanvas::show_wet(Vec2i place, int color) {
    _wet[_key(place)] = {color};
    _show_cell(place);
}

void SurfaceDrawingCanvas::await_answer(Vec2i place, int color, double seconds) {
    const auto wet = _wet.find(_key(place));
    // If the cell has been painted in another colour since, that newer paint keeps its own time.
    if (wet == _wet.end() || wet->second.color != color) return;
    wet->second.until = instance().clock().seconds() + seconds;
    set_frame_enabled(true);
}

void SurfaceDrawingCanvas::wipe_wet(Vec2i place) {
    if (_wet.erase(_key(place))) _show_cell(place);
}

void SurfaceDrawingCanvas::on_frame(double seconds) {
    // What others paint comes in lumps, and after a pause when the line is bad. It is seen to grow evenly.
    constexpr double EVEN_SECONDS = 0.12;
    const double part = std::min(seconds / EVEN_SECONDS, 1.0);
    // Shows a share of what still waits: with 50 places and 0.012 seconds that is a tenth, so 5.
    // Rounding up makes sure that the last few get through too.
    for (double left = std::ceil(double(_unshown.size()) * part); left > 0; --left) {
        _show_cell(_unshown.front());
        _unshown.pop_front();
    }
    const double now = instance().clock().seconds();
    for (auto wet = _wet.begin(); wet != _wet.end();) {
        const size_t key = wet->first;
        if (wet->second.until > now) {
            ++wet;
            continue;
        }
        // Erased before it is shown, or _show_cell would find the wet colour again.
        wet = _wet.erase(wet);
        // Turns a key back into its place: with a size of 64, key 130 is x = 2, y = 2.
        _show_cell({int(key) % _grid.size, int(key) / _grid.size});
    }
    // Sleeps when nothing waits. Taking cells or awaiting an answer turns the frames on again.
    if (_wet.empty() && _unshown.empty()) set_frame_enabled(false);
}

// ---- What this player sees

void SurfaceDrawingCanvas::_show_cell(Vec2i place) {
    // Wet paint goes first, then a hidden author's cell counts as empty, and otherwise its own
    // colour shows.
    const Cell& cell = _cells[_key(place)];
    const auto wet = _wet.find(_key(place));
    const int color = wet != _wet.end()                 ? wet->second.color
                      : _authors[cell.author].is_hidden ? 0
                                                        : cell.color;

    uint8_t* pixel = _picture->at(place.x, place.y);
    // Colour 0 is empty and fully transparent, so colour 1 is the palette's entry 0.
    const Color shown =
        color > 0 ? SurfaceDrawingPalette::COLORS[size_t(color) - 1].get_color() : Color{0, 0, 0, 0};
    int i = 0;
    for (const float part : {shown.r, shown.g, shown.b, shown.a})
        pixel[i++] = uint8_t(std::lround(part * 255));
    _picture->changed();
}

// Hiding leaves the stored colours alone, so an author's paint can come back. Empty cells look the
// same either way and are skipped.
void SurfaceDrawingCanvas::refresh_relationship_visibility() {
    for (Author& author : _authors) author.is_hidden = _is_author_hidden(author.fingerprint);
    for (int y = 0; y < _grid.size; ++y)
        for (int x = 0; x < _grid.size; ++x)
            if (cell({x, y}).color > 0) _show_cell({x, y});
}

bool SurfaceDrawingCanvas::apply_guide_update(const Guide& update) {
    // The guide shares its revision with the cells, so after this apply_update refuses anything
    // that isn't newer still.
    if (update.revision <= _state.revision) return false;
    _state.revision = update.revision;
    _state.finalized = update.finalized;
    _state.guide_visible = update.guide_visible && !update.finalized;
    if (update.finalized) // nobody can paint here any more
        for (const auto& [key, wet] : std::exchange(_wet, {}))
            _show_cell({int(key) % _grid.size, int(key) / _grid.size});
    _show_guide();
    return true;
}

void SurfaceDrawingCanvas::set_stencil_visible(bool is_visible) {
    _is_stencil_visible = is_visible;
    _show_guide();
}

void SurfaceDrawingCanvas::_show_guide() {
    // The gap is half of what the fill leaves free, so a fill of 0.8 would give 0.1. It follows
    // the guide alone, while the lines also need the stencil to be switched on.
    _pixels->material()->set("gap", is_guide_visible() ? (1 - GUIDED_PIXEL_FILL) / 2 : 0.0f);
    _lines->set_visible(_is_stencil_visible && is_guide_visible());
}
