#pragma once

#include <array>

#include "engine/core/Node.h"

class MeshNode;
class Node3D;
class SoundPlayer;

// The surf, louder the closer somebody stands to the coast of the sea.
class ShorelineAmbience : public Node {
public:
    using Segment = std::array<Vec2, 2>;

    static void describe(Fields& fields);

    float near_distance = 2, far_distance = 24; // loudest up to the one, quietest from the other on
    float near_volume_db = 1, far_volume_db = -18;
    double distance_update_interval = 0.2; // seconds
    double volume_smoothing_speed = 4;     // per second

    // Whose place counts, and the foam along the coast, which is read once.
    void configure(Node3D* listener, const MeshNode* shoreline);
    void set_active(bool active);

    // From above. Infinite when there is no coast.
    static float distance_to_segments(Vec2 place, const std::vector<Segment>& segments);
    static std::vector<Segment> coastline_segments(const MeshNode* shoreline);

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    float _volume_here() const;

    SoundPlayer* _waves = nullptr;
    Ref<Node3D> _listener;
    std::vector<Segment> _coast;
    double _countdown = 0;
    float _target_volume = -80;
};
