/*
 * Draws small scenes and checks the numbers and pixels that come out, from camera projection and
 * skeleton poses to coarser meshes, separate stages, changing light and things looked through. The
 * first three tests run in a TestGame and read positions and angles back; the others open a tiny
 * window on an Instance and compare what picture() returns. Each picture is read after a step,
 * which draws it, and mostly a step of no time, so that nothing moves between two pictures that
 * are compared. Beach keeps one scene for the last two tests, and Curtain covers it for a while in
 * one of them.
 */
#include "tests/TestGame.h"

#include "engine/drawing/BoneAttachment.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Lamp.h"
#include "engine/drawing/LookAt.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Skeleton.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/StageView.h"
#include "engine/drawing/Sun.h"
#include "engine/drawing/Texture.h"
#include "engine/drawing/Window.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/StageBox.h"

namespace {

constexpr const char* RIG = "art/exported/characters/character_rig";

// The camera at z = 5 looks along -Z, so the origin falls on the middle of the picture, (640,
// 360). Window y grows downwards: a point up and to the right gives a larger x and a smaller y. A
// new camera is not in use until make_current() is called.
TEST(Camera, FindsPointsInTheWindowAndBack) {
    TestGame game;
    Camera& camera = game.root().add_new<Node3D>("arm").add_new<Camera>("camera");
    EXPECT_EQ(game.instance.stage().camera(), nullptr);
    camera.make_current();
    camera.set_position({0, 0, 5});
    EXPECT_LT(glm::distance(camera.project({0, 0, 0}), Vec2(640, 360)), 0.01f);
    const Vec3 point(1, 1, -2);
    const Vec2 place = camera.project(point);
    EXPECT_TRUE(place.x > 640 && place.y < 360);
    // The way back: the ray through the projected place must point from the camera to the point it
    // came from. Projecting loses the distance, so only directions are compared.
    EXPECT_LT(glm::distance(camera.ray_direction(place), glm::normalize(point - camera.world_position())),
              1e-4f);
    EXPECT_FALSE(camera.is_behind(point));
    EXPECT_TRUE(camera.is_behind({0, 0, 6}));
    // Making the second camera current takes the place from the first, whose clear_current() must
    // then leave the stage alone. Once the current camera is freed and a step has passed, the
    // stage must not hold on to it.
    Camera& other = game.root().add_new<Camera>("other");
    other.make_current();
    camera.clear_current(); // no longer its business
    EXPECT_TRUE(other.is_current());
    other.free();
    game.step();
    EXPECT_EQ(game.instance.stage().camera(), nullptr);
}

TEST(Model, PlaysItsClipsAndMovesWhatHangsOnItsBones) {
    TestGame game;
    auto& animal = game.root().add_new<Model>("animal");
    animal.set_model(RIG);
    animal.set_position({10, 0, 0});
    ASSERT_TRUE(animal.at<MeshNode>("CharacterRig/Skeleton/head_round_eyes"));
    Skeleton& skeleton = *animal.skeleton();
    auto& held = skeleton.add_new<BoneAttachment>("held");
    // The attachment finds its bone by this name. As the animal stands at x = 10, a hand beyond x
    // = 9 shows that the bone's world transform counts the model's own place.
    held.bone = "hand_right";

    EXPECT_FALSE(animal.play("swimming"));
    EXPECT_TRUE(animal.play("walking"));
    game.run(0.2);
    const Transform hand = skeleton.bone_world_transform(skeleton.bone("hand_right"));
    EXPECT_LT(glm::distance(held.world_position(), hand.position), 1e-4f);
    EXPECT_GT(hand.position.x, 9);
    // A copy, as the skeleton's pose changes with later steps. Playing the clip that already runs
    // must not start it over: after a step of no time, bone 5 stands exactly as before.
    const std::vector<Transform> walking = skeleton.pose();
    animal.play("walking"); // goes on
    game.step(0);
    EXPECT_EQ(skeleton.pose()[5], walking[5]);
    animal.play("idle_sit");
    game.run(1);
    EXPECT_LT(skeleton.bone_transform(skeleton.bone("body")).position.y,
              walking[size_t(skeleton.bone("body"))].position.y - 0.05f);
}

TEST(Model, TurnsItsHeadOnlySoFar) {
    TestGame game;
    auto& animal = game.root().add_new<Model>("animal");
    animal.set_model(RIG);
    auto& look = animal.skeleton()->add_new<LookAt>("look");
    auto& fly = game.root().add_new<Node3D>("fly");
    look.target = &fly;
    look.yaw_limit = glm::radians(50.0f);
    const int head = animal.skeleton()->bone("head");
    // Moves the target, steps once and measures the yaw of the head bone. The model faces -Z, so a
    // target at (-1, 0.74, -5) lies atan(1 / 5) = 11.3 degrees to the left, which counts as
    // positive. An influence of 0.5 turns the head half as far, 5.65 degrees.
    const auto yaw_towards = [&](Vec3 place, float influence) {
        fly.set_position(place);
        look.influence = influence;
        game.step();
        return glm::degrees(yaw_of(animal.skeleton()->bone_transform(head).rotation));
    };
    EXPECT_NEAR(yaw_towards({-1, 0.74f, -5}, 0), 0, 0.01);
    EXPECT_NEAR(yaw_towards({-1, 0.74f, -5}, 1), 11.3, 0.1);
    EXPECT_NEAR(yaw_towards({-1, 0.74f, -5}, 0.5f), 5.65, 0.1);
    // Straight to the side asks for -90 degrees and behind for about -169, both far past the limit
    // of 50. The head must turn a little further for the second and still not reach 50; a plain
    // clamp would give the same angle twice and fail here.
    const float aside = yaw_towards({5, 0.74f, 0}, 1), behind = yaw_towards({1, 0.74f, 5}, 1);
    EXPECT_TRUE(aside < -40 && behind < aside && behind > -50);
}

TEST(Model, LooksTheSameFromAfarWithFewerTriangles) {
    Platform platform;
    Instance game(platform, {.seed = 1, .prints_log = false, .window = Vec2i(160, 90)});
    ASSERT_TRUE(game.window());
    auto& animal = game.root().add_new<Model>("animal");
    animal.set_model(RIG);
    auto& camera = game.root().add_new<Camera>("camera");
    camera.field_of_view = 40;
    camera.set_position({0.8f, 1.2f, -2.9f});
    // Turned back towards the origin: from x = 0.8 and z = -2.9 the way there is (-0.27, 0.96),
    // which is a yaw of PI - 0.27.
    camera.set_rotation(yaw_rotation(float(PI) - 0.27f));
    camera.make_current();
    std::vector<MeshNode*> parts;
    animal.for_each<MeshNode>([&](MeshNode& part) { parts.push_back(&part); });
    for (MeshNode* part : parts) {
        SCOPED_TRACE(part->name());
        // Each part is drawn alone, so that a change in its outline cannot hide behind another
        // part.
        for (MeshNode* other : parts) other->set_visible(other == part);
        const auto draw = [&](const std::shared_ptr<const Mesh>& mesh) {
            part->set_mesh(mesh);
            game.step(0);
            game.step(0);
            return game.window()->picture();
        };
        const auto simple = part->mesh();
        // A copy, because the model's own mesh must keep its far mesh for the drawing it is
        // compared with. With far taken away there is nothing coarser to change to.
        const auto whole = std::make_shared<Mesh>(*simple);
        whole->far = nullptr;
        const Picture far = draw(simple);
        // Read before the second drawing, since the renderer's count stands for what was drawn
        // last.
        const size_t few = game.window()->renderer().count().triangles;
        const Picture near = draw(whole);
        EXPECT_LT(few, game.window()->renderer().count().triangles);
        int filled = 0, other = 0;
        // Goes through the red bytes, four bytes to a pixel, and takes a pixel for filled where
        // red is not 0. This compares outlines, not shades.
        for (size_t i = 0; i < near.pixels().size(); i += 4) {
            const bool is_filled = near.pixels()[i] > 0;
            filled += is_filled;
            other += is_filled != (far.pixels()[i] > 0);
        }
        // Without a least number of filled pixels, two empty pictures would pass. A tenth may
        // differ, and 4 more for the sake of small parts: 200 filled pixels allow 24.
        EXPECT_GT(filled, 20);
        EXPECT_LE(other, filled / 10 + 4);
    }
}

TEST(Stage, DrawsTheNearestThingAndKeepsOtherStagesApart) {
    Platform platform;
    Instance game(platform, {.seed = 1, .prints_log = false, .window = Vec2i(64, 32)});
    ASSERT_TRUE(game.window());
    const auto add_quad = [&](Node& parent, Vec3 place, const Color& color) -> MeshNode& {
        auto& quad = parent.add_new<MeshNode>("quad");
        quad.set_mesh(Mesh::make_screen());
        quad.set_position(place);
        const auto material = std::make_shared<Material>();
        material->shader = "flat";
        material->color = color;
        material->set("glow", 1);
        quad.set_override_material(material);
        return quad;
    };
    const auto camera_in = [](Node& parent) {
        auto& camera = parent.add_new<Camera>("camera");
        camera.set_position({0, 0, 2});
        camera.make_current();
    };
    // Adds up the differences of the three channels, so slight errors of drawing pass, while pure
    // red and pure green are 2 apart.
    const auto is = [](const Picture& picture, Vec2i place, const Color& color) {
        const Color seen = picture.color(place.x, place.y);
        return std::abs(seen.r - color.r) + std::abs(seen.g - color.g) + std::abs(seen.b - color.b) < 0.25f;
    };
    constexpr Color RED{1, 0, 0}, GREEN{0, 1, 0}, BLUE{0, 0, 1};
    camera_in(game.root());
    add_quad(game.root(), {0, 0.4f, 0}, RED);
    // Added after the red quad but further from the camera. Painted simply in the order of adding,
    // it would cover the red; being nine times as large, it fills what the red leaves free.
    add_quad(game.root(), {0, 0, -1}, GREEN).set_scale({9, 9, 1});
    // The stage is now drawn at half the window's size, yet the places below still count in the
    // window's 64 by 32 pixels.
    game.stage().set_picture_size(Vec2i(32, 16));
    game.step(0);
    const Picture picture = game.window()->picture();
    EXPECT_TRUE(is(picture, {32, 9}, RED)); // the upper half
    EXPECT_TRUE(is(picture, {32, 26}, GREEN));

    auto box = std::make_unique<StageBox>();
    auto& view = box->add_new<StageView>("view");
    add_quad(view, {0, 0, 0}, BLUE);
    view.add_new<Camera>("camera").set_position({0, 0, 0.5f});
    box->set_size({8, 8});
    // The layer takes the box over, so everything is put into it before; box must not be used from
    // here on.
    game.root().add_new<ControlLayer>("layer").add(std::move(box));
    game.step(0);
    // The box covers the corner with its 8 by 8 pixels and shows its own stage there, while the
    // game's stage goes on showing red through its own camera.
    EXPECT_TRUE(is(game.window()->picture(), {4, 4}, BLUE));
    EXPECT_TRUE(is(game.window()->picture(), {32, 9}, RED));
    EXPECT_EQ(game.log().count(LogLevel::ERROR), 0u);
}

// Hides the world.
struct Curtain : Layer {
    // The texture is ready before the body adds the layer, and the destructor removes the layer
    // before the texture goes. The window must outlive the curtain, which keeps a reference to it.
    explicit Curtain(Window& window) : _window(window), _picture(window, Vec2i(1)) {
        window.add_layer(*this);
    }
    ~Curtain() override { _window.remove_layer(*this); }
    // One pixel is enough for a picture, as hides_all is what tells the window that nothing
    // beneath can be seen.
    Result draw(Window&) override { return {.picture = &_picture, .hides_all = true}; }

private:
    Window& _window;
    Texture _picture;
};

// A beach with a post and a lamp on it.
struct Beach {
    struct Light {
        float lamp, rain, fog;
    };
    // The nodes belong to the game's tree, so the plain pointers hold as long as game does. set()
    // comes last because it writes through lamp and air.
    explicit Beach(Platform& platform, const Light& light)
        : game(platform, {.seed = 1, .prints_log = false, .window = Vec2i(64, 36)}) {
        auto& camera = game.root().add_new<Camera>("camera");
        camera.set_position({0, 1, 5});
        camera.make_current();
        game.root().add_new<MeshNode>("sand").set_mesh(Mesh::make_plane({20, 20}));
        post = &game.root().add_new<MeshNode>("post");
        post->set_mesh(Mesh::make_box({0.5f, 3, 0.5f}));
        lamp = &game.root().add_new<Lamp>("lamp");
        lamp->set_position({1, 1, 2});
        air = &game.root().add_new<EnvironmentNode>("air");
        air->environment->ambient_color = {0.5f, 0.5f, 0.5f};
        set(light);
    }
    // Changes values only; the next look() draws with them.
    void set(const Light& light) {
        lamp->energy = light.lamp;
        air->environment->rain = light.rain;
        air->environment->fog_aerial_perspective = light.fog;
    }
    Picture look() {
        game.step(0);
        return game.window()->picture();
    }

    Instance game;
    MeshNode* post;
    Lamp* lamp;
    EnvironmentNode* air;
};

// Shaders take long to make, so they come one after the other.
TEST(Stage, TakesOnANewLightInAFewPicturesAndLosesNothingMeanwhile) {
    constexpr Beach::Light DAY{0, 0, 0};
    Platform platform;
    for (const Beach::Light& light : {Beach::Light{1, 0, 0}, {0, 1, 0}, {0, 0, 0.95f}, {1, 1, 0}}) {
        // Drawn by a beach that has had this light from the start. It is a temporary, closed
        // before the next beach opens.
        const Picture wanted = Beach(platform, light).look();
        Beach beach(platform, DAY);
        const Picture by_day = beach.look();
        EXPECT_NE(by_day.pixels(), wanted.pixels());
        {
            // The curtain goes at the end of the block, so the next look() sees the beach again.
            // It must then be exactly as it was by day, whatever was tried meanwhile.
            Curtain curtain(*beach.game.window()); // behind which other lights are tried
            for (int i = 0; i < 3; ++i) beach.look();
        }
        EXPECT_EQ(beach.look().pixels(), by_day.pixels());
        beach.set(light);
        // The first picture after the change need not have the new light yet, but the post in its
        // middle must not be missing or black.
        const Color post = beach.look().color(32, 17);
        EXPECT_GT(post.r + post.g + post.b, 0.3f);
        // With the look() before and the one after, six pictures are allowed for arriving at
        // exactly what the other beach showed.
        for (int i = 0; i < 4; ++i) beach.look();
        EXPECT_EQ(beach.look().pixels(), wanted.pixels());
        EXPECT_EQ(beach.game.log().count(LogLevel::ERROR), 0u);
    }
}

// Whatever would hide somebody from his camera.
TEST(Stage, WhatIsLookedThroughLosesItsGlowButNotItsShadow) {
    Platform platform;
    Beach beach(platform, {1, 0, 0});
    auto& sun = beach.game.root().add_new<Sun>("sun");
    sun.shadow_radius = 10;
    // Ends at -0.7 each time, so pictures taken through it have the sun in the same place and can
    // be compared byte by byte.
    const auto look = [&] {
        for (const float angle : {-0.9f, -0.7f}) { // so that all shadows are drawn again
            sun.set_rotation(glm::angleAxis(angle, Vec3(1, 0, 0)));
            beach.game.step(0);
        }
        return beach.game.window()->picture().pixels();
    };
    for (int i = 0; i < 3; ++i) look(); // until all its shaders are there
    beach.post->set_transparency(1);
    const auto with_shadow = look();
    beach.post->keeps_shadow = false; // as a house
    // The post is shown once more and then faded with keeps_shadow off. beach.look() leaves the
    // sun where it is, so the fading alone has to take the old shadow away.
    beach.post->set_transparency(0);
    look();
    beach.post->set_transparency(1);
    const auto gone = beach.look().pixels();
    EXPECT_NE(gone, with_shadow);
    beach.post->keeps_shadow = true;
    EXPECT_EQ(look(), with_shadow);
    // Hidden altogether, the post casts no shadow even with keeps_shadow on, which sets this
    // picture apart from the faded one.
    beach.post->set_visible(false);
    const auto with_glow = look();
    EXPECT_NE(with_glow, with_shadow);
    beach.lamp->transparency = 1;
    const auto without_glow = look();
    EXPECT_NE(without_glow, with_glow);
    // At transparency 1 nothing may be left of the lamp's halo, so setting halo to 0 as well must
    // not change a pixel.
    beach.lamp->halo = 0;
    EXPECT_EQ(look(), without_glow);
}

} // namespace
