#pragma once

#include <string>

#include "engine/core/Errand.h"
#include "engine/core/Value.h"
#include "game/save/PortableFileGuard.h"

class PlayerDataRoot;

// A store that keeps one JSON file in the data folder. It remembers the file as it last read or wrote it and
// replaces nothing else: a file that changed elsewhere, or that it could not use, stays as it is, and every
// save then fails and leaves a conflict copy. The player is told the first time.
class PortableStore : public Node {
public:
    using Told = std::function<void(bool is_saved)>;

    // Where its file lies. Nothing is read yet.
    void configure_storage(const std::string& path, PlayerDataRoot& data_root);
    // There is a file, but this store could not use it and began without one.
    bool is_file_refused() const { return _is_file_refused; }

protected:
    // ---- Reading

    // The content of the file when it has version 1, read at the first call of a run; nothing at every later
    // one. Nothing also when there is no file, when it is no JSON object, and when it has another version:
    // that one is never written to.
    std::optional<Dictionary> load_once();

    // The single steps, for stores with rules of their own.
    bool is_configured() const { return !_path.empty(); }
    // Also when a crash left only the old file under its other name, and that can't be brought back, and when
    // the whole data folder is gone, so that nobody can tell.
    bool has_file() const;
    bool is_folder_gone() const;
    // To be called before reading: puts right what a crash cut short. True when the old file had to be
    // brought back. When it could not be, nothing is written any more.
    bool repair_file(Files::Backup backup = Files::Backup::REMOVE);
    // Nothing when the file can't be read.
    std::optional<std::string> read_text();
    // Nothing also when it holds no JSON object.
    std::optional<Dictionary> read_file();
    std::optional<Dictionary> read_backup() const;

    // Takes over the file as it was just read: now it may be replaced, as long as nobody else changes it.
    void accept_file() {
        forget_conflict();
        _expected_hash = _read_hash;
        _is_file_refused = false;
    }
    // Nobody else has changed it since this store read or wrote it, as far as it can be read.
    bool is_file_known() { return !read_text() || _read_hash == _expected_hash; }
    // Says in the log why it goes on without its file.
    void refuse_file(const char* why);
    static constexpr const char *UNREADABLE = "could not be read",
                                *NEWER = "belongs to another version of the game";
    // What comes now is of another kind than what the file did not take: both are worth a copy.
    void forget_conflict() { _conflict_copy.clear(); }
    // There is no such file any more, as far as this store knows.
    void forget_file() { _expected_hash.clear(); }
    // Keeps an unreadable file under a name of its own, so that a new one can take its place.
    bool move_corrupt_file_aside();

    // ---- Writing

    // The whole file as it should be now; an empty value when it must not be written.
    virtual Value content() const = 0;
    // True when the file is on the disk.
    bool save();
    // The same while the game goes on: false when it has failed already. Whoever waits for the outcome
    // is told, unless the program ends meanwhile.
    bool save(Told finished);
    // For what others can change as often as they like, and nobody waits for: at once, but then not again for
    // a second, or until the end.
    void save_soon();

    // The single steps. The game goes on while a content comes to the disk; whatever else is done with the
    // file waits for it.
    void begin_writing(Value whole, Told finished = {});
    bool is_writing() const { return _writing.is_under_way(); }
    // True when the last content came to the disk.
    bool finish_writing();
    virtual void on_written(const Value& /*whole*/, const PortableFileGuard::Result& /*result*/) {}

    // Saves a change; when that fails, the state is again what it was before.
    template <class State>
    bool save_or_restore(State& state, State before) {
        if (save()) return true;
        state = std::move(before);
        return false;
    }
    bool is_write_blocked() const { return _is_write_blocked; }
    void set_write_blocked(bool is_blocked) { _is_write_blocked = is_blocked; }

    const std::string& path() const { return _path; }

    // The game ends: the last moment to write what is owed.
    virtual void on_ending() {
        _is_ending = true;
        finish_writing();
        if (_is_save_due) save();
    }

private:
    std::string _path;
    Ref<PlayerDataRoot> _data_root;
    std::string _read_hash, _expected_hash;
    std::string _conflict_copy; // of the content that the file did not take
    bool _is_loaded = false, _is_write_blocked = false, _is_file_refused = false;
    bool _is_save_due = false, _is_resting = false;
    bool _has_told_of_conflict = false, _is_written = false, _is_ending = false;
    Errand<PortableFileGuard::Result> _writing;
};
