/*
 * Turns the player's belongings, the jobs, the hour and the weather into one save, writes it soon
 * after a change and restores it on loading. Signals of the stores lead to _mark_dirty(), whose
 * timer calls begin_saving(); _write_changes() then compares content() with _saved and starts a
 * write, and on_written() takes the result. Changes that count only once saved wait in _waiting,
 * where _go_on() starts the next one when none is undecided and nothing is being written. setup()
 * has to come first.
 */
#include "game/save/PlayerSaveManager.h"

#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/core/Json.h"
#include "game/economy/PlayerWallet.h"
#include "game/jobs/PlayerJobService.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/save/SaveVersion.h"

using Inspection = PlayerSaveInspection;

// load_player_data() compares the addresses of these, not their texts, to tell a file that stays
// in place from one that is moved aside.
const PlayerSaveManager::Problem PlayerSaveManager::UNREADABLE{
    Inspection::IO_ERROR, "the save could not be read.", "Unable to open player save."};
const PlayerSaveManager::Problem PlayerSaveManager::MALFORMED{
    Inspection::MALFORMED, "the save is corrupt and was preserved.", "Player save contains malformed JSON."};
const PlayerSaveManager::Problem PlayerSaveManager::NEWER{
    Inspection::UNSUPPORTED_VERSION, "this save belongs to a newer game version.",
    "Player save version %d is newer than supported version %d; the file was left untouched."};
const PlayerSaveManager::Problem PlayerSaveManager::UNSUPPORTED{
    Inspection::MALFORMED, "the save version is unsupported.", "Player save version %d is unsupported."};
const PlayerSaveManager::Problem PlayerSaveManager::INVALID{
    Inspection::MALFORMED, "the save is structurally invalid and was preserved.",
    "Player save failed structural validation."};

namespace {

constexpr double SECONDS_BETWEEN_TRIES = 5;

// Time goes on by itself: that alone is no reason to save.
Value without_time(Value save) {
    // A null save passes through unchanged. A dictionary must have another one under "jobs", which
    // content() always writes, because the result of find() is used unchecked.
    if (Dictionary* parts = save.to_dictionary()) {
        parts->erase("world");
        parts->find("jobs")->to_dictionary()->erase("daily_clock_hour");
    }
    return save;
}

// What a newer game has saved and this one doesn't know stays in the file, for the next update.
void keep_unknown(List& records, const Value& saved, std::string_view id, const auto& knows) {
    if (!saved.to_list()) return;
    for (const Value& record : *saved.to_list()) {
        const Value& thing = record["catch"].is_null() ? record : record["catch"]; // a fish on its way
        // A record that is itself a text, such as a bait id, is its own name; otherwise the field
        // id gives it.
        const std::string name = record.text_or(thing[id].text_or(""));
        // Known records are left out, since the stores hold those the player still has: a fish
        // sold since loading would otherwise return with the next save.
        if (!name.empty() && !knows(name)) records.push_back(record);
    }
}

} // namespace

void PlayerSaveManager::describe(Fields& fields) {
    PortableStore::describe(fields);
    fields.add("autosave_delay", &PlayerSaveManager::autosave_delay);
}

// An incomplete set is refused before anything is stored or connected. After a first attempt
// _stores.jobs is then still null, which is what _can_save() tests.
void PlayerSaveManager::setup(const Stores& stores) {
    if (!stores.owned.is_whole() || !stores.world_time || !stores.world_weather || !stores.jobs)
        return instance().log().error("PlayerSaveManager setup is missing required references.");
    _stores = stores;
    const Belongings& own = stores.owned;
    const auto mark_dirty = &PlayerSaveManager::_mark_dirty;
    own.inventory->catches_changed.connect(this, mark_dirty);
    own.collection_log->collection_changed.connect(this, mark_dirty);
    own.wallet->balance_changed.connect(this, mark_dirty);
    own.bag->contents_changed.connect(this, mark_dirty);
    own.reservations->sent_gifts_changed.connect(this, mark_dirty);
    own.hotbar->slots_changed.connect(this, mark_dirty);
    own.hotbar->selected_slot_changed.connect(this, mark_dirty);
    own.fishing_upgrades->upgrades_changed.connect(this, mark_dirty);
    own.cooler_capacity->capacity_changed.connect(this, mark_dirty);
    own.art_unlocks->unlocks_changed.connect(this, mark_dirty);
    own.experience->experience_changed.connect(this, mark_dirty);
    stores.jobs->changed.connect(this, mark_dirty);
}

// ---- Saving

void PlayerSaveManager::set_autosave_enabled(bool enabled) {
    _is_autosave_enabled = enabled;
    if (!enabled) _autosave.stop();
}

// While a change is undecided the queued step runs only after autosave is off. So it calls
// _write_changes() directly: begin_saving() would find _can_save() false and do nothing.
void PlayerSaveManager::end_game() {
    after_writing([this] {
        if (_is_dirty) _write_changes();
    });
    set_autosave_enabled(false);
}

// Signals that come while the stores are being restored are no changes by the player. Later
// changes don't start the timer anew, so a steady stream can't put the save off: with a delay of
// 0.5, changes at 0, 0.2 and 0.4 seconds are all written at 0.5.
void PlayerSaveManager::_mark_dirty() {
    if (_is_restoring || !_can_save()) return;
    _is_dirty = true;
    // The first change of several sets the time.
    if (!_autosave.is_running())
        _autosave = after(std::max(autosave_delay, 0.05), [this] { begin_saving(); });
}

bool PlayerSaveManager::save_now() {
    const auto is_on_disk = std::make_shared<bool>(); // in the midst of a change it comes later
    save_now([is_on_disk](bool is_saved) { *is_on_disk = is_saved; });
    finish_writing();
    return *is_on_disk;
}

void PlayerSaveManager::save_now(const Told& finished) {
    after_writing([=, this] {
        if (!_can_save()) return finished(false);
        // Cleared before content() is taken, so that a change made during the write sets it again
        // and isn't lost.
        _is_dirty = false;
        begin_writing(content(), finished);
    });
}

bool PlayerSaveManager::save_if_dirty() {
    // Without this first wait begin_saving() might find a write going on and only set the timer.
    // The second wait lets on_written() mark the save dirty again if it failed.
    finish_writing();
    begin_saving();
    finish_writing();
    return !_is_dirty;
}

void PlayerSaveManager::begin_saving() {
    if (is_writing()) return _mark_dirty(); // for a little later
    if (_is_dirty && _can_save()) _write_changes();
}

// False when there is nothing new.
bool PlayerSaveManager::_write_changes() {
    _is_dirty = false; // until something changes while this is written, or it can't be
    // If only the clock went from 8 to 9, without_time(whole) equals _saved and nothing is
    // written. After a reset _saved is null, so the first save of a new game is written without
    // comparing.
    Value whole = content();
    // Who only starts the game has changed nothing, whatever was announced. Another one may be saving there.
    // But a disk that took nothing is tried all the same, or nobody would know when it does.
    if (_refusal.empty() && !whole.is_null() && !_saved.is_null() && without_time(whole) == _saved)
        return false;
    begin_writing(std::move(whole));
    return true;
}

void PlayerSaveManager::on_written(const Value& whole, const PortableFileGuard::Result& result) {
    const bool was_refused = !_refusal.empty();
    _refusal = result.conflict ? "" : result.message;
    if (result.ok) {
        _saved = without_time(whole);
    } else {
        _is_dirty = true;
        if (!was_refused) instance().log().warning("Unable to safely write the player save.");
    }
    if (!_refusal.empty() && !_next_try.is_running())
        _next_try = after(SECONDS_BETWEEN_TRIES, [this] {
            if (_is_dirty && !is_writing()) _write_changes(); // also when his game has ended meanwhile
        });
    // True only on a switch: refused before and _refusal empty now, or the other way round. A
    // second refusal in a row emits nothing.
    if (was_refused == _refusal.empty()) refusal_changed.emit();
    // _make() runs only while nothing is being written, so a result that arrives while a change is
    // undecided belongs to that change.
    if (_uncertain)
        _decide(result.ok);
    else
        _go_on();
}

void PlayerSaveManager::on_ending() {
    finish_changes(); // while everybody can still hear of it
    PortableStore::on_ending();
    set_autosave_enabled(true); // what the last game couldn't save may find room by now
    save_if_dirty();
}

// ---- Changes that count only once they are saved

bool PlayerSaveManager::commit(Change change) {
    // Stays false while the change is undecided, so true from commit() means only that it hasn't
    // failed so far.
    const auto has_failed = std::make_shared<bool>();
    change.finished = [has_failed, tell = std::move(change.finished)](bool is_saved) {
        *has_failed = !is_saved;
        if (tell) tell(is_saved);
    };
    after_writing([this, change = std::move(change)] { _make(change); });
    return !*has_failed;
}

void PlayerSaveManager::after_writing(std::function<void()> next) {
    _waiting.push_back(std::move(next));
    _go_on();
}

void PlayerSaveManager::_go_on() {
    while (!_waiting.empty() && !_uncertain && !is_writing()) {
        // Taken out of the queue before it runs: the step may call after_writing(), which comes
        // back to this loop and would otherwise run the same one again.
        const std::function<void()> next = std::move(_waiting.front());
        _waiting.pop_front();
        next();
    }
}

void PlayerSaveManager::_make(const Change& change) {
    const OwnedState before = OwnedState::of(_stores.owned);
    // Set before make() runs, so that whatever make() puts in the queue waits until this change is
    // decided.
    _uncertain = {change, before, before};
    const bool is_made = change.make();
    _uncertain->after = OwnedState::of(_stores.owned);
    // After a failed make() there is nothing for take_back to undo. Belongings it may have touched
    // are found by comparing before and after in _decide().
    if (!is_made) _uncertain->change.take_back = nullptr;
    if (!is_made || (_is_dirty && !_can_save())) return _decide(false);
    // With nothing to write, or nothing that differs from _saved, the matter is settled at once;
    // otherwise on_written() decides.
    if (!_is_dirty || !_write_changes()) _decide(true);
}

void PlayerSaveManager::_decide(bool is_saved) {
    // Emptied first, with the change kept in a local: the calls below may commit or queue
    // something new, which must not find this one undecided.
    const Uncertain now_certain = *std::exchange(_uncertain, std::nullopt);
    const auto& [change, before, after] = now_certain;
    // Takes the difference between before and after out of the present state. Putting before back
    // would also lose what the player has earned during the write.
    if (!is_saved && after != before)
        OwnedState::of(_stores.owned).without_change(before, after).put_into(_stores.owned);
    if (!is_saved && change.take_back) change.take_back();
    change.finished(is_saved);
    if (is_saved) begin_saving(); // a sale counts for jobs, too
    _go_on();
}

void PlayerSaveManager::finish_changes() {
    _go_on();
    if (_uncertain || !_waiting.empty()) finish_writing();
}

// Gives a null value instead of a save that loading would not accept. Callers must expect that;
// without_time() lets it pass as it is.
Value PlayerSaveManager::content() const {
    const Stores& s = _stores;
    const OwnedState own = OwnedState::of(s.owned);
    List catches, items, gifts;
    for (const auto& fish_catch : own.catches) {
        if (!fish_catch->is_valid()) {
            instance().log().warning(
                "Player save aborted because inventory contains an invalid runtime catch.");
            return {};
        }
        catches.push_back(fish_catch->to_save_dict());
    }
    for (const OwnedItem& item : own.bag_items) items.push_back(item.to_save_dict());
    const auto knows_fish = [&](const std::string& id) { return s.owned.fish_catalog->get_fish_by_id(id); };
    // The unknown records are added after the known ones. Since _saved is made from this result in
    // turn, they are carried on from save to save.
    keep_unknown(catches, _saved["inventory"]["catches"], "fish_id", knows_fish);
    const auto knows_item = [&](const std::string& id) { return s.owned.item_catalog->get_item_by_id(id); };
    List baits(own.unlocked_bait_ids.begin(), own.unlocked_bait_ids.end());
    keep_unknown(items, _saved["bag"]["items"], "item_id", knows_item);
    keep_unknown(baits, _saved["bag"]["unlocked_bait_ids"], "", knows_item);
    for (const SentGift& gift : own.sent_gifts) gifts.push_back(gift.to_save_dict());
    keep_unknown(gifts, _saved["sent_gifts"], "fish_id", knows_fish);
    const auto list = [](const auto& texts) { return List(texts.begin(), texts.end()); };
    Dictionary masks;
    for (const auto& [id, mask] : own.discovered_quality_masks) masks.set(id, mask);

    const Dictionary jobs = s.jobs->to_save_data();
    const double hours = s.world_time->get_persistent_time_hours(),
                 weather_seconds = s.world_weather->get_persistent_seconds_remaining();
    const auto weather = s.world_weather->get_persistent_weather();
    // A clock or weather that would not be read again is no reason to lose the rest.
    Dictionary world;
    if (WorldTimeService::is_valid_hour(hours)) world.set("time_hours", hours);
    if (WorldWeatherService::is_valid_persistent_state(weather, weather_seconds)) {
        world.set("weather", weather);
        world.set("weather_seconds_remaining", weather_seconds);
    }
    // What would not be read again is not written.
    if (own.wallet_balance > PlayerWallet::MAX_SAFE_BALANCE ||
        own.next_catch_sequence > FishCatch::MAX_SAFE_SEQUENCE || !PlayerJobService::validate_save_data(jobs))
        return {};
    Dictionary save{
        {"save_version", SAVE_VERSION},
        {"wallet", Dictionary{{"balance", own.wallet_balance}}},
        {"collection",
         Dictionary{{"discovered_fish_ids", list(own.discovered_ids)}, {"discovered_quality_masks", masks}}},
        {"inventory", Dictionary{{"next_catch_sequence", own.next_catch_sequence}, {"catches", catches}}},
        {"bag", Dictionary{{"items", items}, {"unlocked_bait_ids", baits}}},
        {"hotbar", Dictionary{{"selected_slot", own.selected_hotbar_slot},
                              {"slots", list(own.hotbar_slots)},
                              {"fish_slots", list(own.fish_hotbar_slots)}}},
        {"upgrades", Dictionary{{"reel_speed_level", own.reel_speed_level},
                                {"barrier_power_level", own.barrier_power_level}}},
        {"cooler", Dictionary{{"capacity_level", own.cooler_capacity_level}}},
        {"art", Dictionary{{"unlock_mask", own.art_unlock_mask}}},
        {"experience", Dictionary{{"total_experience", own.total_experience}}},
        {"world", world},
        {"jobs", jobs}};
    if (!gifts.empty()) save.set("sent_gifts", gifts);
    return save;
}

// ---- Loading

PlayerSaveManager::Reading PlayerSaveManager::_read() {
    const std::optional<std::string> text = read_text();
    if (!text) return {&UNREADABLE};
    std::optional<Dictionary> save = Json::parse_dictionary(*text);
    if (!save) return {&MALFORMED};

    Reading reading;
    // A version that is missing, not whole or outside 0 to INT32_MAX becomes -1. That isn't above
    // SAVE_VERSION, so it goes on to migrate_save() and isn't taken for a newer game's.
    reading.version = (*save)["save_version"].to_whole_number(0, INT32_MAX).value_or(-1);
    if (reading.version > SAVE_VERSION) {
        reading.problem = &NEWER;
        return reading;
    }
    const Dictionary current = migrate_save(std::move(*save), reading.version);
    if (!current.empty())
        reading.snapshot = LoadSnapshot::read(current, *_stores.owned.fish_catalog,
                                              *_stores.owned.item_catalog, instance().log());
    if (!reading.snapshot) reading.problem = current.empty() ? &UNSUPPORTED : &INVALID;
    return reading;
}

// What found no room on the disk when the last game ended is newer than the file, unless that has changed
// elsewhere. Perhaps there is room by now.
bool PlayerSaveManager::_holds_newer() {
    if (!_is_dirty || _is_autosave_enabled) return false;
    if (!has_file()) forget_file();
    _write_changes();
    finish_writing();
    // If the write went through, _is_dirty is false and the file is as new as the stores, so it is
    // loaded as usual. Still dirty, with the known file in place, means that the stores are ahead.
    return _is_dirty && is_file_known();
}

bool PlayerSaveManager::load_player_data() {
    if (!_stores.jobs) return false;
    finish_writing(); // what the disk doesn't take is newer than the file
    if (_holds_newer()) return true;
    set_write_blocked(false);
    repair_file();
    if (!has_file()) {
        forget_file();
        _saved = {};
        _is_dirty = false;
        return true;
    }
    const Reading reading = _read();
    if (reading.problem) {
        instance().log().warning(reading.problem->warning, reading.version, SAVE_VERSION);
        _reset_stores();
        forget_file();
        // These two may be good saves, so they stay under their name and saving is blocked. The
        // others are moved aside, which leaves the path free for a new save.
        if (reading.problem == &NEWER || reading.problem == &UNREADABLE)
            set_write_blocked(true);
        else
            _set_aside();
        return false;
    }
    accept_file();
    _is_restoring = true;
    const bool is_restored = _apply(*reading.snapshot);
    _is_restoring = false;
    if (!is_restored) {
        instance().log().error("Validated player save could not be restored.");
        return false;
    }
    _is_dirty = false;
    if (const auto whole = read_file()) _saved = *whole; // of which content() keeps what is unknown here
    // Taken from content() and not from the file, whose form may differ after a migration:
    // otherwise the first comparison in _write_changes() could find a change where the player made
    // none.
    _saved = without_time(content());
    instance().log().info("Loaded player save version %d with %d catches.", SAVE_VERSION,
                          reading.snapshot->catches.size());
    return true;
}

bool PlayerSaveManager::_apply(const LoadSnapshot& from) {
    const Stores& to = _stores;
    bool is_taken = from.put_into(to.owned);
    // With &= instead of && the remaining stores are restored even when an earlier one refuses,
    // and the result is still false.
    is_taken &= to.world_time->restore_persistent_time_hours(from.world_time_hours);
    if (from.has_world_weather_state)
        is_taken &= to.world_weather->restore_persistent_state(from.world_weather,
                                                               from.world_weather_seconds_remaining);
    is_taken &= to.jobs->restore_from_save_data(from.jobs_data);
    // Must follow put_into(), which brings the sent gifts. _is_restoring is still set, so this
    // isn't marked as a change.
    to.owned.reservations->return_all_sent_gifts(); // the letters in which they lay are gone
    return is_taken;
}

void PlayerSaveManager::_set_aside() {
    if (!has_file()) return;
    const Files& files = instance().files();
    const std::string name = format("%s.corrupt-%d", path(), instance().clock().unix_seconds());
    if (files.move(path(), files.free_name(name))) return;
    // The corrupt file still lies at path(), where the next save would write over it.
    set_write_blocked(true);
    instance().log().warning(
        "Corrupt player save was left in place; automatic saving is disabled for this run.");
}

PlayerSaveInspection PlayerSaveManager::inspect_save() {
    // The title need not wait for what the last game still writes.
    const bool is_on_way = is_writing() && !_is_autosave_enabled;
    if (!is_on_way) repair_file();
    // The order matters: _holds_newer() may write and wait, so it isn't called when a write is
    // already on its way.
    const bool holds_newer = is_on_way || _holds_newer();
    Inspection inspection;
    inspection.has_primary_file = has_file();
    const auto describe = [&](const OwnedState& own) {
        inspection.status = Inspection::VALID_SUPPORTED;
        inspection.message = "save ready.";
        inspection.catch_count = int64_t(own.catches.size());
        inspection.wallet_balance = own.wallet_balance;
        inspection.discovered_species_count = int64_t(own.discovered_ids.size());
        return inspection;
    };
    // This describes the stores and not the file, so detected_version stays -1, and can_continue()
    // is true even without a primary file.
    if (holds_newer) return describe(OwnedState::of(_stores.owned));
    if (!inspection.has_primary_file) {
        inspection.message = "no save found.";
        return inspection;
    }
    const Reading reading = _read();
    inspection.detected_version = reading.version;
    if (reading.problem) {
        inspection.status = reading.problem->status;
        inspection.message = reading.problem->message;
        return inspection;
    }
    return describe(*reading.snapshot);
}

// ---- A new game

bool PlayerSaveManager::initialize_new_game() {
    if (!_stores.jobs) return false;
    repair_file();
    // A file that can't be read just now may hold good progress, so nothing is reset. Readable but
    // broken content doesn't stop a new game.
    if (has_file() && !read_text()) return false;
    set_write_blocked(false);
    if (!has_file()) forget_file();
    _reset_stores();
    return true;
}

void PlayerSaveManager::_reset_stores() {
    const Stores& s = _stores;
    _is_restoring = true;
    OwnedState::of_new_player().put_into(s.owned);
    s.world_time->restore_persistent_time_hours(WorldTimeService::DEFAULT_START_HOUR);
    s.world_weather->reset_persistent_state();
    s.jobs->reset_to_defaults();
    _is_restoring = false;
    _is_dirty = false;
    // This also drops the unknown records of the old save, which content() would otherwise carry
    // into the new game.
    _saved = {};
    forget_conflict();
    // Whoever begins anew is told anew that nothing is saved.
    if (!std::exchange(_refusal, {}).empty()) refusal_changed.emit();
}

bool PlayerSaveManager::delete_progression_save() {
    // A write still going on could put the file back after it was removed.
    finish_writing();
    const Files& files = instance().files();
    if (is_folder_gone() || (has_file() && !files.remove(path()))) return false;
    files.clear_aside(path());
    if (!files.remove(Files::backup_of(path())))
        instance().log().warning("Unable to remove stale player-save auxiliary file.");
    _autosave.stop();
    _is_dirty = false;
    _saved = {};
    set_write_blocked(false);
    forget_file();
    return true;
}
