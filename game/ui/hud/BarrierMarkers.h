#pragma once

#include "engine/interface/Control.h"
#include "game/fishing/FightDisplay.h"

// The barriers that stand between a fish and the player, on the track of their fight.
class BarrierMarkers : public Control {
public:
    BarrierMarkers() { set_pointer(Pointer::IGNORE); }
    void show(const FightDisplay& fight);
    static Color get_color(const FightDisplay& fight, size_t barrier);

protected:
    void draw(Painter& painter) override;

private:
    FightDisplay _fight;
};
