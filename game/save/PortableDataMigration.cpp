/*
 * Copies the player's portable files from the private folder or the active data folder into
 * another one and makes that the active data root. Migration builds a checked data set in a
 * staging folder beside the destination, moves it into place and only then switches the pointer,
 * taking the moves back where that is needed. migrate_legacy() and migrate_active() supply the
 * source and the messages and complete the result. adopt_legacy_app_data() works without staging
 * and copies straight into the app-data folder.
 */
#include "game/save/PortableDataMigration.h"

#include "engine/core/Instance.h"
#include "engine/core/Json.h"
#include "engine/crypto/Crypto.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/SaveVersion.h"

namespace {

using Path = Files::Path;

// Only the file name is kept: a portable file with a subfolder in its path is looked for directly
// in the private folder.
Path flat_path(const PlayerDataRoot& data_root, std::string_view file) {
    return data_root.instance().private_folder() / Path(file).filename();
}

Path recovery_folder(const PlayerDataRoot& data_root, const std::string& prefix) {
    Instance& game = data_root.instance();
    return game.private_folder() / "migration-recovery" / (prefix + game.clock().local_date_time());
}

// Whether this game can read such a file.
bool is_of_known_version(const Path& file, const Dictionary& content) {
    const bool is_save = file.filename() == "player_save.json";
    // A version that is missing or no number counts as -1 and is refused, and 1.9 counts as 1.
    // Files other than the save pass only with format version 1.
    const double version =
        std::trunc(content[is_save ? "save_version" : "format_version"].to_number().value_or(-1));
    return version >= 1 && version <= (is_save ? SAVE_VERSION : 1);
}

// Nothing is written until the source has been parsed and its version accepted. The target is then
// read back and must have the same bytes; when that fails it may already exist, so a false result
// says nothing about an untouched target.
bool copy_verified(const Files& files, const Path& source, const Path& target) {
    const std::optional<std::string> bytes = files.read(source);
    const std::optional<Dictionary> content = bytes ? Json::parse_dictionary(*bytes) : std::nullopt;
    return content && is_of_known_version(source, *content) && files.make_folder(target.parent_path()) &&
           files.replace(target, *bytes) && files.read(target) == bytes;
}

// Moves that can be taken back, all of them.
class Moves {
public:
    explicit Moves(const Files& files) : _files(files) {}

    bool move(const Path& from, const Path& to) {
        if (_files.exists(to) || !_files.move(from, to)) return false;
        _done.emplace_back(from, to);
        return true;
    }
    // All that is visible in a folder, the manifest last: without it a folder holds no data set yet.
    bool move_content(const Path& from, const Path& to) {
        std::vector<std::string> names = _files.list(from);
        // The names manifest, a, b become a, b, manifest. When a move fails, all_of stops there,
        // before the manifest has come; the moves already made stay noted for take_back().
        std::ranges::stable_partition(
            names, [](const std::string& name) { return name != PlayerDataRoot::MANIFEST_FILENAME; });
        return std::ranges::all_of(names,
                                   [&](const std::string& name) { return move(from / name, to / name); });
    }
    // Goes backwards because a name can occur twice: the new files must leave the destination
    // before the old ones can return to it under the same names.
    void take_back() {
        for (; !_done.empty(); _done.pop_back()) _files.move(_done.back().second, _done.back().first);
    }

private:
    const Files& _files;
    std::vector<std::pair<Path, Path>> _done;
};

// One way of moving data, from its first check to the switched pointer.
class Migration {
public:
    struct Words {
        const char* has_data;
        const char* is_not_empty;
        const char* is_invalid;
        const char* is_not_active;
    };

    // For a destination /data/sea, staging is /data/sea.migration- with a random id, and replaced
    // data goes to that same name with -replaced at the end. Each path is built from one before
    // it, so the members must stay declared in this order.
    Migration(PlayerDataRoot& data_root, const std::string& destination, const Words& words)
        : _data_root(data_root), _files(data_root.instance().files()),
          _chosen_path(PlayerDataRoot::normal_path(destination)), _destination(_without_links(_chosen_path)),
          _staging(_destination.string() + ".migration-" + Crypto::random_id(8)),
          _retired(_staging.string() + "-replaced"), _words(words) {}

    // Where a file of the data folder comes from, and how to name it to the player.
    std::function<std::pair<Path, std::string>(std::string_view file)> source_of;

    // source_of must be set before this. Staging comes before the backup and the activation, so an
    // invalid source file is found while the destination is still untouched. The staging folder is
    // removed at the end, whatever the result.
    DataFolderResult run(bool replaces) {
        if (_data_root.override_active()) return {.message = PlayerDataRoot::OVERRIDDEN};
        if (!Text::is_valid_utf8(_chosen_path)) return {.message = PlayerDataRoot::UNWRITABLE_NAME};
        DataFolderResult result = replaces ? _check_existing() : _check_empty();
        if (result.ok) result = _stage();
        if (result.ok && replaces) result = _back_up();
        if (result.ok) result = _activate(replaces);
        _files.remove(_staging);
        return result;
    }

private:
    static Path _without_links(const Path& path) {
        // With an error code given, a failure yields an empty path and no exception. _staging then
        // isn't absolute, and _stage() stops there.
        std::error_code ignored;
        return std::filesystem::weakly_canonical(path, ignored);
    }

    DataFolderResult _check_existing() const {
        if (!_data_root.has_manifest(_destination))
            return {.message = "The selected folder is not a Kelpmoor data root."};
        // What is to be copied must not lie in what is to be replaced.
        if (_files.is_inside(_data_root.instance().private_folder(), _destination) ||
            (!_data_root.store_path().empty() && _files.is_inside(_data_root.store_path(), _destination)))
            return {.message = "The selected folder contains Kelpmoor's own files. Choose another one."};
        return {.ok = true};
    }

    DataFolderResult _check_empty() const {
        // Asked before the test for emptiness, so that a folder with a data set gets its own
        // answer and the caller can offer to replace it.
        if (_data_root.has_manifest(_destination))
            return {.message = _words.has_data, .requires_existing_root_decision = true};
        if (!_files.list(_destination).empty()) return {.message = _words.is_not_empty};
        return {.ok = true};
    }

    DataFolderResult _stage() {
        if (!_staging.is_absolute() || !_files.make_folder(_staging))
            return {.message = "Migration staging could not be created."};
        const DataFolderResult layout = _data_root.create_unbound_root(_staging);
        if (!layout.ok) return layout;
        for (const std::string_view file : PlayerDataRoot::PORTABLE_FILES) {
            const auto [source, name] = source_of(file);
            // A source that doesn't exist is skipped; one that exists but can't be copied and
            // verified ends the migration.
            if (_files.exists(source) && !copy_verified(_files, source, _staging / file))
                return {.message = format(_words.is_invalid, name)};
        }
        return {.ok = true};
    }

    DataFolderResult _back_up() {
        _backup = _files.free_name(recovery_folder(_data_root, "replaced-root-"));
        if (_files.make_folder(_backup.parent_path()) && _files.copy(_destination, _backup))
            return {.ok = true};
        _files.remove(_backup);
        return {.message = "The selected data could not be backed up."};
    }

    bool _take_place(Moves& moves, bool replaces) const {
        // A destination that doesn't exist takes the whole staging folder in one move. An existing
        // one gets the entries singly, as Moves::move() refuses a target that is already there.
        if (!_files.exists(_destination)) return moves.move(_staging, _destination);
        // Hidden entries, such as the mark of a synchronisation tool, stay where they are.
        if (replaces && !(_files.make_folder(_retired) && moves.move_content(_destination, _retired)))
            return false;
        return moves.move_content(_staging, _destination);
    }

    DataFolderResult _activate(bool replaces) {
        Moves moves(_files);
        const bool is_in_place = _take_place(moves, replaces);
        const bool is_active = is_in_place && _data_root.use_existing_root(_chosen_path);
        // An incomplete move is taken back in either case. A failed switch takes back only a
        // replacement, so that the old data returns to its place; without one the new files stay
        // in the folder, which had been empty.
        if (!is_in_place || (replaces && !is_active)) moves.take_back();
        // If something couldn't be taken back, old data still lies in _retired, and the folder is
        // kept.
        if (_files.list(_retired).empty() || is_active) _files.remove(_retired);
        if (!is_in_place) return {.message = "Migration could not activate its destination."};
        if (!is_active) return {.message = _words.is_not_active};
        return {.ok = true, .replaced_root_backup = _backup};
    }

    PlayerDataRoot& _data_root;
    const Files& _files;
    std::string _chosen_path;
    Path _destination; // without links
    Path _staging, _retired, _backup;
    Words _words;
};

DataFolderResult migrate_legacy(PlayerDataRoot& data_root, const std::string& destination, bool replaces) {
    Migration migration(data_root, destination,
                        {.has_data = "The selected folder already contains Kelpmoor data.",
                         .is_not_empty = "Choose an empty folder or create a Kelpmoor subfolder.",
                         .is_invalid = "Migration failed while validating %s.",
                         .is_not_active = "Migration completed but could not switch roots."});
    migration.source_of = [&](std::string_view file) {
        const Path source = flat_path(data_root, file);
        return std::pair(source, source.filename().string());
    };
    DataFolderResult result = migration.run(replaces);
    if (!result.ok) return result;

    const Files& files = data_root.instance().files();
    // Reached only after the switch. run() has only read the private files, so they are still
    // there to be copied, and they stay there afterwards.
    const Path recovery = files.free_name(recovery_folder(data_root, ""));
    files.make_folder(recovery);
    for (const std::string_view file : PlayerDataRoot::PORTABLE_FILES) {
        const Path source = flat_path(data_root, file);
        if (files.exists(source)) files.copy(source, recovery / source.filename());
    }
    result.message = "Player data moved successfully.";
    result.recovery_path = recovery;
    return result;
}

DataFolderResult migrate_active(PlayerDataRoot& data_root, const std::string& destination, bool replaces) {
    // A copy taken before run(), because the switch changes the active folder and the old one is
    // still needed for previous_root.
    const std::string previous = data_root.store_path();
    if (previous.empty() || data_root.is_gone())
        return {.message = "There is no active data folder to copy."};
    const Files& files = data_root.instance().files();
    if (files.is_inside(previous, destination) && files.is_inside(destination, previous))
        return {.ok = true, .message = "This data folder is already active."};
    Migration migration(data_root, destination,
                        {.has_data = "The selected folder already contains Kelpmoor data. Choose it through "
                                     "the existing-data recovery flow.",
                         .is_not_empty = "Choose an empty folder or a Kelpmoor subfolder.",
                         .is_invalid = "Migration validation failed for %s.",
                         .is_not_active = "Migration copied data but did not change the pointer."});
    migration.source_of = [&](std::string_view file) {
        return std::pair(Path(previous) / file, std::string(file));
    };
    // Emitted before the first file is read. The signal moved follows only on success, so a
    // listener can't count on it after a failure.
    data_root.moving.emit();
    DataFolderResult result = migration.run(replaces);
    if (!result.ok) return result;
    data_root.moved.emit();
    result.message = "Data folder changed. Previous data was preserved.";
    result.previous_root = previous;
    return result;
}

} // namespace

bool PortableDataMigration::legacy_files_present(const PlayerDataRoot& data_root) {
    const auto exists = [&](std::string_view file) {
        return data_root.instance().files().exists(flat_path(data_root, file));
    };
    return data_root.missing_path().empty() && std::ranges::any_of(PlayerDataRoot::PORTABLE_FILES, exists);
}

DataFolderResult PortableDataMigration::migrate_legacy_to(PlayerDataRoot& data_root,
                                                          const std::string& destination) {
    return migrate_legacy(data_root, destination, false);
}

DataFolderResult PortableDataMigration::migrate_active_to(PlayerDataRoot& data_root,
                                                          const std::string& destination) {
    return migrate_active(data_root, destination, false);
}

// Here the destination must already have a manifest. Its content is first copied to the recovery
// folder, whose path comes back in replaced_root_backup.
DataFolderResult PortableDataMigration::replace_existing_with_legacy(PlayerDataRoot& data_root,
                                                                     const std::string& destination) {
    return migrate_legacy(data_root, destination, true);
}

DataFolderResult PortableDataMigration::replace_existing_with_active(PlayerDataRoot& data_root,
                                                                     const std::string& destination) {
    return migrate_active(data_root, destination, true);
}

DataFolderResult PortableDataMigration::adopt_legacy_app_data(PlayerDataRoot& data_root) {
    if (data_root.override_active()) return {.message = PlayerDataRoot::OVERRIDDEN};
    const Files& files = data_root.instance().files();
    const Path folder = data_root.app_data_path();
    // A newer data set there is not overwritten. Files that are the same remain from an earlier attempt.
    const auto is_other_data = [&](std::string_view file) {
        // A file there whose source is missing counts as other data, too: reading the source then
        // gives nothing, which differs from the bytes in the folder.
        return files.exists(folder / file) &&
               files.read(folder / file) != files.read(flat_path(data_root, file));
    };
    if (data_root.has_manifest(folder) && std::ranges::any_of(PlayerDataRoot::PORTABLE_FILES, is_other_data))
        return {.message = "The selected folder already contains Kelpmoor data.",
                .requires_existing_root_decision = true};

    if (!files.make_folder(folder)) return {.message = "The app-data folder could not be created."};
    const DataFolderResult layout = data_root.create_app_data_layout_for_migration(folder);
    if (!layout.ok) return layout;
    for (const std::string_view file : PlayerDataRoot::PORTABLE_FILES) {
        const Path source = flat_path(data_root, file);
        // A failure leaves the files copied so far. The next attempt finds them equal to their
        // sources and so doesn't take them for other data.
        if (files.exists(source) && !copy_verified(files, source, folder / file))
            return {.message = format("Could not validate %s in app-data mode.", source.filename().string())};
    }
    // The switch comes last, so a failure further up leaves the active data root as it was.
    if (!data_root.use_existing_root(folder)) return {.message = data_root.error_message()};
    return {.ok = true,
            .message = "Existing player data remains in app data.",
            .recovery_path = data_root.instance().private_folder()};
}
