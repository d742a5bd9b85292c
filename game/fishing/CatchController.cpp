/*
 * Runs a fight as a state machine that advance() moves on by the time passed. Reeling raises the
 * progress until a barrier blocks it, clicks wear the barrier down and give way to reeling again,
 * while the chase follows in both states. The fight ends when the progress reaches 1 or the chase
 * catches up. Changes go out as a complete display through _announce(), and _finish() sends the
 * outcome after it.
 */
#include "game/fishing/CatchController.h"

#include "engine/core/Fields.h"

namespace {

constexpr double FAILURE_EPSILON = 0.0001; // so close behind counts as caught up
constexpr double LEAST_AUTO_CLICK_INTERVAL = 0.05;
constexpr double LEAST_BARRIER_SPACING = 0.01;

} // namespace

void CatchController::describe(Fields& fields) {
    fields.add("auto_click_enabled", &CatchController::auto_click_enabled);
    fields.add("auto_click_interval", &CatchController::auto_click_interval);
}

void CatchController::start_authoritative_encounter(const CatchDifficultyProfile* profile, double reel_speed,
                                                    int click_power, uint64_t seed, int fish_quality,
                                                    int fish_rarity, double fish_weight_percentile) {
    // Lends the given seed to the settings for deterministic tests, since start_encounter() takes
    // its seed from there, and puts the old values back afterwards. A later plain start is thus
    // not tied to this seed.
    const bool used_fixed_seed = std::exchange(use_deterministic_test_seed, true);
    const uint64_t fixed_seed = std::exchange(deterministic_test_seed, seed);
    start_encounter(profile, reel_speed, click_power, fish_quality, fish_rarity, fish_weight_percentile);
    use_deterministic_test_seed = used_fixed_seed;
    deterministic_test_seed = fixed_seed;
}

void CatchController::start_encounter(const CatchDifficultyProfile* profile, double reel_speed,
                                      int click_power, int fish_quality, int fish_rarity,
                                      double fish_weight_percentile) {
    // Comes first, even without a profile, so that no barrier or held reel of the last fight
    // remains. It also announces an idle display.
    reset();
    if (!profile) return _finish(ESCAPED, escaped);
    _reel_speed = std::max(reel_speed, 0.0);
    _click_power = std::max(click_power, 1);
    _chase_delay_remaining = CHASE_START_DELAY;
    chase_progress = -CHASE_START_OFFSET;
    encounter_seed = use_deterministic_test_seed ? deterministic_test_seed : secure_random_seed();
    _rng.set_seed(encounter_seed);
    _raise_barriers(*profile, fish_quality, fish_rarity, fish_weight_percentile);
    state = REELING;
    _announce();
}

void CatchController::reset() {
    state = IDLE;
    progress = chase_progress = 0;
    encounter_seed = 0;
    _barriers.clear();
    _active_barrier_index = -1;
    _reel_input_held = false;
    _reel_speed = 0;
    _click_power = 1;
    _chase_delay_remaining = _auto_click_time = 0;
    _announce();
}

// The draws keep their order, so that one seed always raises the same barriers.
void CatchController::_raise_barriers(const CatchDifficultyProfile& profile, int quality, int rarity,
                                      double weight_percentile) {
    // Both ranges come from the profile. If the interval has no length, no barrier fits and the
    // fight is reeling alone.
    const auto [fewest, most] = profile.get_barrier_count_range();
    const auto [start, finish] = profile.get_generation_interval();
    const double spacing = std::max(profile.minimum_barrier_spacing, LEAST_BARRIER_SPACING);
    const double room = std::max(finish - start, 0.0);
    // One more barrier fits than there are whole gaps: a room of 0.8 with spacing 0.3 has 2 gaps
    // and so 3 barriers. The rolled count is cut to that.
    const int fitting = room > 0 ? int(room / spacing) + 1 : 0;
    const int count = std::min(int(_rng.integer(fewest, most)), fitting);

    std::vector<double> offsets;
    for (int i = 0; i < count; ++i) offsets.push_back(_rng.real());
    std::ranges::sort(offsets);
    // What the gaps leave over is shared out by the sorted offsets. With room 0.8, spacing 0.3 and
    // 3 barriers, the slack is 0.2, and offsets 0.1, 0.5 and 0.9 put them at start + 0.02, 0.4 and
    // 0.78. Sorting keeps neighbours at least the spacing apart and in ascending order, on which
    // _reel() relies.
    const double slack = std::max(room - spacing * (count - 1), 0.0);
    for (int i = 0; i < count; ++i) {
        const double variance = _rng.real(0.9, 1.1);
        _barriers.push_back(
            {start + spacing * i + offsets[size_t(i)] * slack,
             FishQuality::barrier_health_for_catch(quality, rarity, weight_percentile, variance)});
    }
}

void CatchController::set_reel_input(bool held) {
    _reel_input_held = held;
    if (!held) _auto_click_time = 0;
}

void CatchController::handle_primary_pressed() {
    if (!is_fighting()) return;
    _reel_input_held = true;
    // With automatic clicks on, a press only holds the reel and the clicks come from advance();
    // otherwise both would count.
    if (!auto_click_enabled) _click();
}

void CatchController::configure_accessibility(bool enabled, double interval) {
    auto_click_enabled = enabled;
    auto_click_interval = std::clamp(interval, 0.1, 0.5);
    _auto_click_time = 0;
}

void CatchController::advance(double seconds) {
    if (!is_fighting()) return;
    if (state == REELING)
        _reel(seconds);
    else
        _auto_click(seconds);
    // The win is tested before the chase moves, so a fish that arrives in this frame can't be lost
    // in it.
    if (progress >= 1) return _finish(CAUGHT, caught);
    _chase(seconds);
    // Nothing is lost during the delay, even at progress 0. Someone who never reels loses after
    // about 1.57 seconds: 1 of delay, then 0.04 / 0.07 = 0.57 until the chase has made up its
    // offset.
    if (_chase_delay_remaining <= 0 && chase_progress + FAILURE_EPSILON >= progress)
        return _finish(ESCAPED, escaped);
    _announce();
}

void CatchController::_reel(double seconds) {
    if (!_reel_input_held) return;
    const double reached = std::min(progress + _reel_speed * seconds, 1.0);
    // The first unbroken barrier from here on is the nearest, as they are in ascending order. A
    // broken one lies exactly at the progress and has to be skipped by its flag, or it would block
    // again.
    const auto next = std::ranges::find_if(
        _barriers, [&](const Barrier& barrier) { return !barrier.defeated && barrier.position >= progress; });
    if (next == _barriers.end() || reached < next->position) {
        progress = reached;
        return;
    }
    // Stops at the barrier itself and drops the rest of the step: from 0.38 a step to 0.43 ends at
    // a barrier at 0.4.
    progress = next->position;
    _active_barrier_index = int(next - _barriers.begin());
    state = BLOCKED_BY_BARRIER;
    _auto_click_time = 0;
}

void CatchController::_auto_click(double seconds) {
    if (!auto_click_enabled || !_reel_input_held) return;
    // The field can be set without configure_accessibility() and its limits. An interval of 0
    // would keep the loop below from using up its time.
    const double interval = std::max(auto_click_interval, LEAST_AUTO_CLICK_INTERVAL);
    _auto_click_time += seconds;
    // Time left over carries on: 0.25 seconds at an interval of 0.2 make one click and leave 0.05.
    // The state is asked again after a click, since that may have broken the barrier.
    while (_auto_click_time >= interval && state == BLOCKED_BY_BARRIER && _reel_input_held) {
        _auto_click_time -= interval;
        _click();
    }
}

void CatchController::_click() {
    if (state != BLOCKED_BY_BARRIER) return;
    Barrier& barrier = _barriers[size_t(_active_barrier_index)];
    // Stops at 0, which the test below needs: power 5 takes health 12 to 7, 2 and 0.
    barrier.health = std::max(barrier.health - _click_power, 0);
    if (barrier.health == 0) {
        barrier.defeated = true;
        _active_barrier_index = -1;
        _auto_click_time = 0;
        state = REELING;
    }
    _announce();
}

void CatchController::_chase(double seconds) {
    const double waited = std::min(_chase_delay_remaining, seconds);
    _chase_delay_remaining -= waited;
    // Only the part of the frame after the delay moves the chase: with 0.02 seconds of delay left,
    // a frame of 0.05 counts as 0.03.
    if (seconds > waited) chase_progress = std::min(chase_progress + CHASE_SPEED * (seconds - waited), 1.0);
}

void CatchController::_finish(CatchState outcome, const Signal<>& signal) {
    state = outcome;
    _reel_input_held = false;
    _auto_click_time = 0;
    _announce();
    // Comes last, when the state is final and announced, so that a listener may start or reset a
    // fight without having it overwritten here.
    signal.emit();
}

void CatchController::_announce() {
    // The display stays visible after the outcome, until reset() makes the state IDLE.
    FightDisplay display{.progress = progress,
                         .chase_progress = chase_progress,
                         .active_barrier_index = _active_barrier_index,
                         .visible = state != IDLE};
    for (const Barrier& barrier : _barriers) {
        display.barrier_positions.push_back(float(barrier.position));
        display.barrier_health.push_back(barrier.health);
        display.barrier_max_health.push_back(barrier.maximum_health);
    }
    encounter_updated.emit(display);
}
