/*
 * Publishes which catch the local player holds up and shows such states on avatars. Every local
 * change goes through _hold_up, which records the catch id and publishes a matching state. Changes
 * of the hotbar or the cooler lead to _put_away_what_is_gone, which takes the fish down once it is
 * no longer selected or owned.
 */
#include "game/network/items/NetworkFishShowcaseService.h"

#include "game/fish/FishPool.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/player/Player.h"

NetworkFishShowcaseService::NetworkFishShowcaseService(NetworkSession& session, PlayerSpawnService& avatars,
                                                       const Belongings& owned)
    : OwnerRelay({.submit = Call::SUBMIT_SHOWCASE_STATE,
                  .receive = Call::RECEIVE_SHOWCASE_STATE,
                  .channel = NetworkProtocol::ITEM_RELIABLE_CHANNEL,
                  .capability = NetworkFishShowcaseProtocol::CAPABILITY},
                 session, avatars),
      _owned(owned) {
    // Only the id is forgotten here; no state is published for a game that has ended.
    session.game_over.connect(this, [this] { _held_catch_id.clear(); });
    owned.hotbar->selected_assignment_changed.connect(this,
                                                      &NetworkFishShowcaseService::_put_away_what_is_gone);
    owned.inventory->catches_changed.connect(this, &NetworkFishShowcaseService::_put_away_what_is_gone);
}

// ---- This machine's player

bool NetworkFishShowcaseService::toggle_selected_fish() {
    const auto fish_catch = _owned.inventory->get_catch_by_id(_owned.hotbar->get_selected_fish_catch_id());
    if (!fish_catch || !fish_catch->is_valid()) return false;
    // The same catch again puts it away, while a different one replaces it without a step between.
    _hold_up(_held_catch_id == fish_catch->catch_id ? nullptr : fish_catch.get());
    return true;
}

void NetworkFishShowcaseService::_put_away_what_is_gone() {
    if (!_held_catch_id.empty() && (_owned.hotbar->get_selected_fish_catch_id() != _held_catch_id ||
                                    !_owned.inventory->contains_catch_id(_held_catch_id)))
        _hold_up(nullptr);
}

// Null means no fish: the state then keeps its defaults, which is what the protocol demands of a
// hidden one. The id stays on this machine, as the state carries only the species and its
// measures.
void NetworkFishShowcaseService::_hold_up(const FishCatch* fish_catch) {
    _held_catch_id = fish_catch ? fish_catch->catch_id : "";
    State state;
    if (fish_catch) {
        state.visible = true;
        state.fish_id = fish_catch->fish_id;
        state.weight_lb = fish_catch->weight_lb;
        state.display_scale = fish_catch->display_scale;
        state.quality = fish_catch->quality;
    }
    publish(state);
}

// ---- Everybody's

bool NetworkFishShowcaseService::is_possible(const State& state) const {
    if (!state.visible) return true;
    const auto fish = _owned.fish_catalog->get_fish_by_id(state.fish_id);
    // Both ends of the weight range are allowed: for a species of 2 to 10 lb, 10 passes and 10.5
    // does not.
    return fish && fish->is_selectable() && state.weight_lb >= fish->get_minimum_weight() &&
           state.weight_lb <= fish->get_maximum_weight();
}

// Needs a visible state to name a fish of the catalog, which is_possible checks, because the fish
// is used without a test. The scale is worked out again from the weight, so the display_scale in
// the state has no effect here.
void NetworkFishShowcaseService::show(Player& avatar, const State& state) {
    if (!state.visible) return put_away(avatar);
    const auto fish = _owned.fish_catalog->get_fish_by_id(state.fish_id);
    avatar.set_held_fish(fish.get(), fish->get_display_scale_for_weight(state.weight_lb), true);
}

void NetworkFishShowcaseService::put_away(Player& avatar) { avatar.set_held_fish(nullptr, 1, false); }
