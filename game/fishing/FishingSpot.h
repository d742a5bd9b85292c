#pragma once

#include "game/fishing/FightDisplay.h"
#include "game/fishing/FishingPresentation.h"
#include "game/fishing/FishingSurfaceSample.h"
#include "game/network/fishing/NetworkFishingProtocol.h"
#include "game/player/HeldSwitch.h"

class CastingRules;
class CatchController;
class NetworkFishingService;
class NetworkSession;
class Player;
class SoundPlayer;
struct FishCatch;
struct ItemData;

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

    struct Collaborators {
        Player* player = nullptr;
        NetworkSession* session = nullptr;
        NetworkFishingService* service = nullptr; // made first, so it forgets a lost game first
        const CastingRules* rules = nullptr;
        std::function<void(const std::string& item_id)> use_item{};
    };
    FishingSpot();
    static void describe(Fields& fields);
    void setup(const Collaborators& collaborators);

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
    // Whether the escape was for fishing. Somebody who only waits for a bite leaves it to the pause menu.
    bool handle_escape_action();
    // While the player is rescued from the water.
    void begin_water_recovery();
    void end_water_recovery();

    void configure_accessibility_auto_click(bool enabled, double interval);
    // Clears what no longer holds, when the player has a rod in his hand.
    void refresh_active_item_status();

    bool has_active_fishing_rod() const;
    bool is_fighting() const { return state == FIGHTING; }

    double cooldown_duration = 1;       // seconds
    double cast_charge_duration = 2.75; // seconds
    float preview_marker_vertical_offset = 0.06f, solid_bobber_clearance = 0.13f;

protected:
    void on_ready() override;
    void on_leave() override;
    void on_frame(double seconds) override;
    void on_unused_input(InputEvent& event) override;

private:
    using LineMode = FishingPresentation::LineMode;
    using Ending = FishingPresentation::Ending;

    bool _hears_player() const { return _playing.is_on() && _listening.is_on(); }
    bool _may_open_menu() const;
    bool _allows_shop_play() const;
    bool _is_held() const;
    const ItemData* _get_active_item() const;
    bool _is_cooler_full() const;

    bool _press();
    bool _release();
    void _use_selected();
    void _report_hold(bool is_held, bool is_press);
    void _repeat_hold(double seconds);
    void _auto_click(double seconds);
    void _feel_pull();
    void _look_at_bobber();

    void _begin_aim();
    void _take_aim();
    FishingPresentation::Aim _shown_aim() const;
    void _confirm_cast();
    void _on_landed();
    void _request_cast();

    void _on_cast_accepted(const std::string& attempt_id, const Vec3& target);
    void _on_cast_rejected(NetworkFishingProtocol::Refusal why, const std::string& message);
    void _on_bite();
    void _on_snapshot(const NetworkFishingProtocol::FishingSnapshot& snapshot);
    void _on_catch(const std::shared_ptr<FishCatch>& fish_catch);
    void _on_attempt_ended(const std::string& outcome, const std::string& message);
    void _on_game_over();

    void _cancel();
    void _end(Ending ending, const std::string& message);
    void _on_outcome_shown(Ending ending);
    void _on_presentation_interrupted();
    void _hold_up_catch();
    void _put_away();
    // The player walks on, and reads the message when there is one.
    void _clean_up(const std::string& message = {});
    void _become_ready();
    void _hide_catch();

    Collaborators _with;
    Ref<Player> _player;
    Ref<NetworkSession> _session;
    CatchController* _controller = nullptr;
    FishingPresentation* _presentation = nullptr;
    SoundPlayer *_bobber_audio = nullptr, *_fight_audio = nullptr, *_reeling_audio = nullptr;

    HeldSwitch _playing{false}; // held by a rescue from the water
    HeldSwitch _listening;      // held by whatever is open over the game

    double _pressed_at = -1;
    double _cast_charge = 0;
    Vec3 _cast_origin{0, 0, 0}, _cast_target{0, 0, 0};
    FishingSurfaceSample _aim_surface;
    bool _is_path_clear = false;

    bool _reported_hold = false;
    double _seconds_since_report = 0, _auto_click_time = 0;
    int _active_barrier_index = -1;

    std::shared_ptr<FishCatch> _pending_catch;
    bool _is_catch_shown = false;
    double _seconds_let_go = 0; // since the catch is shown, without a press
    std::string _pending_message;
    double _cooldown = 0;
};
