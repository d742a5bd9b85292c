#pragma once

#include <optional>

#include "engine/core/Math.h"
#include "engine/core/Node3D.h"
#include "engine/drawing/Material.h"

// The air of a stage. Colours are as an artist picks them; energies multiply them.
struct Environment {
    struct Sky {
        std::shared_ptr<Material> material;
    };
    std::shared_ptr<Sky> sky;
    float background_energy = 1;

    Color ambient_color;
    std::optional<Color> ambient_above; // for what looks up, when the sky has another colour than the rest
    float ambient_energy = 1;
    float spread_light = 0; // the share that clouds, fog or haze take from the sun and spread all around

    Color fog_color;
    float fog_energy = 1, fog_aerial_perspective = 0;
    float fog_curve = 1, fog_begin = 10, fog_end = 100;

    float brightness = 1, saturation = 1;
    float wind = 1; // moves what grows
    float rain = 0; // the share of it that falls: everything is wet
};

// Gives the stage that it stands on its sky, its ambient light and its fog.
class EnvironmentNode : public Node {
public:
    static void describe(Fields& fields); // sky = world/environment/kelpmoor_sky

    std::shared_ptr<Environment> environment = std::make_shared<Environment>();

protected:
    void on_enter() override;
    void on_leave() override;
};
