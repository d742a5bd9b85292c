#pragma once

#include "engine/interface/Control.h"

class FishingSpot;
class Player;

// A screen over the running game, such as the shop. From take_over() on its player stands still, the camera
// rests, fishing hears nothing, and keys lead the focus nowhere else. let_go() ends all that and gives the
// focus back, and so does the end of the screen, whatever ends it.
//
// Let it be usable only at rest: set_usable(false) while it comes and goes.
class GameScreen : public Control {
public:
    Signal<bool> menu_visibility_changed;

    // Over the running game. Nothing happens when something is in its way.
    virtual void open_menu() {}
    // At once, whatever it shows: its player fell into the water, or the game is over.
    virtual void close_menu() {}
    // The game offers Escape to one screen after another. True when this one used it.
    virtual bool consume_escape() { return false; }

protected:
    // Under this name it holds the player's controls.
    explicit GameScreen(std::string owner) : _owner(std::move(owner)) {}
    void setup_game(Player& player, FishingSpot& fishing_spot);

    void take_over();
    void let_go();
    bool has_taken_over() const { return _has_taken_over; }
    void on_leave() override;

private:
    std::string _owner;
    Ref<Player> _player;
    Ref<FishingSpot> _fishing_spot;
    Ref<Control> _focused_before;
    bool _has_taken_over = false;
};
