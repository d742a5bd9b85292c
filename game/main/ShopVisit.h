#pragma once

#include "engine/core/Node.h"

class FishingShopInteraction;
class FishingSpot;
class GameFlow;
class GameScreen;
class GameUI;
class WaterRecoveryController;

// Leads whoever stands before the counter into the shop. The shopkeeper calls as long as one may buy.
class ShopVisit : public Node {
public:
    struct Collaborators {
        GameFlow* flow = nullptr;
        GameUI* ui = nullptr;
        GameScreen* shop = nullptr;
        FishingShopInteraction* ground = nullptr;
        FishingSpot* fishing_spot = nullptr;
        WaterRecoveryController* recovery = nullptr;
    };
    void setup(const Collaborators& collaborators);

protected:
    void on_frame(double seconds) override;
    void on_unused_input(InputEvent& event) override;

private:
    bool _may_enter() const;

    Collaborators _with;
};
