#pragma once

#include <map>
#include <memory>

#include "engine/core/Text.h"
#include "game/player/CharacterCustomizationCatalog.h"

// A player of the current game.
struct PeerRecord {
    int peer_id = 0; // 1 is the host
    std::string profile_id, display_name;
    // The name for the eyes of people.
    std::string shown_name() const { return Text::visible(display_name); }
    int protocol_version = 0;
    int64_t joined_at_unix = 0;
    Dictionary appearance_snapshot;
    std::string identity_fingerprint, identity_public_key;
    bool identity_authenticated = false;
    // What proves to others that name and look are the player's own choice, and both as he signed them. What
    // he is called and how he looks now may differ.
    Dictionary profile_authorization;
    std::string authorized_display_name;
    Dictionary authorized_appearance;
    void authorize(Dictionary proof, const std::string& name, const Dictionary& appearance) {
        profile_authorization = std::move(proof);
        authorized_display_name = name;
        authorized_appearance = appearance;
    }
    std::vector<std::string> capability_flags;
};

// How everybody sees a player.
struct PeerProfile {
    int peer_id;
    std::string display_name;
    Dictionary appearance;
};

// Everybody in the current game, the local player included. No two have the same identity.
class PeerRegistry {
public:
    explicit PeerRegistry(std::shared_ptr<const CharacterCustomizationCatalog> looks = nullptr)
        : _looks(std::move(looks)) {}

    // False when the id, the profile id or the identity can't be taken.
    bool add_peer(int peer_id, const std::string& profile_id, const std::string& display_name,
                  int protocol_version, int64_t now_unix, const std::string& identity_fingerprint = {},
                  const std::string& identity_public_key = {},
                  std::vector<std::string> capability_flags = {});
    // The record stays good for whoever keeps it.
    std::shared_ptr<PeerRecord> remove_peer(int peer_id);
    std::shared_ptr<PeerRecord> get_peer(int peer_id) const;

    bool update_display_name(int peer_id, const std::string& display_name);
    bool update_appearance(int peer_id, const Value& snapshot);

    bool has_peer(int peer_id) const { return _peers.contains(peer_id); }
    bool has_fingerprint(std::string_view fingerprint) const;
    std::vector<int> get_peer_ids() const; // the lowest first
    int size() const { return int(_peers.size()); }
    void clear() { _peers.clear(); }

private:
    std::shared_ptr<const CharacterCustomizationCatalog> _looks;
    std::map<int, std::shared_ptr<PeerRecord>> _peers;
};
