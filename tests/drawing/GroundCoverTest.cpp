/*
 * Looks at things in the game's test world and checks what can be painted on, then measures how
 * much paint a grid lays there. The fixture builds the world and reads its drawable surfaces once,
 * before a test begins. Looks are given in a thing's own space and turned into rays in the world,
 * so the tests hold wherever the thing stands.
 */
#include "game/drawing/GroundCover.h"
#include "game/GameClasses.h"
#include "game/world/TestWorld.h"
#include "tests/TestGame.h"

namespace {

// Somebody who looks at the island, at whatever is called so.
struct GroundCoverTest : testing::Test {
    TestGame game;
    TestWorld* world = nullptr;
    // Optional because it needs the world, which is made only in the constructor's body.
    std::optional<DrawableSurfaces> surfaces;

    GroundCoverTest() {
        // Must come before the scene is made, as the scene names these classes.
        add_game_classes(game.instance.classes());
        world = &game.root().add(game.instance.make_scene<TestWorld>("world/test_world"));
        surfaces.emplace(*world);
        // The surfaces are read piece by piece. Until nothing is left to read, a look could miss
        // what is not yet known.
        while (surfaces->read_next()) {
        }
    }
    // The name must be that of a Node3D in the world, for the result is dereferenced. If several
    // bear it, the last one walked counts.
    Node3D& thing(std::string_view name) {
        Node3D* found = nullptr;
        world->for_each<Node3D>([&](Node3D& node) {
            if (node.name() == name) found = &node;
        });
        return *found;
    }
    // Places are in the thing's own space.
    std::optional<Physics::Hit> look(std::string_view name, Vec3 from, Vec3 to) {
        const Transform place = thing(name).world_transform();
        const Vec3 eye = place.to_world(from);
        // The ray is twice as long as the way to the target, so that it also meets a surface lying
        // behind that point: from 3 above, it ends 3 below.
        return surfaces->look(eye, (place.to_world(to) - eye) * 2.0f);
    }
    std::string seen(std::string_view name, Vec3 from, Vec3 to) {
        const auto hit = look(name, from, to);
        if (!hit) return "nothing";
        // The hit can be a part deep inside the thing, so descendants count as the thing too.
        return hit->node->is_inside(thing(name)) ? "it" : "something else";
    }
    // What would be painted of a grid there, in cells.
    float area_of_cover(const Physics::Hit& hit, int size) {
        // The grid's tangent must lie within the surface, so the x axis is laid into it first.
        const Vec3 tangent = SurfaceGrid::lay_into_surface({1, 0, 0}, hit.normal);
        const auto grid = *SurfaceGrid::make(hit.point, hit.normal, tangent, size);
        float area = 0;
        for (const GroundSkin& skin : make_ground_skins(*surfaces, grid, {0, 0}, Vec2i(size), 0)) {
            const auto& [_, vertices, indices, __] = skin.mesh->surfaces[0];
            // Three indices make a triangle.
            for (size_t i = 0; i < indices.size(); i += 3) {
                const Vec2 corner = vertices[indices[i]].texture_place;
                const Vec2 a = vertices[indices[i + 1]].texture_place - corner,
                           b = vertices[indices[i + 2]].texture_place - corner;
                // Half the cross product of two sides, whichever way the triangle turns: sides (4,
                // 0) and (0, 4) give 8 cells. Triangles that cover the same cell are both counted,
                // so paint in two layers shows as too large an area.
                area += std::abs(a.x * b.y - a.y * b.x) / 2;
            }
        }
        return area;
    }
};

TEST_F(GroundCoverTest, PeoplePaintOnWhatTheySee) {
    // Places without a painted surface differ in their answer: through flowers and people the look
    // goes on to what is behind, while over water it finds nothing at all.
    for (const auto& [name, from, to, expected] : {
             std::tuple{"barrel_1", Vec3(2, 1, 0), Vec3(0, 0.5f, 0), "it"},
             std::tuple{"barrel_1", Vec3(-2, 1, 0), Vec3(0, 0.5f, 0), "it"},
             std::tuple{"rowing_boat_1", Vec3(0, 3, 0), Vec3(0, 0, 0), "it"},
             std::tuple{"bush_wide_1", Vec3(0, 3, 0), Vec3(0, 0, 0), "it"},
             std::tuple{"bucket_1", Vec3(0, 2, 0), Vec3(0, 0, 0), "it"}, // one walks through it
             std::tuple{"sea_rock_tall_1", Vec3(0, 5, 0), Vec3(0, 0, 0), "it"},
             std::tuple{"notice_board_1", Vec3(0, 2, 2), Vec3(0, 0.9f, 0), "it"},
             std::tuple{"notice_board_1", Vec3(0, 0.5f, -2), Vec3(0, 0.9f, 0), "it"},
             // What is no surface
             std::tuple{"flowers_white_1", Vec3(0, 2, 0), Vec3(0, 0, 0), "something else"},
             std::tuple{"Shopkeeper", Vec3(0, 1.2f, -2), Vec3(0, 1.2f, 0), "something else"},
             std::tuple{"Pond", Vec3(0, 3, 0), Vec3(0, 0, 0), "nothing"},
             std::tuple{"Ocean", Vec3(0, 3, -40), Vec3(0, 0, -41), "nothing"},
         })
        EXPECT_EQ(seen(name, from, to), expected) << name;

    // Nothing hangs between the shopkeeper and his guests.
    const auto behind_him = look("Shopkeeper", {0, 1.2f, -4}, {0, 1.2f, 0});
    ASSERT_TRUE(behind_him);
    EXPECT_GT(glm::distance(behind_him->point, thing("Shopkeeper").world_transform().to_world({0, 1.2f, -4})),
              4);
}

TEST_F(GroundCoverTest, WhatHasThinnedOutIsLookedThrough) {
    EXPECT_EQ(seen("lamp_1", {3, 1, 0}, {0, 1, 0}), "it");
    // The surfaces were read before this change and are not read again, so a look must heed the
    // transparency of the moment.
    thing("lamp_1").for_each<Visual>([](Visual& part) { part.set_transparency(0.7f); });
    EXPECT_NE(seen("lamp_1", {3, 1, 0}, {0, 1, 0}), "it");
}

// A cell is painted once, on what lies uppermost there: never also on what is below a thwart or below the
// boat.
TEST_F(GroundCoverTest, PaintDoesNotDripThrough) {
    const auto boat = look("rowing_boat_1", {0, 3, 0}, {0, 0, 0});
    ASSERT_TRUE(boat);
    const float area = area_of_cover(*boat, 16);
    // The grid has 16 * 16 = 256 cells, so the area must lie between about 230 and 282. Less would
    // mean holes; more would mean that cells are painted on two layers.
    EXPECT_GT(area, 16 * 16 * 0.9f);
    EXPECT_LT(area, 16 * 16 * 1.1f);
}

} // namespace
