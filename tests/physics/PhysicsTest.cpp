/*
 * Puts shapes into a small game and checks where walking bodies end up, whom areas notice and what
 * rays hit. The tests build their world with put and put_animal and drive a body through walk,
 * which calls move once a tick; areas send their signals when the game itself is stepped. Where
 * several cases share one world, each frees what it has put there and steps the game, so that the
 * next doesn't run into it.
 */
#include "engine/physics/Physics.h"

#include "engine/physics/Area.h"
#include "engine/physics/CharacterBody.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/StaticBody.h"
#include "tests/TestGame.h"

namespace {

struct PhysicsTest : testing::Test {
    TestGame game;

    // The node gets its place, turn and shape before it joins the tree, so it enters the world
    // complete. The tree owns it from then on, and the reference holds until the node is freed.
    template <class T = StaticBody>
    T& put(Shape shape, Vec3 position, Vec3 turned_degrees = {0, 0, 0}) {
        auto node = std::make_unique<T>();
        const Vec3 turn = glm::radians(turned_degrees);
        node->set_position(position);
        node->set_rotation(Quat(turn));
        node->template add_new<CollisionShape>("Shape").set_shape(std::move(shape));
        return game.root().add(std::move(node));
    }
    // The capsule is centred on its own middle, so raising it by half its height puts the body's
    // origin at the feet: on a floor at y = 0 the position reads 0. Layer 2 is what the area's
    // mask and the rays' masks below look for.
    CharacterBody& put_animal(Vec3 feet) {
        auto& body = put<CharacterBody>(Shape::capsule(0.35f, 1.8f), feet);
        body.shape()->set_position({0, 0.9f, 0});
        body.layer = 2;
        return body;
    }
    // Walks as the avatar does: the horizontal speed is given anew in each tick.
    void walk(
        CharacterBody& body, Vec2 speed, double seconds, const std::function<void()>& look = [] {}) {
        // The 0.5 rounds to the nearest tick, so a product just below a whole number loses none:
        // 1.5 s are 90 ticks. Gravity is added only in the air, about 0.38 m/s a tick; on the
        // floor the vertical speed stays as move left it.
        for (int tick = 0; tick < int(seconds * 60 + 0.5); ++tick) {
            if (!body.is_on_floor()) body.velocity.y -= 9.8f * 2.35f / 60;
            body.velocity.x = speed.x;
            body.velocity.z = speed.y;
            body.move(Instance::TICK_SECONDS);
            look();
        }
    }
};

// A hilly ground of many small triangles.
Shape hills(float height) {
    std::vector<Vec3> corners;
    // Corners are computed from whole grid numbers, so neighbouring triangles share exactly the
    // same points and leave no cracks. The grid has 80 by 80 cells of 0.5 m with two triangles
    // each and reaches 20 m from the middle; height 0 gives the same triangles lying flat.
    const auto point = [&](int x, int z) {
        const Vec2 at = Vec2(x, z) * 0.5f;
        return Vec3(at.x, height * (std::sin(at.x * 0.7f) + std::cos(at.y * 0.9f)), at.y);
    };
    for (int x = -40; x < 40; ++x)
        for (int z = -40; z < 40; ++z)
            for (const Vec3 corner : {point(x, z), point(x, z + 1), point(x + 1, z + 1), point(x, z),
                                      point(x + 1, z + 1), point(x + 1, z)})
                corners.push_back(corner);
    return Shape::mesh(std::move(corners));
}

TEST_F(PhysicsTest, AnAnimalSprintsOverManyTrianglesWithoutCatchingTremblingOrLeavingTheGround) {
    for (const float height : {0.0f, 0.4f, 0.8f}) {
        SCOPED_TRACE(height);
        StaticBody& ground = put(hills(height), {0, 0, 0});
        CharacterBody& body = put_animal({-15, 3, 0.13f});
        walk(body, {0, 0}, 2);
        // Each run starts where the last one ended, and together they stay well within the 20 m of
        // ground.
        for (const Vec2 speed : {Vec2(7.2f, 0), Vec2(-5, 5.1f), Vec2(0.3f, -7.1f), Vec2(1.8f, 0.9f)}) {
            const Vec3 start = body.position();
            int air = 0;
            walk(body, speed, 1.5, [&] { air += !body.is_on_floor(); });
            EXPECT_EQ(air, 0);
            // Slopes must not slow it: 7.2 m/s for 1.5 s has to give 10.8 m along x, uphill or
            // down, to a centimetre.
            EXPECT_NEAR(body.position().x - start.x, speed.x * 1.5, 0.01);
            EXPECT_NEAR(body.position().z - start.z, speed.y * 1.5, 0.01);
        }
        const Vec3 rest = body.position();
        walk(body, {0, 0}, 2, [&] { EXPECT_LT(glm::distance(body.position(), rest), 0.002f); });
        ground.free();
        body.free();
        game.step();
    }
}

TEST_F(PhysicsTest, WhatIsInTheWayDecidesWhereAnAnimalComesOut) {
    put(Shape::box({200, 1, 200}), {0, -0.5f, 0});
    struct Case {
        const char* what;
        Shape shape;
        Vec3 position, turned;
        Vec2 speed;
        Vec3 end; // after 2 s from (0, 0, 0)
    };
    // The ends follow from the shapes and the body's radius of 0.35. The first wall is 1 wide
    // around x = 3, so its face is at 2.5 and the body stops at 2.15. The high step begins at 2
    // and stops it at 1.65. At the trunk the radii add up to 0.75, and 0.3 - 0.75 = -0.45 is how
    // far aside it has to go.
    const Case cases[] = {
        {"a wall stops it", Shape::box({1, 3, 9}), {3, 1.5f, 0}, {0, 0, 0}, {3, 0}, {2.15f, 0, 0}},
        {"it slides along a wall", Shape::box({1, 3, 20}), {2, 1.5f, 0}, {0, 0, 0}, {3, 2}, {1.15f, 0, 4}},
        {"a low step is walked over",
         Shape::box({20, 0.2f, 9}),
         {12, 0.1f, 0},
         {0, 0, 0},
         {3, 0},
         {6, 0.2f, 0}},
        {"a high step is not", Shape::box({20, 0.4f, 9}), {12, 0.2f, 0}, {0, 0, 0}, {3, 0}, {1.65f, 0, 0}},
        {"a slope of 40 degrees is climbed at full speed",
         Shape::box({20, 1, 9}),
         {3, 0, 0},
         {0, 0, 40},
         {2, 0},
         {4, 1.4f, 0}},
        {"one of 60 degrees is a wall",
         Shape::box({20, 1, 9}),
         {3, 0, 0},
         {0, 0, 60},
         {7.2f, 0},
         {2.1f, 0, 0}},
        {"a trunk is walked around",
         Shape::cylinder(0.4f, 3),
         {2, 1.5f, 0.3f},
         {0, 0, 0},
         {3, 0},
         {5.5f, 0, -0.45f}},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        StaticBody& thing = put(test.shape, test.position, test.turned);
        CharacterBody& body = put_animal({0, 0, 0});
        walk(body, test.speed, 2);
        EXPECT_LT(glm::distance(body.position(), test.end), 0.35f)
            << body.position().x << " " << body.position().y << " " << body.position().z;
        EXPECT_TRUE(body.is_on_floor());
        thing.free();
        body.free();
        game.step();
    }
}

TEST_F(PhysicsTest, ThinBoardsHoldAFallAndAJumpLeavesThem) {
    // Two triangles without any thickness. After 39 m of fall the body comes down at some 42 m/s,
    // which is 0.7 m in a single tick.
    put(Shape::mesh({{-2, 1, -2}, {-2, 1, 2}, {2, 1, 2}, {-2, 1, -2}, {2, 1, 2}, {2, 1, -2}}), {0, 0, 0});
    CharacterBody& body = put_animal({0.3f, 40, 0.3f});
    walk(body, {0, 0}, 4);
    EXPECT_NEAR(body.position().y, 1, 0.01);
    ASSERT_TRUE(body.is_on_floor());
    EXPECT_EQ(body.velocity.y, 0);

    // A single tick upwards, in which the floor must not draw the body back: it has to be 4.6 /
    // 60, or 0.077 m, above the board.
    body.velocity.y = 4.6f;
    body.move(Instance::TICK_SECONDS);
    EXPECT_FALSE(body.is_on_floor());
    EXPECT_NEAR(body.position().y, 1 + 4.6 / 60, 0.001);
    walk(body, {7.2f, 0}, 1); // off the edge
    EXPECT_LT(body.position().y, 0);
}

TEST_F(PhysicsTest, BetweenSteepSlopesAnAnimalStandsAndCanLeave) {
    // The boxes lean apart at the top and form a funnel with sides of 70 degrees. Each side alone
    // is too steep to stand on, yet a body wedged between both must count as on the floor.
    put(Shape::box({1, 8, 9}), {-1, 0, 0}, {0, 0, 20});
    put(Shape::box({1, 8, 9}), {1, 0, 0}, {0, 0, -20});
    CharacterBody& body = put_animal({0, 4, 0});
    int air = 0;
    walk(body, {0, 0}, 5);
    walk(body, {0, 0}, 1, [&] { air += !body.is_on_floor(); });
    EXPECT_EQ(air, 0);
    EXPECT_GT(body.position().y, -3);
}

TEST_F(PhysicsTest, AnAnimalStandsOnTheRimOfACliffOrFallsButNeverHangs) {
    put(Shape::box({10, 1, 9}), {-5, -0.5f, 0}); // ends at x = 0
    for (const float beyond : {0.0f, 0.1f, 0.2f, 0.3f, 0.325f}) {
        SCOPED_TRACE(beyond);
        CharacterBody& body = put_animal({beyond, 0.02f, 0});
        walk(body, {0, 0}, 1);
        int air = 0;
        walk(body, {0, 0}, 1, [&] { air += !body.is_on_floor(); });
        // With a radius of 0.35 the capsule still reaches over the edge at each of these
        // distances. Up to 0.1 it must stand in all 60 ticks; from 0.2 on it must have slipped off
        // and be in the air in all of them.
        EXPECT_EQ(air, beyond < 0.15f ? 0 : 60);
        body.free();
        game.step();
    }
}

TEST_F(PhysicsTest, AreasNoticeWhoWalksJumpsAndIsPutThere) {
    auto& area = put<Area>(Shape::box({4, 2, 4}), {0, 1, 0});
    area.layer = 16;
    area.mask = 2;
    auto& body = put_animal({10, 0, 0});
    std::string heard;
    area.body_entered.connect(&area, [&](CharacterBody& who) { heard += &who == &body ? "in " : "? "; });
    area.body_left.connect(&area, [&](CharacterBody&) { heard += "out "; });
    game.step();
    EXPECT_EQ(heard, "");
    body.set_position({1, 0, 1});
    EXPECT_TRUE(area.has_inside(body)); // before the next tick too
    game.run(0.1);
    EXPECT_EQ(heard, "in ");
    body.set_position({2.3f, 0, 0}); // touches it from outside
    game.step();
    EXPECT_EQ(heard, "in ");
    // Its side now reaches to 2.4 - 0.35 = 2.05, beyond the edge at x = 2; before, at 2.3, it was
    // still inside with 1.95.
    body.set_position({2.4f, 0, 0});
    game.step();
    EXPECT_EQ(heard, "in out ");
    body.set_position({0, 0, 0});
    game.step();
    // A body that is freed inside vanishes from the area without a signal that it left, which is
    // why the last word heard is "in".
    body.free();
    game.run(0.1);
    EXPECT_TRUE(area.overlapping_bodies().empty());
    EXPECT_EQ(heard, "in out in ");
}

TEST_F(PhysicsTest, RaysFindWhatTheyAskFor) {
    auto& ground = put(Shape::box({50, 1, 50}), {0, -0.5f, 0});
    auto& sea = put<Area>(Shape::box({600, 5, 600}), {0, 1, 0});
    sea.layer = 8;
    auto& animal = put_animal({0, 0, 0});
    auto& roof = put(Shape::mesh({{-5, 0, -5}, {-5, 0, 5}, {5, 0, 0}}), {20, 2, 0});
    Physics& physics = game.instance.physics();
    struct Case {
        const char* what;
        Vec3 from, to;
        Physics::Search search;
        const Collider* found;
        float height;
    };
    // Masks are sums of layers: 9 is 1 + 8 and finds ground and sea, 3 is 1 + 2 and finds ground
    // and animals. The sea is 5 high around y = 1, so its surface is at 3.5, and a ray from y = 3
    // begins inside it and passes on to the ground.
    const Case cases[] = {
        {"solid ground only", {0, 9, 0}, {0, -9, 0}, {}, &ground, 0},
        {"areas too", {0, 9, 0}, {0, -9, 0}, {.mask = 9, .areas = true}, &sea, 3.5f},
        {"areas alone", {0, 9, 0}, {0, -9, 0}, {.mask = 9, .bodies = false, .areas = true}, &sea, 3.5f},
        {"not what it begins in", {0, 3, 0}, {0, -9, 0}, {.mask = 9, .areas = true}, &ground, 0},
        {"animals", {0, 9, 0}, {0, -9, 0}, {.mask = 3}, &animal, 1.8f},
        {"but not this one", {0, 9, 0}, {0, -9, 0}, {.mask = 3, .except = {&animal}}, &ground, 0},
        {"nothing", {0, 9, 0}, {0, 8, 0}, {}, nullptr, 0},
        {"a roof from above", {20, 9, 0}, {20, -9, 0}, {.fronts_only = true}, &roof, 2},
        {"not from below", {20, 1, 0}, {20, 9, 0}, {.fronts_only = true}, nullptr, 0},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        const auto hit = physics.ray(test.from, test.to, test.search);
        ASSERT_EQ(hit ? hit->node : nullptr, test.found);
        if (!hit) continue;
        EXPECT_NEAR(hit->point.y, test.height, 0.01);
        EXPECT_NEAR(hit->normal.y, 1, 0.01);
    }
    const auto hit = physics.ball({0, 9, 0}, {0, -1, 0}, 0.5f);
    ASSERT_TRUE(hit);
    // The ball touches the ground when its centre is at 0.5, after 8.5 of the 10 m, so part is the
    // share of the way.
    EXPECT_NEAR(hit->part, 0.85, 0.01);

    // A thin column over the whole height, as long as the sea is wide.
    EXPECT_EQ(physics.areas_in_column({299, -20, 3}, 0.08f, 240, 8), (std::vector<Area*>{&sea}));
    // The sea ends at x = 300, a metre short of this column; the next search stands in the sea but
    // asks for another layer.
    EXPECT_TRUE(physics.areas_in_column({301, -20, 3}, 0.08f, 240, 8).empty());
    EXPECT_TRUE(physics.areas_in_column({0, 0, 0}, 0.08f, 240, 4).empty());
}

} // namespace
