#pragma once

#include "engine/core/Node.h"

class FishingShopInteraction;
class FishingSpot;
class GameUI;
class WaterRecoveryController;

// The shopkeeper calls whoever stands before his counter and may buy.
class ShopVisit : public Node {
public:
    struct Collaborators {
        GameUI* ui = nullptr;
        FishingShopInteraction* ground = nullptr;
        FishingSpot* fishing_spot = nullptr;
        WaterRecoveryController* recovery = nullptr;
    };
    void setup(const Collaborators& collaborators);

protected:
    void on_frame(double seconds) override;

private:
    Collaborators _with;
};
