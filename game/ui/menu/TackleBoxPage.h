#pragma once

#include "game/ui/menu/MenuPage.h"

class Player;

// The baits and lures that the player has, and a notepad that tells of one and puts it on the hook.
class TackleBoxPage : public MenuPage {
public:
    void setup(Player& player);

    void forget_game() override { _set_view(TackleView::BAIT); }

protected:
    void on_ready() override;

private:
    enum class TackleView { BAIT, LURES };

    void _set_view(TackleView view);
    void _refresh();
    void _show_detail();
    void _toggle_active_bait();

    Ref<Player> _player;
    TackleView _view = TackleView::BAIT;
    std::string _selected_item_id;
};
