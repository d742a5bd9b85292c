/*
 * Keeps for each peer the times and ids of his recent requests and the unlocks he claims, and
 * judges requests by them. accept_request notes what it lets through, so a request that may_place
 * or may_edit then refuses still counts against the window. These two and has_kit read through
 * _artist, which yields nothing for a peer who is unknown or has no kit.
 */
#include "game/network/drawing/DrawingPermits.h"

bool DrawingPermits::accept_request(int peer, const std::string& request_id, int64_t now_msec) {
    auto& times = _peers[peer].request_times;
    auto& ids = _peers[peer].request_ids;
    if (std::ranges::find(ids, request_id) != ids.end()) return false;
    while (!times.empty() && now_msec - times.front() >= REQUEST_WINDOW_MSEC) times.pop_front();
    // A refused request is not noted, so the same id may be tried again once the oldest time is
    // 2000 ms old.
    if (times.size() >= MAX_REQUESTS_PER_WINDOW) return false;
    times.push_back(now_msec);
    ids.push_back(request_id);
    if (ids.size() > MAX_RECENT_REQUEST_IDS) ids.pop_front();
    return true;
}

void DrawingPermits::set_entitlement(int peer, bool has_kit, int unlock_mask) {
    // A mask that restore_mask refuses leaves has_kit as it was.
    if (_peers[peer].unlocks.restore_mask(unlock_mask)) _peers[peer].has_kit = has_kit;
}

const DrawingPermits::Peer* DrawingPermits::_artist(int peer) const {
    const auto found = _peers.find(peer);
    return found != _peers.end() && found->second.has_kit ? &found->second : nullptr;
}

bool DrawingPermits::has_kit(int peer) const { return _artist(peer); }

bool DrawingPermits::may_place(int peer, int grid_size) const {
    const Peer* artist = _artist(peer);
    return artist && artist->unlocks.is_grid_size_unlocked(grid_size);
}

bool DrawingPermits::may_edit(int peer, const SurfaceDrawingProtocol::EditRequest& request) const {
    const Peer* artist = _artist(peer);
    return artist && artist->unlocks.is_brush_size_unlocked(request.brush_size) &&
           std::ranges::all_of(request.edits, [&](const auto& edit) {
               return edit.color_id.empty() || artist->unlocks.is_color_unlocked(edit.color_id);
           });
}
