/*
 * Checks the volume of two ambience sounds in decibels. The shoreline takes its loudness from the
 * distance between a listener and segments cut from a coast mesh, the rain from the weather last
 * applied and from being active. Both approach a new volume over simulated time, so the tests run
 * the game between a change and its expectation.
 */
#include "engine/drawing/MeshNode.h"
#include "engine/sound/SoundDevice.h"
#include "game/GameClasses.h"
#include "game/world/RainAmbience.h"
#include "game/world/ShorelineAmbience.h"
#include "tests/TestGame.h"

namespace {

TEST(ShorelineAmbience, IsLouderTheCloserTheCoastIs) {
    TestGame game;
    add_game_classes(game.instance.classes());
    auto& coast = game.root().add_new<MeshNode>("coast");
    coast.set_mesh(Mesh::make_plane({2, 200})); // from x = 9 to 11
    coast.set_position({10, 0, 0});
    auto& listener = game.root().add_new<Node3D>("listener");
    auto ambience = std::make_unique<ShorelineAmbience>();
    auto& waves = ambience->add_new<SoundPlayer>("WavesAudio");
    waves.set_sound("audio/ambience/waves");
    auto& surf = game.root().add(std::move(ambience));
    EXPECT_EQ(ShorelineAmbience::coastline_segments(&coast).size(), 5u); // four edges and one diagonal
    surf.configure(&listener, &coast);
    struct Case {
        float x, volume;
    };
    // The edges lie at x = 9 and 11, so 8 is 1 away and gets full volume, while -4 is 13 away and
    // lands halfway between 1 and -18. The height of 50 must not count, or none would be near.
    // Activating sets the volume at once, without a step.
    for (const auto& [x, volume] : {Case{8, 1}, Case{10, 1}, Case{-4, -8.5f}, Case{-40, -18}}) {
        listener.set_position({x, 50, 3});
        surf.set_active(true);
        EXPECT_NEAR(waves.volume_db(), volume, 0.01) << x;
    }
    listener.set_position({9, 0, 0});
    game.step(0.1);
    EXPECT_LT(waves.volume_db(), -10); // not at once
    game.run(3);
    EXPECT_NEAR(waves.volume_db(), 1, 0.1);
    surf.set_active(false);
    EXPECT_FALSE(waves.is_playing());

    surf.configure(&listener, nullptr);
    EXPECT_TRUE(game.instance.log().has(LogLevel::WARNING, "no coastline geometry"));
    surf.set_active(true);
    EXPECT_EQ(waves.volume_db(), -80);
}

TEST(RainAmbience, FollowsTheWeatherWhileSomebodyPlays) {
    TestGame game;
    auto& weather = game.root().add_new<WorldWeatherService>("weather");
    auto& rain = game.root().add_new<RainAmbience>("rain");
    rain.configure(&weather);
    const auto let = [&](WorldWeatherService::Weather what) {
        weather.apply_authoritative_snapshot(what, 600);
    };
    let(WorldWeatherService::RAINY);
    game.run(1);
    EXPECT_FALSE(rain.is_playing()); // the title is quiet
    rain.set_active(true);
    EXPECT_EQ(rain.volume_db(), -60);
    game.run(1.25);
    // Half of a fade of 2.5 seconds: -34 is midway between -60 and -8.
    EXPECT_NEAR(rain.volume_db(), -34, 1.5);
    let(WorldWeatherService::SUNNY); // fades from where it is
    game.run(1.25);
    // Midway between -34 and -60. Had the fade begun at full volume, it would be at -34 now.
    EXPECT_NEAR(rain.volume_db(), -47, 1.5);
    EXPECT_TRUE(rain.is_playing());
    // Together with the 1.25 seconds before, this passes the 2.5 seconds of the fade, after which
    // the player must have stopped.
    game.run(1.4);
    EXPECT_FALSE(rain.is_playing());
    let(WorldWeatherService::RAINY);
    game.run(3);
    EXPECT_NEAR(rain.volume_db(), -8, 0.01);
    EXPECT_FALSE(game.platform.sound().listen(0.1).empty());
    rain.set_active(false);
    EXPECT_FALSE(rain.is_playing());
    EXPECT_EQ(rain.volume_db(), -60);
}

} // namespace
