#pragma once

#include "engine/drawing/MeshNode.h"

class Clock;

// Water that rises and falls on a slow swell, with what is below it in the scene. Bobbers and aim markers
// ride it.
class WaterSurfaceMotion : public MeshNode {
public:
    static constexpr double DEFAULT_AMPLITUDE = 0.055; // metres
    static constexpr double DEFAULT_CYCLE_SECONDS = 7.0;
    static constexpr double DEFAULT_SECONDARY_SWELL = 0.18; // share of the swell that comes twice a cycle
    static constexpr double DEFAULT_PHASE_OFFSET = 0.0;     // radians

    static void describe(Fields& fields);

    double amplitude = DEFAULT_AMPLITUDE, cycle_seconds = DEFAULT_CYCLE_SECONDS;
    double secondary_swell = DEFAULT_SECONDARY_SWELL, phase_offset = DEFAULT_PHASE_OFFSET;

    // How far the surface stands above its rest at a time, in metres.
    static double calculate_height_offset(double time_seconds, double motion_amplitude,
                                          double motion_cycle_seconds, double motion_secondary_swell,
                                          double motion_phase_offset);
    // The same for now, with the default swell.
    static double get_default_height_offset(const Clock& clock);

protected:
    void on_enter() override;
    void on_frame(double seconds) override;

private:
    float _base_height = 0;
};
