#pragma once

#include "tests/network/FalsePlayers.h"
#include "tests/WholeGames.h"

// A whole game that has joined a host who says what he likes.
struct GuestOfALiar : WholeGames {
    FalseHost host{*this, 5};
    NetworkSession& session;
    Player& player;

    explicit GuestOfALiar(std::optional<Vec2i> its_window = {})
        : session(_begin(its_window).session), player((*this)[0].player) {
        session.disconnect_session();
        run(0.3);
        host.spawn_list = {FalseHost::spawn_entry(6, 1, "Host")};
        session.server_trust_required.connect([this](const auto&...) { session.resolve_server_trust(true); });
        EXPECT_TRUE(session.join_direct(format("127.0.0.1:%d", host.port())));
        EXPECT_TRUE(run_until([this] { return host.listen(), session.is_joined_client(); }));
    }
    void hear(Call call, const Value& word, const Channel& channel = {}) {
        host.say(host.guest, call, {word}, channel);
        for (int i = 0; i < 5; ++i) step(), host.listen();
    }

private:
    WholeGame& _begin(std::optional<Vec2i> its_window) {
        window = its_window;
        if (window) restart(0);
        return (*this)[0];
    }
};
