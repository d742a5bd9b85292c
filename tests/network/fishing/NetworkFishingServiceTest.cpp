/*
 * Plays whole games against each other to check what a host accepts from a fishing guest and what
 * a guest accepts from a host. In the fixture, truth() builds an honest claim, a case bends it,
 * and cast() sends it to the host and waits for the verdict in answer. A later test turns this
 * round and hands a guest forged messages of a host. The last two play real fights through an
 * Angler, to see what a third game shows and whether automatic clicks arrive. Replies come while
 * the games run, so a request is followed by a wait on something a signal handler sets.
 */
#include "game/network/fishing/NetworkFishingService.h"

#include "engine/drawing/MeshNode.h"
#include "engine/network/NetworkPeer.h"
#include "game/fishing/CastingRules.h"
#include "game/inventory/FishInventory.h"
#include "game/inventory/PlayerBag.h"
#include "game/player/Player.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "tests/network/GuestOfALiar.h"
#include "tests/play/Angler.h"
#include "tests/TestContent.h"

namespace {

using namespace NetworkFishingProtocol;

// A guest who stands at the pond and tells the host what he likes.
struct FishingLies : testing::Test {
    // Index 0 is the host and index 1 the guest, whom the host knows as peer 2.
    WholeGames games{2};
    // Optional because the Angler is made from games that have met already, which happens in
    // SetUp.
    std::optional<Angler> angler;
    NetworkFishingService* service = nullptr;
    NetworkFishingService* host = nullptr;
    // The verdict on the last request: empty while none has come, "yes" when it was granted, else
    // the reason for the refusal.
    std::string answer;

    void SetUp() override {
        games.meet();
        angler.emplace(games, 1);
        angler->go_to({3.4f, 2.5f, 5.6f}, {9.7f, 1.7f, 1});
        host = &games[0].get<NetworkFishingService>();
        service = &games[1].get<NetworkFishingService>();
        service->local_cast_rejected.connect([this](auto, const std::string& why) { answer = why; });
        service->local_cast_accepted.connect([this](const std::string&, const Vec3&) { answer = "yes"; });
    }

    // The evidence defaults are what the honest case sends, so a case has to change just what it
    // lies about. The places and the charge are filled in by truth().
    struct Claim {
        Vec3 origin{0, 0, 0}, target{0, 0, 0};
        double charge = 0;
        CastEvidence evidence{.rod_id = "basic_fishing_rod",
                              .reel_speed = 0.16,
                              .barrier_damage = 1,
                              .capacity_available = true};
    };
    // What an honest game would say.
    Claim truth(double distance = 6) const {
        Claim claim;
        claim.origin = angler->player.get_cast_origin_position();
        claim.target = claim.origin + angler->player.get_facing_direction() * float(distance);
        // Charge grows in a straight line with the distance: 0 stands for 0.5 and 1 for 14. The
        // default distance of 6 gives 5.5 / 13.5, about 0.41.
        claim.charge = (distance - 0.5) / 13.5;
        return claim;
    }
    // Sends one claim and returns the verdict, or an empty string if none came within 2 seconds.
    // Afterwards it withdraws the attempt and gives the host time to forget it, because an attempt
    // still open would get the next claim the answer "Already fishing."
    std::string cast(const Claim& claim) {
        // A word still under way from the last claim can arrive during this pause, and the clear()
        // after it wipes it.
        games.run(0.3);
        answer.clear();
        service->request_local_cast(claim.origin, claim.target, claim.charge, claim.evidence);
        games.run_until([&] { return !answer.empty(); }, 2);
        service->cancel_local_attempt();
        games.run_until([&] { return !host->has_peer_attempt(2); }, 2);
        return answer;
    }
};

// The cases share one pair of games, so a refusal must also leave the host able to judge the next
// claim. The honest claim comes first and again last to show this.
TEST_F(FishingLies, GetNobodyMoreThanTheRulesGrant) {
    const std::string limits = "Fishing request values are outside allowed limits.",
                      here = "Cannot fish here.";
    struct Case {
        const char* lie;
        std::function<void(Claim&)> tell;
        std::string answer;
    };
    // Some cases sit near a limit. Moving the origin by 1 still passes, by 2.6 it does not. Taking
    // 0.12 from the charge leaves about 0.29, which fits a distance of 4.4, while the target stays
    // 6 away. The throw on land carries the charge that fits its 1.2, so a mismatch of the two
    // can't be what refuses it. 257 known fish fail on their number and one name of 97 characters
    // on its length, but a name the host doesn't know is no lie.
    const std::vector<Case> cases{
        {"none", [](Claim&) {}, "yes"},
        {"stands elsewhere", [](Claim& claim) { claim.origin += Vec3(2.6f, 0, 0); }, here},
        {"nearly there", [](Claim& claim) { claim.origin += Vec3(1, 0, 0); }, "yes"},
        {"throws farther than charged", [](Claim& claim) { claim.charge -= 0.12; }, here},
        {"throws behind himself", [](Claim& claim) { claim.target = claim.origin * 2.0f - claim.target; },
         here},
        {"throws on land", [this](Claim& claim) { claim = truth(1.2); }, here},
        {"reels too fast", [](Claim& claim) { claim.evidence.reel_speed = 10.1; }, limits},
        {"is too strong", [](Claim& claim) { claim.evidence.barrier_damage = 101; }, limits},
        {"charges too much", [](Claim& claim) { claim.charge = 1.02; }, limits},
        {"has a full cooler", [](Claim& claim) { claim.evidence.capacity_available = false; },
         "Cooler is full."},
        {"fishes with a worm", [](Claim& claim) { claim.evidence.rod_id = "worms"; },
         "Select a fishing rod to cast."},
        {"has no rod", [](Claim& claim) { claim.evidence.rod_id = ""; }, limits},
        {"has no such bait", [](Claim& claim) { claim.evidence.bait_id = "luminous_roe"; },
         "No bait available."},
        {"likes only rare fish", [](Claim& claim) { claim.evidence.rarity_multipliers[4] = 10.5; },
         "Fishing rarity evidence is invalid."},
        {"knows too much", [](Claim& claim) { claim.evidence.discovered_fish_ids = List(257, "bluegill"); },
         limits},
        {"knows long names",
         [](Claim& claim) { claim.evidence.discovered_fish_ids = {std::string(97, 'x')}; },
         "Fishing discovery evidence is invalid."},
        {"knows a fish of a newer game",
         [](Claim& claim) { claim.evidence.discovered_fish_ids = {"kraken"}; }, "yes"},
        {"none", [](Claim&) {}, "yes"},
    };
    for (const Case& each : cases) {
        // Taken anew for each case, so that no lie carries over into the next.
        Claim claim = truth();
        each.tell(claim);
        EXPECT_EQ(cast(claim), each.answer) << each.lie;
    }
}

TEST_F(FishingLies, AreHeardOnlySoOften) {
    const Claim claim = truth();
    games.run(0.3);
    // The three go out without the games running in between. The host grants the first, and that
    // open attempt is why the last is refused.
    for (int i = 0; i < 3; ++i)
        service->request_local_cast(claim.origin, claim.target, claim.charge, claim.evidence);
    ASSERT_TRUE(games.run_until([&] { return !answer.empty(); }));
    EXPECT_EQ(answer, "Already fishing.") << "only the last request is awaited";
    // The first was granted, but nobody waits for it any more.
    ASSERT_TRUE(games.run_until([&] { return !host->has_peer_attempt(2); }));
}

// Here guest.hear() hands the guest single messages as if from his host, and his inventory shows
// what he believed. An outcome counts while a cast is open and uses it up, so cast() comes again
// before each case that needs an open one.
TEST(NetworkFishing, AGuestLandsAFishOnlyForAnOpenCastOfHisOwn) {
    GuestOfALiar guest;
    auto& service = guest[0].get<NetworkFishingService>();
    const int own_id = guest.host.guest;
    std::string told;
    service.local_attempt_ended.connect([&](const std::string&, const std::string& why) { told = why; });
    service.local_cast_rejected.connect([&](auto, const std::string& why) { told = why; });
    // Returns the id of the request, which the forged answers repeat so that they belong to it.
    const auto ask = [&] {
        return service.request_local_cast({0, 2, 0}, {0, 0, -6}, 0.4,
                                          {.rod_id = "basic_fishing_rod", .capacity_available = true});
    };
    // Makes a real request and at once forges the acceptance for it, which leaves the guest with
    // an open cast named "attempt".
    const auto cast = [&] {
        guest.hear(Call::RECEIVE_CAST_ACCEPTED, to_value(CastAcceptance{ask(), "attempt", own_id}));
    };
    const auto kind = guest.player.fish_catalog->get_fish_by_id("bluegill");
    // Reports a catch for the attempt and returns how many fish the inventory holds then. It is a
    // running total, so a refused fish shows as an unchanged number.
    const auto fish_after = [&](const std::shared_ptr<FishCatch>& fish) {
        guest.hear(Call::RECEIVE_TARGET_OUTCOME,
                   to_value(TargetOutcome{fish->catch_id, "cast", "attempt", guest.session.get_session_id(),
                                          own_id, TargetOutcome::CATCH, fish->to_network_dict()}));
        return guest.player.inventory->get_all_catches().size();
    };
    const auto fish_after_another = [&] { return fish_after(make_catch(kind, 0.5)); };
    // No cast has been made yet, so the fish is refused.
    EXPECT_EQ(fish_after_another(), 0u);
    cast();
    guest.hear(Call::RECEIVE_PUBLIC_OUTCOME, to_value(PublicOutcome{"attempt", own_id, "catch"})); // of none
    // The public outcome has closed the attempt, though it named no fish, and the catch that comes
    // after it finds nothing open.
    EXPECT_EQ(fish_after_another(), 0u);
    cast();
    EXPECT_EQ(fish_after_another(), 1u);
    // One cast can't be paid out twice: the first fish closed it, and the count stays at 1.
    EXPECT_EQ(fish_after_another(), 1u);

    // As heavy and dear as it can be, whatever the host says.
    cast();
    const auto whale = make_catch(kind, FishCatch::MAX_SAFE_WEIGHT_LB);
    whale->sale_value = FishCatch::MAX_SAFE_SALE_VALUE;
    EXPECT_EQ(fish_after(whale), 2u);
    // The fish is kept under its own id, but the weight is cut to the most that the guest's
    // catalog allows for the kind, and the price is worked out again from that weight.
    const auto landed = guest.player.inventory->get_catch_by_id(whale->catch_id);
    ASSERT_TRUE(landed);
    EXPECT_EQ(landed->weight_lb, kind->get_maximum_weight());
    EXPECT_EQ(landed->sale_value, kind->get_sale_value_for_weight(landed->weight_lb));

    // A newer host may have fish that this game can't keep, and then says so.
    cast();
    const auto kraken = make_catch(make_fish("kraken"));
    // This message alone leaves the count at 2. The words for the player are checked after the
    // public outcome that follows it.
    EXPECT_EQ(fish_after(kraken), 2u);
    guest.hear(Call::RECEIVE_PUBLIC_OUTCOME,
               to_value(PublicOutcome{"attempt", own_id, "catch", "", kraken->to_network_dict()}));
    EXPECT_EQ(told, "This fish is new to your Kelpmoor. Update to catch it.");

    // Whoever says too much is cut short, or his words would cover the screen and take seconds to lay out.
    const std::string speech = "x\n" + std::string(4000, 'x');
    // The line break becomes a space, and the whole is cut to MAX_MESSAGE_LENGTH: two characters
    // for the x and the space, the rest for the long tail.
    const std::string heard = "x " + std::string(MAX_MESSAGE_LENGTH - 2, 'x');
    cast();
    guest.hear(Call::RECEIVE_PUBLIC_OUTCOME, to_value(PublicOutcome{"attempt", own_id, "cancelled", speech}));
    // Emptied while it is read, because the wait below takes any text in told as the sign that the
    // refusal has come.
    EXPECT_EQ(std::exchange(told, {}), heard);
    guest.host.say(own_id, Call::RECEIVE_CAST_REJECTED, {ask(), speech});
    // The comma lets the host listen on each pass and then gives the state of told as the result.
    guest.run_until([&] { return guest.host.listen(), !told.empty(); });
    EXPECT_EQ(told, heard);
}

// The third game joins in the middle of a fight, so it was not there for the start. What it knows
// is read from its own scene: the bobber, the eyes of the avatars and the display of the catch.
TEST(NetworkFishing, WhoComesLateSeesTheFightThatHasBegun) {
    WholeGames games(3);
    ASSERT_TRUE(games[0].session.set_host_open(true));
    games[0].get<CastingRules>().bite_wait_multiplier = 0.1;
    games.join(1);
    Angler angler(games, 1);
    angler.go_to({3.4f, 2.5f, 5.6f}, {9.7f, 1.7f, 1});
    // Counts what game 2 would really draw: a bobber that is hidden, or sits below something
    // hidden, is left out.
    const auto bobbers = [&] {
        int count = 0;
        games[2].main.for_each<MeshNode>(
            [&](const MeshNode& part) { count += part.name() == "Bobber" && part.is_visible_in_tree(); });
        return count;
    };
    // Gives the address of the picture on the visible eyes, or null if none are shown. Faces are
    // compared by this address, with the host, peer 1, as the one who isn't fishing.
    const auto eyes_of = [&](int peer) {
        const Picture* eyes = nullptr;
        games[2].avatar(peer)->for_each<MeshNode>([&](const MeshNode& part) {
            if (part.name().ends_with("_eyes") && part.is_visible_in_tree())
                eyes = part.material()->picture.get();
        });
        return eyes;
    };
    do { // until a fish doesn't get away meanwhile
        ASSERT_TRUE(games.run_until([&] { return angler.act(), angler.spot.is_fighting(); }, 60));
        games.join(2);
        games.run(0.3);
        // In a do loop, continue goes to the condition at the end, so a fight that ended during
        // the join is followed by another as long as nothing was landed.
        if (!angler.spot.is_fighting()) continue;
        EXPECT_EQ(bobbers(), 1);
        EXPECT_NE(eyes_of(2), eyes_of(1));
        // act() has to play the angler's part on each pass. If the fish gets away, landed stays
        // empty and a new round begins.
        games.run_until([&] { return angler.act(), !angler.spot.is_fighting(); }, 60);
    } while (angler.landed.empty());
    // The display must appear within 1 second and be gone after 3 more. The eyes are those of the
    // resting host again as soon as it is seen.
    EXPECT_TRUE(games.run_until([&] { return games[2].sees(2, "CatchDisplay"); }, 1));
    EXPECT_EQ(eyes_of(2), eyes_of(1));
    games.run(3);
    EXPECT_FALSE(games[2].sees(2, "CatchDisplay"));
    EXPECT_EQ(bobbers(), 0);
}

// At any frame rate and over any line, as long as nothing is lost.
TEST(NetworkFishing, EveryAutomaticClickOfAGuestArrives) {
    // Compares the hits a barrier took with the clicks that fit into the time it held, both as the
    // guest's own display shows them.
    WholeGames games(2);
    games.meet();
    games.set_line({.delay = 0.05});
    games[0].get<CastingRules>().bite_wait_multiplier = 0.05;
    Angler angler(games, 1);
    angler.go_to({3.4f, 2.5f, 5.6f}, {9.7f, 1.7f, 1});
    // Up to 18 fights follow, six for each of three intervals, and a full cooler would stop the
    // casting.
    angler.player.cooler_capacity->restore_level(PlayerCoolerCapacity::MAX_LEVEL);
    const ItemData* roe = angler.player.item_catalog->get_item_by_id("luminous_roe"); // for strong fish

    // Of the last barrier of a fight: since when and how long it held, and how often it was hit.
    double held_since = 0, until = 0;
    int clicks = 0, barrier = -1;
    const auto now = [&] { return games[1].instance.clock().seconds(); };
    angler.spot.catch_display_changed.connect([&](const FightDisplay& fight) {
        // Reports without an active barrier are passed over, so the figures of the last one stay
        // for the check after the fight.
        if (fight.active_barrier_index < 0) return;
        if (std::exchange(barrier, fight.active_barrier_index) != barrier) held_since = now();
        until = now();
        // Hits are read from the lost health, which takes one point for each click.
        clicks = fight.barrier_max_health[size_t(barrier)] - fight.barrier_health[size_t(barrier)];
    });
    constexpr double SEEN_LATER = 0.1 + 0.05; // there and back, and until the next word from the host
    int judged = 0;
    for (const double interval : {0.1, 0.2, 0.23}) {
        angler.spot.configure_accessibility_auto_click(true, interval);
        for (int fights = 0; fights < 6; ++fights) {
            // With both times at zero, a fight that never shows a barrier has a length of 0 and is
            // skipped below.
            held_since = until = 0;
            barrier = -1;
            angler.player.bag->add_item(roe->item_id, 2);
            ASSERT_TRUE(angler.player.equip_bait(roe));
            ASSERT_TRUE(games.run_until(
                [&] {
                    angler.act();
                    return angler.spot.is_fighting();
                },
                60));
            // Two were added and one is used up by now. The other is taken away, so that the next
            // round can expect 1 again.
            EXPECT_EQ(angler.player.bag->get_quantity(roe->item_id), 1);
            angler.player.bag->remove_item(roe->item_id);
            angler.hold(true);
            ASSERT_TRUE(games.run_until([&] { return !angler.spot.is_fighting(); }, 30));
            // Below 1 second, the allowed error of 1.5 clicks would be too large a part of the few
            // that fit in.
            if (until - held_since < 1) continue; // a weak one
            ++judged;
            // A barrier that held for 2 seconds at an interval of 0.2 should show (2 - 0.15) / 0.2
            // = 9.25 clicks, so 8, 9 and 10 pass.
            EXPECT_NEAR(clicks, (until - held_since - SEEN_LATER) / interval, 1.5)
                << "every " << interval << " s";
        }
    }
    // Short fights are skipped above, and without this the test could pass with nothing measured.
    EXPECT_GT(judged, 3);
}

} // namespace
