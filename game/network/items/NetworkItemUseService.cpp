/*
 * Carries the use of an item from the player's request to an effect on his avatar. The user's side
 * asks through request_use; the host's decide() grants or refuses; the user's side then tests the
 * grant in check() and takes the item from the bag in apply(). Only when the host hears that this
 * was done does on_acknowledged start the effect and tell the others. An item that could not be
 * removed thus gives no effect.
 */
#include "game/network/items/NetworkItemUseService.h"

#include "game/items/ItemCatalog.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerItemEffects.h"

namespace {

constexpr const char* FAILED = "Item use could not be completed.";
constexpr const char* PENDING = "An item use is already pending.";
constexpr const char* NOT_NOW = "That item cannot be used now.";

} // namespace

NetworkItemUseService::NetworkItemUseService(const Collaborators& collaborators)
    : HostRequests({.submit = Call::SUBMIT_ITEM_USE,
                    .receive = Call::RECEIVE_ITEM_USE_RESULT,
                    .acknowledge = Call::ACKNOWLEDGE_ITEM_USE,
                    .channel = NetworkProtocol::ITEM_RELIABLE_CHANNEL,
                    .request_prefix = "item",
                    .answer_prefix = "item_result",
                    .already_pending = PENDING,
                    .failed = FAILED},
                   collaborators.session, collaborators.saves),
      _with(collaborators) {}

PlayerItemEffects* NetworkItemUseService::get_effects_for_peer(int peer) const {
    const Player* avatar = _with.avatars.get_avatar(peer);
    return avatar ? avatar->item_effects : nullptr;
}

// ---- The user

bool NetworkItemUseService::_has_free(const std::string& item_id) const {
    return _with.owned.reservations->get_available_item_quantity(item_id) > 0;
}

// Each refusal made here is announced by local_item_use_finished and returns an empty string, with
// nothing sent. A pending request is tested first, so a second press reports that and not the
// state of the item.
std::string NetworkItemUseService::request_use(const std::string& item_id) {
    const auto refuse_here = [this](const char* why) {
        local_item_use_finished.emit(false, why);
        return std::string();
    };
    if (is_pending()) return refuse_here(PENDING);
    if (!_has_free(item_id)) return refuse_here(PlayerAssetReservationService::RESERVED);
    if (!can_ask(NetworkItemProtocol::ITEM_USE_CAPABILITY)) return refuse_here("Item use is unavailable.");
    Request request;
    request.item_id = item_id;
    // This is the bag's count, not the unreserved count tested above.
    request.quantity = _with.owned.bag->get_quantity(item_id);
    return ask(std::move(request));
}

// Tests ownership and reservations again, since both may have changed while the answer was on its
// way. An empty string means the grant can be applied.
std::string NetworkItemUseService::check(const Request& asked, const Answer& granted) {
    if (granted.item_id != asked.item_id || !_with.owned.bag->owns_item(asked.item_id)) return FAILED;
    return _has_free(asked.item_id) ? "" : PlayerAssetReservationService::RESERVED;
}

bool NetworkItemUseService::apply(const Answer& granted) {
    return _with.owned.bag->remove_item(granted.item_id);
}

void NetworkItemUseService::_on_effect(int, const EffectSnapshot& snapshot) {
    // Drops a snapshot from another session, where the same peer id could belong to someone else.
    if (snapshot.session_id != _with.session.get_session_id()) return;
    if (PlayerItemEffects* effects = get_effects_for_peer(snapshot.owner_peer_id))
        effects->activate_authoritative(snapshot.item_id, snapshot.remaining);
}

// ---- The host

std::string NetworkItemUseService::decide(int peer, const Request& request, Answer& answer) {
    const ItemData* item = _with.owned.item_catalog->get_item_by_id(request.item_id);
    const Player* avatar = _with.avatars.get_avatar(peer);
    // The item is judged by the host's own catalog, and an effect must last longer than 0 seconds.
    // A player without an avatar, or in the middle of a water recovery, is refused as well.
    if (!item || item->category != ItemData::CONSUMABLE || !item->usable || item->effect.seconds <= 0 ||
        !avatar || avatar->is_water_recovery_active())
        return NOT_NOW;
    answer.item_id = request.item_id;
    answer.quantity = 1;
    answer.duration = item->effect.seconds;
    answer.message = format("Used %s.", item->display_name);
    return {};
}

NetworkItemUseService::Answer NetworkItemUseService::refuse(const Request& request) const {
    Answer answer;
    // An answer's item_id must have at least one character, so a request without one gets a
    // filler.
    answer.item_id = request.item_id.empty() ? "invalid" : request.item_id;
    return answer;
}

void NetworkItemUseService::on_acknowledged(int peer, const Answer& answer, bool applied) {
    // Both are needed: the host granted the use and the user carried it out.
    if (!applied || !answer.accepted) return;
    const EffectSnapshot snapshot{_with.session.get_session_id(), peer, answer.item_id, answer.duration};
    // The host starts the effect on its own copy of the avatar directly, then sends the same
    // snapshot to the peers.
    _on_effect(NetworkPeer::HOST, snapshot);
    receive_effect_snapshot.to_all(snapshot);
}
