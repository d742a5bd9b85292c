/*
 * Carries what a player wants to draw to the host, and what the host decides to everybody. The
 * request methods sign a record and send it without drawing anything themselves. The host's
 * handlers check it, work out the outcome and send that to each authenticated peer with the
 * capability. New grids and guide changes then run through the same receiving handlers on the host
 * as on a client, while cell changes are applied in _publish. Whoever joins asks for a snapshot,
 * which on_frame hands out piece by piece as his line has room.
 */
#include "game/network/drawing/NetworkSurfaceDrawingService.h"

#include "engine/core/Instance.h"
#include "game/drawing/SurfaceDrawingPalette.h"
#include "game/economy/ArtShopStock.h"
#include "game/inventory/PlayerBag.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"

using namespace SurfaceDrawingProtocol;

NetworkSurfaceDrawingService::NetworkSurfaceDrawingService(const Collaborators& collaborators)
    : _with(collaborators) {
    // The host's notes on a peer go when he is removed, so nothing of his is left to another who
    // gets the same number. The end of a game clears this machine only; nobody is told, as each
    // has the same signal.
    _with.session.game_begun.connect(this, &Self::_on_game_begun);
    _with.session.game_over.connect(this, [this] {
        _permits.clear();
        _clear_session_artwork_state();
    });
    _with.session.peer_removed.connect(this, [this](int peer) {
        _permits.forget(peer);
        _strokes.forget(peer);
        _tours.erase(peer);
    });
    _with.owned.bag->contents_changed.connect(this, &Self::_publish_entitlement);
    _with.owned.art_unlocks->unlocks_changed.connect(this, &Self::_publish_entitlement);
    set_frame_enabled(true);
}

// The entitlement goes first, because the host treats a peer as owning nothing until it has come.
// Only a joined client needs the snapshot; the host holds the drawings already.
void NetworkSurfaceDrawingService::_on_game_begun() {
    _publish_entitlement();
    if (_with.session.is_joined_client()) request_canvas_snapshot.ask_host(_make_id("snapshot"));
}

// Sends the whole of what is owned each time, not the difference, so the latest call replaces what
// the host knew.
void NetworkSurfaceDrawingService::_publish_entitlement() {
    if (_with.session.is_gameplay_session_active())
        submit_art_entitlement.ask_host(_with.session.get_session_id(),
                                        _with.owned.bag->owns_item(ArtShopStock::ART_KIT_ITEM_ID),
                                        _with.owned.art_unlocks->get_unlock_mask());
}

// These belong together. Stroke records point at canvases and a tour holds an index into them, so
// neither may outlive the drawings. The canvas numbers begin at 1 again, so an id can come back
// and must not meet an old canvas of the same name. The permits stay, since players do not send
// their entitlement again after a mere clearing.
void NetworkSurfaceDrawingService::_clear_session_artwork_state() {
    _with.drawings.clear();
    _strokes.clear();
    _tours.clear();
    _canvas_sequence = 0;
    _last_stroke_id.clear();
    artwork_cleared.emit();
    _announce_change();
}

bool NetworkSurfaceDrawingService::clear_session_artwork() {
    if (!_with.session.is_host()) return false;
    _clear_session_artwork_state();
    _tell_all(receive_session_artwork_reset, _with.session.get_session_id());
    return true;
}

// ---- What this machine's player asks for

bool NetworkSurfaceDrawingService::can_draw() const {
    return _with.session.is_gameplay_session_active() &&
           _with.session.supports_server_capability(CAPABILITY) &&
           _with.owned.bag->owns_item(ArtShopStock::ART_KIT_ITEM_ID);
}

// The running number keeps two ids of the same millisecond apart, as in "edit-5000-7" and
// "edit-5000-8". The host drops an id that it still remembers from the same peer.
std::string NetworkSurfaceDrawingService::_make_id(std::string_view kind) {
    return format("%s-%d-%d", kind, instance().clock().msec(), ++_request_sequence);
}

void NetworkSurfaceDrawingService::_sign(Request& request, std::string_view kind) {
    request.request_id = _make_id(kind);
    request.session_id = _with.session.get_session_id();
}

// True means that the request went out, not that a grid will appear. The host judges again by its
// own records.
bool NetworkSurfaceDrawingService::request_canvas_at_surface(const SurfaceGrid& grid) {
    if (!can_draw() || !_with.owned.art_unlocks->is_grid_size_unlocked(grid.size)) return false;
    CanvasRequest request;
    _sign(request, "canvas");
    request.set(grid);
    submit_canvas_request.ask_host(request);
    return true;
}

size_t NetworkSurfaceDrawingService::most_cell_edits() const {
    if (_with.session.is_host()) return SIZE_MAX; // no line is in the way
    return _with.session.supports_server_capability(NetworkProtocol::QUICK_STROKES_CAPABILITY)
               ? MAX_CELLS_PER_STRETCH
               : MAX_EDITS_PER_REQUEST;
}

bool NetworkSurfaceDrawingService::request_cell_edits(const std::string& canvas_id,
                                                      const std::vector<CellEdit>& edits, int brush_size,
                                                      const std::string& stroke_id) {
    // Too many edits refuse the whole batch, nothing is cut off, so a caller splits long strokes
    // by most_cell_edits. Batches with the same stroke id are taken back as one.
    if (!can_draw() || canvas_id.empty() || edits.empty() || edits.size() > most_cell_edits()) return false;
    EditRequest request;
    _sign(request, "edit");
    request.canvas_id = canvas_id;
    // Noted at once, without waiting for the host, so an undo can be asked for before the paint
    // has come back.
    request.stroke_id = _last_stroke_id = stroke_id;
    request.brush_size = brush_size;
    request.edits = edits;
    submit_edit_request.ask_host(request);
    return true;
}

bool NetworkSurfaceDrawingService::request_guide_visibility(const std::string& canvas_id,
                                                            bool should_be_visible, bool should_finalize) {
    if (!can_draw() || canvas_id.empty()) return false;
    GuideRequest request;
    _sign(request, "guide");
    request.canvas_id = canvas_id;
    // Finishing wins over showing: asked for both, this sends a hidden guide and finalized. The
    // host applies the same rule to what it receives.
    request.guide_visible = should_be_visible && !should_finalize;
    request.finalized = should_finalize;
    submit_guide_request.ask_host(request);
    return true;
}

bool NetworkSurfaceDrawingService::request_undo_last_stroke() {
    if (!can_draw() || _last_stroke_id.empty()) return false;
    UndoRequest request;
    _sign(request, "undo");
    // Taking the id out makes a second undo return false until something new is painted, whatever
    // the host makes of this one.
    request.stroke_id = std::exchange(_last_stroke_id, {});
    submit_undo_request.ask_host(request);
    return true;
}

// ---- On a host: who may

void NetworkSurfaceDrawingService::_on_art_entitlement(int sender, const std::string& session_id,
                                                       bool has_kit, int unlock_mask) {
    // This does not pass through _accept_request, so it uses up no place in the request window.
    // The session id keeps a late claim from an earlier game out of this one.
    if (_with.session.is_host() && session_id == _with.session.get_session_id())
        _permits.set_entitlement(sender, has_kit, unlock_mask);
}

bool NetworkSurfaceDrawingService::_accept_request(int sender, const Request& request) {
    constexpr size_t MAX_REQUEST_ID_LENGTH = 64;
    // The permits come last because they write the request down. One that fails an earlier test
    // leaves no trace and takes no place in the window.
    return _with.session.is_host() && _with.session.is_authenticated_peer(sender) &&
           Text::has_length(request.request_id, 1, MAX_REQUEST_ID_LENGTH) &&
           request.session_id == _with.session.get_session_id() &&
           _permits.accept_request(sender, request.request_id, instance().clock().msec());
}

// The limit is 16 + 2 = 18 from the avatar, as the player's own 16 is measured from his camera,
// which the host does not look at here. A peer without an avatar reaches nothing.
bool NetworkSurfaceDrawingService::_is_in_reach(int peer, const Vec3& point) const {
    const Player* avatar = _with.avatars.get_avatar(peer);
    return avatar && glm::distance(avatar->world_position(), point) <= MAX_DRAW_DISTANCE + 2;
}

// ---- On a host: grids

void NetworkSurfaceDrawingService::_on_canvas_request(int sender, const CanvasRequest& request) {
    const std::optional<SurfaceGrid> wanted = request.to_grid();
    if (!_accept_request(sender, request) || !_permits.may_place(sender, request.width) ||
        _with.drawings.get_crowding(request.width) != SurfaceDrawings::Crowding::NONE ||
        !_is_in_reach(sender, request.origin) || !wanted)
        return;
    // The request only says where to look. The host finds the surface itself and builds the grid
    // from the point and normal of its own hit, turning the wanted tangent to fit that normal.
    const std::optional<Physics::Hit> hit = _with.drawings.surfaces().find(*wanted, request.origin);
    if (!hit) return;
    const Vec3 tangent = SurfaceGrid::lay_into_surface(wanted->tangent, hit->normal);
    const SurfaceGrid grid = *SurfaceGrid::make(hit->point, hit->normal, tangent, wanted->size);
    // Only unfinished grids keep their ground to themselves. A new grid may lie over a finished
    // one, which is why _queue_overpaint has to clear what is below.
    const auto is_taken = [&](const SurfaceDrawingCanvas* canvas) {
        return !canvas->is_finalized() && grid.overlaps(canvas->grid());
    };
    if (std::ranges::any_of(_with.drawings.canvases(), is_taken)) return;

    CanvasState state;
    state.set(grid);
    state.session_id = _with.session.get_session_id();
    // The layer rises with each grid and also ends its id: the third since the last clearing has
    // layer 3 and an id of up to 16 characters of the session id, then "-3".
    state.layer = ++_canvas_sequence;
    state.canvas_id = format("%s-%d", state.session_id.substr(0, 16), state.layer);
    state.creator_fingerprint = _with.session.get_peer_record(sender)->identity_fingerprint;
    _tell_all(receive_canvas_state, state);
    // The host places its own grid by the handler that clients use, so canvas_placed and the
    // change signal fire here too.
    _on_canvas_state(NetworkPeer::HOST, state);
}

void NetworkSurfaceDrawingService::_on_guide_request(int sender, const GuideRequest& request) {
    if (!_accept_request(sender, request) || !_permits.has_kit(sender)) return;
    const SurfaceDrawingCanvas* canvas = _with.drawings.get_canvas(request.canvas_id);
    const bool shows_guide = request.guide_visible && !request.finalized;
    // A request that would leave the guide as it is gets dropped, so no revision is spent on it.
    // Finishing passes even when the guide is hidden already, since it changes more than the
    // guide.
    if (!canvas || canvas->is_finalized() || !_is_in_reach(sender, canvas->grid().origin) ||
        (!request.finalized && shows_guide == canvas->is_guide_visible()))
        return;
    const GuideUpdate update{.session_id = request.session_id,
                             .canvas_id = request.canvas_id,
                             .revision = canvas->state().revision + 1,
                             .guide_visible = shows_guide,
                             .finalized = request.finalized};
    _tell_all(receive_guide_update, update);
    _on_guide_update(NetworkPeer::HOST, update);
}

// ---- On a host: paint

void NetworkSurfaceDrawingService::_on_edit_request(int sender, const EditRequest& request) {
    // One color or brush that is not unlocked refuses the whole request, whereas the loop below
    // leaves out single cells and paints the rest.
    if (!_accept_request(sender, request) || !_permits.may_edit(sender, request)) return;
    SurfaceDrawingCanvas* canvas = _with.drawings.get_canvas(request.canvas_id);
    if (!canvas || canvas->is_finalized()) return;
    const std::string& author = _with.session.get_peer_record(sender)->identity_fingerprint;
    const SurfaceGrid& grid = canvas->grid();
    const DrawableSurfaces& surfaces = _with.drawings.surfaces();
    CellChanges changes;
    for (const CellEdit& edit : request.edits) {
        const Vec2i place(edit.x, edit.y);
        const Vec3 point = grid.get_cell_world_position(place);
        // A cell needs to be on the grid, near the sender and on a surface that the host finds
        // there. A grid can hang over an edge, so each cell is looked up by itself.
        if (!grid.has_cell(place) || !_is_in_reach(sender, point) || !surfaces.find(grid, point)) continue;
        const int color = SurfaceDrawingPalette::get_number(edit.color_id);
        _queue(changes, {canvas, place, canvas->make_cell(color, author)}, sender, request.stroke_id);
        // Runs even when the cell above already had this color, so what lies below it is still
        // cleared.
        _queue_overpaint(changes, *canvas, point, sender, request.stroke_id);
    }
    _publish(changes);
}

// Compares with what this request has queued for the cell already, or else with the canvas, which
// stays untouched until _publish. So if a red cell is named twice, blue and then green, the second
// is compared with blue, and only green is published. The history must get the value from before
// the change, so it is told first.
void NetworkSurfaceDrawingService::_queue(CellChanges& changes, const CellChange& change, int peer,
                                          const std::string& stroke_id) {
    const auto queued = changes.find(change.key());
    const auto now = queued == changes.end() ? change.canvas->cell(change.place) : queued->second.next;
    if (now == change.next) return;
    _strokes.record(peer, stroke_id, change, now);
    changes.insert_or_assign(change.key(), change);
}

void NetworkSurfaceDrawingService::_queue_overpaint(CellChanges& changes, const SurfaceDrawingCanvas& canvas,
                                                    const Vec3& point, int peer,
                                                    const std::string& stroke_id) {
    // A dot product of 0.9 allows about 25 degrees between the two normals, so paint on one face
    // of an edge does not clear the other.
    constexpr float LEAST_NORMAL_DOT = 0.9f, DEPTH = SurfaceGrid::SURFACE_SAMPLE_DEPTH + 0.05f;
    constexpr float REACH = 0.993f; // in cells; what lies exactly beside it is not under it
    for (SurfaceDrawingCanvas* other : _with.drawings.canvases()) {
        const SurfaceGrid& grid = other->grid();
        if (other == &canvas || !other->is_finalized() ||
            glm::dot(grid.normal, canvas.grid().normal) < LEAST_NORMAL_DOT ||
            !grid.contains_world_point(point, DEPTH))
            continue;
        const Vec2 place = grid.to_cells(point);
        for (int y = -1; y <= 1; ++y)
            for (int x = -1; x <= 1; ++x) {
                const Vec2i below = Vec2i(place) + Vec2i(x, y);
                // Measures from the new cell's middle to the middle of each of the nine cells
                // around it, in cells of the lower grid. At x = 4.5 the middles 3.5 and 5.5 are
                // 1.0 away and stay, so only column 4 is hit. At x = 4.7 columns 4 and 5 are 0.2
                // and 0.8 away, and both are cleared.
                const Vec2 apart = glm::abs(place - (Vec2(below) + 0.5f));
                if (glm::max(apart.x, apart.y) < REACH && grid.has_cell(below))
                    _queue(changes, {other, below, {}}, peer, stroke_id);
            }
    }
}

void NetworkSurfaceDrawingService::_publish(const CellChanges& changes) {
    if (changes.empty()) return;
    // Each round fills one update for one canvas. When add refuses a cell, the break leaves the
    // iterator on it and the next round starts there. An empty update must therefore take at least
    // one cell, or this would not end.
    for (auto change = changes.begin(); change != changes.end();) {
        SurfaceDrawingCanvas& canvas = *change->second.canvas;
        CanvasUpdate update{.session_id = _with.session.get_session_id(),
                            .canvas_id = canvas.canvas_id(),
                            .revision = canvas.state().revision + 1,
                            .edits = {}};
        for (; change != changes.end() && change->second.canvas == &canvas; ++change) {
            const auto& [_, place, next] = change->second;
            if (!update.edits.add({place, next.color, canvas.author(next)})) break;
        }
        // Applied before the next round, which reads the revision for its own update from this
        // canvas.
        canvas.apply_update(update);
        _tell_all(receive_canvas_update, update);
    }
    _announce_change();
}

void NetworkSurfaceDrawingService::_on_undo_request(int sender, const UndoRequest& request) {
    if (!_accept_request(sender, request) || !_permits.has_kit(sender)) return;
    // Goes straight to _publish and not through _queue, so an undo is not recorded as a stroke.
    // The answer is sent even when nothing could be restored, with a count of 0; cells on finished
    // grids below count too.
    const CellChanges undone = _strokes.take_back(sender, request.stroke_id);
    _publish(undone);
    receive_undo_result.answer(sender, int(undone.size()));
}

// ---- On a host: telling the others

template <class Record>
void NetworkSurfaceDrawingService::_tell_all(const RemoteCall<Record>& call, const Record& record) const {
    for (const int peer : _with.session.get_authenticated_peer_ids())
        if (_with.session.peer_supports_capability(peer, CAPABILITY)) call.to(peer, record);
}

void NetworkSurfaceDrawingService::_on_snapshot_request(int sender, const std::string& request_id) {
    // The call brings only an id, so the host's own session id fills the record and that test
    // passes by itself. Asking again starts the tour from the beginning.
    if (_accept_request(sender, {request_id, _with.session.get_session_id()}) &&
        _with.session.peer_supports_capability(sender, CAPABILITY))
        _tours[sender] = {};
}

void NetworkSurfaceDrawingService::on_frame(double) {
    for (auto tour = _tours.begin(); tour != _tours.end();) {
        bool has_more = true;
        // Stops when the line is full or the tour is done. In the first case has_more stays true,
        // and the tour goes on in a later frame from where it stood.
        while (has_more && receive_canvas_piece.has_room(tour->first))
            has_more = _show_next_piece(tour->first, tour->second);
        tour = has_more ? std::next(tour) : _tours.erase(tour);
    }
}

// What others paint meanwhile reaches him by itself, before or after the piece that holds it too.
bool NetworkSurfaceDrawingService::_show_next_piece(int peer, Tour& tour) const {
    const auto& canvases = _with.drawings.canvases();
    // The count is read anew at each step, so a canvas added behind the tour's place is shown as
    // well.
    if (tour.canvas == canvases.size()) return false;
    const SurfaceDrawingCanvas& canvas = *canvases[tour.canvas];
    const int size = canvas.grid().size;
    // The grid goes out before its cells, because _on_canvas_piece drops a piece for a canvas it
    // does not know.
    if (tour.next_cell < 0) {
        receive_canvas_state.to(peer, canvas.state());
        tour.next_cell = 0;
        return true;
    }
    CanvasUpdate piece{.session_id = canvas.state().session_id,
                       .canvas_id = canvas.canvas_id(),
                       .revision = canvas.state().revision,
                       .edits = {}};
    // Cells are counted row by row: on a grid of size 32, cell 70 is x = 6, y = 2. Unpainted ones
    // are passed over. A full piece stops the count at the cell that did not fit, and the next
    // piece begins with it.
    for (; tour.next_cell < size * size; ++tour.next_cell) {
        const Vec2i place(tour.next_cell % size, tour.next_cell / size);
        const SurfaceDrawingCanvas::Cell& cell = canvas.cell(place);
        if (cell.color > 0 && !piece.edits.add({place, cell.color, canvas.author(cell)})) break;
    }
    // Nothing is sent when the remaining cells hold no paint. The piece bears the present revision
    // and not the next, as it tells of no new change.
    if (piece.edits.size() > 0) receive_canvas_piece.to(peer, piece);
    if (tour.next_cell == size * size) tour = {tour.canvas + 1, -1};
    return true;
}

// ---- On a client, and what a host shows himself

bool NetworkSurfaceDrawingService::_is_of_this_game(const std::string& session_id) const {
    return _with.session.is_gameplay_session_active() && session_id == _with.session.get_session_id();
}

void NetworkSurfaceDrawingService::_on_canvas_state(int, const CanvasState& state) {
    const SurfaceDrawingCanvas* known = _with.drawings.get_canvas(state.canvas_id);
    // A newcomer can get the same grid from the host's broadcast and from his tour. The revision
    // test drops the second, so canvas_placed is not emitted twice for it. The limit applies to
    // unknown grids only.
    if (!_is_of_this_game(state.session_id) ||
        (known ? state.revision <= known->state().revision : get_canvas_count() >= int(MAX_CANVASES)))
        return;
    const SurfaceDrawingCanvas* canvas = _with.drawings.add_canvas(state);
    if (!canvas) return;
    canvas_placed.emit(*canvas);
    _announce_change();
}

void NetworkSurfaceDrawingService::_on_canvas_piece(int, const CanvasUpdate& piece) {
    SurfaceDrawingCanvas* canvas = _with.drawings.get_canvas(piece.canvas_id);
    // A piece shows a canvas as it stood, so it goes through apply_piece and not through
    // apply_update, which takes changes.
    if (_is_of_this_game(piece.session_id) && canvas && canvas->apply_piece(piece)) _announce_change();
}

void NetworkSurfaceDrawingService::_on_canvas_update(int, const CanvasUpdate& update) {
    SurfaceDrawingCanvas* canvas = _with.drawings.get_canvas(update.canvas_id);
    if (_is_of_this_game(update.session_id) && canvas && canvas->apply_update(update)) _announce_change();
}

void NetworkSurfaceDrawingService::_on_guide_update(int, const GuideUpdate& update) {
    SurfaceDrawingCanvas* canvas = _with.drawings.get_canvas(update.canvas_id);
    if (!_is_of_this_game(update.session_id) || !canvas || !canvas->apply_guide_update(update)) return;
    guide_changed.emit(*canvas);
    _announce_change();
}

void NetworkSurfaceDrawingService::_on_undo_result(int, int restored_count) {
    undo_finished.emit(restored_count);
}

void NetworkSurfaceDrawingService::_on_session_artwork_reset(int, const std::string& session_id) {
    // A reset that arrives late from another session must not wipe the drawings of this one.
    if (_is_of_this_game(session_id)) _clear_session_artwork_state();
}
