#pragma once

#include "game/network/trade/NetworkShopService.h"
#include "game/ui/GameScreen.h"

class FishingSpot;
class PlayerMenu;
class ShopBuyPage;
class TypewriterReveal;
struct FishBuyerProfile;

// The fishing shop from before its counter. On one page the player buys (ShopBuyPage); on the other he sells,
// out of the cooler page that his own menu lends.
class FishingShop : public GameScreen {
public:
    FishingShop() : GameScreen("fishing_shop", OverlayGate::SHOP) {}

    struct Collaborators {
        Player* player = nullptr;
        FishingSpot* fishing_spot = nullptr;
        NetworkShopService* service = nullptr;
        PlayerMenu* player_menu = nullptr;
        std::shared_ptr<const FishBuyerProfile> buyer{}; // behind the counter
        const TypewriterReveal* reveal = nullptr;
    };
    void setup(const Collaborators& collaborators);

    void open_menu() override;
    void close_menu() override;
    bool consume_escape() override;

protected:
    void on_ready() override;

private:
    void _sell();
    void _return_to_shop();
    void _on_purchase_finished(const NetworkShopService::Purchase& purchase);
    void _say(const std::string& text);

    Collaborators _with;
    ShopBuyPage* _buy_page = nullptr;
    Control* _cooler_page = nullptr;
};
