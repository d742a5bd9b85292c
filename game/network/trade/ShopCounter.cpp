/*
 * Decides whether the shop serves a peer.
 */
#include "game/network/trade/ShopCounter.h"

#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/world/FishingShopInteraction.h"

bool ShopCounter::serves(int peer) const {
    // Without avatars or ground nobody is served.
    const Player* avatar = avatars && ground ? avatars->get_avatar(peer) : nullptr;
    // An unset is_fishing counts as not fishing.
    return avatar && !avatar->is_water_recovery_active() && !(is_fishing && is_fishing(peer)) &&
           ground->is_avatar_in_range(avatar);
}
