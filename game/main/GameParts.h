#pragma once

#include "engine/core/Node.h"

struct FishBuyerProfile;
class FishingSpot;
class GameUI;
class NetworkSession;
class Player;
class PlayerJobService;
class PlayerSaveManager;
class PlayerSpawnService;
class TestWorld;
class WorldTimeService;
class WorldWeatherService;

// The parts of one game with which most others work. Any other is found by its class: every part stands once
// in content/main/main.scene.
struct GameParts {
    explicit GameParts(const Node& main_scene);

    const Node& scene;
    Player& player; // of this machine, with all that he owns
    TestWorld& world;
    WorldTimeService& time;
    WorldWeatherService& weather;
    PlayerJobService& jobs;
    PlayerSaveManager& saves;
    NetworkSession& session;
    PlayerSpawnService& avatars; // everybody's
    FishingSpot& fishing_spot;
    GameUI& ui;

    template <class T>
    T& get() const {
        return scene.require<T>();
    }
    std::shared_ptr<const FishBuyerProfile> buyer(std::string_view id) const;
};
