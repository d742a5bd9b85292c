#include "tests/network/TestGames.h"

#include <sys/time.h>
#include <thread>

#include "engine/network/Network.h"
#include "engine/network/NetworkStack.h"
#include "game/GameClasses.h"

namespace {

// The SCTP library measures its round trips by this clock. It must follow the time of the games.
std::optional<double> games_time;

} // namespace

extern "C" int gettimeofday(timeval* __restrict time, void* __restrict) noexcept {
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    if (games_time) now = {time_t(*games_time), long((*games_time - std::floor(*games_time)) * 1e9)};
    *time = {now.tv_sec, now.tv_nsec / 1000};
    return 0;
}

TestGames::TestGames(int count, size_t first) : first(first) {
    games_time = double(std::time(nullptr));
    _games.resize(size_t(count));
    for (size_t i = 0; i < size(); ++i) {
        _folders.push_back(std::make_unique<TestFolder>());
        begin(i);
    }
}

void TestGames::begin(size_t index) {
    _games[index] =
        std::make_unique<Instance>(*_platform, Instance::Options{.private_folder = folder(index) / "private",
                                                                 .seed = first + index + 1,
                                                                 .prints_log = false,
                                                                 .window = window});
    add_game_classes(_games[index]->classes());
}

void TestGames::update(const std::filesystem::path& content) {
    _lines.clear();
    _platform.emplace(content);
}

TestGames::~TestGames() { games_time.reset(); }

std::vector<Instance*> TestGames::all() {
    std::vector<Instance*> games;
    for (const auto& game : _games)
        if (game) games.push_back(game.get());
    return games;
}

std::string TestGames::address_for(size_t game, int host_port) {
    auto& line = _lines[game] = std::make_unique<TestLine>(host_port, first + game + 1);
    line->set_quality(_quality);
    return format("127.0.0.1:%d", line->port());
}

void TestGames::connect(Manner manner) {
    const auto host = NetworkPeer::host(stack(), 0, int(size()), "127.0.0.1");
    ASSERT_TRUE(host);
    Network& host_network = _games[0]->network();
    host_network.set_peer(host);
    if (manner == AS_FRIENDS)
        host_network.peer_connected.connect([&host_network](int peer) { host_network.admit(peer); });
    for (size_t i = 1; i < size(); ++i) {
        address_for(i, host->port());
        Network& network = _games[i]->network();
        if (manner == AS_FRIENDS)
            network.host_connected.connect([&network] { network.admit(NetworkPeer::HOST); });
        network.set_peer(NetworkPeer::connect(stack(), "127.0.0.1", line(i).port()));
    }
    ASSERT_TRUE(run_until([&] {
        return std::ranges::all_of(all(), [](Instance* game) { return game->network().id() != 0; });
    }));
}

void TestGames::set_line(const TestLine::Quality& quality) {
    _quality = quality;
    for (const auto& [game, line] : _lines) line->set_quality(quality);
}

void TestGames::step(double seconds) {
    games_time = *games_time + seconds;
    for (const auto& [game, line] : _lines) line->step(seconds);
    const std::clock_t before = std::clock();
    stack().advance(seconds);
    for (Instance* game : all()) {
        game->step(seconds);
        if (game == _games[0].get()) _host_ms = double(std::clock() - before) * 1e3 / CLOCKS_PER_SEC;
    }
    if (!_next_step) return;
    using Clock = std::chrono::steady_clock;
    *_next_step = std::max(*_next_step + std::chrono::microseconds(std::lround(seconds * 1e6)), Clock::now());
    std::this_thread::sleep_until(*_next_step);
}

void TestGames::run(double seconds) {
    for (double left = seconds; left > 1e-9; left -= Instance::TICK_SECONDS) step();
}

bool TestGames::run_until(const std::function<bool()>& condition, double most_seconds) {
    for (double left = most_seconds; left > 0 && !condition(); left -= Instance::TICK_SECONDS) step();
    return condition();
}
