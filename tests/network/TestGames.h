#pragma once

#include <gtest/gtest.h>

#include <chrono>

#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "tests/network/TestLine.h"
#include "tests/TestFolder.h"

// Several games in one process that meet over the real transport and are stepped by hand, as fast as the
// machine can:
//
//     TestGames games(3);
//     for (Instance* game : games.all()) game->root().add_new<NetworkMailService>("mail");
//     games.connect();                              // the first is the host of the others
//     games.set_line({.loss = 0.05, .delay = 0.15});
//     games.run(2);
//     EXPECT_TRUE(games.run_until([&] { return letter_has_arrived; }));
//
// connect() joins them without names or keys; SessionGames are joined by a NetworkSession.
class TestGames {
public:
    // Those who play beside games in other processes begin with another one than the first.
    explicit TestGames(int count, size_t first = 0);
    ~TestGames();

    Instance& operator[](size_t index) { return *_games[index]; }
    size_t size() const { return _games.size(); }
    NetworkStack& stack() { return _platform->network_stack(); }
    std::vector<Instance*> all();
    // Ends a game as its window's cross would. begin() starts it anew with the same folder.
    void end(size_t index) { _games[index].reset(); }
    void begin(size_t index);
    // Of those who begin from now on. Only a game that is seen goes on while its disk is slow.
    std::optional<Vec2i> window;
    // Whoever begins from now on has this content. No game may be running.
    void update(const std::filesystem::path& content);

    // Lets the first game host the others, and admits everybody unless they are to be strangers.
    enum Manner { AS_FRIENDS, AS_STRANGERS };
    void connect(Manner manner = AS_FRIENDS);
    // What a game types to reach a host on this machine, over a line of its own.
    std::string address_for(size_t game, int host_port);

    void set_line(const TestLine::Quality& quality);
    TestLine& line(size_t game) { return *_lines.at(game); }

    void step(double seconds = Instance::TICK_SECONDS);
    // From now on no game is ahead of the clock on the wall, or hurries once it has fallen behind.
    void keep_real_time() { _next_step = std::chrono::steady_clock::now(); }
    void run(double seconds);
    // What the first game took of the processor for its last step.
    double host_ms() const { return _host_ms; }
    // Runs until this is so; false when it takes longer.
    bool run_until(const std::function<bool()>& condition, double most_seconds = 10);

protected:
    const TestFolder& folder(size_t game) const { return *_folders[game]; }
    const size_t first;

private:
    std::vector<std::unique_ptr<TestFolder>> _folders; // each game's own
    std::optional<Platform> _platform{std::in_place};
    std::vector<std::unique_ptr<Instance>> _games;
    std::map<size_t, std::unique_ptr<TestLine>> _lines;
    TestLine::Quality _quality;
    double _host_ms = 0;
    std::optional<std::chrono::steady_clock::time_point> _next_step; // by the clock on the wall
};
