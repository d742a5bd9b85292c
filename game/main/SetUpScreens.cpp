#include "game/main/SetUp.h"
#include "game/main/ShopVisit.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/chat/ChatUI.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/world/TestWorld.h"
#include "game/world/WaterRecoveryController.h"

void set_up_screens(const GameParts& game) {
    auto& presenter = game.get<UIPixelationPresenter>();
    game.ui.interactive_pointer_ui_changed.connect(&presenter,
                                                   &UIPixelationPresenter::set_interactive_ui_open);
    game.ui.passive_pointer_ui_changed.connect(&presenter,
                                               &UIPixelationPresenter::set_passive_pointer_ui_enabled);
    game.ui.setup({.player = &game.player, .fishing_spot = &game.fishing_spot});
    game.ui.require<ChatUI>("ChatUI").setup({.chat = &game.get<NetworkChatService>(),
                                             .session = &game.session,
                                             .avatars = &game.avatars,
                                             .player = &game.player,
                                             .fishing_spot = &game.fishing_spot,
                                             .settings = &game.get<PlayerSettingsManager>(),
                                             .world_time = &game.time,
                                             .world_weather = &game.weather,
                                             .reveal = &game.ui.get_typewriter_reveal()});
    game.get<ShopVisit>().setup({.ui = &game.ui,
                                 .ground = game.world.get_fishing_shop(),
                                 .fishing_spot = &game.fishing_spot,
                                 .recovery = &game.get<WaterRecoveryController>()});
}
