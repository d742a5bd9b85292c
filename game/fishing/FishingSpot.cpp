/*
 * Runs the local player's fishing as a state machine, from aiming and casting through the wait and
 * the fight to the catch or the return of the bobber. Button events and frames lead up to the cast
 * and report the held button to the service, whose signals then decide whether the cast counts, a
 * fish bites or the attempt ends. The presentation answers too: its signals say when the bobber
 * has landed and when an ending has been shown. Their handlers check the state first, so an answer
 * that comes too late is dropped, and _clean_up() brings everything back to rest.
 */
#include "game/fishing/FishingSpot.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/input/Input.h"
#include "engine/sound/SoundPlayer.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/ArtShopStock.h"
#include "game/fish/FishPool.h"
#include "game/fishing/CastingRules.h"
#include "game/fishing/CatchController.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/network/fishing/NetworkFishingService.h"
#include "game/network/session/NetworkSession.h"
#include "game/player/Player.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerFishingUpgrades.h"

namespace {

// HOLD marks this class's claim on the player's movement and RESCUE its claim on _playing; each
// must be released under the name it was held with.
constexpr std::string_view ACTION = "fish_primary", HOLD = "fishing", RESCUE = "water_recovery";
constexpr double REPORT_INTERVAL = 0.1; // seconds from one word about the button to the next

// Whoever still clicks as in the fight hasn't seen his fish yet.
constexpr double LOOK_SECONDS = 0.25;

constexpr const char *COOLER_FULL = "cooler full. sell fish before casting again.",
                     *STILL_MOVING = "you were still moving. stand still and cast again.";

using Refusal = NetworkFishingProtocol::Refusal;

// What a player can do when a host refuses a cast whose marker was good.
std::string advice_on(Refusal why, const std::string& message) {
    switch (why) {
    case Refusal::NOT_HERE:
        return STILL_MOVING;
    case Refusal::ALREADY_FISHING:
        return "your last line is still out. cast again in a moment.";
    case Refusal::NOTHING_BITES:
        return "nothing bites here now. try another place or bait.";
    case Refusal::COOLER_FULL:
        return COOLER_FULL;
    case Refusal::NO_ROD:
        return "the host's game doesn't know this rod. ask for an update.";
    case Refusal::ENDED:
        return "that cast got lost. cast again.";
    default:
        return message;
    }
}

} // namespace

FishingSpot::FishingSpot() {
    set_frame_enabled(true);
    set_unused_input_enabled(true);
}

void FishingSpot::describe(Fields& fields) {
    Node3D::describe(fields);
    fields.add("cooldown_duration", &FishingSpot::cooldown_duration);
    fields.add("cast_charge_duration", &FishingSpot::cast_charge_duration);
    fields.add("preview_marker_vertical_offset", &FishingSpot::preview_marker_vertical_offset);
    fields.add("solid_bobber_clearance", &FishingSpot::solid_bobber_clearance);
}

void FishingSpot::on_ready() {
    _controller = &require<CatchController>();
    _presentation = &require<FishingPresentation>();
    _bobber_audio = &require<SoundPlayer>("BobberAudio");
    _fight_audio = &require<SoundPlayer>("FightAudio");
    _reeling_audio = &require<SoundPlayer>("ReelingAudio");
    _controller->encounter_updated.connect(
        this, [this](const FightDisplay& fight) { catch_display_changed.emit(fight); });
    _presentation->cast_completed.connect(this, &FishingSpot::_on_landed);
    _presentation->outcome_completed.connect(this, &FishingSpot::_on_outcome_shown);
    _presentation->presentation_interrupted.connect(this, &FishingSpot::_on_presentation_interrupted);
}

void FishingSpot::setup(const Collaborators& collaborators) {
    _with = collaborators;
    _player = _with.player;
    _session = _with.session;
    NetworkFishingService& service = *_with.service;
    service.local_cast_accepted.connect(this, &FishingSpot::_on_cast_accepted);
    service.local_cast_rejected.connect(this, &FishingSpot::_on_cast_rejected);
    service.local_bite_started.connect(this, &FishingSpot::_on_bite);
    service.local_snapshot_received.connect(this, &FishingSpot::_on_snapshot);
    service.local_catch_received.connect(this, &FishingSpot::_on_catch);
    service.local_attempt_ended.connect(this, &FishingSpot::_on_attempt_ended);
    _session->game_over.connect(this, &FishingSpot::_on_game_over);
    // Selling fish or gaining room takes the notice of a full cooler away, but
    // refresh_active_item_status() does so only in READY and with a rod in hand.
    const auto clear_full_cooler = [this] {
        if (!_is_cooler_full()) refresh_active_item_status();
    };
    _player->inventory->catches_changed.connect(this, clear_full_cooler);
    _player->cooler_capacity->capacity_changed.connect(this, [=](int, int) { clear_full_cooler(); });
}

void FishingSpot::on_leave() {
    // The player may have left the tree first. If he is still there, a cast may be holding his
    // movement, and no _clean_up() will come to release it.
    if (!_player || !_player->is_in_tree()) return;
    _player->end_catch_showcase({}, true);
    _player->release_movement(HOLD);
}

// ---- What the player may do now

bool FishingSpot::_may_open_menu() const {
    return _hears_player() && (state == READY || state == WAITING_FOR_BITE);
}

bool FishingSpot::_allows_shop_play() const {
    return !_session || _session->is_host() ||
           (_session->is_joined_client() &&
            _session->supports_server_capability(NetworkProtocol::SHOP_CAPABILITY));
}

bool FishingSpot::can_open_fishing_shop() const {
    return is_ready_for_shop_transaction() && _listening.is_on();
}

bool FishingSpot::is_ready_for_shop_transaction() const {
    return _playing.is_on() && state == READY && _allows_shop_play();
}

bool FishingSpot::can_change_hotbar_selection() const { return _hears_player() && state == READY; }

bool FishingSpot::can_use_surface_drawing() const { return _playing.is_on() && state == READY; }

void FishingSpot::set_local_menu_input_suppressed(const std::string& owner, bool suppressed) {
    if (owner.empty()) return;
    if (!suppressed) return _listening.release(owner);
    _listening.hold(owner);
    // The menu may swallow the release of the button, so the reel is let go at once instead of
    // running on behind it.
    if (state == WAITING_FOR_BITE) _release();
}

void FishingSpot::set_gameplay_input_enabled(bool enabled) {
    _playing.set_base(enabled);
    if (enabled) return;
    // Drops the holds of menus along with their owners' names, so none of them is left to block
    // the button when play resumes.
    _listening = HeldSwitch();
    if (_reeling_audio) _reeling_audio->stop();
}

// Tells whether the key was used up. A wait for a bite isn't given up here but returns false, in
// line with _may_open_menu(), which allows a menu then.
bool FishingSpot::handle_escape_action() {
    if (!_playing.is_on()) return false;
    if (state == SHOWING_CATCH)
        _put_away();
    else if (state == AIMING_CAST || state == CASTING || state == FIGHTING)
        _cancel();
    else
        return false;
    return true;
}

void FishingSpot::begin_water_recovery() {
    _playing.hold(RESCUE);
    // The range below counts on the states being declared in the order in which an attempt runs
    // through them.
    if (state == SHOWING_CATCH) {
        _player->end_catch_showcase({}, true);
        _clean_up();
    } else if (state >= AIMING_CAST && state <= FIGHTING) {
        _cancel();
    }
}

void FishingSpot::end_water_recovery() { _playing.release(RESCUE); }

void FishingSpot::configure_accessibility_auto_click(bool enabled, double interval) {
    _controller->configure_accessibility(enabled, interval);
}

void FishingSpot::refresh_active_item_status() {
    if (state == READY && has_active_fishing_rod()) status_changed.emit("");
}

const ItemData* FishingSpot::_get_active_item() const {
    if (!_player) return nullptr;
    const std::string& id = _player->hotbar->get_selected_item_id();
    return _player->bag->owns_item(id) ? _player->item_catalog->get_valid_item(id) : nullptr;
}

bool FishingSpot::has_active_fishing_rod() const {
    const ItemData* item = _get_active_item();
    return item && item->category == ItemData::ROD && item->usable && item->equippable;
}

bool FishingSpot::_is_cooler_full() const {
    // Not a test for equality, as the capacity can change under a cooler that already holds more.
    return int(_player->inventory->get_all_catches().size()) >= _player->cooler_capacity->get_capacity();
}

// ---- The button

bool FishingSpot::_is_held() const { return instance().input().is_pressed(ACTION); }

void FishingSpot::on_unused_input(InputEvent& event) {
    if (!_hears_player() || !_player || !_player->is_local_control_enabled()) return;
    if (event.presses(ACTION)) {
        // The second half of a double click was meant for what the first one has used up, shown or closed.
        // But whoever has just put his fish away, or given up a cast, casts again as fast.
        constexpr double DOUBLE_CLICK_SECONDS = 0.5;
        // Each press that gets this far is noted, also one that is ignored below. If a first click
        // 0.2 seconds earlier used an item and there is no rod in hand, the double click stops
        // here; with a rod it goes on to _press().
        const double now = instance().clock().seconds(), since = now - std::exchange(_pressed_at, now);
        const bool fishes_on = since < DOUBLE_CLICK_SECONDS && has_active_fishing_rod();
        if (event.is_double_click && state == READY && !fishes_on) return;
        event.handled |= _press();
    }
    // A release marked as lost isn't the player's wish to cast, so it gives up the aim; in other
    // states it counts as letting go.
    if (event.releases(ACTION))
        event.handled |= event.is_lost && state == AIMING_CAST ? handle_escape_action() : _release();
}

bool FishingSpot::_press() {
    if (state == READY) {
        _use_selected();
    } else if (state == WAITING_FOR_BITE) {
        if (!_reeling_audio->is_playing()) _reeling_audio->play();
        _presentation->set_line_mode(LineMode::TAUT);
        // The second argument marks a fresh press, unlike the repeats from _repeat_hold().
        _report_hold(true, true);
    } else if (state == FIGHTING) {
        _presentation->set_line_mode(LineMode::TAUT);
        _report_hold(true, true);
    } else if (state == SHOWING_CATCH && _seconds_let_go >= LOOK_SECONDS) {
        _put_away();
    } else {
        return false;
    }
    return true;
}

bool FishingSpot::_release() {
    if (state == AIMING_CAST) {
        _confirm_cast();
    } else if (state == WAITING_FOR_BITE) {
        _reeling_audio->stop();
        _presentation->set_line_mode(LineMode::SLACK);
        _report_hold(false, false);
    } else if (state == FIGHTING) {
        _report_hold(false, false);
    } else {
        return false;
    }
    return true;
}

void FishingSpot::_use_selected() {
    const ItemData* item = _get_active_item();
    // The order decides: a chosen fish goes before the item, and the art kit and consumables
    // before the question of a rod, so they work with a full cooler too.
    if (!_player->hotbar->get_selected_fish_catch_id().empty()) return fish_showcase_toggle_requested.emit();
    if (item && item->item_id == ArtShopStock::ART_KIT_ITEM_ID) return art_ui_toggle_requested.emit();
    if (item && item->category == ItemData::CONSUMABLE) {
        if (_with.use_item) _with.use_item(item->item_id);
        return;
    }
    if (!has_active_fishing_rod()) return status_changed.emit("to fish, take your rod in hand.");
    if (_is_cooler_full()) return status_changed.emit(COOLER_FULL);
    _begin_aim();
}

void FishingSpot::_report_hold(bool is_held, bool is_press) {
    _reported_hold = is_held;
    _seconds_since_report = 0;
    _with.service->submit_local_input(is_held, is_press);
}

void FishingSpot::on_frame(double seconds) {
    // Counts only unbroken time with the button up and the catch in view. _press() wants
    // LOOK_SECONDS of it, so a click 0.1 seconds after the last release doesn't put the fish away.
    _seconds_let_go = _is_catch_shown && !_is_held() ? _seconds_let_go + seconds : 0;
    if (state == AIMING_CAST) {
        _cast_charge = std::min(_cast_charge + seconds / cast_charge_duration, 1.0);
        _take_aim();
        _presentation->update_aim_target(_shown_aim(), _cast_charge);
        _presentation->update_rod_charge(_cast_charge);
        // Also when something of the interface has heard of the release.
        if (!_is_held()) _confirm_cast();
    }
    if (state == WAITING_FOR_BITE || state == FIGHTING) {
        if (_reported_hold && !_is_held()) _release(); // a screen has heard of it
        _repeat_hold(seconds);
    }
    if (state == FIGHTING) _auto_click(seconds);
    _feel_pull();
    _look_at_bobber();
    if (state == COOLDOWN && (_cooldown -= seconds) <= 0) _become_ready();
}

// What was lost on the way is made good.
void FishingSpot::_repeat_hold(double seconds) {
    if (!_with.service->has_local_attempt()) return;
    _seconds_since_report += seconds;
    // Passed on as no press, since the player hasn't clicked again.
    if (_seconds_since_report >= REPORT_INTERVAL) _report_hold(_reported_hold, false);
}

void FishingSpot::_auto_click(double seconds) {
    if (!_controller->auto_click_enabled || !_is_held() || _active_barrier_index < 0) {
        _auto_click_time = 0;
        return;
    }
    _auto_click_time += seconds;
    // One slow frame can owe several clicks: at an interval of 0.1, 0.25 seconds send two and
    // leave 0.05 for the next frame. The interval has to be above 0, or the loop wouldn't end.
    for (; _auto_click_time >= _controller->auto_click_interval;
         _auto_click_time -= _controller->auto_click_interval)
        _report_hold(true, true);
}

// Rod, bobber and sounds follow the reel, and everything strains at a barrier.
void FishingSpot::_feel_pull() {
    double pull = 0;
    if (state == WAITING_FOR_BITE) pull = _reported_hold ? 0.25 : 0;
    // Letting go eases the pull to 0.45, reeling freely makes it 0.7, and reeling against a
    // barrier strains the rod to the full.
    if (state == FIGHTING) pull = !_reported_hold ? 0.45 : _active_barrier_index < 0 ? 0.7 : 1;
    _presentation->set_pull(pull);
    // Uses the eased pull and not the value just set, so the pitch glides, up to 1.1 at full pull.
    _fight_audio->set_pitch(0.85f + 0.25f * _presentation->pull());
}

void FishingSpot::_look_at_bobber() {
    if (!_player) return;
    if (state == READY || state == SHOWING_CATCH) return _player->watch({});
    if (state != AIMING_CAST) return _player->watch(_presentation->bobber_place());
    // The picture isn't to follow the aim from his feet to the horizon.
    constexpr float AHEAD = 5;
    const Vec3 ahead = _cast_origin + _player->get_facing_direction() * AHEAD;
    _player->watch(_with.rules->resolve_fishing_surface(ahead, _cast_origin.y).position);
}

// ---- Aiming and casting

void FishingSpot::_begin_aim() {
    // _take_aim() works out the distance from the charge, so what is left from the last cast has
    // to go first.
    _cast_charge = 0;
    _take_aim();
    state = AIMING_CAST;
    status_changed.emit("");
    _presentation->begin_aim(_player->get_fishing_rod_tip(), _player->get_fishing_rod(), _shown_aim(),
                             _player->get_character_visual_scale());
}

void FishingSpot::_take_aim() {
    _cast_origin = _player->get_cast_origin_position();
    const Vec3 ahead =
        _cast_origin + _player->get_facing_direction() * _with.rules->distance_of(_cast_charge);
    _aim_surface = _with.rules->resolve_fishing_surface(ahead, _cast_origin.y);
    // If no surface is found, the target stays the bare point ahead, and the cast can still fly
    // there.
    _cast_target =
        _aim_surface.has_surface ? _aim_surface.get_bobber_position(solid_bobber_clearance) : ahead;
    _is_path_clear = _with.rules->is_cast_path_clear(_cast_origin, _cast_target);
}

FishingPresentation::Aim FishingSpot::_shown_aim() const {
    const Vec3 place =
        _aim_surface.has_surface
            ? _aim_surface.get_marker_position(preview_marker_vertical_offset, instance().clock())
            : _cast_target;
    return {place, _aim_surface.normal, _aim_surface.is_fishable() && _is_path_clear};
}

// Also a cast that can't succeed flies, as far as it gets.
void FishingSpot::_confirm_cast() {
    constexpr float OFF_THE_OBSTACLE = 0.12f;
    std::optional<Vec3> blocked_at;
    // An obstacle goes before unfit ground, since it stops the bobber earlier on its way. Stepping
    // 0.12 along the normal keeps the bobber from sinking into it.
    if (const auto hit = _with.rules->find_obstacle(_cast_origin, _cast_target))
        blocked_at = hit->point + hit->normal * OFF_THE_OBSTACLE;
    else if (!_aim_surface.is_fishable())
        blocked_at = _cast_target;
    // From here the player stands still until _clean_up() or on_leave() releases him.
    _player->hold_movement(HOLD);
    state = CASTING;
    status_changed.emit("");
    _presentation->begin_cast(_cast_target, blocked_at);
    _presentation->set_line_mode(LineMode::TAUT);
}

void FishingSpot::_on_landed() {
    if (state != CASTING) return;
    const CastingRules& rules = *_with.rules;
    // Checked again, as the flight took time and the player's own height now counts instead of
    // that of the cast's origin. The aim isn't taken anew after the cast, so _shown_aim() still
    // tells what the marker promised: only a good one earns the advice to stand still.
    if (rules.resolve_fishing_surface(_cast_target, _player->world_position().y).is_fishable() &&
        rules.is_cast_path_clear(_cast_origin, _cast_target))
        _request_cast();
    else
        _end(Ending::INVALID, _shown_aim().is_fishable ? STILL_MOVING : "");
}

void FishingSpot::_request_cast() {
    _bobber_audio->play();
    status_changed.emit("");
    const PlayerFishingUpgrades& rod = *_player->fishing_upgrades;
    std::vector<std::string> discovered = _player->collection_log->get_discovered_ids();
    // Ids that this game's fish catalog doesn't know are left out of the request.
    std::erase_if(discovered,
                  [this](const std::string& id) { return !_player->fish_catalog->get_fish_by_id(id); });
    // The state stays CASTING until an answer or a cancellation moves it on.
    _with.service->request_local_cast(_cast_origin, _cast_target, _cast_charge,
                                      {.rod_id = has_active_fishing_rod() ? _get_active_item()->item_id : "",
                                       .bait_id = _player->active_bait_id,
                                       .reel_speed = _player->reel_speed * rod.get_reel_speed_multiplier(),
                                       .barrier_damage = rod.get_barrier_damage(),
                                       .discovered_fish_ids = List(discovered.begin(), discovered.end()),
                                       .capacity_available = !_is_cooler_full()});
}

// ---- What the host says

void FishingSpot::_on_cast_accepted(const std::string&, const Vec3& target) {
    if (state != CASTING) return;
    _cast_target = target;
    state = WAITING_FOR_BITE;
    // A button still down from the cast doesn't reel: the report starts as let go, and until the
    // bite only a new press changes it.
    _reported_hold = false;
    _seconds_since_report = 0;
    _presentation->show_withdrawal_position(target);
    _presentation->set_line_mode(LineMode::SLACK);
    status_changed.emit("waiting for a bite...");
}

void FishingSpot::_on_cast_rejected(Refusal why, const std::string& message) {
    if (state == CASTING || state == AIMING_CAST) _end(Ending::INVALID, advice_on(why, message));
}

void FishingSpot::_on_bite() {
    if (state != WAITING_FOR_BITE) return;
    _reeling_audio->stop();
    state = FIGHTING;
    _player->set_fighting_visual(true);
    _auto_click_time = 0;
    _active_barrier_index = -1;
    _fight_audio->play();
    bite_activated.emit();
    status_changed.emit("fish on!");
    _presentation->set_line_mode(LineMode::TAUT);
    _presentation->begin_fight();
    _presentation->show_bite();
    // Unlike after a landing, a button that is already down counts here, so whoever was reeling
    // goes on without a new press.
    _report_hold(_is_held(), false);
}

void FishingSpot::_on_snapshot(const NetworkFishingProtocol::FishingSnapshot& snapshot) {
    if (state == FIGHTING) {
        _active_barrier_index = snapshot.active_barrier_index;
        catch_display_changed.emit(snapshot);
    } else if (state == WAITING_FOR_BITE) {
        _presentation->show_withdrawal_position(snapshot.bobber_position);
    }
}

// It lies in the cooler already.
void FishingSpot::_on_catch(const std::shared_ptr<FishCatch>& fish_catch) {
    if (state != FIGHTING) return;
    _fight_audio->stop();
    _bobber_audio->play(); // it leaves the water
    _player->set_fighting_visual(false);
    _pending_catch = fish_catch;
    // Set along with the catch before play_outcome(), which answers at once if nothing is on show;
    // _on_outcome_shown() needs both to hold up the fish.
    state = SHOWING_CATCH;
    catch_display_changed.emit({});
    _presentation->set_line_mode(LineMode::TAUT);
    _presentation->play_outcome(Ending::CATCH);
}

void FishingSpot::_on_attempt_ended(const std::string& outcome, const std::string& message) {
    // Also drops word of an attempt that is already ending or shows its catch, so the showcase
    // isn't cut short.
    if (state != CASTING && state != WAITING_FOR_BITE && state != FIGHTING) return;
    _end(outcome == "escape"       ? Ending::ESCAPE
         : outcome == "withdrawal" ? Ending::WITHDRAWAL
                                   : Ending::CANCEL,
         message);
}

// Nobody will answer any more.
void FishingSpot::_on_game_over() {
    if (state == READY || state == COOLDOWN) return;
    if (state == SHOWING_CATCH) _player->end_catch_showcase({}, true);
    _clean_up();
}

// ---- The end of an attempt

void FishingSpot::_cancel() {
    // Asked first, as cancelling may clear the attempt. If there was one, the service's signal
    // leads to _end(); otherwise it has to be called here.
    const bool is_known_to_host = _with.service->has_local_attempt();
    _with.service->cancel_local_attempt("");
    if (!is_known_to_host) _end(Ending::CANCEL, "");
}

void FishingSpot::_end(Ending ending, const std::string& message) {
    _fight_audio->stop();
    _reeling_audio->stop();
    _player->set_fighting_visual(false);
    // An ending is already under way, and a second would restart its animation and replace its
    // message.
    if (state == RETURNING) return;
    if (ending == Ending::ESCAPE) _bobber_audio->play();
    // Kept until the bobber is back; _clean_up() then shows it.
    _pending_message = message;
    _hide_catch();
    _controller->reset();
    state = RETURNING;
    status_changed.emit("");
    _presentation->set_line_mode(ending == Ending::CANCEL ? LineMode::HIDDEN : LineMode::TAUT);
    _presentation->play_outcome(ending);
}

void FishingSpot::_on_outcome_shown(Ending) {
    // _clean_up() takes the message by reference and clears _pending_message, so it is handed a
    // value taken out of the member; the member itself would be empty before it is shown.
    if (state == RETURNING) _clean_up(std::exchange(_pending_message, {}));
    if (state == SHOWING_CATCH && _pending_catch && !_is_catch_shown) _hold_up_catch();
}

void FishingSpot::_on_presentation_interrupted() {
    if (state == READY || state == COOLDOWN) return;
    // The presentation has tidied itself up already. After a cancelled attempt, _end() calls
    // play_outcome() with nothing on show, which answers at once and so leads to _clean_up().
    if (_with.service->has_local_attempt())
        _with.service->cancel_local_attempt("");
    else
        _clean_up();
}

void FishingSpot::_hold_up_catch() {
    _is_catch_shown = true;
    _player->begin_catch_showcase(_pending_catch.get());
    const FishData& fish = *_pending_catch->fish;
    showcase_changed.emit({fish.display_name, fish.get_rarity_name(), _pending_catch->weight_lb,
                           _pending_catch->quality, true});
}

void FishingSpot::_put_away() {
    // Without a catch it is being put away already: the state stays SHOWING_CATCH until the player
    // has finished, and a second click mustn't start that again.
    if (!_pending_catch) return;
    _hide_catch();
    _player->end_catch_showcase([this] {
        // Something else may have cleaned up in the meantime, and a new attempt mustn't be wiped
        // out.
        if (state == SHOWING_CATCH) _clean_up();
    });
}

void FishingSpot::_hide_catch() {
    _pending_catch = nullptr;
    _is_catch_shown = false;
    showcase_changed.emit({});
}

void FishingSpot::_clean_up(const std::string& message) {
    _fight_audio->stop();
    _reeling_audio->stop();
    _player->set_fighting_visual(false);
    _player->end_catch_showcase();
    _player->release_movement(HOLD);
    _pending_message.clear();
    _hide_catch();
    _controller->reset();
    _presentation->cleanup();
    // Without a message the next cast may begin at once. With one the cooldown comes first,
    // because _become_ready() blanks the status and would take the message away unread.
    if (message.empty()) return _become_ready();
    state = COOLDOWN;
    _cooldown = cooldown_duration;
    status_changed.emit(message);
}

void FishingSpot::_become_ready() {
    // The state goes first, so listeners to either signal already find the spot ready.
    state = READY;
    status_changed.emit("");
    ready_for_equipment_refresh.emit();
}
