/*
 * Keeps the latest places by record number and measures how far the host's view lies from the path
 * through them. Measuring changes nothing; shifting and leaping keep the path in line once the
 * avatar has been moved.
 */
#include "game/player/PredictedPath.h"

#include "game/player/MovementInput.h"

void PredictedPath::add(int64_t sequence, const Vec3& place) {
    constexpr size_t MOST_STEPS = 300; // ten seconds
    _steps.push_back({sequence, place});
    if (_steps.size() > MOST_STEPS) _steps.pop_front();
}

std::optional<Vec3> PredictedPath::error(int64_t acknowledged, const Vec3& seen,
                                         const Vec3& place_now) const {
    constexpr int64_t MOST_AHEAD = MovementInput::MOST_MISSED; // the host walks on until it hears the next
    if (acknowledged < _first_after_leap) return std::nullopt;
    std::optional<Vec3> least;
    for (size_t i = 0; i < _steps.size(); ++i) {
        if (_steps[i].sequence < acknowledged || _steps[i].sequence > acknowledged + MOST_AHEAD) continue;
        const Vec3 from = _steps[i].place,
                   way = (i + 1 < _steps.size() ? _steps[i + 1].place : place_now) - from;
        // The nearest point on the stretch: from x 0 to 4, a place seen at x 1 gives 4 / 16 =
        // 0.25. A stretch without length counts as its start.
        const float length = glm::dot(way, way), at = length > 0 ? glm::dot(seen - from, way) / length : 0;
        const Vec3 error = seen - (from + way * std::clamp(at, 0.0f, 1.0f));
        if (!least || glm::length(error) < glm::length(*least)) least = error;
    }
    return least ? least : seen - place_now;
}

void PredictedPath::shift(const Vec3& by) {
    for (Step& step : _steps) step.place += by;
}

void PredictedPath::leap(const Vec3& place) {
    if (_steps.empty()) return;
    // If the last record was 40, answers up to 40 tell of the time before the leap, and 41 is the
    // first that counts.
    _first_after_leap = _steps.back().sequence + 1;
    _steps = {{_first_after_leap, place}};
}
