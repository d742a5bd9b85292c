#pragma once

#include "engine/core/Node3D.h"
#include "game/fish/FishCatch.h"

class LineNode;
class MeshNode;
class Player;

// How this machine's player sees somebody else fish: his bobber, his line, and in the end the fish in his
// hands. It decides nothing.
class RemoteFishingPresentation : public Node3D {
public:
    // The return, and the showing of a fish after it, has ended; also when its player left meanwhile.
    Signal<> return_completed;

    void setup(Player& owning_player);

    void show_cast(Vec3 origin, Vec3 target);
    // Where the host sees the bobber on the water.
    void update_bobber(Vec3 world_position);
    void show_bite();
    // Ends it; with a fish when one was caught.
    void play_return(std::shared_ptr<const FishCatch> showcase_catch = nullptr);
    // Ends it at once, and without a word.
    void cleanup();

protected:
    void on_frame(double seconds) override;

private:
    void _fly(Vec3 from, Vec3 to, double part);
    void _rest(double seconds);
    void _place_bobber(Vec3 point);
    void _pull(float strength);
    void _end_return();
    void _stop();
    void _hide();

    Ref<Player> _owner;
    MeshNode* _bobber = nullptr;
    LineNode* _line = nullptr;
    Vec3 _current_point{0, 0, 0}; // where the bobber is drawn
    Vec3 _pending_point{0, 0, 0}; // where it lies on the water
    bool _is_active = false;
    Animation _flight, _dip, _return, _showcase;
    std::shared_ptr<const FishCatch> _caught;
    double _idle_seconds = 0;
    std::optional<double> _fight_seconds; // since the bite
    Vec3 _base_scale{1, 1, 1};
};
