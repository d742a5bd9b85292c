/*
 * Plays a queue of timed changes: the building calls put tracks into groups, and State::step()
 * plays them as time passes. Groups run one after another and the tracks of a group side by side;
 * time that a group doesn't use flows into the next. A begin or progress callback may stop the
 * animation or end its owner, so step() asks is_over() again after them.
 */
#include "engine/core/Animation.h"

#include "engine/core/Ref.h"

namespace {

// A null handle means the track is tied to no object, as in progress(), wait() and call(), and
// counts as there.
bool is_there(const std::shared_ptr<void>& life) {
    return !life || static_cast<const Tracked::Life*>(life.get())->listening;
}

double ease_in(Curve curve, double part) {
    constexpr double SWING = 1.70158;
    switch (curve) {
    case Curve::SINE_IN:
        return 1 - std::cos(part * PI / 2);
    case Curve::QUADRATIC_IN:
        return part * part;
    case Curve::CUBIC_IN:
        return part * part * part;
    case Curve::BACK_IN:
        // Dips below 0 before it rises: a part of 0.5 gives about -0.09.
        return part * part * ((SWING + 1) * part - SWING);
    default:
        return part;
    }
}

} // namespace

double ease(Curve curve, double part) {
    if (curve == Curve::LINEAR) return part;
    // The others come in threes: in, out, in and out.
    const int index = int(curve) - 1;
    // The first of the three: CUBIC_OUT is 8, so index is 7, 7 / 3 * 3 + 1 is 7, CUBIC_IN, and 7 %
    // 3 is 1, the out form.
    const Curve in = Curve(index / 3 * 3 + 1);
    switch (index % 3) {
    case 0:
        return ease_in(in, part);
    case 1:
        return 1 - ease_in(in, 1 - part);
    default:
        return part < 0.5 ? ease_in(in, part * 2) / 2 : 1 - ease_in(in, 2 - part * 2) / 2;
    }
}

Animation& Animation::_add(Track track) {
    if (!_state) return *this;
    // An also() before the first track has nothing to join, so a group is opened all the same.
    if (!_state->beside || _state->groups.empty()) _state->groups.emplace_back();
    _state->beside = false;
    _state->groups.back().left.push_back(track.seconds);
    _state->groups.back().tracks.push_back(std::move(track));
    return *this;
}

Animation& Animation::progress(double seconds, std::function<void(double)> function, Curve curve) {
    return _add({seconds, curve, nullptr, std::move(function), nullptr});
}

Animation& Animation::wait(double seconds) {
    return _add({seconds, Curve::LINEAR, nullptr, nullptr, nullptr});
}

Animation& Animation::call(std::function<void()> function) {
    return _add({0, Curve::LINEAR, std::move(function), nullptr, nullptr});
}

Animation& Animation::also() {
    if (_state) _state->beside = true;
    return *this;
}

Animation& Animation::finished(std::function<void()> function) {
    if (_state) _state->finished = std::move(function);
    return *this;
}

void Animation::stop() {
    if (_state) _state->stopped = true;
}

bool Animation::is_running() const { return _state && !_state->is_over(); }

bool Animation::State::is_over() const { return stopped || !is_there(owner); }

bool Animation::State::step(double seconds) {
    while (!is_over() && current < groups.size()) {
        Group& group = groups[current];
        double rest = seconds; // what the longest track of the group leaves of this step
        bool is_done = true;
        const bool begins = !std::exchange(group.has_begun, true);
        for (size_t i = 0; i < group.tracks.size(); ++i) {
            // Copies, because a listener may add to this animation or end it.
            const Track track = group.tracks[i];
            // Below 0 marks a track that has ended; 0 is still to play, as for call().
            if (group.left[i] < 0) continue;
            if (begins && track.begin && is_there(track.life)) track.begin();
            if (is_over()) return false;
            const double left = group.left[i] - seconds;
            // A track of 0 seconds always lands on 1 here, which also keeps it from dividing by 0.
            const double part = left <= 0 ? 1 : 1 - left / track.seconds;
            // A step of 0.5 over tracks with 0.2 and 0.3 left exceeds them by 0.3 and 0.2, so 0.2
            // goes on to the next group.
            rest = std::min(rest, std::max(-left, 0.0));
            group.left[i] = left <= 0 ? -1 : left;
            if (left > 0) is_done = false;
            if (track.progress && is_there(track.life))
                track.progress(part >= 1 ? 1 : ease(track.curve, part));
            if (is_over()) return false;
        }
        if (!is_done) return true;
        ++current;
        seconds = rest;
    }
    if (is_over()) return false;
    // Set before the report, so is_running() is already false inside finished() and a further step
    // can't report again.
    stopped = true;
    if (finished) finished();
    return false;
}
