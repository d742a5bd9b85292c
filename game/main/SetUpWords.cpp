/*
 * Adds the chat and mail services and gives them their screens. Mail relies on the player list
 * service, which set_up_session must have added. The count of unread mail is passed on to the
 * player menu.
 */
#include "game/main/SetUp.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/chat/ChatUI.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/mail/MailPage.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/rings/RadialMenu.h"

void set_up_words(const GameParts& game) {
    auto& words = game.add<NetworkChatService>(game.session, game.get<PlayerRelationshipStore>());
    auto& chat = game.ui.require<ChatUI>("ChatUI");
    chat.setup({.chat = &words,
                .session = &game.session,
                .avatars = &game.avatars,
                .player = &game.player,
                .fishing_spot = &game.fishing_spot,
                .settings = &game.get<PlayerSettingsManager>(),
                .controllers = &game.get<ControllerMappingManager>(),
                .world_time = &game.time,
                .world_weather = &game.weather,
                .reveal = &game.ui.get_typewriter_reveal(),
                .shop_prompt = &game.ui.require<Control>("ShopPrompt")});
    // set_up_rings listens to the same ring, so each listener has to pass over names that aren't
    // its own.
    game.ui.require<RadialMenu>("QuickRadialMenu").selected.connect(&chat, [&chat](const std::string& name) {
        if (name == "Chat") chat.open_chat();
    });

    auto& mail = game.add<NetworkMailService>({.session = game.session,
                                               .people = game.get<NetworkPlayerListService>(),
                                               .saves = game.saves,
                                               .owned = game.player});
    // The pointer from first is used at once, so the interface must already hold a MailPage. The
    // page is set up before the unread count is connected.
    game.ui.first<MailPage>()->setup(mail, game.player);
    mail.unread_count_changed.connect(game.ui.first<PlayerMenu>(), &PlayerMenu::show_unread_mail);
}
