#pragma once

// What is open over the running game, and what everything else may do meanwhile.
class OverlayGate {
public:
    enum Flag : unsigned {
        GAMEPLAY = 1 << 0, // somebody plays
        PAUSE_MENU = 1 << 1,
        PLAYER_MENU = 1 << 2,
        INVENTORY = 1 << 3, // the player menu shows the cooler or the bag, and the hotbar with them
        SHOP = 1 << 4,
        CHAT_ENTRY = 1 << 5, // somebody types
        SHOWCASE = 1 << 6,   // a caught fish is held up
        POINTER = 1 << 7,    // a controller moves the pointer
        EMOTE_RING = 1 << 8,
        QUICK_RING = 1 << 9,
        SCREEN = 1 << 10, // any other GameScreen
    };
    static constexpr unsigned SCREENS = PAUSE_MENU | PLAYER_MENU | SHOP | SCREEN,
                              RINGS = EMOTE_RING | QUICK_RING;

    // Holds while all of the first are so and none of the second.
    struct Rule {
        unsigned needed, forbidden;
    };

    void set(Flag flag, bool is_set) { _flags = is_set ? _flags | flag : _flags & ~unsigned(flag); }
    bool is_set(Flag flag) const { return _flags & flag; }
    bool is_any_set(unsigned flags) const { return _flags & flags; }
    bool allows(const Rule& rule) const {
        return (_flags & rule.needed) == rule.needed && !(_flags & rule.forbidden);
    }

    // clang-format off
    static constexpr Rule HUD             {GAMEPLAY,                PLAYER_MENU | SHOP};
    static constexpr Rule SHOP_PROMPT     {GAMEPLAY,                SCREENS};
    static constexpr Rule HOTBAR          {GAMEPLAY,                SCREENS};
    static constexpr Rule HOTBAR_IN_MENU  {GAMEPLAY | INVENTORY,    PAUSE_MENU | SHOP};
    static constexpr Rule HOTBAR_DRAGS    {PLAYER_MENU | INVENTORY, PAUSE_MENU};
    static constexpr Rule CHAT            {GAMEPLAY,                SCREENS};
    static constexpr Rule DRAWING         {GAMEPLAY,                SCREENS | CHAT_ENTRY | SHOWCASE};
    static constexpr Rule EMOTES          {GAMEPLAY,                SCREENS | CHAT_ENTRY | SHOWCASE | POINTER | QUICK_RING};
    static constexpr Rule QUICK_ACTIONS   {GAMEPLAY,                SCREENS | CHAT_ENTRY | SHOWCASE | POINTER | EMOTE_RING};
    static constexpr Rule POINTER_BEGINS  {GAMEPLAY,                SCREENS | CHAT_ENTRY | SHOWCASE | RINGS};
    static constexpr Rule POINTER_GOES_ON {GAMEPLAY,                PLAYER_MENU};
    // clang-format on

private:
    unsigned _flags = 0;
};
