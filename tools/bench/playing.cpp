/*
 * Runs eight whole games in one process, joins seven of them to the first over the local network,
 * and measures the traffic to one guest and the time of the host's step. Company owns the games:
 * meet() joins them, play() presses their keys and moves them on, and step() is the one place
 * where time passes. Two scenes are measured, first with everyone running, then with four running
 * and four fishing. The guest's traffic is counted by the TestLine, which exists only once meet()
 * has made it.
 */
#include "tools/bench/playing.h"

#include <numeric>

#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "engine/input/Input.h"
#include "engine/network/NetworkStack.h"
#include "game/fishing/CastingRules.h"
#include "game/fishing/FishingSpot.h"
#include "game/GameClasses.h"
#include "game/main/GameFlow.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/player/Player.h"
#include "tests/FirstStart.h"
#include "tests/network/TestLine.h"
#include "tools/bench/figures.h"

namespace {

constexpr size_t PLAYERS = 8;
constexpr size_t ANGLERS = 4; // the last ones
constexpr double FRAME = 1.0 / 60;

// Index 0 is the host in each of the lists. The platform stands first because the games refer to
// it, so it is made before them and destroyed after them. The pointers in sessions and spots lead
// into nodes of the games.
struct Company {
    Platform platform;
    std::vector<std::unique_ptr<Instance>> games;
    std::vector<NetworkSession*> sessions;
    std::vector<FishingSpot*> spots;
    std::unique_ptr<TestLine> line; // to the second player
    // In milliseconds. Its length also serves fish() as a count of frames.
    std::vector<double> host_steps;

    explicit Company(const std::filesystem::path& folder) {
        for (size_t i = 0; i < PLAYERS; ++i) {
            // Each game has a folder and a seed of its own, so that the eight neither share saves
            // nor start from the same chance.
            games.push_back(std::make_unique<Instance>(
                platform, Instance::Options{.private_folder = folder / std::to_string(i),
                                            .seed = i + 1,
                                            .prints_log = false}));
            add_game_classes(games[i]->classes());
            games[i]->input().load_action_file("input/actions.txt");
            choose_data_folder(*games[i]);
            Node& main = games[i]->root().add(games[i]->make_scene("main/main"));
            main.require<GameFlow>().play_at_once();
            sessions.push_back(&main.require<NetworkSession>());
            spots.push_back(&main.require<FishingSpot>());
        }
    }

    // Moves everything on by one frame: first the line and the network, then the host, then the
    // guests. Only the host's own step is timed, so the cost of the seven guests in the same
    // process stays out of the figure.
    void step() {
        if (line) line->step(FRAME);
        platform.network_stack().advance(FRAME);
        const Steady::time_point start = Steady::now();
        games[0]->step(FRAME);
        host_steps.push_back(milliseconds(Steady::now() - start));
        for (size_t i = 1; i < PLAYERS; ++i) games[i]->step(FRAME);
    }

    // Puts the anglers on the bank of the pond.
    void go_fishing() {
        spots[0]->parent()->require<CastingRules>().bite_wait_multiplier = 0.01;
        for (size_t i = PLAYERS - ANGLERS; i < PLAYERS; ++i) {
            const Transform bank{.position = {3.4f, 2.5f, 5.6f}};
            // The guest's own session knows its number. With that the avatar is found and moved in
            // the host's game, and the host then publishes the move. The view, however, is turned
            // in the guest's game.
            const int peer = sessions[i]->get_local_peer_id();
            spots[0]->parent()->require<PlayerSpawnService>().get_avatar(peer)->place_at(bank);
            sessions[0]->publish_authoritative_teleport(peer);
            spots[i]->parent()->require<Player>().require<Node3D>("CameraYaw").set_yaw(-0.95f);
            games[i]->input().push(InputEvent::key_press(key_of('w')));
        }
        // Half a second of walking with the key held, 30 frames at 60 a second.
        for (int i = 0; i < 30; ++i) step();
        for (size_t i = PLAYERS - ANGLERS; i < PLAYERS; ++i)
            games[i]->input().push(InputEvent::key_press(key_of('w'), false));
    }
    // They cast and hold, and lose the fish at the first barrier that is too strong for them.
    void fish() {
        for (size_t i = PLAYERS - ANGLERS; i < PLAYERS; ++i) {
            const FishingSpot::FishingState state = spots[i]->state;
            const bool is_over = state == FishingSpot::READY || state == FishingSpot::SHOWING_CATCH;
            // While aiming, the button is let go only in a frame whose count divides by 90: at 180
            // it is released, at 181 it no longer is.
            const bool lets_go = state == FishingSpot::AIMING_CAST && host_steps.size() % 90 == 0;
            const bool is_held = games[i]->input().is_held(MouseButton::LEFT);
            // Pushes an event only when the button has to change. When a round is over it changes
            // in every frame, which gives fresh presses. Otherwise it is pressed if it is up, and
            // released if it is down and lets_go is true.
            if (is_over || lets_go == is_held)
                games[i]->input().push(InputEvent::mouse_press(MouseButton::LEFT, {0, 0}, !is_held));
        }
    }
    // Gives the guests up to 600 frames, ten seconds of game time, to arrive. The count it waits
    // for includes the host.
    bool meet() {
        NetworkSession& host = *sessions[0];
        if (!host.set_host_open(true)) return false;
        line = std::make_unique<TestLine>(host.get_host_port(), 1);
        for (size_t i = 1; i < PLAYERS; ++i) {
            NetworkSession& guest = *sessions[i];
            guest.disconnect_session();
            // Connected before joining, so that the question about trust finds its answer waiting.
            guest.server_trust_required.connect(
                [&guest](const auto&...) { guest.resolve_server_trust(true); });
            // Only the guest at index 1 goes through the line, so its counter holds the traffic of
            // a single guest.
            guest.join_direct(format("127.0.0.1:%d", i == 1 ? line->port() : host.get_host_port()));
        }
        for (int i = 0; i < 600 && host.get_player_count() < int(PLAYERS); ++i) step();
        return host.get_player_count() == int(PLAYERS);
    }

    // The first ones run in squares, and the others fish.
    void play(int seconds, size_t runners) {
        constexpr std::string_view WAY = "wdsa";
        for (int second = 0; second < seconds; ++second) {
            for (size_t i = 0; i < runners; ++i) {
                // Each runner is one corner ahead of the one before. In second 0 runner 1 has
                // corner 1: it lets go of WAY[0], 'w', and presses WAY[1], 'd'. Adding 3 modulo 4
                // means one corner back.
                const size_t corner = size_t(second) + i;
                games[i]->input().push(InputEvent::key_press(key_of(WAY[(corner + 3) % 4]), false));
                games[i]->input().push(InputEvent::key_press(key_of(WAY[corner % 4]), true));
            }
            for (int frame = 0; frame < 60; ++frame) {
                if (runners < PLAYERS) fish();
                step();
            }
        }
    }
};

} // namespace

void measure_playing_together() {
    constexpr int SECONDS = 20;
    const std::filesystem::path folder =
        std::filesystem::canonical("/proc/self/exe").parent_path() / "bench-players";
    std::filesystem::remove_all(folder);
    {
        // The block destroys the games before their folder is removed. If they fail to meet,
        // nothing is printed.
        Company company(folder);
        if (!company.meet()) return;
        // Two seconds of running pass before the counter is set to zero, so that joining is not
        // counted.
        company.play(2, PLAYERS);
        company.line->bytes_to_client = 0;
        company.play(SECONDS, PLAYERS);
        // Bytes to kilobits per second: 250000 bytes in 20 seconds are 100 kbit/s.
        print_figure("client_kbit", double(company.line->bytes_to_client) * 8 / 1000 / SECONDS, "kbit/s");

        company.go_fishing();
        company.play(5, PLAYERS - ANGLERS);
        // Drops the steps of joining, of the first scene and of the five seconds just played. The
        // mean is then taken over 20 times 60, or 1200 steps.
        company.host_steps.clear();
        company.line->bytes_to_client = 0;
        company.play(SECONDS, PLAYERS - ANGLERS);
        print_figure("client_fishing_kbit", double(company.line->bytes_to_client) * 8 / 1000 / SECONDS,
                     "kbit/s");
        // The mean, because others are told of everything only in every third frame.
        const std::vector<double>& steps = company.host_steps;
        print_figure("host_step_ms", std::accumulate(steps.begin(), steps.end(), 0.0) / double(steps.size()),
                     "ms");
    }
    std::filesystem::remove_all(folder);
}
