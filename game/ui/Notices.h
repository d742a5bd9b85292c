#pragma once

#include "engine/interface/Dialog.h"
#include "game/network/session/NetworkSession.h"

class FishingSpot;
class PlayerDataRoot;
class PlayerSaveManager;

// What a player must be told or asked wherever he is: that his data is in danger, and whether he trusts the
// host that he joins.
class Notices : public Node {
public:
    // Before the data folder is looked for, which may have something to tell.
    void follow(PlayerDataRoot& data_root);
    void follow(PlayerSaveManager& saves);
    void follow(NetworkSession& session, FishingSpot& fishing_spot);
    void tell_of_unreadable_bans();

private:
    Dialog& _tell(const char* title, const std::string& text, Vec2 size);
    // With a button that leads to the data folder.
    void _tell_of_data(const char* title, const std::string& text, Vec2 size);
    // Nobody loses a fish over it: it waits until he has that.
    void _tell_in_peace(std::function<void()> tell);
    void _tell_what_is_due();
    // When it has nothing to say any more.
    static void _withdraw(Ref<Dialog>& notice);
    void _on_open_elsewhere(bool is_open);
    void _on_gone(bool is_gone);
    void _on_identity_observed(int peer_id, const std::string& status);
    void _on_trust_required(const NetworkSession::TrustQuestion& question);
    void _ask_for_trust(const char* confirm, const std::string& text, Vec2 size,
                        std::function<void()> trusted);

    PlayerDataRoot* _data_root = nullptr;
    NetworkSession* _session = nullptr;
    FishingSpot* _fishing_spot = nullptr;
    std::vector<std::function<void()>> _due;
    Ref<Dialog> _open_elsewhere, _gone, _refused, _trust, _identity;
};
