#include "engine/core/Json.h"
#include "engine/system/Files.h"
#include "game/collection/CollectionLog.h"
#include "game/fish/FishExperience.h"
#include "game/inventory/FishInventory.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/save/PlayerDataRoot.h"
#include "game/world/WaterRecoveryController.h"
#include "tests/play/Angler.h"
#include "tests/TestContent.h"

namespace {

struct Water {
    const char* name;
    Vec3 bank, middle;
    double charge;
};
constexpr Water POND{"pond", {3.4f, 2.5f, 5.6f}, {9.7f, 1.7f, 1}, 0.5},
    SEA{"sea", {4, 0.8f, 18.5f}, {5, 0, 30}, 0.8};

// What lies on a player's disk.
struct Saved {
    Dictionary data;

    explicit Saved(Node& main) {
        const Files files;
        const auto text = files.read(main.require<PlayerDataRoot>().path_for("player_save"));
        data = Json::parse_dictionary(text.value_or("")).value_or(Dictionary());
    }
    std::map<std::string, int64_t> qualities_of_catches() const {
        std::map<std::string, int64_t> found;
        for (const Value& each : *data["inventory"]["catches"].to_list())
            found[each["catch_id"].text_or("")] = each["quality"].to_whole_number().value_or(-1);
        return found;
    }
};

// Fishes until so many fish are landed, and looks each time at what was saved.
void fish_for(WholeGames& games, size_t game, const Water& water, size_t count) {
    SCOPED_TRACE(water.name);
    Angler angler(games, game);
    angler.charge = water.charge;
    angler.go_to(water.bank, water.middle);
    auto& sales = games.mains[game]->require<NetworkSaleService>();
    std::map<std::string, int64_t> in_cooler = Saved(*games.mains[game]).qualities_of_catches();
    const int64_t known =
        Saved(*games.mains[game]).data["experience"]["total_experience"].to_whole_number().value_or(0);
    int64_t learned = 0;
    CollectionLog log;
    log.replace_discovery_state(angler.player.collection_log->get_discovered_ids(),
                                angler.player.collection_log->get_discovered_quality_masks());

    for (size_t landed = 0; landed < count; ++landed) {
        const auto has_landed = [&] {
            if (angler.landed.size() > landed && angler.spot.state == FishingSpot::READY) return true;
            angler.act();
            return false;
        };
        ASSERT_TRUE(games.run_until(has_landed, 1000)) << "after " << landed;
        ASSERT_EQ(angler.landed.size(), landed + 1);
        const FishCatch& fish = *angler.landed.back();
        learned += FishExperience::calculate_for_collection(&fish, &log);
        log.mark_quality_discovered(fish.fish_id, fish.quality);
        in_cooler[fish.catch_id] = fish.quality;

        const Saved saved(*games.mains[game]);
        EXPECT_EQ(saved.qualities_of_catches(), in_cooler);
        EXPECT_EQ(saved.data["experience"]["total_experience"].to_whole_number(), known + learned);
        EXPECT_EQ(saved.data["collection"]["discovered_quality_masks"][fish.fish_id].to_whole_number(),
                  log.get_quality_mask(fish.fish_id));
        if (in_cooler.size() < 12) continue;
        std::vector<std::string> ids;
        for (const auto& [id, quality] : in_cooler) ids.push_back(id);
        sales.request_local_sale(ids);
        ASSERT_TRUE(games.run_until([&] { return !sales.is_local_sale_pending(); }));
        in_cooler.clear();
    }
}

TEST(Fishing, BringsEveryLandedFishIntoTheSave) {
    WholeGames alone(1);
    fish_for(alone, 0, POND, 8);
    fish_for(alone, 0, SEA, 8);
    WholeGames together(2);
    ASSERT_TRUE(together.meet());
    together.set_line({.loss = 0.05, .delay = 0.15});
    fish_for(together, 1, POND, 3);
    fish_for(together, 1, SEA, 3);
}

TEST(Fishing, DISABLED_BringsHundredsOfFishIntoTheSave) {
    WholeGames alone(1);
    for (const Water& water : {POND, SEA}) fish_for(alone, 0, water, 150);
    WholeGames together(2);
    ASSERT_TRUE(together.meet());
    together.set_line({.loss = 0.05, .delay = 0.15});
    for (const Water& water : {POND, SEA}) fish_for(together, 1, water, 150);
}

// What may happen to somebody who fishes.
struct Mishap {
    const char* name;
    std::function<void(WholeGames&, size_t game, Angler&)> begin, end;
};
const Mishap ESCAPE{"escape", [](auto&, size_t, Angler& angler) { angler.spot.handle_escape_action(); }, {}};
const Mishap MENU{"a screen",
                  [](auto&, size_t, Angler& angler) {
                      angler.player.hold_movement("player_menu");
                      angler.spot.set_local_menu_input_suppressed("player_menu", true);
                  },
                  [](auto&, size_t, Angler& angler) {
                      angler.player.release_movement("player_menu");
                      angler.spot.set_local_menu_input_suppressed("player_menu", false);
                  }};
const Mishap WATER{"water",
                   [](WholeGames& games, size_t game, Angler& angler) {
                       const int peer = games.session(game).get_local_peer_id();
                       games.avatar(0, peer)->place_at({.position = {0, 1, 60}});
                       games.session(0).publish_authoritative_teleport(peer);
                       angler.player.place_at({.position = {0, 1, 60}});
                   },
                   [](WholeGames& games, size_t game, Angler& angler) {
                       auto& rescue = games.mains[game]->require<WaterRecoveryController>();
                       EXPECT_TRUE(games.run_until([&] { return !rescue.is_recovery_active(); }));
                       angler.go_to(POND.bank, POND.middle);
                   }};
const Mishap FULL_COOLER{"a full cooler",
                         [](auto&, size_t, Angler& angler) {
                             const auto fish = fish_catalog()->candidates[0];
                             while (angler.player.inventory->get_all_catches().size() < 12)
                                 angler.player.inventory->add_catch(make_catch(fish, fish->weight_min_lb));
                         },
                         {}};
const Mishap LOST{"the server",
                  [](WholeGames& games, size_t game, auto&) { games.session(game).disconnect_session(); },
                  [](WholeGames& games, size_t game, auto&) {
                      games.run(0.5);
                      if (game == 0)
                          games.session(0).start_private_host();
                      else
                          games.meet();
                  }};

struct Moment {
    FishingSpot::FishingState state;
    double seconds; // into it
};
constexpr Moment MOMENTS[] = {{FishingSpot::AIMING_CAST, 0.3},   {FishingSpot::CASTING, 0.2},
                              {FishingSpot::CASTING, 0.75},      {FishingSpot::WAITING_FOR_BITE, 1},
                              {FishingSpot::FIGHTING, 0.05},     {FishingSpot::FIGHTING, 2},
                              {FishingSpot::SHOWING_CATCH, 0.1}, {FishingSpot::SHOWING_CATCH, 0.9},
                              {FishingSpot::RETURNING, 0.1},     {FishingSpot::COOLDOWN, 0.3}};

// Meets with a mishap at a moment, and goes on fishing until he is free again.
void meet_with(WholeGames& games, size_t game, Angler& angler, const Mishap& mishap, const Moment& moment) {
    SCOPED_TRACE(format("%s, %d after %g s", mishap.name, int(moment.state), moment.seconds));
    const bool wants_to_lose =
        moment.state == FishingSpot::RETURNING || moment.state == FishingSpot::COOLDOWN;
    FishInventory& cooler = *angler.player.inventory;
    cooler.replace_all_catches({}, cooler.get_next_catch_sequence());
    angler.landed.clear();
    angler.clicks = wants_to_lose ? 0 : 10;
    double seconds = 0;
    const auto has_come = [&] {
        seconds = angler.spot.state == moment.state ? seconds + Instance::TICK_SECONDS : 0;
        if (seconds > moment.seconds) return true;
        angler.act();
        return false;
    };
    // Without a click some fish are landed all the same, and a cast may miss its moment.
    if (!games.run_until(has_come, 600)) return;

    mishap.begin(games, game, angler);
    angler.hold(false);
    games.run(0.7);
    if (mishap.end) mishap.end(games, game, angler);
    const auto is_free = [&] {
        if (angler.spot.state == FishingSpot::READY) return true;
        angler.act();
        return false;
    };
    ASSERT_TRUE(games.run_until(is_free, 200)) << "stays in " << angler.spot.state;
    angler.hold(false);
    games.run(1);
    EXPECT_TRUE(angler.player.is_movement_enabled());
    EXPECT_TRUE(angler.player.is_camera_input_enabled());
    EXPECT_FALSE(games.mains[0]->require<NetworkFishingService>().has_peer_attempt(
        games.session(game).get_local_peer_id()));
    std::set<std::string> ids;
    for (const auto& fish : cooler.get_all_catches()) EXPECT_TRUE(ids.insert(fish->catch_id).second);
    for (const auto& fish : angler.landed) EXPECT_TRUE(ids.contains(fish->catch_id));
    if (mishap.name != FULL_COOLER.name) {
        EXPECT_EQ(ids.size(), angler.landed.size());
    }

    const Vec3 here = angler.player.world_position();
    angler.walk(0.5);
    EXPECT_GT(glm::distance(here, angler.player.world_position()), 0.3f);
    EXPECT_LT(glm::distance(games.player(game).world_position(),
                            games.avatar(0, games.session(game).get_local_peer_id())->world_position()),
              0.3f);
    angler.go_to(POND.bank, POND.middle);
}

TEST(Fishing, EverybodyWalksOnWhateverHappens) {
    for (const size_t game : {0, 1}) {
        SCOPED_TRACE(game == 0 ? "as host" : "as guest");
        WholeGames games(int(game) + 1);
        if (game == 1) {
            ASSERT_TRUE(games.meet());
            games.set_line({.loss = 0.02, .delay = 0.1});
        }
        Angler angler(games, game);
        angler.go_to(POND.bank, POND.middle);
        for (const Mishap* mishap : {&ESCAPE, &MENU, &WATER, &FULL_COOLER, &LOST})
            for (const Moment& moment : MOMENTS) meet_with(games, game, angler, *mishap, moment);
    }
}

} // namespace
