#pragma once

#include <deque>
#include <map>

#include "game/drawing/SurfaceDrawingProtocol.h"
#include "game/progression/PlayerArtUnlocks.h"

// What a host lets its players draw, and how often.
class DrawingPermits {
public:
    // Twice what a held brush asks. It counts over two seconds: what a bad line has held up for a while comes
    // all at once, and a stroke must not lose cells by that.
    static constexpr int64_t REQUEST_WINDOW_MSEC = 2000;
    static constexpr size_t MAX_REQUESTS_PER_WINDOW = 64, MAX_RECENT_REQUEST_IDS = 64;

    // Whether a request is to be looked at: not one too many, and none that came before.
    bool accept_request(int peer, const std::string& request_id, int64_t now_msec);

    // What a player says that he owns. One who has said nothing owns nothing.
    void set_entitlement(int peer, bool has_kit, int unlock_mask);
    bool has_kit(int peer) const;
    bool may_place(int peer, int grid_size) const;
    bool may_edit(int peer, const SurfaceDrawingProtocol::EditRequest& request) const;

    void forget(int peer) { _peers.erase(peer); }
    void clear() { _peers.clear(); }

private:
    struct Peer {
        std::deque<int64_t> request_times;
        std::deque<std::string> request_ids;
        bool has_kit = false;
        PlayerArtUnlocks unlocks;
    };
    const Peer* _artist(int peer) const;

    std::map<int, Peer> _peers;
};
