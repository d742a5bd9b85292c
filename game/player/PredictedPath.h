#pragma once

#include <deque>
#include <optional>

#include "engine/core/Math.h"

// Where this machine's avatar was whenever its player's steering was sent to the host. What the host then
// tells of the avatar is as old as the way there and back, and only comparable with where it was at that
// time.
class PredictedPath {
public:
    void add(int64_t sequence, const Vec3& place);
    // From where the avatar was to where the host saw it after acting on that record. Nothing when the host
    // didn't yet know of the last leap.
    std::optional<Vec3> error(int64_t acknowledged, const Vec3& seen, const Vec3& place_now) const;
    // The avatar was put right, and with it everything that is still under way.
    void shift(const Vec3& by);
    // The avatar was put somewhere else.
    void leap(const Vec3& place);

private:
    struct Step {
        int64_t sequence;
        Vec3 place;
    };
    std::deque<Step> _steps;
    int64_t _first_after_leap = 0;
};
