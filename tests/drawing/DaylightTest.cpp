/*
 * Goes through a sunny day in steps of 0.02 hours and checks the light that casts shadows. At each
 * hour WorldLook sets the air and the sun, and Daylight is made anew from both. The direction is
 * compared with that of the step before, and the time without shadows is added up.
 */
#include "engine/drawing/Daylight.h"

#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Sun.h"
#include "game/world/WorldLook.h"
#include "tests/TestGame.h"

namespace {

TEST(Daylight, ShadowsTurnSlowlyAndEndSomewhere) {
    constexpr double STEP = 0.02; // hours
    TestGame game;
    auto& sun = game.root().add_new<Sun>("sun");
    sun.shadow_radius = 10;
    Environment air;
    air.sky = std::make_shared<Environment::Sky>();
    air.sky->material = std::make_shared<Material>();
    std::optional<Vec3> before;
    double without_shadows = 0;
    for (double hour = 0; hour < 24; hour += STEP) {
        const WorldLook look(hour, WorldWeatherService::SUNNY, WorldWeatherService::SUNNY, 1);
        look.apply(air, sun);
        const Daylight light(air, &sun);
        if (!light.has_shadows()) {
            // After a gap the light may come from elsewhere, so the comparison starts afresh.
            before.reset();
            without_shadows += STEP;
            continue;
        }
        // For a direction of length 1 this is about 5 degrees above the horizon, which keeps
        // shadows from growing endlessly long.
        EXPECT_GT(light.to_beam().y, 0.09f) << hour;
        // Allows a turn of about 0.8 degrees per step. Without an earlier direction the light is
        // compared with itself.
        EXPECT_GT(glm::dot(before.value_or(light.to_beam()), light.to_beam()), 0.9999f) << hour;
        before = light.to_beam();
    }
    EXPECT_LT(without_shadows, 0.3); // while the sun hands over to the moon, and back
}

} // namespace
