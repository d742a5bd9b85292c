/*
 * Keeps one shared record for each admitted peer id. Lookups hand out the stored record itself, so
 * later changes of name or look reach everybody who holds it, and it outlives its removal. Refused
 * changes return false and leave the registry as it was.
 */
#include "game/network/session/PeerRegistry.h"

#include "game/network/identity/NetworkIdentityCrypto.h"

bool PeerRegistry::add_peer(int peer_id, const std::string& profile_id, const std::string& display_name,
                            int protocol_version, int64_t now_unix, const std::string& identity_fingerprint,
                            const std::string& identity_public_key,
                            std::vector<std::string> capability_flags) {
    // A known id isn't refused: its record is replaced, and holders of the old one keep that.
    // Adding peer 3 again with its own fingerprint fails below, though, as the search includes its
    // present record.
    if (peer_id <= 0 || profile_id.empty()) return false;
    // Several peers may lack a fingerprint, so an empty one isn't compared.
    if (!identity_fingerprint.empty() && has_fingerprint(identity_fingerprint)) return false;
    _peers[peer_id] = std::make_shared<PeerRecord>(
        PeerRecord{.peer_id = peer_id,
                   .profile_id = profile_id,
                   .display_name = display_name,
                   .protocol_version = protocol_version,
                   .joined_at_unix = now_unix,
                   .appearance_snapshot = _looks ? _looks->default_snapshot() : Dictionary(),
                   .identity_fingerprint = identity_fingerprint,
                   .identity_public_key = identity_public_key,
                   .identity_authenticated = NetworkIdentityCrypto::valid_fingerprint(identity_fingerprint),
                   .capability_flags = std::move(capability_flags)});
    return true;
}

// Null for an unknown id.
std::shared_ptr<PeerRecord> PeerRegistry::remove_peer(int peer_id) {
    const std::shared_ptr<PeerRecord> record = get_peer(peer_id);
    _peers.erase(peer_id);
    return record;
}

std::shared_ptr<PeerRecord> PeerRegistry::get_peer(int peer_id) const {
    const auto found = _peers.find(peer_id);
    return found == _peers.end() ? nullptr : found->second;
}

bool PeerRegistry::update_display_name(int peer_id, const std::string& display_name) {
    const std::shared_ptr<PeerRecord> record = get_peer(peer_id);
    if (!record || display_name.empty()) return false;
    record->display_name = display_name;
    return true;
}

bool PeerRegistry::update_appearance(int peer_id, const Value& snapshot) {
    const std::shared_ptr<PeerRecord> record = get_peer(peer_id);
    // Must come before the dereference below, which relies on an accepted snapshot. Without a
    // catalog no look is accepted.
    if (!record || !_looks || !_looks->validate_snapshot(snapshot)) return false;
    record->appearance_snapshot = *snapshot.to_dictionary();
    return true;
}

// An empty argument matches a peer without fingerprint.
bool PeerRegistry::has_fingerprint(std::string_view fingerprint) const {
    return std::ranges::any_of(
        _peers, [&](const auto& peer) { return peer.second->identity_fingerprint == fingerprint; });
}

// A copy, so the caller may remove peers while going through it.
std::vector<int> PeerRegistry::get_peer_ids() const {
    std::vector<int> ids;
    for (const auto& [id, record] : _peers) ids.push_back(id);
    return ids;
}
