#pragma once

#include "engine/interface/Control.h"
#include "game/player/Belongings.h"

class NetworkShopService;
struct ItemData;

// What the fishing shop sells: better gear at the left, and the shelf with baits, refreshments and things to
// paint with. What the player can't buy now can't be pressed.
class ShopBuyPage : public Control {
public:
    ShopBuyPage() { set_pointer(Pointer::IGNORE); }
    void setup(const Belongings& owned, NetworkShopService& service);

    void refresh();
    // Gives the focus to the first thing that can be bought.
    void focus_goods();

private:
    struct Ware {
        std::string id, text, icon, tooltip;
        bool can_buy = false;
    };
    struct Upgrade {
        const char* card; // the beginning of its parts' names
        int level;
        int64_t cost; // below 0 at the top level
        std::string effect;
    };

    bool _can_pay(int64_t cost) const;
    void _show_upgrade(const Upgrade& upgrade);
    void _show_upgrades();
    Ware _describe_supply(const ItemData& item) const;
    Ware _describe_art_kit() const;
    void _show_shelf(const char* shelf, const std::vector<Ware>& wares);

    Belongings _owned;
    Ref<NetworkShopService> _service;
};
