#pragma once

#include "game/ui/components/bubble_menu/BubbleButton.h"

class Player;
struct ItemData;

// Shows which bait is on the hook, and how many are left. One from the tackle box can be dropped on it.
class ActiveBaitButton : public BubbleButton {
public:
    static constexpr const char* ACTIVE_BAIT_EMPTY_ICON = "art/exported/items/no_bait";

    ActiveBaitButton() { set_can_focus(false); }
    void setup(Player& player);

    bool can_drop(Vec2 point, const Value& data) override;
    void drop(Vec2 point, const Value& data) override;

private:
    const ItemData* _get_bait(const Value& data) const;
    void _refresh();

    Ref<Player> _player;
};
