/*
 * Fishes in whole games, as a lone host or with a guest, and checks what is saved, what the player
 * sees and reads, and that he gets free again after trouble. An Angler does the playing: its act()
 * is called from the conditions handed to run_until, and the state of its spot tells how far a
 * cast or fight has come. Where there are two games, game 0 is the host and game 1 the guest, who
 * must meet before they share a world. Several tests reuse one game for many cases, so each case
 * has to leave the spot free for the next.
 */
#include "engine/drawing/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "game/collection/CollectionLog.h"
#include "game/fish/FishExperience.h"
#include "game/fish/FishPool.h"
#include "game/fishing/CastingRules.h"
#include "game/inventory/FishInventory.h"
#include "game/inventory/PlayerBag.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/ui/chat/ChatUI.h"
#include "game/ui/hud/GameUI.h"
#include "game/world/FishableWaterRegion.h"
#include "game/world/WaterRecoveryController.h"
#include "tests/play/Angler.h"
#include "tests/TestContent.h"

namespace {

// The angler goes to bank and faces middle. The charge is a share of the charging time:
// cast_in_trouble holds the button for charge times cast_charge_duration, so 0.5 means half of it.
struct Water {
    const char* name;
    Vec3 bank, middle;
    double charge;
};
constexpr Water POND{"pond", {3.4f, 2.5f, 5.6f}, {9.7f, 1.7f, 1}, 0.5},
    SEA{"sea", {4, 0.8f, 18.5f}, {5, 0, 30}, 0.8};

// Fishes until so many fish are landed, closes the game and looks at what is there the next time.
void fish_for(WholeGames& games, size_t game, const Water& water, size_t count) {
    SCOPED_TRACE(water.name);
    std::map<std::string, int> qualities;
    CollectionLog log;
    int64_t experience = 0;
    {
        Angler angler(games, game);
        Player& player = angler.player;
        // A cooler at its top level that starts out empty leaves room for a long round. The next
        // sequence number is handed back unchanged, so emptying the cooler doesn't set the
        // numbering back.
        player.cooler_capacity->restore_level(PlayerCoolerCapacity::MAX_LEVEL);
        player.inventory->replace_all_catches({}, player.inventory->get_next_catch_sequence());
        // The tally starts from what this player has discovered already, because fish_everywhere
        // sends the same game to several waters, and earlier finds are still in its save.
        log.replace_discovery_state(player.collection_log->get_discovered_ids(),
                                    player.collection_log->get_discovered_quality_masks());
        experience = player.experience->get_total_experience();
        angler.charge = water.charge;
        angler.go_to(water.bank, water.middle);
        // The count is checked before act(), which could otherwise begin another cast. One fish
        // too many and the equality would never hold again.
        const auto has_all = [&] {
            if (angler.landed.size() == count && angler.spot.state == FishingSpot::READY) return true;
            angler.act();
            return false;
        };
        // Each fish may take 300 seconds, so four have 1200.
        ASSERT_TRUE(games.run_until(has_all, 300 * double(count))) << angler.landed.size() << " landed";
        for (const auto& fish : angler.landed) {
            qualities[fish->catch_id] = fish->quality;
            // The experience is worked out against the log as it stood before this fish. Were the
            // fish marked first, a new discovery would be reckoned as a known one.
            experience += FishExperience::calculate_for_collection(fish.get(), &log);
            log.mark_quality_discovered(fish->fish_id, fish->quality);
        }
    }
    games.restart(game);
    // The player is fetched anew, since the one used above belonged to the game before its
    // restart.
    const Player& player = games[game].player;
    // Keyed by catch id, so the order in the cooler doesn't matter, but a missing, additional or
    // altered fish does.
    std::map<std::string, int> found;
    for (const auto& fish : player.inventory->get_all_catches()) found[fish->catch_id] = fish->quality;
    EXPECT_EQ(found, qualities);
    EXPECT_EQ(player.experience->get_total_experience(), experience);
    EXPECT_EQ(player.collection_log->get_discovered_quality_masks(), log.get_discovered_quality_masks());
}

// As host, and as a guest far away.
void fish_everywhere(size_t count, int rounds) {
    WholeGames games(2);
    for (int i = 0; i < rounds; ++i)
        for (const Water& water : {POND, SEA}) fish_for(games, 0, water, count);
    // The line turns bad only now, after the host has fished alone, so the loss and delay weigh on
    // the guest's rounds.
    games.set_line({.loss = 0.05, .delay = 0.15});
    for (int i = 0; i < rounds; ++i)
        for (const Water& water : {POND, SEA}) {
            // fish_for ends by restarting the guest's game, which takes him out of the session. So
            // he has to join again before each water.
            games.meet();
            fish_for(games, 1, water, count);
            games.run(1); // until the host knows that he has left
        }
}

TEST(Fishing, BringsEveryLandedFishIntoTheSave) { fish_everywhere(4, 1); }
// GoogleTest skips names that begin with DISABLED_ unless told to run them too. This one lands 40
// fish in each of three rounds at two waters in two games, 480 in all; the test above lands 16.
TEST(Fishing, DISABLED_BringsHundredsOfFishIntoTheSave) { fish_everywhere(40, 3); }

TEST(Fishing, IsSeenPastTheAnimal) {
    WholeGames games;
    Angler angler(games, 0);
    angler.go_to(POND.bank, POND.middle);
    const Node3D& marker = angler.spot.require<Node3D>("CastTargetMarker");
    angler.hold(true);
    games.run(1);
    const Vec3 eye = angler.player.get_gameplay_camera()->world_position();
    const Vec3 animal = angler.player.world_position() - eye, way = marker.world_position() - eye;
    const Vec2 level(way.x, way.z);
    // Seen from above, this is how far the animal stands from the line between eye and marker: the
    // cross product of both level vectors, divided by the length of the second. With the animal at
    // x 1, z 2 from the eye and the marker at x 0, z 10, it is |1 * 10 - 2 * 0| / 10 = 1.
    const float beside = std::abs(animal.x * level.y - animal.z * level.x) / glm::length(level);
    EXPECT_GT(beside, 0.5f); // wider than its head
    angler.hold(false);
}

// What its player doesn't see of a line in the water; empty when all is well.
std::string unseen(WholeGame& game, const FishingSpot& spot) {
    const Player& player = game.player;
    const Camera& camera = *player.get_gameplay_camera();
    const float size = float(player.get_character_visual_scale());
    // All measures grow with the animal. At size 1.5 the head is taken 1.65 above its position,
    // and the ear 0.75 to the side as the camera sees it.
    const Vec3 eye = camera.world_position(), head = player.world_position() + UP * 1.1f * size,
               ear = head + camera.world_transform().rotation * Vec3(0.5f * size, 0, 0),
               bobber = spot.require<Node3D>("Bobber").world_position(),
               rod = (player.get_fishing_rod()->world_position() +
                      player.get_fishing_rod_tip()->world_position()) *
                     0.5f;
    const Vec2 end = camera.project(bobber), middle = camera.project(head);
    // Both points are projected first, so the radius is that of the head in the picture and
    // shrinks as the camera moves away.
    const float radius = glm::distance(middle, camera.project(ear));
    const auto& panel = game.get<GameUI>().require<Control>("FishingPanel");
    if (end.x < 0 || end.x > 1280 || end.y < 0) return "the bobber, out of the picture";
    // The panel's own origin, carried into the window, gives its upper edge. Only the height is
    // compared, so a bobber that is lower but beside the panel counts as hidden too. This check
    // also covers the lower edge of the picture, which the one before leaves out.
    if (end.y > (panel.window_transform() * Vec2(0)).y) return "the bobber, behind the panel";
    // The ray ends a little above the bobber, so that whatever it rests on isn't taken for an
    // obstacle.
    if (game.instance.physics().ray(eye, bobber + UP * 0.1f)) return "the bobber, behind the ground";
    if (glm::distance(end, middle) < radius) return "the bobber, behind the head";
    if (glm::distance(camera.project(rod), middle) < radius) return "the rod, behind the head";
    return {};
}

TEST(Fishing, RodAndBobberAreSeenFromEveryShoreAndTheCameraStaysCalm) {
    constexpr float FASTEST = 0.2f; // units in a tick
    const struct {
        const char* name;
        Vec3 place, water;
        std::vector<double> distances;
        double size = 1;
    } cases[] = {{"pond", {5.9f, 1.7f, 3.7f}, {9.7f, 1.7f, 1}, {1, 6}},
                 {"beach", {4.2f, 0.1f, 20.1f}, {5, 0, 30}, {3, 14}, 0.5},
                 {"dock", {3.3f, 0.8f, -17.2f}, {3.5f, 0, -30}, {1, 6, 14}},
                 {"jetty", {24.7f, 0.8f, 5}, {34, 0, 5}, {1, 10}, 1.5},
                 {"knoll", {14.3f, 3.4f, -9.7f}, {16, 0, -20}, {1, 10}},
                 {"headland", {-9.7f, 4.2f, -17.9f}, {-6, 0, -28}, {3, 14}, 1.5}};
    WholeGames games;
    games[0].get<CastingRules>().bite_wait_multiplier = 0.1;
    Angler angler(games, 0);
    // Reeling this slowly keeps the fish on the line for the 1.5 seconds of fight that are watched
    // below.
    angler.player.reel_speed = 0.05;
    for (const auto& [name, place, water, distances, size] : cases)
        for (const double distance : distances) {
            SCOPED_TRACE(format("%s, %g units", name, distance));
            angler.player.apply_appearance_snapshot(Dictionary{{"scale", size}});
            angler.go_to(place, water);
            games.run(1);
            // Turns a distance into the charge that throws so far, taking a cast to reach 0.5
            // units plus 13.5 times its charge: 1 unit needs about 0.04, 6 need about 0.41, and 14
            // need the full 1.
            angler.charge = (distance - 0.5) / 13.5;
            Vec3 eye = angler.player.get_gameplay_camera()->world_position();
            float fastest = 0;
            double seconds_in_water = 0, seconds_of_fight = 0;
            std::string hidden;
            EXPECT_TRUE(games.run_until(
                [&] {
                    angler.act();
                    // The exchange stores the new position of the camera and hands out the last
                    // one, so each call measures one tick's movement. The first eye was taken
                    // before the cast, so a jump at its start counts as well.
                    const Vec3 before =
                        std::exchange(eye, angler.player.get_gameplay_camera()->world_position());
                    fastest = std::max(fastest, glm::distance(before, eye));
                    const bool is_fighting = angler.spot.is_fighting();
                    if (is_fighting || angler.spot.state == FishingSpot::WAITING_FOR_BITE)
                        seconds_in_water += Instance::TICK_SECONDS;
                    if (is_fighting) seconds_of_fight += Instance::TICK_SECONDS;
                    // Looking begins after a second with the line in the water, which gives the
                    // camera time to settle. Only the first complaint is kept; later ones would
                    // overwrite the cause.
                    if (seconds_in_water > 1 && hidden.empty()) hidden = unseen(games[0], angler.spot);
                    return seconds_of_fight > 1.5;
                },
                30));
            EXPECT_EQ(hidden, "");
            EXPECT_LT(fastest, FASTEST);
            angler.hold(false);
            // Water recovery serves here to break off the fight, so that the next distance begins
            // with a free spot.
            angler.spot.begin_water_recovery();
            games.run(1);
            angler.spot.end_water_recovery();
        }
}

TEST(Fishing, TheBobberIsSeenAlsoByWhoeverLooksUpOrAside) {
    WholeGames games;
    // So long a wait keeps fish from biting while the camera is turned about.
    games[0].get<CastingRules>().bite_wait_multiplier = 99;
    Angler angler(games, 0);
    auto &yaw = angler.player.require<Node3D>("CameraYaw"), &pitch = yaw.require<Node3D>("CameraPitch");
    for (const double charge : {0.01, 0.2}) {
        angler.go_to({5.2f, 2.2f, 4.4f}, POND.middle);
        angler.charge = charge;
        ASSERT_TRUE(games.run_until([&] {
            angler.act();
            return angler.spot.state == FishingSpot::WAITING_FOR_BITE;
        }));
        // Taken once after the cast, so that the angles below are each measured from the same
        // direction and don't add up.
        const float ahead = yaw.yaw();
        for (const float up : {-0.1f, 0.15f})
            for (const float aside : {0.0f, 0.8f, 1.2f}) {
                yaw.set_yaw(ahead + aside);
                pitch.set_rotation(glm::angleAxis(up, Vec3(1, 0, 0)));
                games.run(2);
                // Only the panel is ruled out here. Whoever looks far aside may well have the
                // bobber out of the picture, and unseen() then gives that reason instead.
                EXPECT_NE(unseen(games[0], angler.spot), "the bobber, behind the panel")
                    << charge << ", " << up << ", " << aside;
            }
        angler.spot.begin_water_recovery();
        games.run(1);
        angler.spot.end_water_recovery();
    }
}

TEST(Fishing, ShowsTheFishAlsoToWhoeverStillClicks) {
    WholeGames games;
    Angler angler(games, 0);
    games[0].get<CastingRules>().bite_wait_multiplier = 0.1;
    angler.go_to(POND.bank, POND.middle);
    const auto shows_fish = [&] {
        // Once the catch is on show the angler stops acting, so that the clicks that follow are
        // the test's own.
        if (angler.spot.state != FishingSpot::SHOWING_CATCH) angler.act();
        return games[0].sees(1, "CatchDisplay");
    };
    ASSERT_TRUE(games.run_until(shows_fish, 200));
    const auto click = [&] {
        for (const bool is_held : {true, false}) {
            angler.hold(is_held);
            games.run(0.07);
        }
    };
    // Each click takes 0.14 seconds, so ten take 1.4, and the fish must stay up all that while.
    // After a pause of 0.3 seconds one more click has to put it away.
    for (int i = 0; i < 10; ++i) click();
    EXPECT_EQ(angler.spot.state, FishingSpot::SHOWING_CATCH);
    games.run(0.3);
    click();
    ASSERT_TRUE(games.run_until([&] { return angler.spot.state == FishingSpot::READY; }, 0.35));

    // So fast that it looks like a double click.
    InputEvent next_cast = InputEvent::mouse_press(MouseButton::LEFT, {640, 300});
    next_cast.is_double_click = true;
    games[0].instance.input().push(next_cast);
    games.run(0.05);
    EXPECT_EQ(angler.spot.state, FishingSpot::AIMING_CAST);
}

TEST(Fishing, HoldsUpAlsoAFishThatCannotBeSavedYet) {
    WholeGames games(2);
    games.meet();
    games[0].get<CastingRules>().bite_wait_multiplier = 0.1;
    for (const size_t game : {0, 1}) {
        SCOPED_TRACE(game == 0 ? "as host" : "as guest");
        std::string catch_id;
        {
            Angler angler(games, game);
            angler.go_to(POND.bank, POND.middle);
            // Saving fails from before the cast until the fish is held up, so the display can't
            // have waited for a successful save.
            games[game].spoil_saves(true);
            const auto shows_fish = [&] {
                angler.act();
                // Peer ids begin at 1: the host is 1 and the guest 2, hence one more than the
                // index of the game.
                return games[game].sees(int(game) + 1, "CatchDisplay");
            };
            ASSERT_TRUE(games.run_until(shows_fish, 200));
            ASSERT_EQ(angler.landed.size(), 1u);
            catch_id = angler.landed[0]->catch_id;
            // Saving works again before the restart, so the catch that was held back can still
            // reach the disk.
            games[game].spoil_saves(false);
        }
        games.restart(game);
        EXPECT_TRUE(games[game].player.inventory->contains_catch_id(catch_id));
        // The host's restart ended the session, and the guest needs one for his turn.
        if (game == 0) games.meet();
    }
}

TEST(Fishing, LetsGoOfTheReelAlsoWhileSomebodyTypes) {
    WholeGames games;
    games[0].get<CastingRules>().bite_wait_multiplier = 0.1;
    Angler angler(games, 0);
    angler.go_to(POND.bank, POND.middle);
    double reeled = 0;
    angler.spot.catch_display_changed.connect([&](const FightDisplay& fight) { reeled = fight.progress; });
    // The comma runs act() first and then yields whether the fight has begun.
    const auto has_begun = [&] { return angler.act(), angler.spot.is_fighting(); };
    ASSERT_TRUE(games.run_until(has_begun, 60));
    angler.hold(true);
    games.run(0.2);
    // The chat opens while the button is down, so the release comes when the keyboard already
    // belongs to the chat, and must still reach the reel.
    games[0].get<GameUI>().require<ChatUI>("ChatUI").open_chat();
    angler.hold(false);
    games.run(0.2);
    const double before = reeled;
    games.run(0.3);
    // Without this check the test would also pass if nothing had ever been reeled in, as 0 equals
    // 0.
    EXPECT_GT(before, 0);
    EXPECT_EQ(reeled, before);
}

TEST(Fishing, ThrowsNoLineWhenItsPlayerTurnsToAnotherWindow) {
    WholeGames games;
    Angler angler(games, 0);
    angler.go_to(POND.bank, POND.middle);
    angler.hold(true);
    games.run(0.5);
    EXPECT_EQ(angler.spot.state, FishingSpot::AIMING_CAST);
    // Releases what is held, as happens when the window loses the focus. The spot must not take
    // this for the release that throws: it has to leave AIMING_CAST for RETURNING, not for
    // CASTING.
    games[0].instance.input().release_all();
    EXPECT_TRUE(games.run_until([&] { return angler.spot.state != FishingSpot::AIMING_CAST; }, 1));
    EXPECT_EQ(angler.spot.state, FishingSpot::RETURNING);
}

// What may happen to somebody who fishes.
struct Mishap {
    const char* name;
    // begin is called unchecked and must be set. end may be empty when there is nothing to undo.
    std::function<void(WholeGames&, size_t game, Angler&)> begin, end;
};
const Mishap ESCAPE{"escape", [](auto&, size_t, Angler& angler) { angler.spot.handle_escape_action(); }, {}};
// Movement and fishing are held back under a name, and the end must use the same one to lift both.
const Mishap MENU{"a screen",
                  [](auto&, size_t, Angler& angler) {
                      angler.player.hold_movement("player_menu");
                      angler.spot.set_local_menu_input_suppressed("player_menu", true);
                  },
                  [](auto&, size_t, Angler& angler) {
                      angler.player.release_movement("player_menu");
                      angler.spot.set_local_menu_input_suppressed("player_menu", false);
                  }};
// He is moved both on the host and in his own game, so that the two agree on where he is. The end
// waits for the rescue and then brings him back to the pond, because meet_with goes on fishing
// from there.
const Mishap WATER{"water",
                   [](WholeGames& games, size_t game, Angler& angler) {
                       const int peer = games[game].session.get_local_peer_id();
                       games[0].avatar(peer)->place_at({.position = {0, 1, 60}});
                       games[0].session.publish_authoritative_teleport(peer);
                       angler.player.place_at({.position = {0, 1, 60}});
                   },
                   [](WholeGames& games, size_t game, Angler& angler) {
                       auto& rescue = games[game].get<WaterRecoveryController>();
                       EXPECT_TRUE(games.run_until([&] { return !rescue.is_recovery_active(); }));
                       angler.go_to(POND.bank, POND.middle);
                   }};
const Mishap FULL_COOLER{"a full cooler",
                         [](auto&, size_t, Angler& angler) {
                             const auto fish = fish_catalog()->candidates[0];
                             // Fills up to 12 whatever is there already: with 2 landed fish it
                             // adds 10.
                             while (angler.player.inventory->get_all_catches().size() < 12)
                                 angler.player.inventory->add_catch(make_catch(fish, fish->weight_min_lb));
                         },
                         {}};
// A host opens his session again on the same port, while a guest joins anew.
const Mishap LOST{
    "the server", [](WholeGames& games, size_t game, auto&) { games[game].session.disconnect_session(); },
    [](WholeGames& games, size_t game, auto&) {
        games.run(0.5);
        if (game == 0)
            EXPECT_TRUE(games[0].session.start_private_host(games[0].session.first_host_port, 100));
        else
            games.meet();
    }};

// What comes between a cast whose marker is good and the water, and what its player then reads.
using Event = std::function<void(WholeGames&, Angler&)>;
// Either event may be empty and is then left out. reads is compared with the last thing the angler
// heard, an empty text if he heard nothing.
struct Trouble {
    const char* name;
    std::string reads;
    Event while_aiming, while_flying;
    Water water = POND;
};

// Game 0 plays alone; game 1 needs the host as well, hence one game more than the index. All
// troubles share these games, so the end of the loop has to clear away what each one left behind.
void cast_in_trouble(size_t game, const std::vector<Trouble>& troubles) {
    WholeGames games(int(game) + 1);
    if (game == 1) games.meet();
    games.set_line({.delay = 0.2});
    games[0].get<CastingRules>().bite_wait_multiplier = 99;
    Player& player = games[game].player;
    for (const Trouble& trouble : troubles) {
        SCOPED_TRACE(trouble.name);
        Angler angler(games, game);
        angler.go_to(trouble.water.bank, trouble.water.middle);
        games.run(1);
        player.bag->add_item("worms");
        ASSERT_TRUE(player.equip_bait(player.item_catalog->get_valid_item("worms")));
        const int64_t worms = player.bag->get_quantity("worms");
        angler.hold(true);
        games.run(trouble.water.charge * angler.spot.cast_charge_duration);
        // The button is still down, so the time this event takes is added to the charge.
        if (trouble.while_aiming) trouble.while_aiming(games, angler);
        angler.hold(false);
        games.run(0.1);
        EXPECT_EQ(angler.spot.state, FishingSpot::CASTING);
        if (trouble.while_flying) trouble.while_flying(games, angler);
        // An accepted cast ends in waiting for a bite, a refused one back in READY.
        const auto has_ended = [&] {
            return angler.spot.state == FishingSpot::READY ||
                   angler.spot.state == FishingSpot::WAITING_FOR_BITE;
        };
        EXPECT_TRUE(games.run_until(has_ended)) << "stays in " << angler.spot.state;
        EXPECT_EQ(angler.heard.empty() ? "" : angler.heard.back(), trouble.reads);
        const bool is_accepted = angler.spot.state == FishingSpot::WAITING_FOR_BITE;
        // The bool counts as 1 or 0: of 5 worms, 4 are left after an accepted cast and 5 after a
        // refused one.
        EXPECT_EQ(player.bag->get_quantity("worms"), worms - is_accepted);

        // Takes in a line that was accepted. Then the cooler is emptied, or the next cast would be
        // refused as well, and a rescue that the trouble caused is waited for.
        angler.spot.begin_water_recovery();
        games.run(2);
        angler.spot.end_water_recovery();
        player.inventory->replace_all_catches({}, player.inventory->get_next_catch_sequence());
        games.run_until([&] { return !games[game].get<WaterRecoveryController>().is_recovery_active(); });
        games.run(1);
        EXPECT_EQ(angler.spot.state, FishingSpot::READY);
        EXPECT_TRUE(player.is_movement_enabled());
    }
}

// The keys are captured by value, because the event runs long after this call has returned. All
// are down together for the whole time.
Event hold_keys(std::vector<Key> keys, double seconds) {
    return [=](WholeGames& games, Angler& angler) {
        Input& input = angler.player.instance().input();
        for (const Key key : keys) input.push(InputEvent::key_press(key));
        games.run(seconds);
        for (const Key key : keys) input.push(InputEvent::key_press(key, false));
    };
}
// Only the host's copy of the guest is moved, so the host judges the cast from a place that the
// guest knows nothing of.
void is_seen_elsewhere(WholeGames& games, Angler&) { games[0].avatar(2)->place_at({.position = {0, 3, 10}}); }
void is_seen_in_the_water(WholeGames& games, Angler& angler) {
    games[0].avatar(2)->set_water_recovery_active(true);
    // The flag stays up until the cast has been answered, and is then taken back, so that it
    // doesn't spoil the next trouble.
    EXPECT_TRUE(games.run_until([&] { return angler.spot.state != FishingSpot::CASTING; }));
    games[0].avatar(2)->set_water_recovery_active(false);
}
// The refusal is emitted in the guest's own game, as if the host had sent it.
void has_a_newer_rod(WholeGames& games, Angler&) {
    games[1].get<NetworkFishingService>().local_cast_rejected.emit(NetworkFishingProtocol::Refusal::NO_ROD,
                                                                   "");
}
void gives_up_and_casts_again(WholeGames& games, Angler& angler) {
    // With news taking a second, the host can still count the first line as out when the second
    // cast comes. The line stays this slow for the troubles after it.
    games.set_line({.delay = 1});
    games.run(0.7);
    angler.spot.handle_escape_action();
    EXPECT_TRUE(games.run_until([&] { return angler.spot.state == FishingSpot::READY; }));
    angler.hold(true);
    games.run(0.5);
    angler.hold(false);
    games.run(0.1);
}
// The pools are not filled again, so this trouble has to be the last in its list.
void has_no_fish_left(WholeGames& games, Angler&) {
    games[0].main.for_each<FishableWaterRegion>(
        [](FishableWaterRegion& water) { water.fish_pool = std::make_shared<FishPool>(); });
}

TEST(Fishing, WhoeverCastsInVainReadsWhatHelps) {
    constexpr Water BEACH{"beach", {2, 0.8f, 18.5f}, {2, 0, 30}, 0.5},
        DOCK{"dock", {3.3f, 0.8f, -17.2f}, {3.5f, 0, -30}, 0.2},
        CLIFF{"cliff", {14.3f, 3.4f, -9}, {16, 0, -20}, 0.3};
    const std::string accepted = "waiting for a bite...",
                      moving = "you were still moving. stand still and cast again.",
                      full = "cooler full. sell fish before casting again.";
    // get_fish can pass 0 for a guest too, because the beginning of FULL_COOLER uses only the
    // angler it is given.
    const Event run_left = hold_keys({key_of('a'), Key::LEFT_SHIFT}, 0.5),
                jump = hold_keys({Key::SPACE}, 0.3),
                run_ahead = hold_keys({key_of('w'), Key::LEFT_SHIFT}, 0.35),
                get_fish = [](WholeGames&games, Angler&angler) { FULL_COOLER.begin(games, 0, angler); };
    std::vector<Trouble> troubles{{"running", accepted, run_left, {}, BEACH},
                                  {"jumping", accepted, jump, {}, DOCK},
                                  {"dropping off a cliff", moving, run_ahead, {}, CLIFF},
                                  {"getting fish meanwhile", full, {}, get_fish}};
    cast_in_trouble(0, troubles);
    const std::vector<Trouble> of_guests{
        {"seen elsewhere", moving, {}, is_seen_elsewhere},
        {"seen in the water", "that cast got lost. cast again.", {}, is_seen_in_the_water},
        {"a newer rod", "the host's game doesn't know this rod. ask for an update.", {}, has_a_newer_rod},
        {"the last line",
         "your last line is still out. cast again in a moment.",
         {},
         gives_up_and_casts_again,
         DOCK},
        {"no fish", "nothing bites here now. try another place or bait.", {}, has_no_fish_left, DOCK}};
    // The guest goes through the host's four troubles first, then through five that need a host
    // with another view of things.
    troubles.insert(troubles.end(), of_guests.begin(), of_guests.end());
    cast_in_trouble(1, troubles);
}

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
    // Both states are reached by letting a fish go, so the angler doesn't click for them.
    const bool wants_to_lose =
        moment.state == FishingSpot::RETURNING || moment.state == FishingSpot::COOLDOWN;
    FishInventory& cooler = *angler.player.inventory;
    // The cooler and the list of landed fish are emptied together, because they are compared with
    // each other at the end.
    cooler.replace_all_catches({}, cooler.get_next_catch_sequence());
    angler.landed.clear();
    angler.clicks = wants_to_lose ? 0 : 10;
    double seconds = 0;
    const auto has_come = [&] {
        // Counts unbroken time in the state and starts again from 0 whenever the spot is in
        // another one.
        seconds = angler.spot.state == moment.state ? seconds + Instance::TICK_SECONDS : 0;
        if (seconds > moment.seconds) return true;
        angler.act();
        return false;
    };
    // Without a click some fish are landed all the same, and a cast may miss its moment.
    if (!games.run_until(has_come, 600)) return;

    mishap.begin(games, game, angler);
    // The button is let go only after the mishap has struck, so the release arrives in the middle
    // of it.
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
    // The host must have forgotten the attempt too, or it would stand in the way of the next cast.
    EXPECT_FALSE(
        games[0].get<NetworkFishingService>().has_peer_attempt(games[game].session.get_local_peer_id()));
    std::set<std::string> ids;
    // insert() reports false for an id that is already there, so a fish that was stored twice
    // fails here.
    for (const auto& fish : cooler.get_all_catches()) EXPECT_TRUE(ids.insert(fish->catch_id).second);
    for (const auto& fish : angler.landed) EXPECT_TRUE(ids.contains(fish->catch_id));
    // The filling fish were never landed, so the numbers differ after a full cooler. The names are
    // compared as pointers, which works because the mishap passed in is FULL_COOLER itself.
    if (mishap.name != FULL_COOLER.name) {
        EXPECT_EQ(ids.size(), angler.landed.size());
    }

    // Being allowed to move is not enough: he has to get somewhere, and the host has to see him
    // there.
    const Vec3 here = angler.player.world_position();
    angler.walk(0.5);
    EXPECT_GT(glm::distance(here, angler.player.world_position()), 0.3f);
    const Player* seen_by_host = games[0].avatar(games[game].session.get_local_peer_id());
    ASSERT_TRUE(seen_by_host);
    EXPECT_LT(glm::distance(angler.player.world_position(), seen_by_host->world_position()), 0.3f);
    angler.go_to(POND.bank, POND.middle);
}

void meet_with_everything(size_t game) {
    WholeGames games(int(game) + 1);
    if (game == 1) {
        games.meet();
        games.set_line({.loss = 0.02, .delay = 0.1});
    }
    games[0].get<CastingRules>().bite_wait_multiplier = 0.1;
    Angler angler(games, game);
    angler.go_to(POND.bank, POND.middle);
    // Five mishaps at ten moments make 50 meetings with one angler, so anything left over from one
    // shows in the next. A failed ASSERT leaves only that call of meet_with, and the loop goes on.
    for (const Mishap* mishap : {&ESCAPE, &MENU, &WATER, &FULL_COOLER, &LOST})
        for (const Moment& moment : MOMENTS) meet_with(games, game, angler, *mishap, moment);
}

TEST(Fishing, AHostWalksOnWhateverHappens) { meet_with_everything(0); }
TEST(Fishing, AGuestWalksOnWhateverHappens) { meet_with_everything(1); }

} // namespace
