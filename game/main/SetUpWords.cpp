#include "game/main/SetUp.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/network/mail/NetworkMailService.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/player/Player.h"

void set_up_words(const GameParts& game) {
    game.get<NetworkMailService>().setup({.session = &game.session,
                                          .people = &game.get<NetworkPlayerListService>(),
                                          .saves = &game.saves,
                                          .owned = game.player});
    game.get<NetworkChatService>().setup(game.session, game.get<PlayerRelationshipStore>());
}
