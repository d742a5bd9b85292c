#pragma once

#include "game/ui/components/bubble_menu/BubbleButton.h"

class FishingSpot;
class Player;
struct ItemData;

// Shows which bait is on the hook, and how many are left. One from the tackle box can be dropped on it.
class ActiveBaitButton : public BubbleButton {
public:
    static constexpr const char* ACTIVE_BAIT_EMPTY_ICON = "art/exported/items/no_bait";

    ActiveBaitButton() { set_can_focus(false); }
    // Beside a line in use it takes no click that is meant for the fish.
    void setup(Player& player, const FishingSpot* line = nullptr);

    bool has_point(Vec2 point) const override;
    bool can_drop(Vec2 point, const Value& data) override;
    void drop(Vec2 point, const Value& data) override;

private:
    const ItemData* _get_bait(const Value& data) const;
    void _refresh();

    Ref<Player> _player;
    Ref<const FishingSpot> _line;
};
