#pragma once

#include "engine/core/Node.h"
#include "engine/core/Random.h"
#include "game/fish/FishQuality.h"
#include "game/fishing/CatchDifficultyProfile.h"
#include "game/fishing/FightDisplay.h"

// One fight with a hooked fish. While the reel is held, the fish comes nearer, until a barrier stops it;
// clicks break the barrier. From behind comes the chase: if it catches up, the fish is gone.
class CatchController : public Node {
public:
    enum CatchState : int { IDLE, REELING, BLOCKED_BY_BARRIER, CAUGHT, ESCAPED };

    struct Barrier {
        double position;
        int health;
        int maximum_health = health;
        bool defeated = false;
    };

    static constexpr double CHASE_START_DELAY = 1.0; // seconds in which the chase waits and nothing is lost
    static constexpr double CHASE_START_OFFSET = 0.04;
    static constexpr double CHASE_SPEED = 0.07; // of the track, a second

    static void describe(Fields& fields);
    CatchController() { set_frame_enabled(true); }

    // After every frame, click, start and end of a fight; always before the outcome.
    Signal<const FightDisplay&> encounter_updated;
    Signal<> caught;
    Signal<> escaped;

    CatchState state = IDLE;
    double progress = 0;
    double chase_progress = 0;
    uint64_t encounter_seed = 0;
    bool auto_click_enabled = false;
    double auto_click_interval = 0.2; // seconds
    bool use_deterministic_test_seed = false;
    uint64_t deterministic_test_seed = 12345;

    // Starts a fight; the same seed raises the same barriers. Without a profile the fish is gone at once.
    // Reel speed is of the track a second, click power what one click takes from a barrier.
    void start_authoritative_encounter(const CatchDifficultyProfile* profile, double reel_speed,
                                       int click_power, uint64_t seed, int fish_quality = FishQuality::BORING,
                                       int fish_rarity = 0, double fish_weight_percentile = 0);
    void start_encounter(const CatchDifficultyProfile* profile, double reel_speed, int click_power,
                         int fish_quality = FishQuality::BORING, int fish_rarity = 0,
                         double fish_weight_percentile = 0);
    void reset();

    void set_reel_input(bool held);
    void handle_primary_pressed();
    void configure_accessibility(bool enabled, double interval);
    void advance(double seconds);

    bool is_fighting() const { return state == REELING || state == BLOCKED_BY_BARRIER; }
    const std::vector<Barrier>& get_barriers() const { return _barriers; }

protected:
    void on_frame(double seconds) override { advance(seconds); }

private:
    void _raise_barriers(const CatchDifficultyProfile& profile, int quality, int rarity,
                         double weight_percentile);
    void _reel(double seconds);
    void _auto_click(double seconds);
    void _click();
    void _chase(double seconds);
    void _finish(CatchState outcome, const Signal<>& signal);
    void _announce();

    std::vector<Barrier> _barriers; // in ascending order
    int _active_barrier_index = -1;
    bool _reel_input_held = false;
    double _reel_speed = 0;
    int _click_power = 1;
    double _chase_delay_remaining = 0;
    double _auto_click_time = 0;
    Random _rng;
};
