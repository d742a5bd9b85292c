/*
 * Builds a small landscape of ground, wall and water and asks which surface a point has, whether a
 * cast gets past the wall and how far a bobber can be reeled in. The questions go to the physics,
 * so a step follows whatever is added before the next question. The expected numbers come from the
 * boxes, which are placed by their middle.
 */
#include "game/fishing/FishingSurfaceResolver.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/StaticBody.h"
#include "tests/TestGame.h"

namespace {

// A pond over flat ground, with a wall in it.
struct FishingSurfaces : testing::Test, TestGame {
    FishingSurfaceResolver surfaces;

    FishingSurfaces() {
        // The top of the ground lies at 0 and reaches 20 to each side. The wall spans z from 2.5
        // to 3.5 and ends at 2.75, above the water at 2. The pond reaches 4 to each side.
        add_block({0, -0.5f, 0}, {40, 1, 40});
        add_block({0, 1.375f, 3}, {1, 2.75f, 1});
        pond = &add_water({0, 1, 0}, {8, 4, 8}, 2);
        step();
    }
    void add_block(Vec3 middle, Vec3 size) {
        auto& body = root().add_new<StaticBody>("Block");
        body.set_position(middle);
        body.add_new<CollisionShape>("Shape").set_shape(Shape::box(size));
    }
    FishableWaterRegion& add_water(Vec3 middle, Vec3 size, float height, bool has_fish = true) {
        auto& water = root().add_new<FishableWaterRegion>("Water");
        water.set_position(middle);
        // The height counts in the world and not from the region: the pond sits at 1, and its
        // surface is still found at 2.
        water.surface_height = height;
        // Without a pool of fish the region is still water, but not fishable.
        if (has_fish) water.fish_pool = std::make_shared<FishPool>();
        water.add_new<CollisionShape>("Shape").set_shape(Shape::box(size));
        return water;
    }
    FishingSurfaceSample look(Vec3 point, float reference = 4) {
        return surfaces.resolve_surface(instance.physics(), point, reference);
    }
    bool flies(Vec3 from, Vec3 to) {
        return !surfaces.find_first_cast_collision(instance.physics(), from, to, 2);
    }

    FishableWaterRegion* pond;
};

TEST_F(FishingSurfaces, AreTheHighestWaterOrTheGroundThatHidesIt) {
    add_water({15, 3, 0}, {4, 4, 4}, 3, false); // nothing lives there
    add_water({-15, 0, 0}, {4, 4, 4}, 0.04f);   // the ground is as good as dry
    add_water({0, 4, -10}, {4, 4, 4}, 5);       // two waters above each other
    // The lower water has the higher priority and must still lose, because 5 lies above 4.5.
    // Priority decides between equal heights, as shown further down.
    add_water({0, 4, -10}, {4, 4, 4}, 4.5f).selection_priority = 9;
    step();
    struct Case {
        Vec3 point;
        float height;
        bool is_water, is_fishable;
    };
    // At z 3 the top of the wall at 2.75 hides the water at 2. At x -15 the water stands just 0.04
    // above the ground, and the answer is the ground at 0; the tolerance of 0.01 below is fine
    // enough to tell the two apart.
    for (const Case& expected : {Case{{0, 0, 0}, 2, true, true}, Case{{0, 0, 3}, 2.75f, false, false},
                                 Case{{8, 0, 8}, 0, false, false}, Case{{15, 0, 0}, 3, true, false},
                                 Case{{-15, 0, 0}, 0, false, false}, Case{{0, 0, -10}, 5, true, true}}) {
        const FishingSurfaceSample found = look(expected.point);
        EXPECT_TRUE(found.has_surface);
        EXPECT_NEAR(found.position.y, expected.height, 0.01f);
        EXPECT_EQ(found.is_water_surface, expected.is_water);
        EXPECT_EQ(found.is_fishable(), expected.is_fishable);
    }
    // The ground ends at 20, so nothing lies under this point.
    EXPECT_FALSE(look({100, 0, 0}).has_surface);

    // Of two alike the one that is meant to be found.
    FishableWaterRegion& other = add_water({0, 1, 0}, {8, 4, 8}, 2);
    other.selection_priority = 1;
    step();
    EXPECT_EQ(look({0, 0, 0}).water_region, &other);
    // No step is needed after this, as the priority is read when the question is asked.
    pond->selection_priority = 2;
    EXPECT_EQ(look({0, 0, 0}).water_region, pond);
}

TEST_F(FishingSurfaces, LetACastFlyOverWhatItsArcClears) {
    // Both ends lie at 2, lower than the wall, so a straight line would hit it. The arc passes
    // above.
    EXPECT_TRUE(flies({0, 2, 6}, {0, 2, -3}));     // over the wall
    EXPECT_FALSE(flies({0, 2, 3.6f}, {0, 2, -3})); // too close before it
    EXPECT_FALSE(flies({0, 0.5f, 5}, {0, 0.5f, 1}));
    // A cast of no length hits nothing, even though this point lies inside the wall.
    EXPECT_TRUE(flies({0, 2, 3}, {0, 2, 3}));
}

TEST_F(FishingSurfaces, LetABobberComeBackUntilItNearsTheShore) {
    const auto reel = [&](Vec3 from, Vec3 to) {
        return surfaces.resolve_withdrawal_surface(instance.physics(), from, to, {1, 0, 0}, 4, 0.4f);
    };
    EXPECT_TRUE(reel({0, 2, 0}, {3, 2, 0}).is_fishable());
    // The pond ends at x 4. At 3.7 the shore is 0.3 away, less than the 0.4 passed in, so the
    // answer is not fishable and keeps the old place at 3. The move to 3 above left a distance of
    // 1.
    const FishingSurfaceSample aground = reel({3, 2, 0}, {3.7f, 2, 0});
    EXPECT_FALSE(aground.is_fishable());
    EXPECT_EQ(aground.position, Vec3(3, 2, 0));
}

} // namespace
