#pragma once

#include "game/player/Belongings.h"
#include "game/ui/menu/MenuPage.h"

class BagItemSprite;
class LooseGrid;
struct ItemData;

// What the player carries besides fish and bait, and a notepad that tells of one thing at a time. From here
// it goes onto the hotbar: dragged, or by a press of whoever has no pointer.
class BagPage : public MenuPage {
public:
    void setup(const Belongings& owned);

    void activate() override { set_frame_enabled(true); }
    void deactivate() override { set_frame_enabled(false); }
    void forget_game() override { _set_view(BagView::EQUIPMENT); }

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    enum class BagView { EQUIPMENT, CONSUMABLES };

    void _set_view(BagView view);
    void _refresh();
    void _select(const std::string& item_id);
    void _show_detail();
    void _put_on_hotbar(const std::string& item_id);

    Belongings _owned;
    BagView _view = BagView::EQUIPMENT;
    std::string _selected_item_id;

    LooseGrid* _field = nullptr;
    std::vector<BagItemSprite*> _cards;
    double _motion_elapsed = 0;
};
