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

    Color fog_color;
    float fog_energy = 1, fog_aerial_perspective = 0, fog_sky_affect = 0;
    float fog_curve = 1, fog_begin = 10, fog_end = 100;

    float brightness = 1, saturation = 1;
};

// Gives the stage that it stands on its sky, its ambient light and its fog.
class EnvironmentNode : public Node {
public:
    static void describe(Fields& fields); // sky = world/environment/kelpmoor_sky

    std::shared_ptr<Environment> environment = std::make_shared<Environment>();

protected:
    void on_enter() override;
    void on_leave() override;

private:
    std::string _sky;
};

// Shines along its -Z from far away. Things within the radius around the node throw shadows; 0 for none.
class Sun : public Node3D {
public:
    static void describe(Fields& fields);

    Color color;
    float energy = 1;
    float shadow_radius = 0;

protected:
    void on_enter() override;
    void on_leave() override;
};

// A small warm light without shadows. It shines as strongly as `energy` says.
class Lamp : public Node3D {
public:
    static void describe(Fields& fields);

    Color color = Color::from_hex("ffb45e");
    float energy = 1, radius = 6.5f;
    float halo = 0.55f; // the radius of the glow around it
    float beam = 0;     // how far it throws the two beams that turn around it

protected:
    void on_enter() override;
    void on_leave() override;
};
