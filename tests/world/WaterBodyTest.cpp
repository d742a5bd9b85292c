/*
 * Covers the two halves of a water body: the scene that passes its size, depths and fish on to its
 * parts, and the motion that lets a surface rise and fall. The first test uses the setters both
 * before and after the scene joins the world and reads the results from the child nodes, the
 * second compares heights after a fixed time.
 */
#include "tests/TestGame.h"

#include "engine/drawing/Material.h"
#include "engine/drawing/MeshNode.h"
#include "engine/physics/CollisionShape.h"
#include "game/GameClasses.h"
#include "game/world/FishableWaterRegion.h"
#include "game/world/PlayerWaterTrigger.h"
#include "game/world/WaterBodyAuthoring.h"
#include "game/world/WaterSurfaceMotion.h"

namespace {

TEST(WaterBody, GivesAllItsPartsOneSizeAndOneSurface) {
    TestGame game;
    add_game_classes(game.instance.classes());
    auto scene = game.instance.make_scene<WaterBodyAuthoring>("world/water_body");
    const auto pool = std::make_shared<FishPool>();
    scene->set_surface_size({0.05f, 8});
    scene->set_fishing_depth(6);
    scene->set_fish_pool(pool); // before it stands in the world
    auto& other = game.root().add(game.instance.make_scene<WaterBodyAuthoring>("world/water_body"));
    WaterBodyAuthoring& body = game.root().add(std::move(scene));
    body.set_position({3, 7, -2});
    // The width of 0.05 given above has become 0.1, so there is a least size, while 8 is kept.
    EXPECT_EQ(body.at<MeshNode>("VisualWater")->mesh()->plane, Vec2(0.1f, 8));
    body.set_surface_size({12, 8});
    body.set_recovery_depth(7);

    EXPECT_EQ(body.at<MeshNode>("VisualWater")->mesh()->plane, Vec2(12, 8));
    const auto* region = body.at<FishableWaterRegion>("FishingRegion");
    EXPECT_EQ(region->fish_pool, pool);
    EXPECT_EQ(region->get_surface_height(), 7);
    const auto* shape = body.at<CollisionShape>("FishingRegion/Shape");
    // A box 6 deep has its middle 3 below the surface, so its top lies level with the water. The
    // recovery depth of 7 gives -3.5 in the same way.
    EXPECT_EQ(shape->position().y, -3);
    EXPECT_EQ(shape->shape().size, Vec3(12, 6, 8));
    EXPECT_EQ(body.at<Node3D>("RecoveryRegion")->position().y, -3.5f);
    EXPECT_EQ(body.at<PlayerWaterTrigger>("RecoveryRegion")->get_surface_height(), 7);
    // Both come from the same scene file, so a mesh shared between them would show the other's
    // size here.
    EXPECT_EQ(other.at<MeshNode>("VisualWater")->mesh()->plane, Vec2(10, 10)); // another water keeps its own

    EXPECT_EQ(body.authoring_warnings(), (std::vector<std::string>{"Assign a water material."}));
    body.set_scale({2, 2, 2});
    body.take(*body.node_at("RecoveryRegion"));
    // The missing material is still one of them; the scale and the lost region bring the other
    // three.
    EXPECT_EQ(body.authoring_warnings().size(), 4u);
    EXPECT_EQ(game.instance.log().count(LogLevel::ERROR), 0u);
}

TEST(WaterBody, RisesAndFallsAboutWhereItStood) {
    TestGame game;
    auto water = std::make_unique<WaterSurfaceMotion>();
    water->set_position({0, 1, 0});
    auto still = std::make_unique<WaterSurfaceMotion>();
    still->amplitude = 0;
    const Node3D& moved = game.root().add(std::move(water));
    const Node3D& rests = game.root().add(std::move(still));
    game.run(1.75);
    // The swing of 0.03913 is added to the height of 1 at which it was placed, instead of
    // replacing it.
    EXPECT_NEAR(moved.position().y, 1.03913, 1e-4);
    EXPECT_EQ(rests.position().y, 0);
}

} // namespace
