#pragma once

#include <set>

#include "engine/core/Node3D.h"
#include "game/fishing/FightDisplay.h"

class NetworkSession;

// The fish that is being held up for everybody to see.
struct ShownCatch {
    std::string fish_name, rarity_name;
    double weight_lb = 0;
    int quality = 0;
    bool visible = false;
};

// What this machine's player does with rod and line, from the first aim to the fish in his hands, and what he
// may do meanwhile. The host decides all that counts.
class FishingSpot : public Node3D {
public:
    enum FishingState : int {
        READY,
        AIMING_CAST,      // charging the cast
        CASTING,          // the bobber flies, and the host looks at the cast
        WAITING_FOR_BITE, // holding reels the bobber back
        FIGHTING,
        SHOWING_CATCH, // the bobber returns, then the fish is held up
        RETURNING,     // an attempt without a catch ends
        COOLDOWN,      // the player reads why
    };
    FishingState state = READY;

    void setup(NetworkSession* session);

    Signal<const std::string&> status_changed; // empty clears it
    Signal<const FightDisplay&> catch_display_changed;
    Signal<const ShownCatch&> showcase_changed;
    Signal<> bite_activated;              // open menus close
    Signal<> ready_for_equipment_refresh; // what the hotbar has selected is to be shown again
    Signal<> fish_showcase_toggle_requested, art_ui_toggle_requested;

    // ---- What the player may do now

    bool can_open_player_menu() const { return _may_open_menu(); }
    bool can_open_system_menu() const { return _may_open_menu(); }
    bool can_open_fishing_shop() const;
    bool is_ready_for_shop_transaction() const;
    bool can_change_hotbar_selection() const;
    bool can_use_surface_drawing() const;

    // While somebody is named here, such as "player_menu" or "chat", fishing hears nothing of the player.
    void set_local_menu_input_suppressed(const std::string& owner, bool suppressed);
    // Only during the game. Turning it off also forgets the menus.
    void set_gameplay_input_enabled(bool enabled);

    bool is_fighting() const { return state == FIGHTING; }

private:
    bool _is_input_free() const { return _gameplay_input_enabled && !_external_input_blocked; }
    bool _may_open_menu() const;
    bool _allows_shop_play() const;

    Ref<NetworkSession> _session;
    bool _gameplay_input_enabled = false;
    bool _external_input_blocked = false; // by a rescue from the water
    std::set<std::string> _local_menu_input_owners;
};
