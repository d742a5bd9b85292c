/*
 * Looks up the often used parts by their class and keeps references to them, nothing more. A
 * GameParts is therefore cheap to make anew or to copy, but must not outlive the scene.
 */
#include "game/main/GameParts.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "game/economy/FishBuyerProfile.h"
#include "game/fishing/FishingSpot.h"
#include "game/jobs/PlayerJobService.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "game/save/PlayerSaveManager.h"
#include "game/ui/hud/GameUI.h"
#include "game/world/TestWorld.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"

// The scene has to stay the first member: members are initialized in the order of their
// declaration, and each get below already searches it.
GameParts::GameParts(Node& main_scene)
    : scene(main_scene), player(get<Player>()), world(get<TestWorld>()), time(get<WorldTimeService>()),
      weather(get<WorldWeatherService>()), jobs(get<PlayerJobService>()), saves(get<PlayerSaveManager>()),
      session(get<NetworkSession>()), avatars(get<PlayerSpawnService>()), fishing_spot(get<FishingSpot>()),
      ui(get<GameUI>()) {}

std::shared_ptr<const FishBuyerProfile> GameParts::buyer(std::string_view id) const {
    return scene.instance().content().get<FishBuyerProfile>(format("economy/buyers/%s", id));
}
