#pragma once

#include <deque>

#include "game/player/Belongings.h"
#include "game/player/OwnedState.h"
#include "game/save/LoadSnapshot.h"
#include "game/save/PlayerSaveInspection.h"
#include "game/save/PortableStore.h"

class PlayerJobService;

// Keeps all that the player of this machine has earned. Every change in the game is written soon after. A
// save that it can't read is never written over. Whoever needs more than that calls:
//
//                                                  while the game waits   while it goes on
//     to save what has changed                     save_if_dirty()        begin_saving()
//     to save all, if only the hour is new         save_now()             save_now(finished)
//     for a change that counts only once saved                            commit(change)
//     to wait until such changes are decided       finish_changes()
//     to wait for whatever is being saved          finish_writing()       after_writing(next)
class PlayerSaveManager : public PortableStore {
public:
    static void describe(Fields& fields);

    // What a save is made of.
    struct Stores {
        Belongings owned{};
        WorldTimeService* world_time = nullptr;
        WorldWeatherService* world_weather = nullptr;
        PlayerJobService* jobs = nullptr;
    };
    // After this nothing of it may be missing.
    void setup(const Stores& stores);

    double autosave_delay = 0.5; // seconds from the first change until all are written
    // On while the player is in the game; else nothing is saved.
    void set_autosave_enabled(bool enabled);
    // The same as off, but what has changed until now still comes to the disk, while the title opens.
    void end_game();

    // ---- Saving. Each is true when the file is on the disk.

    // Also when only the time and the weather have changed.
    bool save_now();
    void save_now(const Told& finished); // while the game goes on
    // True also when there is nothing to save.
    bool save_if_dirty();
    // The same for what nobody waits for: the game goes on meanwhile. What fails is tried again at the next
    // change.
    void begin_saving();
    // What the player can do while the disk takes nothing; it is tried again every few seconds. Else empty.
    const std::string& refusal() const { return _refusal; }
    Signal<> refusal_changed; // from none to one, or back
    // Whether something waits to be saved.
    bool is_dirty() const { return _is_dirty; }

    // ---- A change to what the player owns that counts only once it is on the disk
    //
    // The game goes on meanwhile. When it can't be made or saved it is taken back, but nothing else that has
    // come since. Until that is certain the next one waits for its turn, so nobody sells, spends or gives
    // away what may go again; and whoever saves, loads or leaves the game waits for all of them.

    struct Change {
        std::function<bool()> make;
        std::function<void()> take_back{}; // of what was made, all that is no belonging
        Told finished{};
    };
    // False when it has failed already.
    bool commit(Change change);
    // For whatever must not come in the midst of one: mostly at once.
    void after_writing(std::function<void()> next);
    // Doesn't wait for any other save, which the disk may still refuse.
    void finish_changes();

    // ---- Loading

    // True when the save was taken over, or when there is none. One that can't be read just now stays where
    // it is, and nothing is saved until another attempt succeeds.
    bool load_player_data();
    // What that would bring.
    PlayerSaveInspection inspect_save();
    // Writes nothing yet. False while there is a save that can't be read just now.
    bool initialize_new_game();
    bool delete_progression_save();

protected:
    void on_ending() override;

private:
    // Why a save can't be used.
    struct Problem {
        PlayerSaveInspection::Status status;
        std::string_view message, warning; // for the player, and for the log
    };
    struct Reading {
        const Problem* problem = nullptr;
        int64_t version = -1;
        std::optional<LoadSnapshot> snapshot{};
    };
    static const Problem UNREADABLE, MALFORMED, NEWER, UNSUPPORTED, INVALID;

    Reading _read();
    bool _holds_newer();
    bool _apply(const LoadSnapshot& snapshot);
    void _reset_stores();
    void _set_aside();
    void _mark_dirty();
    bool _write_changes();
    void _make(const Change& change);
    void _decide(bool is_saved);
    void _go_on();
    void on_written(const Value& whole, const PortableFileGuard::Result& result) override;
    bool _can_save() const { return _stores.jobs && !is_write_blocked() && _is_autosave_enabled; }
    Value content() const override;

    Stores _stores;
    Value _saved; // what the file holds of them, but for the time; nothing when there is none
    Animation _autosave, _next_try;
    std::string _refusal;
    struct Uncertain {
        Change change;
        OwnedState before, after;
    };
    std::optional<Uncertain> _uncertain; // what may still be taken back
    std::deque<std::function<void()>> _waiting;
    bool _is_dirty = false, _is_restoring = false, _is_autosave_enabled = false;
};
