#pragma once

#include <map>

#include "game/fishing/RemoteFishingPresentation.h"
#include "game/network/session/PlayerSpawnService.h"

// Shows this machine's player how the others fish. What is told of somebody without an avatar is skipped.
class OtherAnglers {
public:
    OtherAnglers(Node& parent, PlayerSpawnService& avatars) : _parent(parent), _avatars(avatars) {}

    void show_cast(int peer, Vec3 origin, Vec3 target);
    void update_bobber(int peer, Vec3 position);
    void show_bite(int peer);
    // The bobber flies home; a fish that was caught is then held up.
    void play_return(int peer, std::shared_ptr<const FishCatch> fish_catch);
    void remove(int peer);
    void clear();

private:
    RemoteFishingPresentation* _get(int peer);

    Node& _parent;
    PlayerSpawnService& _avatars;
    std::map<int, Ref<RemoteFishingPresentation>> _shown;
};
