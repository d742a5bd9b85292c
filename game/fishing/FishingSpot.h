#pragma once

#include <set>

#include "engine/core/Random.h"
#include "game/fishing/FightDisplay.h"
#include "game/fishing/FishingContext.h"
#include "game/fishing/FishingPresentation.h"
#include "game/fishing/FishingSurfaceResolver.h"
#include "game/network/fishing/NetworkFishingProtocol.h"

class CatchController;
class NetworkFishingService;
class NetworkSession;
class Player;
class SoundPlayer;
class WorldTimeService;
class WorldWeatherService;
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
// may do meanwhile. The host decides all that counts; his own spot holds the rules by which he judges
// everybody.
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
        NetworkFishingService* service = nullptr; // set up before the spot, so it forgets a lost game first
        WorldTimeService* world_time = nullptr;
        WorldWeatherService* world_weather = nullptr;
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
    void end_water_recovery() { _external_input_blocked = false; }

    void configure_accessibility_auto_click(bool enabled, double interval);
    // Clears what no longer holds, when the player has a rod in his hand.
    void refresh_active_item_status();

    bool has_active_fishing_rod() const;
    bool is_fighting() const { return state == FIGHTING; }

    // ---- The rules of casting, for aiming and for the host's verdict

    double cooldown_duration = 1;                                   // seconds
    float minimum_cast_distance = 0.5f, maximum_cast_distance = 14; // of a short press and of a full charge
    double cast_charge_duration = 2.75;                             // seconds
    double withdrawal_rate = 2.45;                                  // a second
    float withdrawal_cancel_distance = 1;        // so close to its owner the bobber is back
    float withdrawal_surface_clearance = 0.4f;   // or so close to the shore
    double bite_wait_multiplier = 1;             // below 1 the fish are hungrier
    double undiscovered_weight_multiplier = 1.5; // for what the player has yet to discover
    std::vector<std::string> context_event_tags; // what is going on everywhere
    float preview_marker_vertical_offset = 0.06f, solid_bobber_clearance = 0.13f;

    // The reference height is that from which somebody casts; this machine's player when it is left out.
    FishingSurfaceSample resolve_fishing_surface(Vec3 point, std::optional<float> reference_y = {}) const;
    bool is_target_fishable(Vec3 point) const { return resolve_fishing_surface(point).is_fishable(); }
    bool is_cast_path_clear(Vec3 origin, Vec3 target) const;
    // Where a bobber goes that is reeled in; nothing fishable when it can't.
    FishingSurfaceSample resolve_safe_withdrawal_surface(Vec3 from, Vec3 to,
                                                         Vec3 toward_player = Vec3(0)) const;
    double roll_bite_wait_time(); // seconds
    // Without bait.
    FishingContext build_network_context(const FishableWaterRegion& region) const;

protected:
    void on_ready() override;
    void on_leave() override;
    void on_frame(double seconds) override;
    void on_unused_input(InputEvent& event) override;

private:
    using LineMode = FishingPresentation::LineMode;
    using Ending = FishingPresentation::Ending;

    bool _is_input_free() const { return _gameplay_input_enabled && !_external_input_blocked; }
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

    void _begin_aim();
    void _take_aim();
    FishingPresentation::Aim _shown_aim() const;
    void _confirm_cast();
    void _on_landed();
    void _request_cast();

    void _on_cast_accepted(const std::string& attempt_id, const Vec3& target);
    void _on_cast_rejected(const std::string& message);
    void _on_bite();
    void _on_snapshot(const NetworkFishingProtocol::FishingSnapshot& snapshot);
    void _on_catch(const std::shared_ptr<FishCatch>& fish_catch);
    void _on_attempt_ended(const std::string& outcome, const std::string& message);
    void _on_session_changed();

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
    FishingSurfaceResolver _surfaces;
    Random _bite_rng;

    bool _gameplay_input_enabled = false;
    bool _external_input_blocked = false; // by a rescue from the water
    std::set<std::string> _local_menu_input_owners;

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
