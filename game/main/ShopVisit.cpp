#include "game/main/ShopVisit.h"

#include "game/fishing/FishingSpot.h"
#include "game/ui/hud/GameUI.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/WaterRecoveryController.h"

void ShopVisit::setup(const Collaborators& collaborators) {
    _with = collaborators;
    set_frame_enabled(true);
}

void ShopVisit::on_frame(double) {
    const bool may_shop = _with.ground->is_local_player_in_range() && !_with.recovery->is_recovery_active() &&
                          _with.fishing_spot->can_open_fishing_shop();
    _with.ui->set_shop_prompt_visible(may_shop, _with.ground->get_prompt_anchor_position());
}
