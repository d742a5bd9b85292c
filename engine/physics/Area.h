#pragma once

#include "engine/core/Signal.h"
#include "engine/physics/Collider.h"

class CharacterBody;

// A part of the world that notices who walks in and out of it, however they got there. Its mask tells on
// which layers it looks; with 0 it notices nobody and is only there to be found.
class Area : public Collider {
public:
    Area();

    Signal<CharacterBody&> body_entered, body_left;

    // Those in it now, also when they came since the last tick.
    std::vector<CharacterBody*> overlapping_bodies() const;
    bool has_inside(const CharacterBody& body) const;

protected:
    void on_tick(double seconds) override;

private:
    std::vector<Ref<CharacterBody>> _inside;
};
