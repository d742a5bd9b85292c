#pragma once

#include "engine/interface/Control.h"
#include "game/ui/hud/OverlayGate.h"

class FishingSpot;
class Player;

// A screen over the running game, such as the shop. From take_over() on its player stands still, the camera
// rests, fishing hears nothing, keys lead the focus nowhere else, and nothing opens over it. let_go() ends
// all that and gives the focus back, and so does the end of the screen, whatever ends it. Escape closes it.
//
// Let it be usable only at rest: set_usable(false) while it comes and goes.
class GameScreen : public Control {
public:
    Signal<bool> menu_visibility_changed; // by take_over() and let_go()
    bool is_open() const { return _is_open; }
    OverlayGate::Flag kind() const { return _kind; }

    // Over the running game. Nothing happens when something is in its way.
    virtual void open_menu();
    // At once, whatever it shows: its player fell into the water, has a fish on the line, or the game is
    // over.
    virtual void close_menu();
    // The game offers Escape to one screen after another. True when this one used it.
    virtual bool consume_escape();

protected:
    // Under this name it holds the player's controls. What may be open beside it follows from its kind.
    explicit GameScreen(std::string owner, OverlayGate::Flag kind = OverlayGate::SCREEN)
        : _owner(std::move(owner)), _kind(kind) {}
    void setup_game(Player& player, FishingSpot& fishing_spot);

    void take_over();
    void let_go();
    void on_leave() override;

private:
    void _release();

    const std::string _owner;
    const OverlayGate::Flag _kind;
    Ref<Player> _player;
    Ref<FishingSpot> _fishing_spot;
    Ref<Control> _focused_before;
    bool _is_open = false;
};
