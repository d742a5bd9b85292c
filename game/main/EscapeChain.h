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
        GameFlow& flow;
        GameUI& ui;
        PauseMenu& pause_menu;
        FishingSpot& fishing_spot;
        WaterRecoveryController& recovery;
    };
    explicit EscapeChain(const Collaborators& collaborators);

protected:
    void on_first_input(InputEvent& event) override;

private:
    Collaborators _with;
};
