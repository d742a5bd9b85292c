/*
 * Follows a shore from the ground's triangles to a ribbon mesh. cut() gives the segments where
 * triangles cross the water's height, stitch() joins them into open or closed paths, and
 * simplify(), cut_corners() and resample() reshape these. generate() goes from triangles to the
 * mesh, and the last test lets the baker node do it inside a game, write the result and read it
 * back.
 */
#include "tests/TestGame.h"

#include <fstream>

#include "engine/core/Fields.h"
#include "engine/drawing/MeshNode.h"
#include "tests/TestFolder.h"
#include "tools/content/ShorelineRibbonBaker.h"

namespace {

using Generator = ShorelineRibbonGenerator;

// Corner and size, so it reaches from -100 to 100 both ways.
constexpr Rect EVERYWHERE{{-100, -100}, {200, 200}};

// A cone whose foot lies under water: its shore is a ring.
std::vector<Vec3> cone(float radius) {
    constexpr int SIDES = 32;
    std::vector<Vec3> corners;
    // The foot at height -1 has twice the radius and the top at 1 has none, so at height 0 the
    // ring has just the radius asked for. corner(32) meets corner(0) only up to rounding.
    const auto corner = [&](int i) {
        const float turn = float(i) * 2 * float(PI) / SIDES;
        return Vec3(std::cos(turn) * radius * 2, -1, std::sin(turn) * radius * 2);
    };
    for (int i = 0; i < SIDES; ++i) corners.insert(corners.end(), {Vec3(0, 1, 0), corner(i), corner(i + 1)});
    return corners;
}

TEST(Shoreline, IsCutWhereTheGroundMeetsTheWater) {
    const struct {
        const char* what;
        std::vector<Vec3> corners;
        size_t segments;
    } cases[] = {
        {"across the water", {{0, 1, 0}, {1, -1, 0}, {0, -1, 1}}, 1},
        {"one corner in the plane, the others on both sides", {{0, 0, 0}, {1, 1, 0}, {1, -1, 0}}, 1},
        {"one corner in the plane, the others above", {{0, 0, 0}, {1, 1, 0}, {1, 1, 1}}, 0},
        {"flat in the plane", {{0, 0, 0}, {1, 0, 0}, {1, 0, 1}}, 0},
        {"outside the bounds", {{200, 1, 0}, {201, -1, 0}, {200, -1, 1}}, 0},
    };
    // At water height 0. A triangle that only touches the plane or lies in it gives no shore.
    for (const auto& [what, corners, segments] : cases)
        EXPECT_EQ(Generator::cut(corners, 0, EVERYWHERE).size(), segments) << what;
    // The two triangles beside an edge in the plane both give it; it is walked once.
    const auto twice =
        Generator::cut({{0, 0, 0}, {3, 0, 0}, {0, 1, 1}, {3, 0, 0}, {0, 0, 0}, {0, -1, -1}}, 0, EVERYWHERE);
    EXPECT_EQ(twice.size(), 2u);
    EXPECT_EQ(Generator::stitch(twice).size(), 1u);
}

TEST(Shoreline, JoinsEndsThatLieInOneCell) {
    const auto paths = Generator::stitch({{{0, 0}, {1, 0}}, {{0.995f, 0}, {2, 0}}, {{1.99f, 0}, {3, 0}}});
    ASSERT_EQ(paths.size(), 2u); // 1 and 0.995 are one point, 2 and 1.99 are not
    EXPECT_EQ(paths[0].points.size(), 3u);
    // The segments do not all run the same way round, so stitch() has to turn some. The closed
    // ring names its first point only once, hence three points.
    const auto ring = Generator::stitch({{{0, 0}, {1, 0}}, {{1, 1}, {1, 0}}, {{1, 1}, {0, 0}}});
    ASSERT_EQ(ring.size(), 1u);
    EXPECT_TRUE(ring[0].closed);
    EXPECT_EQ(ring[0].points.size(), 3u);
}

TEST(Shoreline, IsSpreadEvenlyAndKeepsItsEnds) {
    const ShorelinePath line{{{0, 0}, {3, 0}, {5, 0.01f}, {10, 0}}, false};
    // The bend of 0.01 is within the tolerance of 0.025, so only the ends remain.
    EXPECT_EQ(Generator::simplify(line, 0.025f).points, (std::vector<Vec2>{{0, 0}, {10, 0}}));
    const ShorelinePath even = Generator::resample({{{0, 0}, {10, 0}}, false}, 0.1f);
    // From end to end 100 points leave 99 gaps of about 0.101. The square below is also 10 long,
    // but its hundredth gap leads back to the start.
    EXPECT_EQ(even.points.size(), 100u);
    EXPECT_NEAR(even.points.back().x, 10, 1e-4);
    const ShorelinePath square{{{0, 0}, {2.5f, 0}, {2.5f, 2.5f}, {0, 2.5f}}, true};
    // The tolerance is larger than the whole square, yet a ring must not shrink to a line or a
    // point.
    EXPECT_EQ(Generator::simplify(square, 9), square);
    EXPECT_EQ(Generator::resample(square, 0.1f).points.size(), 100u);
    // Two points on each of the four edges.
    EXPECT_EQ(Generator::cut_corners(square, 1).points.size(), 8u);
    // Three edges give six points, and an open line keeps its two ends as well.
    EXPECT_EQ(Generator::cut_corners(line, 1).points.size(), 8u);
}

TEST(Shoreline, HasItsWaterOnTheRightSide) {
    for (const bool water_is_inside : {false, true}) {
        // The cone has its land in the middle, but is_inside alone decides on which side the water
        // edge goes.
        const auto made = Generator::generate(cone(3), {.bounds = EVERYWHERE, .is_inside = water_is_inside});
        ASSERT_EQ(made.loop_count, 1u);
        // A closed ribbon has one piece of two triangles for each point, the last leading back to
        // the first.
        EXPECT_EQ(made.triangle_count, made.smoothed_point_count * 2);
        const std::vector<Vertex>& vertices = made.mesh->surfaces[0].vertices;
        // Vertices come in pairs, land edge first, then water edge. The cone stands at the origin,
        // so the length is the distance from its middle.
        const float land = glm::length(vertices[0].position), water = glm::length(vertices[1].position);
        EXPECT_NEAR(std::abs(land - water), 1.35f, 0.02f);
        EXPECT_EQ(water < land, water_is_inside);
        EXPECT_NEAR(vertices[0].position.y, 0.018f, 1e-6);
    }
    // An open coast has its water on the side of a point, or away from it.
    const std::vector<Vec3> slope{{-5, -1, -1}, {5, -1, -1}, {5, 1, 1}, {-5, -1, -1}, {5, 1, 1}, {-5, 1, 1}};
    const auto coast = Generator::generate(slope, {.bounds = EVERYWHERE, .reference = {0, -9}});
    EXPECT_LT(coast.mesh->surfaces[0].vertices[1].position.z, coast.mesh->surfaces[0].vertices[0].position.z);
    // A ring of radius 0.1 is only about 0.63 long.
    EXPECT_EQ(Generator::generate(cone(0.1f), {.bounds = EVERYWHERE}).mesh->surfaces.size(), 0u); // too short
    EXPECT_EQ(Generator::generate(cone(3), {}).mesh->surfaces.size(), 0u);                        // nowhere
}

TEST(Shoreline, IsWrittenForTheSeaAndReadBack) {
    const TestFolder folder;
    Platform platform(folder.path());
    Instance game(platform, {.seed = 1, .prints_log = false});
    auto& map = game.root().add_new<Node3D>("map");
    map.set_position({7, 0, 0}); // the ribbon lies on the map, wherever that stands
    auto mesh = std::make_shared<Mesh>();
    Surface& surface = mesh->surfaces.emplace_back();
    for (const Vec3 corner : cone(3)) {
        surface.indices.push_back(uint32_t(surface.vertices.size()));
        surface.vertices.push_back({.position = corner});
    }
    map.add_new<MeshNode>("ground").set_mesh(mesh);
    auto& baker = map.add_new<ShorelineRibbonBaker>("baker");
    const auto add = [&](WaterType::Type type, const char* path) -> ShorelineRibbonConfig& {
        auto& config = baker.add_new<ShorelineRibbonConfig>("config");
        // The path fits the baker, which stands beside the ground; the config itself sits one
        // level deeper.
        config.terrain_source = "../ground";
        config.water_type = type;
        config.bounds_corner = {-10, -10};
        config.bounds_size = {20, 20};
        config.output_resource_path = path;
        baker.water_bodies.emplace_back(&config);
        return config;
    };
    add(WaterType::FRESH_WATER, "pond");
    add(WaterType::SALT_WATER, "shores/sea");
    baker.debug_path_stage = ShorelineRibbonBaker::DebugStage::SMOOTHED;
    // Built twice on purpose: the count of children below shows that the second drawing replaces
    // the first and does not pile up.
    baker.rebuild_all();
    const auto results = baker.rebuild_all();
    ASSERT_EQ(results.size(), 2u);
    // Fresh water gets no ribbon, but keeps its place in the results, so results[1] is the sea.
    EXPECT_TRUE(results[0].skipped && !game.content().has("pond.mesh"));
    const auto read = game.content().get<Mesh>("shores/sea");
    ASSERT_TRUE(read);
    EXPECT_EQ(read->triangles(), results[1].mesh->triangles());
    // On the map the ribbon reaches about 3 + 1.35 = 4.35. With the map's own shift of 7 it would
    // go past 6.
    EXPECT_LT(read->bounds().most.x, 6);
    EXPECT_EQ(baker.child_count(), 3u); // two waters and one drawing

    add(WaterType::SALT_WATER, "nowhere").terrain_source = "../air";
    // One water without its ground leaves the whole answer empty, although the other two are as
    // before.
    EXPECT_TRUE(baker.rebuild_all().empty());
    EXPECT_TRUE(game.log().has(LogLevel::ERROR, "Shoreline terrain source was not found: ../air"));
}

} // namespace
