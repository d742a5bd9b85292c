#pragma once

#include "game/network/items/NetworkFishShowcaseProtocol.h"
#include "game/player/Belongings.h"

struct FishCatch;

// Lets a player hold one fish of his cooler up for everybody to see.
class NetworkFishShowcaseService : public OwnerRelay<NetworkFishShowcaseProtocol::State> {
public:
    NetworkFishShowcaseService(NetworkSession& session, PlayerSpawnService& avatars, const Belongings& owned);

    // Holds up the fish on the selected place of the hotbar, or puts it away. False when none is there.
    bool toggle_selected_fish();

private:
    using State = NetworkFishShowcaseProtocol::State;

    void _hold_up(const FishCatch* fish_catch);
    void _put_away_what_is_gone();

    bool is_possible(const State& state) const override;
    void show(Player& avatar, const State& state) override;
    void put_away(Player& avatar) override;

    Belongings _owned;
    std::string _held_catch_id; // empty without a fish
};
