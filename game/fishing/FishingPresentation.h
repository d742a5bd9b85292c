#pragma once

#include "engine/core/Node3D.h"

class FishingRod;
class LineNode;

// Draws the fishing of this machine's player: where he aims, the rod, the line, the bobber's flight, its rest
// on the swell and its way home. It decides nothing; only the fishing spot tells it what to show.
class FishingPresentation : public Node3D {
public:
    enum class LineMode { HIDDEN, TAUT, SLACK };
    // How an attempt ends.
    enum class Ending { CATCH, ESCAPE, INVALID, WITHDRAWAL, CANCEL };

    FishingPresentation() { set_frame_enabled(true); }
    static void describe(Fields& fields);

    float slack_amount = 0.08f; // how far a slack line sags for each unit of its length
    float minimum_slack = 0.08f, maximum_slack = 0.65f;
    int sag_interpolation_count = 8;    // straight pieces of a line that sags
    double line_transition_speed = 7.0; // a second
    double cast_travel_duration = 0.65; // seconds
    float maximum_rod_cock_degrees = 50, rod_forward_swing_degrees = 22;
    double rod_forward_swing_duration = 0.12, rod_recovery_duration = 0.22;
    float bobber_bob_amplitude = 0.035f, bobber_tilt_degrees = 4;
    double bobber_bob_cycles_per_second = 0.7;

    Signal<> cast_completed;           // the bobber has landed
    Signal<Ending> outcome_completed;  // all is tidied up
    Signal<> presentation_interrupted; // the rod is gone, and all is tidied up

    // Each of these does nothing unless what comes before it has happened.
    struct Aim {
        Vec3 target, normal;
        bool is_fishable;
    };
    void begin_aim(Node3D* rod_tip, Node3D* rod, const Aim& aim, double character_scale = 1);
    void update_aim_target(const Aim& aim, double charge);
    void update_rod_charge(double charge);
    // A blocked cast comes down where something was in its way.
    void begin_cast(Vec3 target, std::optional<Vec3> blocked_landing_point = {});
    void set_line_mode(LineMode mode);
    // The bobber rests somewhere else.
    void show_withdrawal_position(Vec3 point);
    void begin_fight();
    // How hard something pulls at the line, from 0 to 1: it bends the rod and draws the bobber under.
    void set_pull(double pull) { _wanted_pull = float(pull); }
    float pull() const { return _pull; } // it grows and eases within a moment
    void show_bite();
    // Without its bobbing, or whoever looks there would nod.
    Vec3 bobber_place() const {
        return _mode == VisualMode::FISHING ? _surface_point : _bobber->world_position();
    }
    void play_outcome(Ending ending);
    void cleanup();

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    enum class VisualMode { NONE, AIMING, CASTING, FISHING, OUTCOME };

    void _place_marker(const Aim& aim);
    void _tilt_rod(float degrees);
    void _release_rod();
    void _stop_bite();
    void _float_idly();
    void _bend_rod(double seconds);
    void _draw_line(double seconds);
    void _add_return(double seconds, float arc);

    VisualMode _mode = VisualMode::NONE;
    LineMode _line_mode = LineMode::HIDDEN;
    Node3D *_marker = nullptr, *_valid_marker = nullptr, *_invalid_marker = nullptr, *_bobber = nullptr;
    LineNode* _line = nullptr;
    float _sag = 0;
    Ref<Node3D> _rod, _rod_tip;
    Quat _rod_at_rest{1, 0, 0, 0};
    Vec3 _surface_point{0, 0, 0}; // about which the bobber bobs
    double _idle_seconds = 0;
    float _pull = 0, _wanted_pull = 0;
    bool _is_fighting = false;
    Vec3 _bobber_scale{1, 1, 1};
    Animation _main, _rod_swing, _bite;
};
