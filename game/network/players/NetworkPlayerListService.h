#pragma once

#include <set>

#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/players/PlayerListEntry.h"
#include "game/network/players/SessionArtwork.h"

class HostBanStore;
class KnownPlayerStore;
class NetworkSession;
class PlayerRelationshipStore;
class PlayerSpawnService;

// Who is in the game, and how the player gets rid of those who spoil it: he mutes or blocks them for himself,
// and as the host he removes or bans them. What it tells is virtual, so that the gallery can fill the house.
class NetworkPlayerListService : public Node {
public:
    struct Collaborators {
        NetworkSession& session;
        PlayerRelationshipStore& relationships;
        HostBanStore& host_bans;
        KnownPlayerStore& known_players;
        PlayerSpawnService& spawn_service;
    };
    explicit NetworkPlayerListService(const Collaborators& collaborators);
    void set_surface_drawing_service(SessionArtwork& artwork);

    // ---- The list

    Signal<> entries_changed;
    // The host first, then the local player, then the others by name. Without those whom the player blocks.
    virtual std::vector<PlayerListEntry> get_entries();
    virtual int get_connected_count() const;
    virtual int get_max_players() const;
    virtual bool is_local_host() const;

    // ---- For the player alone

    // Records of everybody muted or blocked, sorted by name.
    virtual std::vector<Dictionary> get_relationships();
    bool set_muted(const std::string& fingerprint, const std::string& display_name, bool value);
    bool set_blocked(const std::string& fingerprint, const std::string& display_name, bool value);
    bool is_locally_blocked(const std::string& fingerprint) const;

    // ---- For the host

    // The outcome of what follows, in words for the player.
    Signal<bool, const std::string&> moderation_finished;
    bool kick(const std::string& fingerprint);
    // Also somebody who has just left.
    bool ban(const std::string& fingerprint, const std::string& display_name);
    virtual std::vector<Dictionary> get_bans();
    bool unban(const std::string& fingerprint);
    // Canvases and painted cells. They change with every stroke, which leaves the list as it is.
    Signal<> session_artwork_changed;
    virtual std::pair<int, int> get_session_artwork_counts() const;
    bool reset_session_artwork();

    // ---- For those who carry what players say to each other

    // The player has muted or blocked somebody, or no longer does.
    Signal<> relationship_filters_changed;
    // On a host: one of these two has just blocked the other.
    Signal<const std::string&, const std::string&> pair_blocked;
    // On a host: whether one of two players blocks the other.
    bool pair_is_blocked(const std::string& first, const std::string& second) const;

private:
    void _announce_change() { entries_changed.emit(); }
    int _find_peer(const std::string& fingerprint) const;
    bool _finish(bool success, const char* message);
    void _meet_newcomers();
    void _tell_host(const std::string& fingerprint, bool is_blocked);
    void _set_block(const std::string& blocker, const std::string& target, bool is_blocked);

    void _on_roster_changed();
    void _on_peer_observed(int peer_id, const std::string& status);
    void _on_name_changed(int peer_id, const std::string& name);
    void _on_peer_removed(int peer_id);
    void _on_game_over();
    void _on_relationship_changed(const std::string& fingerprint);
    void _on_block_policy(int sender, const std::string& target, bool is_blocked);

    // Somebody may come into a full game and have blocked everybody there.
    static constexpr Budget BLOCKS{.at_once = 200, .per_second = 20};
    RemoteCall<std::string, bool> submit_block_policy{
        this,  Call::SUBMIT_BLOCK_POLICY, FROM_PLAYERS, &NetworkPlayerListService::_on_block_policy, {},
        BLOCKS};

    Collaborators _with;
    Ref<SessionArtwork> _artwork;
    std::map<int, std::string> _met; // fingerprints of those seen in this game
    struct Verdict {
        std::string name, status;
    };
    std::map<int, Verdict> _verdicts;   // what is to be said of them under this name
    std::set<std::string> _told_blocks; // whom the host knows this player to block
    // On a host: who blocks whom. Only he who blocked can lift it.
    std::set<std::pair<std::string, std::string>> _blocks;
};
