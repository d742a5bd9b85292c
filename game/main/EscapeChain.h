#pragma once

#include "engine/core/Node.h"

class FishingSpot;
class GameFlow;
class GameUI;
class PauseMenu;
class WaterRecoveryController;

// Offers Escape to one thing after another. What nobody wants opens the pause menu.
class EscapeChain : public Node {
public:
    struct Collaborators {
        GameFlow* flow = nullptr;
        GameUI* ui = nullptr;
        PauseMenu* pause_menu = nullptr;
        FishingSpot* fishing_spot = nullptr;
        WaterRecoveryController* recovery = nullptr;
    };
    void setup(const Collaborators& collaborators);

protected:
    void on_first_input(InputEvent& event) override;

private:
    bool _is_used_by_somebody() const;

    Collaborators _with;
};
