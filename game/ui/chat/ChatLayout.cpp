/*
 * Computes where the chat's parts stand from the size of the area and a Wish. The constructor
 * places the panel and its handles at a side or at the top, then the clock, the weather and the
 * hint, which don't depend on the panel. A collapsed panel keeps its size and is pushed over the
 * edge until a strip of 8 units is left, and the handles follow that strip.
 */
#include "game/ui/chat/ChatLayout.h"

#include <algorithm>

#include "game/ui/UIReferencePresentation.h"

namespace {

constexpr float PANEL_WIDTH = 331.5f, COMPACT_HEIGHT = 250, LEAST_HEIGHT = 92;
constexpr float BOTTOM_MARGIN = 94, LEAST_MARGIN = 24;
constexpr float HANDLE_GAP = 6;
constexpr float COLLAPSED_WIDTH = 8; // what is left of the panel
constexpr float CLOCK_MARGIN = 10, WEATHER_GAP = 6, HINT_MARGIN = 4;
constexpr Vec2 MOBILE_SIZE{620, 220};
constexpr float MOBILE_MARGIN = 12;

} // namespace

ChatLayout::ChatLayout(Vec2 area, const Wish& wish) {
    if (area.x <= 0) area.x = UIReferencePresentation::REFERENCE_SIZE.x;
    if (area.y <= 0) area.y = UIReferencePresentation::REFERENCE_SIZE.y;
    if (wish.mobile)
        _place_on_top(area, wish);
    else
        _place_at_side(area, wish);

    // Normally the edge of the panel's side; clock_aside turns it round, so a chat docked right
    // then has its clock on the left.
    const bool right = wish.dock_right != wish.clock_aside;
    clock = {right ? area.x - CLOCK_MARGIN - CLOCK_SIZE.x : CLOCK_MARGIN, CLOCK_MARGIN};
    weather_icon = {
        right ? clock.x - WEATHER_GAP - WEATHER_ICON_SIZE.x : clock.x + CLOCK_SIZE.x + WEATHER_GAP, clock.y};
    hint = {wish.dock_right ? area.x - HINT_MARGIN - HINT_SIZE.x : HINT_MARGIN,
            area.y - HINT_MARGIN - HINT_SIZE.y};
}

void ChatLayout::_place_at_side(Vec2 area, const Wish& wish) {
    const bool is_collapsed = wish.state == COLLAPSED, right = wish.dock_right;
    // A quarter of what the area has beyond the least height, kept between 24 and 94: 720 units
    // give 94, 300 give 52.
    const float margin = std::min(BOTTOM_MARGIN, std::max(LEAST_MARGIN, (area.y - LEAST_HEIGHT) / 4));
    const float bottom = area.y - margin;
    // A collapsed panel has the height to which it returns, so that only its place changes.
    const bool is_high = (is_collapsed ? wish.seen_last : wish.state) == EXPANDED;
    const float wanted = is_high ? std::max(LEAST_HEIGHT, area.y - 2 * margin) : COMPACT_HEIGHT;
    panel.size = {PANEL_WIDTH, std::min(wanted, std::max(LEAST_HEIGHT, bottom - LEAST_MARGIN))};

    const float seen = is_collapsed ? COLLAPSED_WIDTH : PANEL_WIDTH;
    panel.position = {right ? area.x - seen : seen - PANEL_WIDTH, bottom - panel.size.y};

    // In the middle of a compact panel, so that they stay where they are when it grows. On the right they
    // keep clear of the bait, which lies higher above the edge of a high window: over it or, where it would
    // reach them even there, below it.
    constexpr float HANDLES_HEIGHT = 2 * HANDLE_SIZE.y + HANDLE_GAP, BAIT_REACHES_THEM = 172;
    const float higher = right ? (area.y - UIReferencePresentation::REFERENCE_SIZE.y) / 2 : 0;
    // On the left this is 170. On the right an area 960 high gives 170 + 120, cut to 250, while
    // one 1080 high is 180 higher than the stage at each end and gets 90.
    const float above_bottom = higher > BAIT_REACHES_THEM
                                   ? HANDLES_HEIGHT
                                   : std::min((COMPACT_HEIGHT + HANDLES_HEIGHT) / 2 + higher, COMPACT_HEIGHT);
    height_handle = {right ? panel.position.x - HANDLE_SIZE.x : seen, bottom - above_bottom};
    collapse_handle = height_handle + Vec2(0, HANDLE_SIZE.y + HANDLE_GAP);
    unread_mark = collapse_handle + Vec2(right ? -18 : 6, -18);
}

void ChatLayout::_place_on_top(Vec2 area, const Wish& wish) {
    const Vec2 room(area.x - 2 * MOBILE_MARGIN, area.y - HANDLE_SIZE.y);
    panel.size = glm::min(MOBILE_SIZE, glm::max(Vec2(1, LEAST_HEIGHT), room));
    // It hides upwards: a panel 220 high has its top at 0 when open and at 8 - 220 = -212 when
    // collapsed, with the handles hanging below the strip.
    const float seen = wish.state == COLLAPSED ? COLLAPSED_WIDTH : panel.size.y;
    panel.position = {(area.x - panel.size.x) / 2, seen - panel.size.y};
    collapse_handle = {panel.end().x - HANDLE_SIZE.x, seen};
    height_handle = collapse_handle - Vec2(HANDLE_SIZE.x + HANDLE_GAP, 0);
    unread_mark = collapse_handle + Vec2(6, -18);
}
