/*
 * Works out the height of a swell from the time and its settings alone, so whoever asks with the
 * same values gets the same height.
 */
#include "game/world/WaterSurfaceMotion.h"

#include "engine/core/Clock.h"

double WaterSurfaceMotion::calculate_height_offset(double time_seconds, double motion_amplitude,
                                                   double motion_cycle_seconds, double motion_secondary_swell,
                                                   double motion_phase_offset) {
    // The minimum keeps a cycle of 0 from dividing by zero.
    const double cycles = time_seconds / std::max(motion_cycle_seconds, 0.001);
    // Only the fraction of a cycle counts, which keeps the sine exact after hours: 17.5 seconds at
    // 7 a cycle are 2.5 cycles, so the phase is half a turn.
    const double phase = (cycles - std::floor(cycles)) * 2 * PI + motion_phase_offset;
    const double swell = std::sin(phase) + motion_secondary_swell * std::sin(2 * phase + 1.1);
    // Divides by the most both waves could add up to, so with a secondary swell of 0 or more the
    // amplitude is never exceeded.
    return swell / (1 + motion_secondary_swell) * motion_amplitude;
}

double WaterSurfaceMotion::get_default_height_offset(const Clock& clock) {
    return calculate_height_offset(clock.seconds(), DEFAULT_AMPLITUDE, DEFAULT_CYCLE_SECONDS,
                                   DEFAULT_SECONDARY_SWELL, DEFAULT_PHASE_OFFSET);
}
