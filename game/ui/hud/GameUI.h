#pragma once

#include "engine/interface/Control.h"
#include "game/ui/hud/OverlayGate.h"
#include "game/ui/TypewriterReveal.h"

class ExperiencePresentation;
class FishingSpot;
class GameOverlay;
class GameScreen;
class HotbarUI;
class Player;
class ScreenFade;
class ShopPrompt;

// The root of everything on the screen. It alone knows what is open, and tells each part what it may do
// meanwhile.
//
// A GameScreen joins it by standing in content/ui/hud/game_ui.scene. So does a GameOverlay, which also needs
// its rule in OverlayGate and a row in _find_overlays().
class GameUI : public Control {
public:
    struct Collaborators {
        Player* player = nullptr; // of this machine, with all that he owns
        FishingSpot* fishing_spot = nullptr;
    };
    void setup(const Collaborators& collaborators);

    // Somebody plays, or looks at the title.
    void set_gameplay_ui_enabled(bool is_enabled);
    // Whatever lies over the game goes at once.
    void close_screens();
    // Offers Escape to one after another, the one in front first. True when one used it.
    bool consume_escape();
    // Every frame, with the place above the shopkeeper's head.
    void set_shop_prompt_visible(bool is_visible, Vec3 world_anchor = Vec3(0));

    // Whether nothing is in its way now.
    bool can_open(const GameOverlay& overlay) const;

    ScreenFade& get_screen_fade() const;
    // How fast everything that is said in this game appears.
    TypewriterReveal& get_typewriter_reveal() { return _typewriter_reveal; }

    Signal<bool> interactive_pointer_ui_changed; // something open needs the pointer for itself
    Signal<bool> passive_pointer_ui_changed;     // or leaves to the world what it doesn't use
    Signal<bool> player_menu_backdrop_visibility_changed, shop_backdrop_visibility_changed;

    // ---- For the player menu, to be connected to its signals of these names

    void inventory_hotbar_context_changed(bool show_hotbar);
    void menu_exit_started();

protected:
    void on_first_input(InputEvent& event) override;

private:
    struct HostedOverlay {
        GameOverlay* overlay;
        OverlayGate::Rule may_open, may_stay;
        bool (FishingSpot::*asks)() const; // before it opens
    };

    void _find_screens();
    void _find_overlays();
    void _find_overlay(const char* name, const OverlayGate::Rule& may_open, const OverlayGate::Rule& may_stay,
                       OverlayGate::Flag while_open = {}, bool (FishingSpot::*asks)() const = nullptr);
    void _set(OverlayGate::Flag flag, bool is_set);
    void _on_screen_changed(OverlayGate::Flag kind);
    void _on_player_menu_visibility_changed(bool is_open);
    void _apply_hotbar_rule();
    void _bring_hotbar_to_menu(double seconds);

    Collaborators _with;
    OverlayGate _gate;
    std::vector<GameScreen*> _screens;    // the one in front first
    std::vector<HostedOverlay> _overlays; // in the order in which they hear input
    HotbarUI* _hotbar = nullptr;
    ExperiencePresentation* _experience = nullptr;
    ShopPrompt* _shop_prompt = nullptr;
    TypewriterReveal _typewriter_reveal;
};
