#include "game/fishing/FishingSpot.h"

#include "game/network/session/NetworkSession.h"

void FishingSpot::setup(NetworkSession* session) { _session = session; }

// ---- What the player may do now

bool FishingSpot::_may_open_menu() const {
    return _is_input_free() && _local_menu_input_owners.empty() &&
           (state == READY || state == WAITING_FOR_BITE);
}

bool FishingSpot::_allows_shop_play() const {
    return !_session || _session->is_host() ||
           (_session->is_joined_client() && _session->supports_server_capability("shop_v1"));
}

bool FishingSpot::can_open_fishing_shop() const {
    return is_ready_for_shop_transaction() && _local_menu_input_owners.empty();
}

bool FishingSpot::is_ready_for_shop_transaction() const {
    return _is_input_free() && state == READY && _allows_shop_play();
}

bool FishingSpot::can_change_hotbar_selection() const {
    return _is_input_free() && _local_menu_input_owners.empty() && state == READY;
}

bool FishingSpot::can_use_surface_drawing() const { return _is_input_free() && state == READY; }

void FishingSpot::set_local_menu_input_suppressed(const std::string& owner, bool suppressed) {
    if (owner.empty()) return;
    if (suppressed)
        _local_menu_input_owners.insert(owner);
    else
        _local_menu_input_owners.erase(owner);
}

void FishingSpot::set_gameplay_input_enabled(bool enabled) {
    _gameplay_input_enabled = enabled;
    if (!enabled) _local_menu_input_owners.clear();
}
