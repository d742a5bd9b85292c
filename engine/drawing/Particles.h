#pragma once

#include <vector>

#include "engine/core/Random.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Mesh.h"
#include "engine/drawing/Visual.h"

// Small boxes that fly off and vanish, such as rain. They live in the world: those under way go on where they
// were when the node moves.
class Particles : public Visual {
public:
    static void describe(Fields& fields);
    Particles() { set_frame_enabled(true); }

    int amount = 100;        // how many live at once when all are emitted
    double amount_share = 1; // of them
    bool is_emitting = true;
    double life_seconds = 1;
    double steps_per_second = 30;
    Vec3 box_extents{1, 1, 1}; // they begin anywhere in this box, half as large each way
    Vec3 direction{0, -1, 0};
    float spread = 0; // how far from the direction they may head, in degrees
    float least_speed = 1, most_speed = 1;
    Vec3 gravity{0, 0, 0};
    Vec3 size{0.05f, 0.05f, 0.05f};
    Color color;
    bool shines = false;                             // by itself, also at night
    Bounds seen_from{{-10, -10, -10}, {10, 10, 10}}; // around the node; elsewhere nothing is drawn
    // How often the same are seen again beside themselves, each way: they fill more of the world.
    int repeats = 0;

protected:
    void on_frame(double seconds) override;
    void draw(Renderer& renderer) override;

private:
    struct Particle {
        Vec3 position, velocity;
        float age;
    };

    void _step(float seconds);
    void _emit();
    // Each box is drawn as a flat strip that faces the eye.
    void _add_strip(const Renderer& renderer, Vec3 place);

    std::vector<Particle> _living;
    Random _random; // of its own: what is only seen leaves the game's chance alone
    std::shared_ptr<Mesh> _mesh = std::make_shared<Mesh>();
    std::shared_ptr<Material> _material = std::make_shared<Material>();
    double _step_time = 0, _owed = 0;
};
