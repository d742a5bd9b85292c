/*
 * Coordinates pages that overlap as they change. setup must come first, then leave sends one page
 * off and follow delays the next.
 */
#include "game/ui/components/bubble_menu/PageTurner.h"

#include "game/ui/UIMotion.h"

void PageTurner::setup(Control& menu, std::vector<BubblePage*> pages, Step emit_flurry) {
    _menu = &menu;
    _pages = std::move(pages);
    _emit_flurry = std::move(emit_flurry);
}

// The delay counts too, as no page may be sliding yet.
bool PageTurner::is_turning() const {
    return _overlap.is_running() || std::ranges::any_of(_pages, &BubblePage::is_transitioning);
}

void PageTurner::leave(BubblePage& page, std::optional<double> duration, Step gone) {
    _emit_flurry();
    page.transition_out(duration, std::move(gone));
}

void PageTurner::follow(Step next) {
    _overlap = _menu->after(UIMotion::BUBBLE_TRANSITION_OVERLAP_DELAY, std::move(next));
}

void PageTurner::stop() {
    // Stopped first, so that no waiting step brings a page back.
    _overlap.stop();
    for (BubblePage* page : _pages) page->hide_page();
}
