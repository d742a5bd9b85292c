/*
 * Creates the GameFlow and hands it by reference to EscapeChain and ShopVisit, along with the
 * screens, the fishing spot and the water recovery they depend on. The flow has to come first for
 * that reason.
 */
#include "engine/core/Instance.h"
#include "engine/drawing/Window.h"
#include "game/main/EscapeChain.h"
#include "game/main/GameFlow.h"
#include "game/main/SetUp.h"
#include "game/main/ShopVisit.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/pause/PauseMenu.h"
#include "game/world/TestWorld.h"
#include "game/world/WaterRecoveryController.h"

void set_up_flow(const GameParts& game) {
    auto& flow = game.add<GameFlow>(game);
    // An instance may have no window, and then there is no closing to listen for.
    if (Window* window = game.scene.instance().window())
        window->close_requested.connect(&flow, &GameFlow::quit);
    auto& recovery = game.get<WaterRecoveryController>();
    game.add<EscapeChain>({.flow = flow,
                           .ui = game.ui,
                           .pause_menu = game.ui.require<PauseMenu>("PauseMenu"),
                           .fishing_spot = game.fishing_spot,
                           .recovery = recovery});
    // The shop pointer is dereferenced here, so the world must already have its fishing shop.
    game.add<ShopVisit>({.flow = flow,
                         .ui = game.ui,
                         .shop = game.ui.require<GameScreen>("FishingShop"),
                         .ground = *game.world.get_fishing_shop(),
                         .fishing_spot = game.fishing_spot,
                         .recovery = recovery});
}
