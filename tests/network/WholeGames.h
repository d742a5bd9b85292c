#pragma once

#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "tests/network/TestGames.h"

// Games as they are played, unseen:
//
//     WholeGames games(2);
//     games.meet(); // peers 1 and 2
//     games.lead_to_shop(2);
//     games.get<NetworkShopService>(1).request_supply("coffee");
class WholeGames : public TestGames {
public:
    explicit WholeGames(int count);

    // The one node of a class.
    template <class T>
    T& get(size_t game) const {
        return _mains[game]->require<T>();
    }
    NetworkSession& session(size_t game) const { return get<NetworkSession>(game); }
    Player& player(size_t game) const { return *_players[game]; }
    // How one game sees a player.
    Player* avatar(size_t game, int peer) const { return get<PlayerSpawnService>(game).get_avatar(peer); }
    // Whether it shows this part of him, such as "HeldFishDisplay".
    bool sees(size_t game, int peer, std::string_view part) const;

    // The first opens its game, the others join.
    void meet();
    void join(size_t game);
    void lead_to_shop(int peer);
    // Lets no save of this game reach the disk.
    void spoil_saves(size_t game, bool spoiled = true);

private:
    std::vector<Node*> _mains;
    std::vector<Player*> _players;
};
