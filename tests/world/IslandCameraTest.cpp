/*
 * Puts a player all over the island scene, turns the camera and checks what the eye gets to see.
 * The fixture loads world and player, and places() finds the spots where one can stand by trying
 * them with that same player. The tests then place it, turn the yaw pivot, run the game until the
 * camera has settled, and only then measure. Several count their views as well, so that a search
 * which finds hardly any places cannot pass.
 */
#include "engine/drawing/Camera.h"
#include "engine/drawing/Picture.h"
#include "engine/drawing/PictureNode.h"
#include "engine/drawing/Visual.h"
#include "engine/input/Input.h"
#include "game/fish/FishCatch.h"
#include "game/fish/FishSpecies.h"
#include "game/fishing/CastingRules.h"
#include "game/GameClasses.h"
#include "game/player/Player.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/Layers.h"
#include "game/world/PlayerWaterTrigger.h"
#include "game/world/TestWorld.h"
#include "game/world/WorldCharacterDisplay.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"
#include "tests/Sight.h"
#include "tests/TestGame.h"

namespace {

// One's own animal, wherever one can stand on the island, as the camera shows it.
struct IslandCamera : testing::Test {
    TestGame game;
    TestWorld* world;
    Player* player;
    Node3D* yaw_pivot;

    IslandCamera() {
        add_game_classes(game.instance.classes());
        game.instance.input().load_action_file("input/actions.txt");
        world = &game.root().add(game.instance.make_scene<TestWorld>("world/test_world"));
        player = &game.root().add(game.instance.make_scene<Player>("player/player"));
        yaw_pivot = player->find<Node3D>("CameraYaw");
    }

    Vec3 eye() const { return player->get_gameplay_camera()->world_position(); }
    Vec3 head() const { return player->position() + UP * 1.45f; }
    // Two signs count: being more than 0.5 below zero, wherever that is, or having sunk in one of
    // the world's water triggers.
    bool is_in_water() const {
        constexpr float WADING = 0.5f;
        const auto drowns = [&](const PlayerWaterTrigger* water) { return water->has_sunk(*player); };
        return player->position().y < -WADING ||
               std::ranges::any_of(world->get_player_water_triggers(), drowns);
    }

    // Tries a grid of points and returns the ground under those where the player really comes to
    // stand. It moves the player about, so callers must place it anew afterwards. A loop over the
    // result is not disturbed, since the whole list is built before its first round.
    std::vector<Vec3> places(float apart) {
        constexpr float SHORE = 0.27f, HIGHEST = 5; // nobody stands on the shop
        std::vector<Vec3> result;
        for (float x = -24; x <= 24; x += apart)
            for (float z = -24; z <= 24; z += apart) {
                const Vec3 above(x, 30, z);
                const auto ground = game.instance.physics().ray(above, above - UP * 35.0f);
                // Leaves out the beach below 0.27, roofs above 5 and slopes steeper than about 37
                // degrees, whose normal has a y below 0.8.
                if (!ground || ground->point.y < SHORE || ground->point.y > HIGHEST ||
                    ground->normal.y < 0.8f)
                    continue;
                player->place_at({ground->point + UP * 0.02f});
                game.run(0.1);
                const bool stands = player->is_on_floor() && !is_in_water();
                // After a moment of falling the player must still be close to the point. One that
                // slid off or was pushed out of something is not standing there.
                if (stands && glm::distance(player->position(), ground->point) < 0.2f)
                    result.push_back(ground->point);
            }
        return result;
    }

    bool shows_half_of_the_animal() {
        // A level step of 0.25 across the line of sight, so the points tested lie at the left and
        // right of the body as the camera sees it.
        const Vec3 feet = player->position(), aside = glm::normalize(glm::cross(eye() - feet, UP)) * 0.25f;
        int seen = 0;
        // Eight heights from 0.1 to 1.5 above the feet, two sides each, make 16 points, of which 8
        // are half.
        for (int i = 0; i < 8; ++i)
            for (const float side : {-1.0f, 1.0f})
                seen += is_seen(game.instance, feet + UP * (0.1f + 0.2f * float(i)) + aside * side, eye());
        return seen >= 8;
    }
};

TEST_F(IslandCamera, ShowsTheAnimalFromSomeWayOffWhereverItStands) {
    int views = 0, hidden = 0;
    std::string where;
    for (const Vec3 place : places(2))
        for (int direction = 0; direction < 8; ++direction) {
            player->place_at({place + UP * 0.02f});
            yaw_pivot->set_yaw(float(direction) * float(PI) / 4);
            game.run(1.2);
            ++views;
            // Being seen is not enough: a camera squeezed to within 2.5 of the head counts as
            // hidden too.
            if (shows_half_of_the_animal() && glm::distance(eye(), head()) > 2.5f) continue;
            ++hidden;
            where += format("%.0f %.1f %.0f to %d, ", place.x, place.y, place.z, direction);
        }
    // With eight directions each, this asks for more than 250 places.
    EXPECT_GT(views, 2000);
    EXPECT_EQ(hidden, 0) << "of " << views << ": " << where;
}

TEST_F(IslandCamera, ShowsAnimalAndFishWholeAboveTheWordsWhereverOneIsCaught) {
    // Projected points must have x between 0 and 1280 and y between 0 and 546.
    constexpr Vec2 ABOVE_WORDS(1280, 546);
    constexpr float FISH_PIXEL = 0.11f, ABOVE_EARS = 0.22f;
    auto& time = game.root().add_new<WorldTimeService>("Time");
    auto& weather = game.root().add_new<WorldWeatherService>("Weather");
    const auto& rules = game.root().add_new<CastingRules>("Rules", time, weather);
    // Looks ahead in steps of 1 up to the longest cast and stops at the first fishable surface
    // with a clear path to it. Where there is none, no fish can be caught and the view is skipped.
    const auto reaches_water = [&] {
        const Vec3 origin = player->get_cast_origin_position(), ahead = player->get_facing_direction();
        for (float far = 1; far <= rules.maximum_cast_distance; ++far) {
            const auto surface = rules.resolve_fishing_surface(origin + ahead * far, origin.y);
            if (surface.is_fishable() && rules.is_cast_path_clear(origin, surface.position)) return true;
        }
        return false;
    };
    const auto species = game.instance.content().get<FishSpecies>("fish/species");
    auto& visuals = player->require<Node3D>("Visuals");
    const auto& picture = player->get_fishing_rod()->parent()->parent()->require_at<PictureNode>(
        "HeldItemAttachment/CatchDisplay/CatchSprite");
    Dictionary look = player->appearance_snapshot;
    look.set("ears", "bunny"); // the longest
    size_t views = 0;
    for (const Vec3 place : places(2))
        for (int direction = 0; direction < 8; ++direction) {
            player->place_at({place + UP * 0.02f});
            // Body and camera turn together, so that the camera looks where the animal faces. This
            // comes before reaches_water(), which reads the facing direction.
            for (Node3D* turned : {&visuals, yaw_pivot}) turned->set_yaw(float(direction) * float(PI) / 4);
            if (!reaches_water()) continue;
            // Goes through 21 sizes from 0.5 to 1.5: view 20 is 1.5 large, view 21 is 0.5 again.
            // The count rises further down, where the species is picked, so skipped views use up
            // neither a size nor a species.
            const double size = 0.5 + 0.05 * double(views % 21);
            look.set("scale", size);
            player->apply_appearance_snapshot(look);
            FishCatch heaviest{.fish = species->candidates[views++ % species->candidates.size()]};
            heaviest.fish_id = heaviest.fish->id;
            heaviest.weight_lb = heaviest.fish->weight_max_lb;
            heaviest.appraise();
            heaviest.ensure_identity();
            game.run(0.5);
            player->begin_catch_showcase(&heaviest);
            for (int i = 0; i < 20; ++i) game.step(0.1);

            SCOPED_TRACE(format("%s, %.2f large, at %.0f %.0f to %d", heaviest.fish_id.c_str(), size, place.x,
                                place.z, direction));
            // The feet and a point just below the tips of the ears; five points along the fish
            // join them below, and all seven must be on the screen.
            std::vector<Vec3> parts{player->position(), player->get_chat_anchor_position() - UP * ABOVE_EARS};
            // Half the picture's width in the world: 20 pixels are 2.2 wide, so the ends lie 1.1
            // from the middle.
            const float half = float(picture.picture()->size.x) * FISH_PIXEL * 0.5f;
            int hidden = 0;
            for (const float part : {-1.0f, -0.5f, 0.0f, 0.5f, 1.0f}) {
                // Taken through the picture's own transform, so the points follow the fish however
                // it is held and turned.
                parts.push_back(picture.world_transform().to_world(Vec3(half * part, 0, 0)));
                hidden += !is_seen(game.instance, parts.back(), eye());
            }
            EXPECT_LE(hidden, 1); // a post that its nose touches
            for (const Vec3 part : parts) {
                const Vec2 seen = player->get_gameplay_camera()->project(part);
                EXPECT_TRUE(seen.x > 0 && seen.y > 0 && seen.x < ABOVE_WORDS.x && seen.y < ABOVE_WORDS.y);
            }
            // Ends the showcase before the catch that was handed to it by address leaves its
            // scope, and frees the player for the next view.
            player->end_catch_showcase({}, true);
        }
    EXPECT_GT(views, 800u);
}

TEST_F(IslandCamera, ShowsTheKeeperOverWhoeverStandsAtHisCounter) {
    constexpr Vec3 HEAD(0.55f, 0.45f, 0.55f); // half as large as that
    const FishingShopInteraction& counter = *world->get_fishing_shop();
    const Transform shop = counter.world_transform();
    const Vec3 keeper = counter.at<WorldCharacterDisplay>("../Shopkeeper")->world_position();
    const Vec3 face = keeper + UP * 1.15f;
    for (const float aside : {-0.7f, 0.0f, 0.7f}) {
        // Worked out in the shop's own space, so that it holds wherever the shop stands and
        // however it is turned: in line with the keeper or 0.7 to a side, and 1 along the shop's z
        // axis.
        player->place_at({shop.to_world(Vec3(shop.to_local(keeper).x + aside, 0, 1))});
        // Half a turn from the shop's own yaw, so the camera looks at the counter from the
        // customer's side.
        yaw_pivot->set_yaw(yaw_of(shop.rotation) + float(PI));
        game.run(1.5);
        EXPECT_TRUE(counter.is_avatar_in_range(player));
        // Seen so that the customer's head is a ball of radius 1, how near to its middle does one look?
        const Vec3 middle = player->position() + UP * 1.135f, from = (eye() - middle) / HEAD;
        // The line of sight from the eye to the keeper's face, in the same squeezed space.
        // Dividing by HEAD along each axis turns the egg-shaped head into a ball, so one length is
        // enough to test against.
        const Vec3 way = (face - middle) / HEAD - from;
        // The share of the line at which it comes nearest to the middle, kept between eye and
        // face. With from (0, 2, 4) and way (0, -1, -8) it is 34 / 65 = 0.52, and the nearest
        // point is about 1.49 from the middle, which misses the head.
        const float part = std::clamp(-glm::dot(from, way) / glm::dot(way, way), 0.0f, 1.0f);
        EXPECT_GT(glm::length(from + way * part), 1) << "at " << aside;
    }
}

TEST_F(IslandCamera, ShowsTheSkyFromAboveTheWaterAndNeverHalfAnAnimal) {
    const auto is_wet = [&](Vec3 place) {
        return !game.instance.physics().areas_in_column(place, 0.05f, 0.1f, Layers::WATER).empty();
    };
    const Visual& fur = *player->require<Node3D>("Visuals").first<Visual>();
    // Set once for all the places below, since the loop turns another node, the yaw pivot.
    player->require<Node3D>("CameraPitch")
        .set_rotation(glm::angleAxis(glm::radians(player->maximum_pitch_degrees), Vec3(1, 0, 0)));
    for (const Vec3 place :
         {Vec3(5, 0.7f, -16.5f), Vec3(24, 0.7f, 5), Vec3(6.2f, 2.3f, 3.3f), Vec3(4, 0.5f, 18.5f)})
        for (int direction = 1; direction <= 8; ++direction) {
            player->place_at({place});
            yaw_pivot->set_yaw(float(direction) * float(PI) / 4);
            game.run(1.2);
            SCOPED_TRACE(format("at %.0f %.0f to %d", place.x, place.z, direction));
            EXPECT_FALSE(is_wet(eye()));
            // Compared exactly on purpose: the fur is either fully there or fully gone, and a
            // value such as 0.5 would be half an animal.
            EXPECT_TRUE(fur.transparency() == 0 || fur.transparency() == 1) << fur.transparency();
        }
    // Neither key is released, so both stay down while the game runs on.
    for (const Key key : {Key::F9, Key::LEFT_CTRL}) game.instance.input().push(InputEvent::key_press(key));
    game.run(1); // the free one sinks behind the beach
    const Vec3 free_eye = game.root().require_at<Camera>("FreeCameraBody/FreeCamera").world_position();
    // Shows that the free camera did get out there; otherwise being dry would prove nothing.
    EXPECT_GT(free_eye.z, 20);
    EXPECT_FALSE(is_wet(free_eye));
}

TEST_F(IslandCamera, NeverLeapsWhileSomebodyWalksAndTurns) {
    constexpr float FARTHEST = 0.5f; // in a tick
    Random& random = game.instance.random();
    for (const Vec3 place : places(1.5f)) {
        player->place_at({place + UP * 0.02f});
        float yaw = float(random.real(0, 2 * PI));
        // Up to 2 radians a second either way, turned into the share of one tick.
        const float turn = float(random.real(-2, 2) * Instance::TICK_SECONDS);
        yaw_pivot->set_yaw(yaw);
        game.run(1);
        game.instance.input().push(InputEvent::key_press(key_of('w')));
        // Half of the walks sprint. The others send a release, which also lifts the key that an
        // earlier walk may have left down.
        game.instance.input().push(InputEvent::key_press(Key::LEFT_SHIFT, random.real() < 0.5));
        Vec3 eye_before = eye(), head_before = head();
        for (int i = 0; i < 180; ++i) {
            yaw_pivot->set_yaw(yaw += turn);
            game.step();
            if (is_in_water()) break; // the screen goes black for a rescue
            // It may go along with the animal, or lie still while that falls.
            const Vec3 way = eye() - std::exchange(eye_before, eye());
            const Vec3 animals_way = head() - std::exchange(head_before, head());
            // The smaller of the eye's own way and its way relative to the head must stay short.
            // If the animal drops 0.6, a camera that rests or drops along gives 0, but one that
            // moves 0.8 while the animal goes 0.1 the same way gives 0.7 and fails.
            EXPECT_LT(std::min(glm::length(way), glm::distance(way, animals_way)), FARTHEST)
                << "at " << head().x << " " << head().z;
        }
        // Also reached after the break above, so the next animal does not walk while its camera
        // settles.
        game.instance.input().push(InputEvent::key_press(key_of('w'), false));
    }
}

} // namespace
