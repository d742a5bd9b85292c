#pragma once

#include "engine/core/Node3D.h"
#include "engine/physics/Physics.h"

// Holds what is below it at its end, behind itself, but never beyond something solid.
class CameraArm : public Node3D {
public:
    CameraArm() { set_frame_enabled(true); }
    static void describe(Fields& fields);

    float length = 5; // as wanted; what is in the way doesn't change it
    // What matters besides the animal, such as its bobber. One sees it from beside the animal, and from as
    // high up as it takes.
    std::optional<Vec3> watched;
    // Somebody has already looked for a place from which nothing is in the way, and it goes straight there.
    bool is_way_free = false;

    static constexpr float RADIUS = 0.18f; // keeps the corners of the picture out of a wall too
    // Whether something so thick gets through. What thins out before a camera isn't in its way.
    bool is_free(Vec3 from, Vec3 to, float radius = RADIUS) const;

protected:
    void on_frame(double seconds) override;

private:
    Vec3 _end(const Transform& place, float tilt, float aside) const;
    // Also when its player looks elsewhere.
    bool _sees_watched(const Transform& place, float tilt) const;
    // How much of a way is free, from 0 to 1.
    float _free_part(Vec3 from, Vec3 to) const;
    std::optional<Physics::Hit> _obstacle(Vec3 from, Vec3 to, float radius, Physics::Search& search) const;
    // How much steeper it has to be to look over an edge that is in the way, such as that of a dock from
    // which the animal has just fallen. Nothing when that doesn't help.
    float _wanted_tilt(const Transform& place) const;
    void _rise(float wanted, double seconds);
    // Stones and steps lift an animal at once, but not the picture.
    float _height_behind(double seconds);

    float _lost = 0;                    // of the length, to what is in the way
    float _height = 0;                  // of this end, as the other one follows it
    float _tilt = 0, _tilt_speed = 0;   // in radians
    float _aside = 0, _aside_speed = 0; // for each unit of its length
};
