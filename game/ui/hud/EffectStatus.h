#pragma once

#include "engine/interface/Panel.h"

class Label;
class PlayerItemEffects;

// What the player has eaten, drunk or switched on, and for how long it still works:
// "coffee 1:05  snack 0:30". It goes with the clock.
class EffectStatus : public Panel {
public:
    void setup(const PlayerItemEffects& effects);
    static std::string describe_effects(const PlayerItemEffects& effects);

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    Ref<const PlayerItemEffects> _effects;
    Label* _words = nullptr;
    Control* _clock = nullptr;
};
