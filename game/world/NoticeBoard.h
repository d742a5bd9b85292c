#pragma once

#include "engine/drawing/Model.h"

// Shows in pictures how to play: with keys, or with a controller once somebody has one in his hands.
class NoticeBoard : public Model {
protected:
    void on_ready() override;
    void on_first_input(InputEvent& event) override;

private:
    void _show_controller(bool is_used);
};
