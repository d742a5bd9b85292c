#pragma once

#include "game/ui/components/bubble_menu/BubbleButton.h"

class Player;

// Shows which bait is on the hook, and how many are left.
class ActiveBaitButton : public BubbleButton {
public:
    static constexpr const char* ACTIVE_BAIT_EMPTY_ICON = "art/exported/items/no_bait";

    ActiveBaitButton() { set_can_focus(false); }
    void setup(Player& player);

private:
    void _refresh();

    Ref<Player> _player;
};
