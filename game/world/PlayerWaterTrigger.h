#pragma once

#include "engine/physics/Area.h"
#include "game/world/SurfaceHeight.h"

class Player;

// The depths below a water's surface. Animals can't swim: who sinks in here asks to be rescued, once for each
// stay.
class PlayerWaterTrigger : public Area {
public:
    PlayerWaterTrigger();
    static void describe(Fields& fields);

    SurfaceHeightMode surface_height_mode = SurfaceHeightMode::EXPLICIT;
    float surface_height = 0.2f;
    float entry_depth_threshold = 0.35f; // how far below the surface the middle of the animal is then

    Signal<Player&, float> recovery_requested; // with the height of the surface

    float get_surface_height() const { return surface_height_of(*this, surface_height_mode, surface_height); }
    // Whether it is in here now, and deep enough.
    bool has_sunk(const Player& player) const;

protected:
    void on_tick(double seconds) override;

private:
    struct Visitor {
        Ref<Player> player;
        bool has_asked = false;
    };
    bool _is_deep(const Player& player, float surface) const;
    void _come(CharacterBody& body);
    void _go(CharacterBody& body);

    std::vector<Visitor> _visitors;
};
