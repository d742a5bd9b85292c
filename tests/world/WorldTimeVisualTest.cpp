/*
 * Puts a clock, weather, an environment, a sun and an animal into a small game and checks what the
 * visual controller makes of them: sky, light, water, fog and rain. Hours show at once when the
 * clock is synchronized, while a change of weather blends over ten seconds of frames. Setup is
 * left to each test, because one of them breaks the environment first. The last test covers the
 * coarse picture shown during play.
 */
#include "tests/TestGame.h"

#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Particles.h"
#include "engine/drawing/Stage.h"
#include "engine/drawing/Sun.h"
#include "game/world/WorldPixelationPostprocess.h"
#include "game/world/WorldTimeVisualController.h"

namespace {

using Weather = WorldWeatherService;

// The nodes are members with initializers, so they exist before the constructor body fills in the
// sky; look isn't set up until a test calls setup.
struct Island : TestGame {
    Island() {
        node.environment->sky = std::make_shared<Environment::Sky>();
        node.environment->sky->material = instance.own<Material>("world/environment/kelpmoor_sky");
    }
    void setup() { look.setup(&clock, &node, &sun, &weather, &animal); }
    const Environment& air() { return *node.environment; }
    Vec4 sky(const char* name) { return air().sky->material->get(name); }
    const Material& water(std::string_view path) { return *instance.own<Material>(path); }

    WorldTimeService& clock = root().add_new<WorldTimeService>("clock");
    WorldWeatherService& weather = root().add_new<WorldWeatherService>("weather");
    EnvironmentNode& node = root().add_new<EnvironmentNode>("environment");
    Sun& sun = root().add_new<Sun>("sun");
    Node3D& animal = root().add_new<Node3D>("animal");
    WorldTimeVisualController& look = root().add_new<WorldTimeVisualController>("look");
};

TEST(WorldTimeVisual, FollowsTheHour) {
    Island island;
    const std::shared_ptr<Environment> authored = island.node.environment;
    island.setup();
    EXPECT_NE(island.node.environment, authored); // the scene's own stays as it was
    // Full day, full night and the middle of dusk. At 20 o'clock the sun is on the horizon and the
    // values are halfway: ambient (1.08 + 0.66) / 2 = 0.87 and water (1 + 0.34) / 2 = 0.67.
    const struct {
        double hour;
        float sun_visibility, moon_visibility, sun_height, ambient_energy, water_brightness;
    } cases[] = {{12, 1, 0, 0.8660254f, 1.08f, 1},
                 {0, 0, 1, -0.8660254f, 0.66f, 0.34f},
                 {20, 0.5f, 0.5f, 0, 0.87f, 0.67f}};
    for (const auto& expected : cases) {
        island.clock.synchronize_time(expected.hour);
        EXPECT_NEAR(island.sky("sun_visibility").x, expected.sun_visibility, 1e-5) << expected.hour;
        EXPECT_NEAR(island.sky("moon_visibility").x, expected.moon_visibility, 1e-5) << expected.hour;
        const Vec3 to_sun(island.sky("sun_direction"));
        EXPECT_NEAR(to_sun.y, expected.sun_height, 1e-5) << expected.hour;
        EXPECT_EQ(Vec3(island.sky("moon_direction")), -to_sun);
        // The sun node looks the way its light travels, so its forward is opposite to the
        // direction towards the sun, at night too.
        EXPECT_LT(glm::distance(island.sun.world_transform().forward(), -to_sun), 1e-5f) << expected.hour;
        EXPECT_NEAR(island.air().ambient_energy, expected.ambient_energy, 1e-5) << expected.hour;
        for (const auto path : {WorldTimeVisualController::SALT_WATER_MATERIAL,
                                WorldTimeVisualController::FRESH_WATER_MATERIAL})
            EXPECT_NEAR(island.water(path).get("environment_brightness").x, expected.water_brightness, 1e-5)
                << expected.hour;
    }
    EXPECT_LT(glm::distance(island.sky("sky_horizon_color"), Vec4(0.96f, 0.48f, 0.22f, 1)), 1e-5f); // sunset
}

TEST(WorldTimeVisual, BlendsFromOneWeatherIntoTheNext) {
    Island island;
    island.setup();
    const auto* rain = island.look.at<Particles>("LocalRain");
    const auto wait = [&](double seconds) {
        // Ten steps of 0.1 leave a tiny rest above zero; the margin of 0.001 keeps that from
        // adding an eleventh.
        for (; seconds > 0.001; seconds -= 0.1) island.step(0.1);
    };
    wait(1);
    EXPECT_FALSE(rain->is_emitting);
    island.weather.apply_authoritative_snapshot(Weather::RAINY, 300);
    wait(5);
    EXPECT_NEAR(rain->amount_share, 0.5, 0.02);
    EXPECT_TRUE(rain->is_emitting);
    island.weather.weather_changed.emit(Weather::RAINY, 200); // said again: it goes on
    // One more second makes 0.6; a blend begun anew by the repeated signal would not.
    wait(1);
    EXPECT_NEAR(rain->amount_share, 0.6, 0.02);
    island.weather.apply_authoritative_snapshot(Weather::FOGGY, 300);
    // Fog takes over at 0.6 of the rain, yet the new blend starts at 1 and loses 0.01 in this
    // tenth of a second.
    wait(0.1);
    EXPECT_NEAR(rain->amount_share, 0.99, 0.02); // from full rain, not from what fell just then
    wait(10);
    EXPECT_FALSE(rain->is_emitting);
    EXPECT_NEAR(island.air().fog_begin, 3, 1e-4);
    EXPECT_NEAR(island.air().fog_end, 28, 1e-4);
    // Nobody brings his own weather along.
    for (const auto weather : {Weather::FOGGY, Weather::SUNNY, Weather::FOGGY, Weather::RAINY}) {
        // The first snapshot after joining a session applies at once, without the ten seconds,
        // whatever the last host had; the exact share of 1 or 0 shows it.
        island.weather.begin_remote_session();
        wait(0.2);
        island.weather.apply_authoritative_snapshot(weather, 300);
        wait(0.1);
        EXPECT_EQ(island.air().fog_end < 29, weather == Weather::FOGGY) << weather;
        EXPECT_EQ(rain->amount_share, weather == Weather::RAINY);
    }
    island.weather.begin_authoritative_session(1);
    wait(0.1);
    EXPECT_EQ(rain->amount_share, 0);
}

TEST(WorldTimeVisual, StaysOffWithoutASky) {
    const struct {
        std::function<void(Island&)> damage;
        const char* error;
    } cases[] = {
        {[](Island& island) { island.node.environment = nullptr; },
         "World time visuals require an environment and sun."},
        {[](Island& island) { island.node.environment->sky = nullptr; },
         "World time visuals could not duplicate the world environment."},
        {[](Island& island) { island.node.environment->sky->material = nullptr; },
         "World time visuals require a sky material."},
        {[](Island& island) { island.node.environment->sky->material = std::make_shared<Material>(); },
         "World time visuals require the Kelpmoor sky material."},
    };
    for (const auto& [damage, error] : cases) {
        Island island;
        // The damage comes before setup, which must log the reason and leave without children of
        // its own or a listener on the weather.
        damage(island);
        island.setup();
        EXPECT_TRUE(island.instance.log().has(LogLevel::ERROR, error)) << error;
        EXPECT_EQ(island.look.child_count(), 0u);
        EXPECT_EQ(island.weather.weather_changed.listener_count(), 0u);
    }
}

TEST(WorldPixelation, DrawsTheWorldCoarselyWhileSomebodyPlays) {
    TestGame game;
    auto& pixels = game.root().add_new<WorldPixelationPostprocess>("pixels");
    const auto* grid = pixels.at<ScreenGrid>("ScreenGrid");
    EXPECT_FALSE(grid->is_visible());
    pixels.set_gameplay_active(true);
    EXPECT_TRUE(grid->is_visible());
    EXPECT_EQ(game.instance.stage().picture_size(), Vec2i(640, 360));
    pixels.set_pixel_size(9);
    EXPECT_EQ(grid->logical_grid_size(), Vec2(171, 96));
    // Size 0 switches the grid off although play goes on, and the full picture size returns.
    pixels.set_pixel_size(0);
    EXPECT_FALSE(grid->is_visible());
    EXPECT_EQ(game.instance.stage().picture_size(), Vec2i(1280, 720));
}

} // namespace
