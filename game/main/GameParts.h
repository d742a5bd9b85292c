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

// The parts of one game with which most others work. Any other is found by its class, for every part is there
// once: either it stands in content/main/main.scene, or it is made by a set-up file.
struct GameParts {
    explicit GameParts(Node& main_scene);

    Node& scene;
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
    // Makes a part, which works with what it is handed:
    //
    //     game.add<NetworkJobService>(game.session, game.jobs);
    //     game.add<HeldItem>({.player = game.player, .fishing_spot = game.fishing_spot, ...});
    template <class T, class... With>
    T& add(With&&... with) const {
        return scene.add_new<T>({}, std::forward<With>(with)...);
    }
    template <class T>
    T& add(const typename T::Collaborators& collaborators) const {
        return scene.add_new<T>({}, collaborators);
    }
    std::shared_ptr<const FishBuyerProfile> buyer(std::string_view id) const;
};
