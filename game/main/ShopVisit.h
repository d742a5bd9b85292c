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
        GameFlow& flow;
        GameUI& ui;
        GameScreen& shop;
        FishingShopInteraction& ground;
        FishingSpot& fishing_spot;
        WaterRecoveryController& recovery;
    };
    explicit ShopVisit(const Collaborators& collaborators);

protected:
    void on_frame(double seconds) override;
    void on_unused_input(InputEvent& event) override;

private:
    bool _may_enter() const;

    Collaborators _with;
};
