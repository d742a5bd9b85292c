#pragma once

#include <string>
#include <string_view>

#include "engine/core/Errand.h"
#include "engine/core/Node.h"
#include "engine/core/Value.h"
#include "engine/system/FileUse.h"
#include "game/save/DataFolderResult.h"

// The data folder: what follows the player from device to device. The player chooses where it lies; a pointer
// in the private folder remembers that.
class PlayerDataRoot : public Node {
public:
    enum class Mode { UNRESOLVED, SELECTED_FOLDER, APP_DATA, ENVIRONMENT_OVERRIDE, COMMAND_LINE_OVERRIDE };
    enum class PathClass { ALLOWED, SOURCE_PROJECT, INSTALLATION };
    static constexpr std::string_view MANIFEST_FILENAME = "kelpmoor_data.json";
    // What stores keep here. Without the folder and the ending, these are the keys of path_for().
    static constexpr std::string_view PORTABLE_FILES[] = {
        "player/player_save.json",   "player/network_profile.json", "player/player_appearance.json",
        "social/saved_servers.json", "social/known_players.json",   "social/player_relationships.json",
        "social/server_trust.json",  "social/host_bans.json"};
    static constexpr const char* OVERRIDDEN = "The data folder is controlled by a process override.";
    // The pointer is text, so it could not name such a folder.
    static constexpr const char* UNWRITABLE_NAME =
        "The name of this folder has characters that can't be stored. Choose another one.";

    // Finds and opens the folder when the game starts: named on the command line, in the environment, or by
    // the pointer. False when the player must be asked; error_message() is then empty or tells why.
    bool resolve();

    // ---- The active folder

    Mode mode() const { return _mode; }
    const std::string& storage_mode_text() const;
    // Absolute, with "/" and without one at its end; empty when there is none.
    const std::string& root_path() const { return _root_path; }
    const std::string& root_id() const { return _root_id; }
    // Where stores keep their files until the game is started again, also when another folder could not be
    // chosen.
    const std::string& store_path() const { return _root_path.empty() ? _last_root_path : _root_path; }
    // 32 hex digits that tell this installation from others.
    const std::string& device_id() const { return _device_id; }
    // Named from outside, so that it can't be changed in this run.
    bool override_active() const { return _override_active; }
    const std::string& error_message() const { return _error_message; }
    // Where this player's data lies or lay, when resolve() knows of some but could not open it. Empty also
    // when nobody knows any more.
    const std::string& missing_path() const { return _missing_path; }
    // Another running game has the same folder open. Only one of them can go on saving, so one should be
    // closed.
    bool is_open_elsewhere() const { return _is_open_elsewhere; }
    // A game that was closed just now may still be saving there, if its disk is slow. Whoever loads too early
    // can't save any more.
    bool is_being_left() const { return _use->has_others(FileUse::LEAVING); }
    void set_leaving(bool is_leaving) { _use->become(is_leaving ? FileUse::LEAVING : FileUse::STAYING); }
    // The folder in use is gone, such as with a disk that was pulled out. Whatever is saved fails until it is
    // back, and nothing is put in its place.
    bool is_gone() const { return !store_path().empty() && !holds_data(instance().files(), store_path()); }

    // Where a store keeps its file, such as "host_bans"; empty for any other key.
    std::string path_for(std::string_view store_owner) const;
    std::string conflict_directory() const;
    std::string identity_backup_directory() const;
    bool open_folder();

    // Its files are about to be copied: what is still being written must be there.
    Signal<> moving;
    // The same data lies elsewhere now. Stores go on there.
    Signal<> moved;
    // Looks whether somebody has renamed or moved the folder while the game runs, and goes on there.
    void follow_folder();
    // A store found its file changed elsewhere.
    void report_conflict(const std::string& message, const std::string& conflict_path);

    Signal<const std::string&> status_changed;
    Signal<const std::string&> sync_conflict_found; // a synchronisation tool has left copies of changed files
    Signal<const std::string&, const std::string&> conflict_detected; // message, path of the conflict copy
    Signal<bool> open_elsewhere_changed;                              // in both games, within a second
    Signal<bool> gone_changed;                                        // within a second

    // ---- Choosing another folder. Each is false when it failed, and error_message() tells why.

    // The folder to suggest; empty when the system knows none.
    std::string default_visible_path() const;
    // An empty folder, or one that holds a data set already, also when its manifest is damaged; app_data: the
    // one inside the private folder.
    bool select_new_root(const std::string& path, bool app_data = false);
    // Only a folder that holds a data set.
    bool use_existing_root(const std::string& path);

    // ---- For migrations: lay a folder out without using it

    DataFolderResult create_unbound_root(const std::string& path);
    DataFolderResult create_app_data_layout_for_migration(const std::string& path);

    std::string app_data_path() const;
    bool has_manifest(const std::string& folder) const;
    // Also without its manifest.
    static bool holds_data(const Files& files, const std::string& folder);

    // With "/" between the parts, without "." and "..", and without an end.
    static std::string normal_path(std::string_view path);
    // Data doesn't belong where the game itself lies.
    static PathClass classify_candidate_path(std::string_view candidate_path,
                                             std::string_view project_reference,
                                             std::string_view installation_reference,
                                             bool case_insensitive = false);

private:
    bool _fail(const std::string& message);
    bool _open_known(Mode mode, const std::string& path, const std::string& expected_id = {});
    bool _activate(const std::string& path, const std::string& expected_id, bool is_chosen);
    void _enter(const std::string& path, const std::string& root_id);
    void _look_around();
    // A folder that is chosen just now may be made, and must be writable.
    bool _validate(const std::string& path, bool is_chosen);
    // The id that the folder then has; empty when it could not be made.
    std::string _create_layout(const std::string& path, const std::string& wanted_id = {});
    bool _write_pointer(const std::string& path, const std::string& root_id);
    // The id in a folder's manifest; empty when that is missing or malformed.
    std::string _read_root_id(const std::string& folder) const;
    // The same for a folder that the player has chosen: a damaged manifest is kept and gets a successor.
    std::string _read_or_mend_root_id(const std::string& folder);
    bool _fail_pointer(const std::string& message);
    bool _fail_unsaved_pointer();
    std::string _guess_missing_path() const;
    std::optional<Dictionary> _read_pointer() const;
    std::optional<std::string> _named_on_command_line() const;
    PathClass _classify(const std::string& path) const;
    std::string _pointer_path() const;
    std::string _inside(std::string_view relative_path) const;

    Mode _mode = Mode::UNRESOLVED;
    std::string _root_path, _root_id, _device_id, _error_message;
    std::string _last_root_path, _missing_path;
    bool _override_active = false, _is_open_elsewhere = false, _is_missed = false;
    std::shared_ptr<const FileUse> _use = std::make_shared<FileUse>(); // of the manifest
    std::filesystem::path _place;                                      // of it, as the system names it
    Animation _next_look;
    struct Sight {
        bool is_gone, is_open_elsewhere;
    };
    Errand<Sight> _look;
};
