#pragma once

#include "game/ui/components/bubble_menu/BubblePage.h"

// Turns the pages of a menu: one leaves with a flurry of bubbles, and what follows it begins while it is
// still on its way. Nothing may be pressed meanwhile.
class PageTurner {
public:
    using Step = std::function<void()>;

    // The menu's own pages, and how it lets bubbles rise.
    void setup(Control& menu, std::vector<BubblePage*> pages, Step emit_flurry);

    bool is_turning() const;
    void leave(BubblePage& page, std::optional<double> duration = {}, Step gone = {});
    // Soon after a page, be it of another menu, has begun to leave.
    void follow(Step next);
    // All pages are hidden at once, and nothing follows.
    void stop();

private:
    Control* _menu = nullptr;
    std::vector<BubblePage*> _pages;
    Step _emit_flurry;
    Animation _overlap;
};
