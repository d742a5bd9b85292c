#pragma once

#include "engine/core/Node.h"

class FishingSpot;
class NetworkItemUseService;
class NetworkSession;
class Player;

// Puts into the player's hand what his hotbar has selected, once the line is in.
class HeldItem : public Node {
public:
    struct Collaborators {
        Player& player;
        FishingSpot& fishing_spot;
        NetworkItemUseService& item_uses; // shows it to the others
        NetworkSession& session;
    };
    explicit HeldItem(const Collaborators& collaborators);

private:
    void _refresh();

    Collaborators _with;
};
