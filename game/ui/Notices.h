#pragma once

#include "engine/interface/Dialog.h"
#include "game/network/session/NetworkSession.h"

class FishingSpot;
class PlayerDataRoot;

// What a player must be told or asked wherever he is: that his data is in danger, and whether he trusts the
// host that he joins.
class Notices : public Node {
public:
    // Before the data folder is looked for, which may have something to tell.
    void follow(PlayerDataRoot& data_root);
    void follow(NetworkSession& session, FishingSpot& fishing_spot);
    void tell_of_unreadable_bans();

private:
    Dialog& _tell(const char* title, const std::string& text, Vec2 size);
    // With a button that leads to the data folder.
    void _tell_of_data(const char* title, const std::string& text, Vec2 size);
    // When it has nothing to say any more.
    static void _withdraw(Ref<Dialog>& notice);
    void _on_open_elsewhere(bool is_open);
    void _on_gone(bool is_gone);
    void _on_identity_observed(int peer_id, const std::string& status);
    void _warn_of_stranger();
    void _on_trust_required(const NetworkSession::TrustQuestion& question);
    void _ask_for_trust(const char* confirm, const std::string& text, Vec2 size,
                        std::function<void()> trusted);

    PlayerDataRoot* _data_root = nullptr;
    NetworkSession* _session = nullptr;
    FishingSpot* _fishing_spot = nullptr;
    bool _has_to_warn = false; // of somebody with a friend's name
    Ref<Dialog> _open_elsewhere, _gone, _trust, _identity;
};
