/*
 * Lets the stage's first lamp alone decide, before each particle step, whether sparks are emitted;
 * without lamps there are none.
 */
#include "game/world/NightSparks.h"

#include "engine/drawing/Lamp.h"
#include "engine/drawing/Stage.h"

void NightSparks::on_frame(double seconds) {
    const auto& lamps = Stage::of(*this).lamps;
    is_emitting = !lamps.empty() && lamps.front()->energy > 0.5f;
    Particles::on_frame(seconds);
}
