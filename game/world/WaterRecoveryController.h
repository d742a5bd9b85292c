#pragma once

#include "engine/core/Node.h"
#include "game/world/SafeRespawnPoint.h"

class Player;
class PlayerWaterTrigger;
class ScreenFade;

// Rescues this machine's player from the water: a moment of bobbing, then black, then back on land.
class WaterRecoveryController : public Node {
public:
    enum class RecoveryState { IDLE, BOBBING, FADING_OUT, FADING_IN };

    WaterRecoveryController() { set_frame_enabled(true); }
    static void describe(Fields& fields);

    float water_center_offset = 0; // of the animal's middle above the surface
    float bob_amplitude = 0.08f;
    double bob_speed = 2.4;              // a second
    double pre_fade_bob_duration = 1;    // seconds
    float respawn_height_offset = 0.08f; // above the safe point

    // The player's place now is where he returns to when there is no safe point. `pause_fishing` is called
    // with true when a rescue begins and with false when it is over.
    void setup(Player& player, std::function<void(bool)> pause_fishing, ScreenFade& screen_fade,
               const std::vector<PlayerWaterTrigger*>& water_triggers,
               const std::vector<SafeRespawnPoint*>& safe_points);

    // Off in the middle of a rescue: he is ashore at once.
    void set_recovery_enabled(bool enabled);
    bool is_recovery_active() const { return _state != RecoveryState::IDLE; }
    RecoveryState state() const { return _state; }

    Signal<> recovery_starting;           // before anything else changes
    Signal<Vec3> local_respawn_completed; // where the water was entered; the screen is black
    Signal<> recovery_finished;

protected:
    void on_frame(double seconds) override;
    void on_leave() override;

private:
    void _begin(Player& player, float surface_height);
    // Who sank while nobody could rescue him is rescued now.
    void _look_for_sunk_player();
    void _fade_completed(int64_t generation, bool faded_to_black);
    void _respawn();
    void _finish();
    void _give_back_controls();

    Ref<Player> _player;
    Ref<ScreenFade> _screen_fade;
    std::function<void(bool)> _pause_fishing;
    std::vector<Ref<PlayerWaterTrigger>> _water_triggers;
    std::vector<Ref<SafeRespawnPoint>> _safe_points;
    Transform _fallback;

    RecoveryState _state = RecoveryState::IDLE;
    bool _is_enabled = false;
    int64_t _generation = 0;
    Transform _entry;
    Vec3 _bob_base{0, 0, 0};
    double _elapsed = 0;
};
