/*
 * Makes flames and lamp flicker together, each picture worked out from the clock alone, and scales
 * the lamp from the values it had at the start.
 */
#include "game/world/Campfire.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Lamp.h"

void Campfire::on_ready() {
    _flames = &require_at<Node3D>("flames");
    _light = &require_at<Lamp>("light_1");
    _radius = _light->radius;
    _halo = _light->halo;
    set_frame_enabled(true);
}

void Campfire::on_frame(double) {
    constexpr double PICTURES_A_SECOND = 7; // as if drawn by hand
    const double picture = std::floor(instance().clock().seconds() * PICTURES_A_SECOND);
    // The fraction of picture times step, from 0 up to 1. Picture 2 with 0.8541 gives 0.7082, so
    // the height becomes about 1.08.
    const auto chance = [&](double step) { return float(std::fmod(picture * step, 1)); };
    const float height = 0.8f + 0.4f * chance(0.8541);
    _flames->set_yaw(chance(0.3820) * float(2 * PI));
    _flames->set_scale({1, height, 1});
    _light->radius = _radius * (0.85f + 0.15f * height);
    _light->halo = _halo * (0.6f + 0.4f * height);
}
