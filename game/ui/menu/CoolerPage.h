#pragma once

#include "game/player/Belongings.h"
#include "game/ui/menu/FishBatchSelection.h"
#include "game/ui/menu/MenuPage.h"

class BatchSale;
class CoolerFishSprite;
class Label;
class LooseGrid;
class NetworkSaleService;
struct FishBuyerProfile;
struct FishCatch;

// The caught fish, floating in the cooler, and a notepad that tells of the one that was touched last. Selling
// is the business of BatchSale.
class CoolerPage : public MenuPage {
public:
    struct Collaborators {
        Belongings owned{};
        NetworkSaleService* sales = nullptr;
        std::shared_ptr<const FishBuyerProfile> buyer{}; // who comes for the fish wherever one is
    };
    void setup(const Collaborators& collaborators);

    // At the shop's counter somebody else buys, until there is none again.
    void set_shop_buyer(std::shared_ptr<const FishBuyerProfile> buyer);
    void clear_selection();

    void activate() override;
    void deactivate() override;
    void forget_game() override { clear_selection(); } // the next one may bring the same fish
    bool consume_escape() override;
    bool has_modal_confirmation() const override;

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    enum class SortMode { CATCH_ORDER, NAME, RARITY };
    using Catch = std::shared_ptr<FishCatch>;

    bool _goes_before(const Catch& left, const Catch& right) const;
    void _refresh();
    void _show_cards(const std::vector<Catch>& sorted);
    void _show_economy();
    void _show_detail();
    void _click(const std::string& catch_id, bool walks_on);
    void _toggle_on_hotbar(const std::string& catch_id);
    void _toggle_favorite();

    Collaborators _with;
    FishBatchSelection _selection;
    SortMode _sort_mode = SortMode::CATCH_ORDER;
    bool _is_descending = true;

    LooseGrid* _field = nullptr;
    BatchSale* _sale = nullptr;
    Label* _hint = nullptr;
    bool _has_controller = false;
    bool _is_at_shop = false; // without the hotbar
    std::vector<CoolerFishSprite*> _cards;
    bool _is_swimming = false; // else a fish is at once where it belongs
    double _motion_elapsed = 0, _awaits_second_press_until = 0;
};
