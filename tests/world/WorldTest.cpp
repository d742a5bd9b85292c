/*
 * Loads the real island and small scenes built in place, and looks at what can be seen or touched
 * there: the notice board, the shop counter, the camera's view, gulls and the ground's collision.
 * Input and positions go in from outside, and the game has to run on before their effect shows, so
 * checks on them come after a step or a short run. The last test needs no running game, since
 * authoring warnings are worked out from the nodes alone.
 */
#include "engine/drawing/Camera.h"
#include "engine/drawing/LookAt.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Skeleton.h"
#include "engine/input/Input.h"
#include "engine/physics/CollisionShape.h"
#include "game/GameClasses.h"
#include "game/player/CameraArm.h"
#include "game/player/Player.h"
#include "game/world/BelowWorldFailsafe.h"
#include "game/world/FishingShopInteraction.h"
#include "game/world/Gull.h"
#include "game/world/NoticeBoard.h"
#include "game/world/SafeRespawnPoint.h"
#include "game/world/StarterIslandRegion.h"
#include "game/world/TestWorld.h"
#include "game/world/Tree.h"
#include "game/world/WorldCharacterDisplay.h"
#include "game/world/WorldProp.h"
#include "tests/TestGame.h"

namespace {

// The game's classes are registered in the constructor, so they are there before a test makes its
// first scene. Each test gets a fresh game.
struct WorldTest : testing::Test {
    TestGame game;
    WorldTest() { add_game_classes(game.instance.classes()); }
};

TEST_F(WorldTest, TheIslandHasAllThatTheGameAsksItFor) {
    auto& world = game.root().add(game.instance.make_scene<TestWorld>("world/test_world"));
    ASSERT_TRUE(world.get_fishing_shop() && world.get_world_environment() && world.get_sun());
    ASSERT_TRUE(world.get_saltwater_shoreline_mesh());
    const auto waters = world.get_player_water_triggers();
    EXPECT_EQ(waters.size(), 3u);
    EXPECT_TRUE(dynamic_cast<BelowWorldFailsafe*>(waters.back()));
    EXPECT_GE(world.get_safe_respawn_points().size(), 5u);

    const auto* terrain = world.at<MeshNode>("Regions/StarterIslandRegion/Terrain/Visual/starter_island");
    ASSERT_TRUE(terrain && terrain->mesh());
    std::vector<std::string> surfaces;
    for (const Surface& surface : terrain->mesh()->surfaces) surfaces.push_back(surface.name);
    EXPECT_EQ(surfaces, (std::vector<std::string>{"grass_lite", "dirt", "cliff_wall", "dirt_wall", "sand",
                                                  "sandstone_heavy"}));

    std::vector<std::string> warnings;
    // Collects the texts instead of counting them, so that a failure prints what is wrong with the
    // scene.
    world.for_each<Authored>(
        [&](Authored& node) { std::ranges::copy(node.authoring_warnings(), std::back_inserter(warnings)); });
    EXPECT_EQ(warnings, std::vector<std::string>());
    EXPECT_EQ(game.instance.log().count(LogLevel::ERROR), 0u);
}

TEST_F(WorldTest, TheNoticeBoardShowsWhatSomebodyPlaysWith) {
    auto& world = game.root().add(game.instance.make_scene<TestWorld>("world/test_world"));
    const auto& board = *world.first<NoticeBoard>();
    const auto shows = [&](const char* sheets) { return board.at<Node3D>(sheets)->is_visible(); };
    // The cases are one sequence, as each starts from what the last one left showing. Small stick
    // movements are ignored, and once the controller is showing, a moved mouse doesn't bring the
    // keys back but a pressed key does.
    const struct {
        InputEvent event;
        bool is_for_controller;
    } cases[] = {{InputEvent::mouse_move({9, 9}, {1, 1}), false},
                 {InputEvent::controller_move(0, 0, 0.1), false}, // it trembles
                 {InputEvent::controller_move(0, 0, -0.9), true},
                 {InputEvent::mouse_move({9, 9}, {1, 1}), true},
                 {InputEvent::key_press(key_of('w')), false},
                 {InputEvent::controller_press(0, 2), true}};
    for (const auto& [event, is_for_controller] : cases) {
        game.instance.input().push(event);
        game.step();
        EXPECT_EQ(shows("controller"), is_for_controller);
        EXPECT_EQ(shows("keys"), !is_for_controller);
    }
}

TEST_F(WorldTest, TheShopKnowsWhoStandsBeforeItsCounter) {
    auto& world = game.root().add(game.instance.make_scene<TestWorld>("world/test_world"));
    FishingShopInteraction& shop = *world.get_fishing_shop();
    auto& player = game.root().add(game.instance.make_scene<Player>("player/player"));
    auto& stranger = game.root().add(game.instance.make_scene<Player>("player/player"));
    const Transform away{{0, 60, 0}}, counter{shop.world_position()};
    const auto put = [&](Player& who, const Transform& where) {
        who.place_at(where);
        who.set_water_recovery_active(true); // hangs there
        // Lets the game run on, so that the shop can take in the new place.
        game.run(0.1);
    };
    std::vector<bool> heard;
    shop.local_player_range_changed.connect(&shop, [&](bool is_in_range) { heard.push_back(is_in_range); });
    put(player, counter);
    // The player already stands at the counter here, so setup itself must tell the first true; his
    // way out and back gives the other two, and the stranger gives none.
    shop.setup_local_player(&player);
    put(stranger, counter);
    put(player, away);
    EXPECT_TRUE(shop.is_avatar_in_range(&stranger));
    EXPECT_FALSE(shop.is_local_player_in_range() || shop.is_avatar_in_range(nullptr));
    put(player, counter);
    EXPECT_EQ(heard, (std::vector<bool>{true, false, true}));

    // The shopkeeper turns his head to the player, and the prompt floats above it.
    auto& keeper = *shop.at<WorldCharacterDisplay>("../Shopkeeper");
    const Vec3 head = shop.get_prompt_anchor_position();
    EXPECT_GT(head.y, keeper.world_position().y + 1);
    // Half a second must be enough for the turn to complete, because influence is compared with
    // exactly 1 and later 0.
    game.run(0.5);
    const auto* look = keeper.first<LookAt>();
    ASSERT_TRUE(look);
    EXPECT_EQ(look->influence, 1);
    put(player, away);
    game.run(0.5);
    EXPECT_EQ(look->influence, 0);
}

TEST_F(WorldTest, NothingHidesThePlayerFromHisCamera) {
    auto& player = game.root().add(game.instance.make_scene<Player>("player/player"));
    player.set_water_recovery_active(true); // hangs there
    auto grown = std::make_unique<Tree>();
    grown->set_model("art/exported/environment/props/tree_round");
    auto& tree = game.root().add(std::move(grown));
    // A second of running lets the fading settle before it is read. 0 is fully visible and 1 is
    // gone; only the first Visual of the node is looked at.
    const auto thinness = [&](Node& node) {
        game.run(1);
        return node.first<Visual>()->transparency();
    };
    tree.set_position({0, -2, 2.5f}); // its crown is in the way
    EXPECT_GT(thinness(tree), 0.5f);
    EXPECT_EQ(thinness(player), 0);
    tree.set_position({0, 0, 1.5f}); // its trunk is, and doesn't push the camera
    EXPECT_GT(thinness(tree), 0.5f);
    EXPECT_GT(glm::distance(player.get_gameplay_camera()->world_position(), player.position()), 5);
    tree.set_position({2.4f, -2, 3}); // its crown would fill half the picture
    EXPECT_EQ(thinness(tree), 1);
    // The first place is off to the side, the second beyond the player as the camera sees him;
    // neither may fade the tree.
    for (const Vec3 out_of_the_way : {Vec3(6, -2, 2.5f), Vec3(2, -2, -3)}) {
        tree.set_position(out_of_the_way);
        EXPECT_EQ(thinness(tree), 0);
    }
    // From this close the player himself would fill the picture, so he is the one to vanish.
    player.require<CameraArm>().length = 0.3f;
    player.hold_camera_input("test"); // keeps it so close
    EXPECT_EQ(thinness(player), 1);
}

TEST_F(WorldTest, GullsFlyWhereTheyLook) {
    auto made = std::make_unique<Gull>();
    made->set_position({3, 9, -20});
    const Gull& gull = game.root().add(std::move(made));
    for (int i = 0; i < 12; ++i) {
        game.run(3);
        const Transform before = gull.transform();
        game.run(0.2);
        const Vec3 way = gull.position() - before.position;
        // 0.99 allows about 8 degrees between the flight and the earlier view. A gull that stayed
        // in place fails too, since normalizing a zero vector gives no number.
        EXPECT_GT(glm::dot(glm::normalize(way), before.forward()), 0.99f);
        EXPECT_LT(glm::distance(gull.position(), Vec3(3, 9, -20)), 8); // comes back
    }
}

TEST_F(WorldTest, GroundIsBuiltFromWhatCanBeSeenUnlessTheSceneBringsItsOwn) {
    const auto build = [&](bool has_shape, bool rebuilds) {
        auto region = std::make_unique<StarterIslandRegion>();
        region->rebuild_terrain_collision_on_ready = rebuilds;
        auto& terrain = region->add_new<Node3D>("Terrain");
        // This node has no mesh of its own, so the ground must be found below it.
        auto& empty = terrain.add_new<Node3D>("Visual").add_new<MeshNode>("starter_island");
        auto& ground = empty.add_new<MeshNode>("ground");
        ground.set_mesh(Mesh::make_plane({2, 2}));
        ground.set_position({5, 1, 0});
        auto& shape = terrain.add_new<Node3D>("Collision").add_new<CollisionShape>("Shape");
        if (has_shape) shape.set_shape(Shape::box({1, 1, 1}));
        // Set before the region joins the game, so collision is built with the offset already
        // there. The 2 by 2 plane around x = 5 must yield corners at 4 and 6, and not at 104 and
        // 106.
        region->set_position({100, 0, 0});
        return game.root().add(std::move(region)).at<CollisionShape>("Terrain/Collision/Shape")->shape();
    };
    EXPECT_EQ(build(true, false).kind, Shape::Kind::BOX);
    // With the rebuild flag on, a shape from the scene is replaced as well; the box above survives
    // because the flag was off.
    for (const bool has_shape : {false, true}) {
        const Shape shape = build(has_shape, true);
        ASSERT_EQ(shape.kind, Shape::Kind::TRIANGLES);
        ASSERT_EQ(shape.triangles->size(), 6u);
        for (const Vec3 corner : *shape.triangles)
            EXPECT_EQ(std::abs(corner.x - 5), 1) << corner.x; // in the region's space
    }
}

TEST_F(WorldTest, TellsThoseWhoBuildScenesWhatIsMissing) {
    using Words = std::vector<std::string>;
    StarterIslandRegion region;
    // Without a terrain mesh this is the only warning; the others are given once there is one, and
    // in a fixed order.
    EXPECT_EQ(region.authoring_warnings(), Words{"Terrain/Visual terrain mesh node is unavailable."});
    region.add_new<Node3D>("Terrain")
        .add_new<Node3D>("Visual")
        .add_new<MeshNode>("starter_island")
        .set_mesh(Mesh::make_plane({1, 1}));
    EXPECT_EQ(region.authoring_warnings(),
              (Words{"Terrain/Collision must provide a collision shape.", "PlayerSpawn marker is missing.",
                     "Fishing Shop placement is missing."}));
    WorldProp prop;
    prop.set_scale({1, 2, 1});
    // No node called Door exists, so the marker counts as missing; the uneven scale gives the
    // third warning.
    prop.entrance_marker_path = "Door";
    EXPECT_EQ(prop.authoring_warnings(),
              (Words{"Assign a valid Visual root.", "Assign a valid EntranceMarker.",
                     "Use uniform root scale so visuals and collision stay aligned."}));
    BelowWorldFailsafe failsafe;
    EXPECT_EQ(failsafe.authoring_warnings(), Words{"Add the saved Coverage collision shape."});
    failsafe.add_new<CollisionShape>("Coverage");
    EXPECT_EQ(failsafe.authoring_warnings(), Words{"Assign a shape to the failsafe Coverage node."});
}

} // namespace
