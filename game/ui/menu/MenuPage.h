#pragma once

#include "engine/interface/Control.h"

// A page of the player menu, as large as its stage of 1280 by 720. It stands in
// content/ui/menu/player_menu.scene under the name of its section (PlayerMenu::SECTIONS). What it works with
// it gets in game/main/SetUpPlayerMenu.cpp, by a setup of its own.
//
// The menu alone shows, hides and fades it, and lets it be usable (Control::set_usable) only at rest.
class MenuPage : public Control {
public:
    MenuPage() { set_pointer(Pointer::IGNORE); }

    // A page is active exactly while it can be seen. It brings itself up to date when that begins, and drops
    // what is only for now, such as an open letter, when that ends. Whatever closes the menu ends it.
    virtual void activate() {}
    virtual void deactivate() {}
    // The game is over. The next one finds the page as this one did.
    virtual void forget_game() {}

    // It has become usable. False when nothing in it wants the focus, which then goes to its bubble above.
    virtual bool focus_initial() { return false; }
    // Offered before Escape closes the menu. True when the page went a step back by it.
    virtual bool consume_escape() { return false; }

    // While either is so, the keys that lead to other pages do nothing.
    virtual bool is_composing_letter() const { return false; }
    virtual bool has_modal_confirmation() const { return false; }
    // Asked before the player goes to another page or closes the menu. True when something unsaved would be
    // lost: then the page shows its question, and the player stays.
    virtual bool request_close_confirmation() { return false; }
};
