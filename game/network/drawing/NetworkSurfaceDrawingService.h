#pragma once

#include "engine/network/RemoteCall.h"
#include "game/drawing/SurfaceDrawings.h"
#include "game/network/Calls.h"
#include "game/network/drawing/DrawingPermits.h"
#include "game/network/drawing/StrokeHistory.h"
#include "game/network/players/SessionArtwork.h"
#include "game/network/session/NetworkProtocol.h"
#include "game/player/Belongings.h"

class NetworkSession;
class PlayerSpawnService;

// Lets everybody in a game draw on its ground. The host alone decides: players ask for grids and paint, and
// show what he tells. What he refuses has no effect, and no answer.
class NetworkSurfaceDrawingService : public SessionArtwork {
public:
    static constexpr float MAX_DRAW_DISTANCE = 16; // from the camera; the host allows a little more
    static constexpr Capability CAPABILITY = NetworkProtocol::SURFACE_DRAWING_CAPABILITY;

    struct Collaborators {
        NetworkSession& session;
        PlayerSpawnService& avatars;
        SurfaceDrawings& drawings;
        Belongings owned;
    };
    explicit NetworkSurfaceDrawingService(const Collaborators& collaborators);

    // ---- What this machine's player asks for. False when nothing was asked.

    // Whether there is a game in which he can draw, and he has the kit.
    bool can_draw() const;
    bool request_canvas_at_surface(const SurfaceGrid& grid);
    // At most so many at once.
    size_t most_cell_edits() const;
    bool request_cell_edits(const std::string& canvas_id,
                            const std::vector<SurfaceDrawingProtocol::CellEdit>& edits, int brush_size,
                            const std::string& stroke_id);
    // To finish a grid also hides its lines, and is for ever.
    bool request_guide_visibility(const std::string& canvas_id, bool should_be_visible,
                                  bool should_finalize = false);
    // Each stroke can be taken back once.
    bool request_undo_last_stroke();
    const std::string& get_last_stroke_id() const { return _last_stroke_id; }
    std::string make_stroke_id() { return _make_id("stroke"); }

    // ---- What became of it

    Signal<const SurfaceDrawingCanvas&> canvas_placed, guide_changed;
    Signal<int> undo_finished; // so many cells are as they were
    Signal<> artwork_cleared;

    int get_canvas_count() const override { return int(_with.drawings.canvases().size()); }
    int get_painted_cell_count() const override { return _with.drawings.get_painted_cell_count(); }
    bool clear_session_artwork() override;

protected:
    void on_frame(double seconds) override;

private:
    using CanvasRequest = SurfaceDrawingProtocol::CanvasRequest;
    using EditRequest = SurfaceDrawingProtocol::EditRequest;
    using GuideRequest = SurfaceDrawingProtocol::GuideRequest;
    using UndoRequest = SurfaceDrawingProtocol::UndoRequest;
    using CanvasState = SurfaceDrawingProtocol::CanvasState;
    using CanvasUpdate = SurfaceDrawingProtocol::CanvasUpdate;
    using GuideUpdate = SurfaceDrawingProtocol::GuideUpdate;
    using Self = NetworkSurfaceDrawingService;

    std::string _make_id(std::string_view kind);
    void _sign(SurfaceDrawingProtocol::Request& request, std::string_view kind);
    void _publish_entitlement();
    void _on_game_begun();
    void _clear_session_artwork_state();
    void _announce_change() { session_artwork_changed.emit(get_canvas_count(), get_painted_cell_count()); }

    // ---- On a host

    void _on_art_entitlement(int sender, const std::string& session_id, bool has_kit, int unlock_mask);
    void _on_snapshot_request(int sender, const std::string& request_id);
    void _on_canvas_request(int sender, const CanvasRequest& request);
    void _on_edit_request(int sender, const EditRequest& request);
    void _on_guide_request(int sender, const GuideRequest& request);
    void _on_undo_request(int sender, const UndoRequest& request);

    bool _accept_request(int sender, const SurfaceDrawingProtocol::Request& request);
    bool _is_in_reach(int peer, const Vec3& point) const;
    // Adds a change to those of a request, unless it is none.
    void _queue(CellChanges& changes, const CellChange& change, int peer, const std::string& stroke_id);
    // New paint replaces what lies under it on finished grids.
    void _queue_overpaint(CellChanges& changes, const SurfaceDrawingCanvas& canvas, const Vec3& point,
                          int peer, const std::string& stroke_id);
    void _publish(const CellChanges& changes);
    template <class Record>
    void _tell_all(const RemoteCall<Record>& call, const Record& record) const;

    // Where somebody new is in the drawings that he is shown, a piece at a time.
    struct Tour {
        size_t canvas = 0;
        int next_cell = -1; // the grid itself comes first
    };
    bool _show_next_piece(int peer, Tour& tour) const;

    // ---- On a client

    bool _is_of_this_game(const std::string& session_id) const;
    void _on_canvas_state(int sender, const CanvasState& state);
    void _on_canvas_piece(int sender, const CanvasUpdate& piece);
    void _on_canvas_update(int sender, const CanvasUpdate& update);
    void _on_guide_update(int sender, const GuideUpdate& update);
    void _on_undo_result(int sender, int restored_count);
    void _on_session_artwork_reset(int sender, const std::string& session_id);

    static constexpr Channel CHANNEL = NetworkProtocol::ITEM_RELIABLE_CHANNEL;
    // Above what DrawingPermits lets through.
    static constexpr Budget STROKES{.at_once = 80, .per_second = 40};
    static constexpr Budget SNAPSHOTS{.at_once = 2, .per_second = 0.1};
    RemoteCall<std::string, bool, int> submit_art_entitlement{
        this, Call::SUBMIT_ART_ENTITLEMENT, FROM_PLAYERS, &Self::_on_art_entitlement, CHANNEL};
    RemoteCall<std::string> request_canvas_snapshot{
        this, Call::REQUEST_CANVAS_SNAPSHOT, FROM_PLAYERS, &Self::_on_snapshot_request, CHANNEL, SNAPSHOTS};
    RemoteCall<CanvasRequest> submit_canvas_request{this, Call::SUBMIT_CANVAS_REQUEST, FROM_PLAYERS,
                                                    &Self::_on_canvas_request, CHANNEL};
    RemoteCall<EditRequest> submit_edit_request{
        this, Call::SUBMIT_EDIT_REQUEST, FROM_PLAYERS, &Self::_on_edit_request, CHANNEL, STROKES};
    RemoteCall<GuideRequest> submit_guide_request{this, Call::SUBMIT_GUIDE_REQUEST, FROM_PLAYERS,
                                                  &Self::_on_guide_request, CHANNEL};
    RemoteCall<UndoRequest> submit_undo_request{this, Call::SUBMIT_UNDO_REQUEST, FROM_PLAYERS,
                                                &Self::_on_undo_request, CHANNEL};

    RemoteCall<CanvasState> receive_canvas_state{this, Call::RECEIVE_CANVAS_STATE, FROM_HOST,
                                                 &Self::_on_canvas_state, CHANNEL};
    RemoteCall<CanvasUpdate> receive_canvas_piece{this, Call::RECEIVE_CANVAS_PIECE, FROM_HOST,
                                                  &Self::_on_canvas_piece, CHANNEL};
    RemoteCall<CanvasUpdate> receive_canvas_update{this, Call::RECEIVE_CANVAS_UPDATE, FROM_HOST,
                                                   &Self::_on_canvas_update, CHANNEL};
    RemoteCall<GuideUpdate> receive_guide_update{this, Call::RECEIVE_GUIDE_UPDATE, FROM_HOST,
                                                 &Self::_on_guide_update, CHANNEL};
    RemoteCall<int> receive_undo_result{this, Call::RECEIVE_UNDO_RESULT, FROM_HOST, &Self::_on_undo_result,
                                        CHANNEL};
    RemoteCall<std::string> receive_session_artwork_reset{
        this, Call::RECEIVE_SESSION_ARTWORK_RESET, FROM_HOST, &Self::_on_session_artwork_reset, CHANNEL};

    Collaborators _with;
    std::string _last_stroke_id; // of this machine's player, until it is taken back
    int _request_sequence = 0;

    int _canvas_sequence = 0;
    DrawingPermits _permits;
    StrokeHistory _strokes;
    std::map<int, Tour> _tours; // by player
};
