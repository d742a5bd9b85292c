#pragma once

#include "engine/core/Math.h"

// Where everything of the chat stands, in units of the interface.
struct ChatLayout {
    enum State { COLLAPSED, COMPACT, EXPANDED };
    struct Wish {
        State state = COMPACT;
        State seen_last = COMPACT; // that to which a collapsed one returns
        bool dock_right = false;   // at the right edge of the window, not at the left one
        bool mobile = false;       // at its upper edge, where thumbs leave room
        bool clock_aside = false;  // the hour and the weather at the other edge
    };
    static constexpr Vec2 HANDLE_SIZE{34, 42}, CLOCK_SIZE{116, 34}, WEATHER_ICON_SIZE{34, 34},
        HINT_SIZE{180, 18};

    ChatLayout(Vec2 area, const Wish& wish);

    Rect panel;
    Vec2 collapse_handle, height_handle, unread_mark, clock, weather_icon, hint;

private:
    void _place_at_side(Vec2 area, const Wish& wish);
    void _place_on_top(Vec2 area, const Wish& wish);
};
