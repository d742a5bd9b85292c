#pragma once

#include "engine/core/Node3D.h"

// Holds what is below it at its end, behind itself, but never beyond something solid.
class CameraArm : public Node3D {
public:
    CameraArm() { set_frame_enabled(true); }
    static void describe(Fields& fields);

    float length = 5; // as wanted; what is in the way doesn't change it
    // What matters besides the animal, such as its bobber. One sees it from beside the animal, and from as
    // high up as it takes.
    std::optional<Vec3> watched;

protected:
    void on_frame(double seconds) override;

private:
    Vec3 _end(const Transform& place, float tilt) const;
    // Also when its player looks elsewhere.
    bool _sees_watched(const Transform& place, float tilt) const;
    // How much of a way is free, from 0 to 1.
    float _free_part(Vec3 from, Vec3 to) const;
    bool _is_open(Vec3 place) const; // to the sky
    // How much steeper it has to be to look over an edge that is in the way, such as that of a dock from
    // which the animal has just fallen. Nothing when that doesn't help.
    float _wanted_tilt(const Transform& place) const;
    // This end in a moment, if the animal goes on like this: the other one rises before it would be in the
    // ground, or it had to leap out of that.
    Transform _soon(double seconds);
    void _follow_tilt(float wanted, double seconds);
    // Stones and steps lift an animal at once, but not the picture.
    float _height_behind(double seconds);
    // Where it stands when it has stepped aside from there, as far as there is room.
    Vec3 _beside(Vec3 place, double seconds);

    float _lost = 0;                                 // of the length, to what is in the way
    float _height = 0;                               // of this end, as the other one follows it
    float _tilt = 0, _tilt_aim = 0, _tilt_speed = 0; // in radians
    double _seconds_too_steep = 0;
    float _aside = 0, _aside_speed = 0; // as far as it has got
    Transform _before;                  // this end, as it was last drawn
    Vec3 _speed{0};                     // of this end
    float _turn = 0;                    // per second
};
