#include "game/fishing/CastingRules.h"
#include "game/network/chat/NetworkChatService.h"
#include "tests/network/Vandal.h"
#include "tests/play/Angler.h"

namespace {

// Six at once, each with all that his line carries and each in his own way. The host's frames stay short, and
// the one honest guest walks, talks and fishes as ever.
TEST(Flood, VandalsHoldUpNobody) {
    WholeGames games(2);
    games.meet();
    games[0].get<CastingRules>().bite_wait_multiplier = 0.02;
    Angler honest(games, 1);
    honest.go_to({4, 0.8f, 18.5f}, {5, 0, 30});
    std::vector<std::unique_ptr<Vandal>> vandals;
    for (size_t identity = 2; identity < 8; ++identity) {
        vandals.push_back(std::make_unique<Vandal>(identity));
        ASSERT_EQ(vandals.back()->visit(games, games[0].session), NetworkProtocol::NONE);
    }
    const auto run = [&](double seconds, const std::function<void()>& before_each) {
        double host_ms = 0;
        const int frames = int(seconds / Instance::TICK_SECONDS);
        for (int i = 0; i < frames; ++i) {
            before_each();
            games.step();
            host_ms += games.host_ms();
        }
        return host_ms / frames;
    };
    const double calm = run(1, [&] {
        for (const auto& vandal : vandals) vandal->listen();
    });

    const Bytes request = Vandal::message(Call::SUBMIT_SAFE_RESPAWN_REQUEST, {1});
    for (const auto& vandal : vandals) vandal->messages = {request};
    vandals[0]->pieces_in_packet = 40;
    vandals[1]->messages = {Bytes(50'000, 1)};
    vandals[1]->pieces_in_packet = 50;
    vandals[1]->piece_bytes = 1;
    const auto flood = [&] {
        constexpr int PACKETS = 600;
        for (const size_t number : {0, 1}) vandals[number]->send_messages(PACKETS / 20);
        for (const size_t number : {2, 3}) vandals[number]->send_messages(PACKETS);
        vandals[4]->repeat(PACKETS);
        vandals[5]->send_loose(request, PACKETS);
    };
    const auto hears = [&](const std::string& words) {
        return std::ranges::any_of(games[0].get<NetworkChatService>().get_history(),
                                   [&](const auto& line) { return line.body == words; });
    };
    games[1].get<NetworkChatService>().send_local_message("hello");
    EXPECT_LT(run(4, [&] { flood(), honest.act(); }), calm + 4);
    EXPECT_TRUE(hears("hello"));
    EXPECT_TRUE(std::ranges::count(honest.heard, "fish on!"));

    honest.spot.handle_escape_action();
    const Vec3 before = honest.player.world_position();
    games[1].instance.input().push(InputEvent::key_press(key_of('s'), true));
    run(1, flood);
    EXPECT_GT(glm::distance(before, honest.player.world_position()), 1);
    EXPECT_LT(glm::distance(games[0].avatar(2)->world_position(), honest.player.world_position()), 0.5f);
    EXPECT_EQ(games[0].session.get_player_count(), 8);
}

} // namespace
