#pragma once

#include "game/network/session/NetworkSession.h"
#include "tests/network/TestGames.h"

class Player;

// A whole game as a player starts it, unseen.
struct WholeGame {
    WholeGame(Instance& instance, Node& main);

    Instance& instance;
    Node& main;
    NetworkSession& session;
    Player& player; // its own

    // Any other part, by its class: game.get<PlayerSettingsManager>(). Screens are
    // found in theirs: game.get<GameUI>().require<PauseMenu>().
    template <class T>
    T& get() const {
        return main.require<T>();
    }
    // Where this game shows a player of the session; nullptr when it shows none.
    Player* avatar(int peer_id) const;
    // Whether it shows this part of him, such as "HeldFishDisplay".
    bool sees(int peer_id, std::string_view part) const;
    // Lets no save of the player reach the disk.
    void spoil_saves(bool spoiled) const;
};

// One whole game or several, which may meet:
//
//     WholeGames games(2);
//     games.meet();                                 // the first is open, the second its guest: peers 1 and 2
//     games.set_line({.loss = 0.05, .delay = 0.15});
//     games[1].player.wallet->credit(5);
//     games.run(2);
class WholeGames : public TestGames {
public:
    enum Beginning { PLAYING, AT_TITLE, AT_FIRST_START };
    explicit WholeGames(int count = 1, Beginning beginning = PLAYING, size_t first = 0);

    WholeGame& operator[](size_t index) { return *_games[index]; }
    // As if its player closed the window; begin() starts it again on what it has saved.
    void end(size_t index);
    void begin(size_t index);
    void restart(size_t index) { end(index), begin(index); }

    size_t host_index = 0; // whose game the others join
    // Everybody joins the first game and sees all the others.
    void meet();
    void join(size_t index);
    void lead_to_shop(int peer_id);

    using TestGames::folder;

private:
    void _start(size_t index);

    std::vector<std::unique_ptr<WholeGame>> _games;
    Beginning _beginning;
};
