/*
 * Moves particles in fixed steps and draws them as one mesh. on_frame() saves up time and spends
 * it in _step(), which ages, moves, removes and emits. The time left over stays in _step_time, and
 * draw() uses it to push each particle on a little, so that movement looks smooth between steps.
 * Positions are in the world's space from _emit() on.
 */
#include "engine/drawing/Particles.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"

// seen_from is not among them and can only be set from code.
void Particles::describe(Fields& fields) {
    Visual::describe(fields);
    fields.add("amount", &Particles::amount);
    fields.add("amount_share", &Particles::amount_share);
    fields.add("emitting", &Particles::is_emitting);
    fields.add("life_seconds", &Particles::life_seconds);
    fields.add("box_extents", &Particles::box_extents);
    fields.add("direction", &Particles::direction);
    fields.add("spread", &Particles::spread);
    fields.add("least_speed", &Particles::least_speed);
    fields.add("most_speed", &Particles::most_speed);
    fields.add("gravity", &Particles::gravity);
    fields.add("size", &Particles::size);
    fields.add("color", &Particles::color);
    fields.add("shines", &Particles::shines);
    fields.add("repeats", &Particles::repeats);
}

void Particles::on_frame(double seconds) {
    if (!is_emitting && _living.empty()) return;
    const double step = 1 / steps_per_second;
    // After a long pause at most one life is caught up, as older particles would be gone anyway.
    _step_time += std::min(seconds, life_seconds);
    for (; _step_time >= step; _step_time -= step) _step(float(step));
}

void Particles::_step(float seconds) {
    for (Particle& particle : _living) {
        particle.age += seconds;
        particle.velocity += gravity * seconds;
        particle.position += particle.velocity * seconds;
    }
    // Before emitting, so that new ones start at age 0 and are first moved in the next step.
    std::erase_if(_living, [&](const Particle& particle) { return particle.age >= life_seconds; });
    if (!is_emitting) return;
    // With 100 particles, a life of 1 second and 30 steps this adds 3.33: three are emitted and
    // 0.33 waits for the next step.
    _owed += amount * amount_share * double(seconds) / life_seconds;
    for (; _owed >= 1; --_owed) _emit();
}

void Particles::_emit() {
    const auto anywhere = [&] { return float(_random.real(-1, 1)); };
    const Vec3 place = Vec3(anywhere(), anywhere(), anywhere()) * box_extents;
    // The direction must not be zero, as it could not be normalized.
    const Vec3 ahead = glm::normalize(direction);
    // Any axis across the direction will do. UP fails when the direction is nearly upright, as by
    // default, so X takes its place there.
    const Vec3 side = glm::normalize(glm::cross(ahead, std::abs(ahead.y) > 0.9f ? Vec3(1, 0, 0) : UP));
    // The right turn acts first: it tilts away by up to `spread`, then the other spins that around
    // the direction, which gives a cone.
    const Quat turn = glm::angleAxis(float(_random.real(0, 2 * PI)), ahead) *
                      glm::angleAxis(glm::radians(float(_random.real(0, spread))), side);
    _living.push_back(
        {world_transform().to_world(place), turn * ahead * float(_random.real(least_speed, most_speed)), 0});
}

void Particles::draw(Renderer& renderer) {
    const Vec3 middle = drawn_world_transform().position;
    const float late = float(_step_time);
    _mesh->surfaces.resize(1);
    _mesh->surfaces[0].vertices.clear();
    _mesh->surfaces[0].indices.clear();
    for (const Particle& particle : _living) {
        const Vec3 place = particle.position + particle.velocity * late, from_middle = place - middle;
        if (glm::any(glm::lessThan(from_middle, seen_from.least)) ||
            glm::any(glm::greaterThan(from_middle, seen_from.most)))
            continue;
        // With repeats = 1 each is drawn 3 x 3 times, two extents apart, so that the boxes adjoin.
        for (int x = -repeats; x <= repeats; ++x)
            for (int z = -repeats; z <= repeats; ++z)
                _add_strip(renderer, place + Vec3(x, 0, z) * box_extents * 2.0f);
    }
    if (_mesh->surfaces[0].vertices.empty()) return;
    _mesh->changed();
    _material->shader = "flat";
    _material->color = color;
    _material->set("glow", shines ? 1.0f : 0.0f);
    _material->is_see_through = _material->is_two_sided = true;
    // Drawn without the node's transform, since the vertices are already in the world.
    renderer.draw_mesh(_mesh, _material, {}, {transparency()});
}

void Particles::_add_strip(const Renderer& renderer, Vec3 place) {
    constexpr float NEAREST = 1.5f; // a drop before one's nose would be a bar across the picture
    constexpr float FAINTEST = 0.4f;
    // Seen from straight above or below, the cross product with UP is zero; the tiny x added to it
    // keeps normalize() from dividing by zero.
    const Vec3 to_eye = renderer.eye() - place;
    const float far = glm::length(to_eye), pixel = renderer.pixel_size(far);
    if (far < NEAREST || !renderer.sees(place, size.y)) return;
    // At least one pixel wide, and instead of thinner the fainter.
    const Vec3 side =
        glm::normalize(glm::cross(UP, to_eye) + Vec3(1e-6f, 0, 0)) * std::max(size.x, pixel) * 0.5f;
    const Vec3 up(0, size.y * 0.5f, 0);
    // A strip half a pixel wide is drawn one pixel wide with alpha 127; FAINTEST stops this at
    // about 102.
    const uint8_t alpha = uint8_t(255 * std::clamp(size.x / pixel, FAINTEST, 1.0f));
    Surface& surface = _mesh->surfaces[0];
    const uint32_t first = uint32_t(surface.vertices.size());
    for (const Vec3& corner : {place - side - up, place + side - up, place + side + up, place - side + up})
        surface.vertices.push_back({.position = corner, .color = {255, 255, 255, alpha}});
    for (const uint32_t corner : {0, 1, 2, 0, 2, 3}) surface.indices.push_back(first + corner);
}
