/*
 * Decides when the local player may enter the shop, shows the prompt accordingly and opens the
 * shop on "interact". Each frame and each such press ask _may_enter anew, so no answer is kept
 * that could go stale. Leaving the range closes the shop.
 */
#include "game/main/ShopVisit.h"

#include "engine/input/InputEvent.h"
#include "game/fishing/FishingSpot.h"
#include "game/main/GameFlow.h"
#include "game/ui/GameScreen.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/InputOrder.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/WaterRecoveryController.h"

ShopVisit::ShopVisit(const Collaborators& collaborators) : _with(collaborators) {
    _with.ground.local_player_range_changed.connect(this, [this](bool is_in_range) {
        if (!is_in_range) _with.shop.close_menu();
    });
    set_frame_enabled(true);
    set_unused_input_enabled(true, InputOrder::MAIN_SCENE);
}

bool ShopVisit::_may_enter() const {
    return _with.flow.is_playing() && _with.ground.is_local_player_in_range() &&
           !_with.recovery.is_recovery_active() && _with.fishing_spot.can_open_fishing_shop();
}

void ShopVisit::on_frame(double) {
    // The prompt also needs the shopkeeper to be seen; the key doesn't.
    _with.ui.set_shop_prompt_visible(_may_enter() && _with.ground.is_shopkeeper_seen(),
                                     _with.ground.get_prompt_anchor_position());
}

void ShopVisit::on_unused_input(InputEvent& event) {
    if (!event.presses("interact") || !_may_enter()) return;
    _with.shop.open_menu();
    // The shop may still be hidden after open_menu. The event is then left unhandled, and the
    // prompt stays as it is.
    if (!_with.shop.is_visible()) return;
    _with.ui.set_shop_prompt_visible(false);
    event.handled = true;
}
