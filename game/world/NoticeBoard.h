#pragma once

#include "game/world/Building.h"

// Shows in pictures how to play: with keys, or with a controller once somebody has one in his hands.
class NoticeBoard : public Building {
protected:
    void on_ready() override;
    void on_first_input(InputEvent& event) override;
    float _wanted_thinness(Vec3 eye, Vec3 animal) const override;

private:
    void _show_controller(bool is_used);
};
