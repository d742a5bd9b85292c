/*
 * Sets the volume of the waves by the listener's horizontal distance to the coast. configure turns
 * the triangle edges of a mesh into flat segments once; set_active starts or stops the sound, and
 * on_frame measures at intervals and eases the volume towards the result. configure belongs before
 * set_active(true), which otherwise finds no coast and begins silent.
 */
#include "game/world/ShorelineAmbience.h"

#include <set>

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/drawing/MeshNode.h"
#include "engine/sound/SoundPlayer.h"

namespace {
constexpr float SILENT = -80;
}

void ShorelineAmbience::describe(Fields& fields) {
    Node::describe(fields);
    fields.add("near_distance", &ShorelineAmbience::near_distance);
    fields.add("far_distance", &ShorelineAmbience::far_distance);
    fields.add("near_volume_db", &ShorelineAmbience::near_volume_db);
    fields.add("far_volume_db", &ShorelineAmbience::far_volume_db);
    fields.add("distance_update_interval", &ShorelineAmbience::distance_update_interval);
    fields.add("volume_smoothing_speed", &ShorelineAmbience::volume_smoothing_speed);
}

void ShorelineAmbience::on_ready() {
    _waves = find<SoundPlayer>("WavesAudio");
    if (!_waves) return;
    if (_waves->sound() && _waves->sound()->is_wav) _waves->loops = true;
    _waves->set_volume_db(SILENT);
}

std::vector<ShorelineAmbience::Segment> ShorelineAmbience::coastline_segments(const MeshNode* shoreline) {
    std::vector<Segment> result;
    if (!shoreline || !shoreline->mesh()) return result;
    const Transform place = shoreline->world_transform();
    std::set<std::array<int64_t, 4>> known; // neighbouring triangles share their edges
    const auto offer = [&](Vec2 from, Vec2 to) {
        // This is the squared length, so edges up to 0.001 long are dropped, among them upright
        // ones, which shrink to a point when seen from above.
        if (glm::dot(to - from, to - from) <= 0.000001f) return;
        // Both directions of an edge must give the same key: (3, 1) to (0, 5) and its reverse both
        // become (0, 5), (3, 1). Where x is nearly equal y decides, so that a tiny difference in x
        // can't turn the order round.
        const bool is_x_equal = std::abs(from.x - to.x) < 1e-5f * std::max(1.0f, std::abs(from.x));
        const bool is_swapped = is_x_equal ? from.y > to.y : from.x > to.x;
        const Vec2 first = is_swapped ? to : from, second = is_swapped ? from : to;
        // Corners are compared in steps of 0.0001, because shared ones may differ slightly after
        // the transform.
        const auto place_of = [](float value) { return round_to_integer(double(value) * 10000); };
        if (known.insert({place_of(first.x), place_of(first.y), place_of(second.x), place_of(second.y)})
                .second)
            result.push_back({from, to});
    };
    for (const Surface& surface : shoreline->mesh()->surfaces)
        for (size_t i = 0; i + 2 < surface.indices.size(); i += 3) {
            Vec2 corners[3];
            for (size_t corner = 0; corner < 3; ++corner) {
                const Vec3 point = place.to_world(surface.vertices[surface.indices[i + corner]].position);
                corners[corner] = {point.x, point.z};
            }
            for (size_t corner = 0; corner < 3; ++corner) offer(corners[corner], corners[(corner + 1) % 3]);
        }
    return result;
}

float ShorelineAmbience::distance_to_segments(Vec2 place, const std::vector<Segment>& segments) {
    float best = INFINITY;
    for (const auto& [from, to] : segments) {
        const Vec2 way = to - from;
        // Squared, as the projection below needs it. For a segment from (0, 0) to (4, 0) and a
        // place at (1, 3), part is 4 / 16 = 0.25, the nearest point (1, 0) and the distance 3.
        // Clamping keeps that point between the ends.
        const float length = glm::dot(way, way);
        const float part = length > 0 ? std::clamp(glm::dot(place - from, way) / length, 0.0f, 1.0f) : 0;
        best = std::min(best, glm::distance(place, from + way * part));
    }
    return best;
}

void ShorelineAmbience::configure(Node3D* listener, const MeshNode* shoreline) {
    _listener = listener;
    // The segments are in world coordinates, so a shoreline that moves later has to be configured
    // again.
    _coast = coastline_segments(shoreline);
    _countdown = 0;
    if (_coast.empty()) instance().log().warning("Saltwater shoreline ambience has no coastline geometry.");
}

float ShorelineAmbience::_volume_here() const {
    if (!_listener || _coast.empty()) return SILENT;
    const Vec3 here = _listener->world_position();
    const float distance = distance_to_segments({here.x, here.z}, _coast);
    // By default a distance of 13 lies halfway between 2 and 24, which gives -8.5 dB. The maximum
    // keeps the two limits apart even if far_distance isn't greater than near_distance, since
    // smoothstep divides by their difference.
    return glm::mix(near_volume_db, far_volume_db,
                    glm::smoothstep(near_distance, std::max(near_distance + 0.01f, far_distance), distance));
}

void ShorelineAmbience::set_active(bool active) {
    set_frame_enabled(active);
    if (!_waves) return;
    if (!active) {
        _waves->stop();
        return _waves->set_volume_db(SILENT);
    }
    _countdown = 0;
    _target_volume = _volume_here();
    // Set directly, so that the surf begins at the right loudness and doesn't swell up from
    // silence.
    _waves->set_volume_db(_target_volume);
    if (!_waves->is_playing()) _waves->play();
}

void ShorelineAmbience::on_frame(double seconds) {
    _countdown -= seconds;
    if (_countdown <= 0) {
        _countdown = distance_update_interval;
        _target_volume = _volume_here();
    }
    if (!_waves) return;
    const float volume = _waves->volume_db();
    // The exponential makes the easing independent of the frame rate: at speed 4, one step of 0.1
    // seconds covers about 33 percent of the gap, and two of 0.05 seconds cover the same.
    _waves->set_volume_db(volume +
                          (_target_volume - volume) * float(1 - std::exp(-volume_smoothing_speed * seconds)));
}
