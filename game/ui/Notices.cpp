/*
 * Turns signals of the player's data, the saves and the network session into dialogs. Each
 * follow() stores or captures its source and connects to it. Notices that can wait go through
 * _tell_in_peace into _due, and are told once the fishing spot is ready; others open at once.
 * Dialogs whose cause can pass are kept in a Ref, so that _withdraw can take them away.
 */
#include "game/ui/Notices.h"

#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/interface/Interface.h"
#include "game/fishing/FishingSpot.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"
#include "game/ui/Dialogs.h"

Dialog& Notices::_tell(const char* title, const std::string& text, Vec2 size) {
    // The last save of all may have something to tell when nobody sees it any more.
    if (is_in_tree()) instance().interface().wait_for_rest();
    return Dialogs::open(*this, {.title = title, .text = text, .size = size});
}

void Notices::_tell_in_peace(std::function<void()> tell) {
    _due.push_back(std::move(tell));
    _tell_what_is_due();
}

// Runs when a notice is added and again when the fishing spot reports that it is ready. Before a
// session is followed there is no fishing spot, and nothing is held back.
void Notices::_tell_what_is_due() {
    if (_fishing_spot && _fishing_spot->state != FishingSpot::READY) return;
    // The list is emptied before the first notice is told, so one that is added meanwhile goes
    // into a new list and doesn't disturb this loop.
    for (const auto& tell : std::exchange(_due, {})) tell();
}

// Takes the caller's own Ref, so that clearing it here lets the same notice be told again later.
void Notices::_withdraw(Ref<Dialog>& notice) {
    if (!notice) return;
    notice->close();
    notice->free();
    notice = nullptr;
}

// ---- The player's data

void Notices::follow(PlayerDataRoot& data_root) {
    _data_root = &data_root;
    data_root.conflict_detected.connect(this, [this](const std::string& message, const std::string&) {
        // Captured by value, because the message may be told long after the signal's reference to
        // it has ended.
        _tell_in_peace([=, this] {
            _tell_of_data("Player data conflict",
                          message + "\n\nDo not play the same profile on two devices at the same time.",
                          {560, 300});
        });
    });
    data_root.sync_conflict_found.connect(this, [this](const std::string& message) {
        _tell_of_data("Synced data needs review", message, {560, 260});
    });
    data_root.open_elsewhere_changed.connect(this, &Notices::_on_open_elsewhere);
    data_root.gone_changed.connect(this, &Notices::_on_gone);
}

void Notices::_tell_of_data(const char* title, const std::string& text, Vec2 size) {
    Dialog& notice = _tell(title, text, size);
    notice.add_button("Open Data Folder", "open");
    notice.other_chosen.connect(this, [this](const std::string&) { _data_root->open_folder(); });
}

// An earlier notice goes in either case, so a repeated signal replaces it and doesn't add a second
// one.
void Notices::_on_open_elsewhere(bool is_open) {
    _withdraw(_open_elsewhere);
    if (!is_open) return;
    _tell_in_peace([this] {
        // Asked again here, since the notice may have waited through a fight: by now the other
        // game may be closed, or an earlier entry in the list may have opened the same dialog.
        if (_open_elsewhere || !_data_root->is_open_elsewhere()) return;
        _open_elsewhere = &_tell("Kelpmoor is open twice",
                                 "Another running game uses the same player data.\n\nClose one of the two: "
                                 "only one of them can go on saving.",
                                 {560, 260});
    });
}

void Notices::_on_gone(bool is_gone) {
    _withdraw(_gone);
    if (!is_gone) return;
    _tell_in_peace([this] {
        // As above, the data may have come back while this waited.
        if (_gone || !_data_root->is_gone()) return;
        _gone = &_tell(
            "Player data out of reach",
            format("%s can't be reached.\n\nUntil it is back nothing is saved.", _data_root->store_path()),
            {560, 260});
    });
}

void Notices::follow(PlayerSaveManager& saves) {
    // Reads the refusal only when it is told, so one that was lifted during the wait shows
    // nothing, and one that changed shows its latest text. It holds the saves by reference, so
    // they must outlive the wait.
    const auto tell = [this, &saves] {
        if (_refused || saves.refusal().empty()) return;
        _refused = &_tell("Player data can't be saved", saves.refusal(), {560, 260});
    };
    saves.refusal_changed.connect(this, [=, this] {
        _withdraw(_refused);
        // What can't be saved is taken back first, and the focus comes to rest where it will return to.
        after(0.1, [=, this] { _tell_in_peace(tell); });
    });
}

void Notices::tell_of_unreadable_bans() {
    _tell("Banned players",
          "Your list of banned players could not be read.\n\nThey can join your games again. Ban them anew "
          "if they do.",
          {480, 240});
}

// ---- The others

void Notices::follow(NetworkSession& session, FishingSpot& fishing_spot) {
    _session = &session;
    _fishing_spot = &fishing_spot;
    fishing_spot.ready_for_equipment_refresh.connect(this, &Notices::_tell_what_is_due);
    session.server_trust_required.connect(this, &Notices::_on_trust_required);
    // Whatever the new state is, an open question about trust belongs to the state before it and
    // is taken away.
    session.state_changed.connect(this, [this](NetworkSession::State) { _withdraw(_trust); });
    session.peer_identity_observed.connect(this, &Notices::_on_identity_observed);
}

void Notices::_on_identity_observed(int peer_id, const std::string& status) {
    if (status != KnownPlayerStore::FAMILIAR_NAME) return;
    // Nobody is mistaken for a friend by a name that many have.
    const auto peer = _session->get_peer_record(peer_id);
    // Without a record of the peer there is no name to compare, and the notice is still told.
    if (peer && Text::look_alike(peer->display_name, NetworkProfilePreferences::UNCHOSEN_NAME)) return;
    _tell_in_peace([this] {
        if (_identity || !_session->is_gameplay_session_active()) return; // he has gone with the game
        _identity = &_tell("Player identity",
                           "New identity using a familiar name.\n\nThis may be a different player using the "
                           "same display name.",
                           {480, 240});
    });
}

// A server met for the first time takes one confirmation. A changed identity takes two: confirming
// the first dialog only opens the second, and only that one resolves the trust with true.
// Cancelling either resolves it with false.
void Notices::_on_trust_required(const NetworkSession::TrustQuestion& question) {
    const auto trust = [this] { _session->resolve_server_trust(true); };
    const std::string received = NetworkIdentityCrypto::format_fingerprint(question.received_fingerprint);
    if (!question.is_changed)
        return _ask_for_trust("Trust & Connect",
                              format("First time connecting to this server.\n\n%s\n\nHost identity:\n%s",
                                     question.endpoint, received),
                              {560, 360}, trust);
    const std::string expected = NetworkIdentityCrypto::format_fingerprint(question.expected_fingerprint);
    _ask_for_trust(
        "Trust New Identity",
        format("Server identity changed.\n\nThis may mean the server was reinstalled, moved, or is "
               "being impersonated.\n\nExpected:\n%s\n\nReceived:\n%s",
               expected, received),
        {560, 360}, [this, trust] {
            _ask_for_trust("Replace Pin",
                           "Replace the saved server identity pin?\n\nOnly continue if you "
                           "expected this server identity to change.",
                           {520, 260}, trust);
        });
}

// Opens at once and not through _tell_in_peace, so it doesn't wait for a fish. The newest dialog
// takes the place of the one before in _trust, and is the one that a change of state withdraws.
void Notices::_ask_for_trust(const char* confirm, const std::string& text, Vec2 size,
                             std::function<void()> trusted) {
    instance().interface().wait_for_rest();
    _trust = &Dialogs::open(
        *this,
        {.title = "Server identity", .text = text, .confirm = confirm, .cancel = "Cancel", .size = size});
    _trust->confirmed.connect(this, std::move(trusted));
    _trust->cancelled.connect(this, [this] { _session->resolve_server_trust(false); });
}
