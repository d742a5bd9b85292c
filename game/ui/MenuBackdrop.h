#pragma once

#include "engine/interface/ControlLayer.h"

// A pattern that fills the window behind a menu and comes and goes with it. Its pixels are as coarse as the
// world's.
class MenuBackdrop : public ControlLayer {
public:
    void set_shown(bool is_shown);

protected:
    void on_ready() override;

private:
    void _resize();

    Control* _pattern = nullptr;
};
