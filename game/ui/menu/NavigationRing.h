#pragma once

#include "game/ui/components/bubble_menu/BubbleCluster.h"

// The bubbles above the pages of the player menu, one for each place to go. That of the page shown is marked.
class NavigationRing : public BubbleCluster {
public:
    // Keys lead down from each bubble to this control, or to what lies below when there is none.
    void mark(std::string_view bubble, Control* below);
    // Once a frame.
    void advance(double seconds);

protected:
    void on_ready() override;

private:
    void _lay_out();
    void _apply_styles();
};
