/*
 * Settles which folder holds the player's portable files, opens it and keeps track of it while the
 * game runs. At the start, resolve() tries the command line, then the environment, then the
 * pointer file in the private folder. A later choice goes through select_new_root() or
 * use_existing_root(), which also write that pointer. Both ways end in _enter(), which sets the
 * active path and id and starts a look that repeats itself. The manifest inside the folder carries
 * an id that the pointer repeats, so that another data folder at the same path is refused.
 */
#include "game/save/PlayerDataRoot.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Json.h"
#include "engine/crypto/Crypto.h"
#include "engine/system/Desktop.h"
#include "engine/system/Folders.h"
#include "game/save/PortableFileGuard.h"

namespace {

// Pointer and manifest must match these exactly to be read. Raising MANIFEST_VERSION or
// LAYOUT_VERSION alone would make existing manifests count as damaged, since is_of_others() spares
// only greater numbers.
constexpr int BOOTSTRAP_VERSION = 1, MANIFEST_VERSION = 1, LAYOUT_VERSION = 1;
// Limits for reading: 64 << 10 is 65,536 bytes for the pointer, 1 << 20 is 1,048,576 bytes for a
// manifest.
constexpr size_t MOST_POINTER_BYTES = 64 << 10, MOST_MANIFEST_BYTES = 1 << 20;
constexpr std::string_view APPLICATION_ID = "kelpmoor";
constexpr std::string_view README_FILENAME = "README.txt";
constexpr std::string_view ENVIRONMENT_VARIABLE = "KELPMOOR_DATA_DIR";

// Must go on covering the folders in PORTABLE_FILES and those that conflict_directory() and
// identity_backup_directory() return.
constexpr std::string_view LAYOUT[] = {
    "player", "social", "backups/saves", "backups/migrations", "backups/conflicts", "identity-backups"};
constexpr std::string_view README =
    "Kelpmoor player data\n"
    "\n"
    "This folder is safe to synchronize with tools such as Syncthing.\n"
    "Active private identity keys remain device-local.\n"
    "Encrypted identity backups require their passphrase.\n"
    "Chat and Session Mail are not stored here.\n"
    "Do not play the same profile on two devices at the same time.\n"
    "Conflicting edits are preserved under backups/conflicts; they are not merged.\n";

constexpr double SECONDS_BETWEEN_LOOKS = 1;

bool has_drive(std::string_view path) {
    // The cast matters: std::isalpha() is undefined for a negative char, which a byte of a UTF-8
    // name can be.
    return path.size() >= 2 && path[1] == ':' && std::isalpha(static_cast<unsigned char>(path[0]));
}

// Only the length counts here; the characters themselves are not looked at.
bool is_id(const std::string& text) { return Text::length(text) == 32; }

// On whatever system the path was written.
bool is_absolute(std::string_view path) {
    // Expects "/" as the separator, so paths go through normal_path() first. "C:/data" is
    // absolute, "C:data" is not.
    return path.starts_with('/') || (has_drive(path) && path.substr(2).starts_with('/'));
}

std::optional<Dictionary> read_dictionary(const Files& files, const std::string& path, size_t most_bytes) {
    // A file that can't be read and one that doesn't parse both give nothing. Whoever must tell a
    // missing file from a damaged one asks exists() as well, as resolve() does.
    const std::optional<std::string> text = files.read(path, most_bytes);
    return text ? Json::parse_dictionary(*text) : std::nullopt;
}

// Left by a newer game or another program, so that it is no damage of ours.
bool is_of_others(const Dictionary& manifest) {
    // A manifest without any application name is not taken for a stranger's; only a different name
    // is.
    const std::string* application = manifest["application"].to_text();
    return (application && *application != APPLICATION_ID) ||
           manifest["format_version"].to_number() > MANIFEST_VERSION ||
           manifest["layout_version"].to_number() > LAYOUT_VERSION;
}

} // namespace

// ---- Start

bool PlayerDataRoot::resolve() {
    // Or a folder that is looked for in its old place would be followed to another.
    _use = std::make_shared<FileUse>();
    // Read even when the folder is named from outside, because the device id is kept in the
    // pointer too.
    const std::optional<Dictionary> pointer = _read_pointer();
    if (pointer) _device_id = (*pointer)["device_id"].text_or("");
    // A fresh id lives only in memory until _write_pointer() stores it.
    if (!is_id(_device_id)) _device_id = Crypto::random_id();

    // An empty name, as in "--data-dir=", counts as not given, and the search goes on with the
    // environment.
    if (const std::string named = _named_on_command_line().value_or(""); !named.empty()) {
        // Set before opening, because _validate() asks for it. It stays set when opening fails, so
        // that no other folder can be chosen in this run.
        _override_active = true;
        return _open_known(Mode::COMMAND_LINE_OVERRIDE, named);
    }
    if (const auto named = instance().environment(std::string(ENVIRONMENT_VARIABLE))) {
        _override_active = true;
        // Set here already, since a relative path fails before _open_known() could set it.
        _mode = Mode::ENVIRONMENT_OVERRIDE;
        if (!Files::Path(*named).is_absolute()) return _fail("KELPMOOR_DATA_DIR must be an absolute path.");
        return _open_known(Mode::ENVIRONMENT_OVERRIDE, *named);
    }
    // With neither a pointer nor its backup this is a first start: false with an empty message, so
    // the player is simply asked. If one of them exists but can't be read, that is an error with a
    // message.
    if (!pointer) {
        _error_message.clear();
        const Files& files = instance().files();
        if (!files.exists(_pointer_path()) && !files.exists(Files::backup_of(_pointer_path()))) return false;
        return _fail_pointer("The data-folder pointer could not be read.");
    }
    if ((*pointer)["format_version"].to_number() != BOOTSTRAP_VERSION)
        return _fail_pointer("The data-folder pointer uses an unsupported version.");
    const std::string path = (*pointer)["selected_absolute_path"].text_or("");
    if (path.empty()) return _fail_pointer("The data-folder pointer is incomplete.");
    // A pointer without an expected id passes an empty one, and _activate() then skips the
    // comparison.
    return _open_known(path == app_data_path() ? Mode::APP_DATA : Mode::SELECTED_FOLDER, path,
                       (*pointer)["expected_root_id"].text_or(""));
}

bool PlayerDataRoot::_open_known(Mode mode, const std::string& path, const std::string& expected_id) {
    _mode = mode;
    // Noted before the attempt: _enter() clears it on success, so after a failure it still tells
    // where the data should be.
    _missing_path = path;
    return _activate(path, expected_id, false);
}

std::optional<std::string> PlayerDataRoot::_named_on_command_line() const {
    const std::string option = "--data-dir";
    const std::vector<std::string>& arguments = instance().arguments();
    for (size_t i = 0; i < arguments.size(); ++i) {
        // The first match wins. For "--data-dir=/a" the option has 10 characters, and substr(11)
        // leaves "/a". The form with a separate argument takes the next one; as the last argument
        // it is passed over.
        if (arguments[i].starts_with(option + "=")) return arguments[i].substr(option.size() + 1);
        if (arguments[i] == option && i + 1 < arguments.size()) return arguments[i + 1];
    }
    return std::nullopt;
}

bool PlayerDataRoot::_fail_pointer(const std::string& message) {
    _missing_path = _guess_missing_path();
    return _fail(message);
}

bool PlayerDataRoot::_fail_unsaved_pointer() {
    return _fail(format("The data-folder pointer could not be saved.\nKelpmoor must be able to write in %s.",
                        instance().private_folder().string()));
}

// What a damaged pointer still tells, if that can be true, or else where data usually lies.
std::string PlayerDataRoot::_guess_missing_path() const {
    // The pointer may no longer parse, so its raw text is searched. The space after the colon
    // belongs to the pattern, which therefore has to match the way Json::write() lays the pointer
    // out.
    const std::string before_path = "\"selected_absolute_path\": \"";
    std::vector<std::string> places;
    for (const Files::Path& file : {Files::Path(_pointer_path()), Files::backup_of(_pointer_path())}) {
        const std::string text = instance().files().read(file, MOST_POINTER_BYTES).value_or("");
        if (const size_t found = text.find(before_path); found != text.npos)
            places.push_back(Text::split(text.substr(found + before_path.size()), '"')[0]);
    }
    places.insert(places.end(), {app_data_path(), default_visible_path()});
    // The order of places is the order of preference: pointer, its backup, app data, then the
    // documents folder. Empty entries are skipped, because an empty folder would make
    // has_manifest() look in the working directory.
    const auto found = std::ranges::find_if(
        places, [this](const std::string& place) { return !place.empty() && has_manifest(place); });
    return found == places.end() ? "" : *found;
}

// ---- The active folder

const std::string& PlayerDataRoot::storage_mode_text() const {
    static const std::string TEXTS[] = {"Unavailable", "Selected folder", "App data", "Environment override",
                                        "Command-line override"};
    // The texts stand in the order of Mode, so a new mode needs its text at the same position.
    return TEXTS[int(_mode)];
}

std::string PlayerDataRoot::path_for(std::string_view store_owner) const {
    // The key is the file name without folder and ending: "host_bans" finds
    // "social/host_bans.json". The names must therefore differ even between folders.
    for (const std::string_view file : PORTABLE_FILES)
        if (Files::Path(file).stem() == store_owner) return _inside(file);
    return "";
}

std::string PlayerDataRoot::conflict_directory() const { return _inside("backups/conflicts"); }
std::string PlayerDataRoot::identity_backup_directory() const { return _inside("identity-backups"); }

std::string PlayerDataRoot::_inside(std::string_view relative_path) const {
    // Builds on store_path() instead of _root_path, so stores keep their places after a failed
    // change of folder. Without any folder the result is empty, not a path at the root of the
    // disk.
    return store_path().empty() ? "" : format("%s/%s", store_path(), relative_path);
}

// Only for a folder that is open now; the former one that store_path() may fall back to doesn't
// count.
bool PlayerDataRoot::open_folder() { return !_root_path.empty() && Desktop::open_folder(_root_path); }

void PlayerDataRoot::report_conflict(const std::string& message, const std::string& conflict_path) {
    _error_message = message;
    conflict_detected.emit(message, conflict_path);
    status_changed.emit(message);
}

bool PlayerDataRoot::_fail(const std::string& message) {
    _error_message = message;
    status_changed.emit(message);
    // The result is always false, so that callers can report and leave in one statement.
    return false;
}

bool PlayerDataRoot::_activate(const std::string& given_path, const std::string& expected_id,
                               bool is_chosen) {
    const std::string path = normal_path(given_path);
    // The active path and id stay as they are until _enter(), so a failure in any of these checks
    // leaves the former folder in use.
    if (!_validate(path, is_chosen)) return false;
    if (!has_manifest(path)) return _fail("The selected folder is not a Kelpmoor data folder.");
    // Only a folder that the player has just chosen may have its manifest mended. At the start a
    // damaged one is reported and left as it is.
    const std::string id = is_chosen ? _read_or_mend_root_id(path) : _read_root_id(path);
    if (id.empty()) return _fail("The Kelpmoor data-folder manifest is malformed.");
    // Overrides and new choices come without an expected id and accept whichever the folder has.
    if (!expected_id.empty() && expected_id != id)
        return _fail("The selected data folder does not match this device pointer.");
    _enter(path, id);
    return true;
}

void PlayerDataRoot::_enter(const std::string& path, const std::string& root_id) {
    _root_path = path;
    _root_id = root_id;
    _missing_path.clear();
    _error_message.clear();
    // Lets go of the former folder's use. A look that is still under way may hold that one a
    // little longer through its own shared pointer.
    _use = std::make_shared<FileUse>(Files::Path(path) / MANIFEST_FILENAME);
    // The starting point for follow_folder(), which compares later places with it.
    _place = _use->place();
    _next_look.stop();
    // Not at once: a game that was closed just now may still be on its way out.
    _next_look = after(SECONDS_BETWEEN_LOOKS, [this] { _look_around(); });
    const auto has_conflict = [&](const char* folder) {
        return PortableFileGuard::has_syncthing_conflict(instance().files(), path + folder);
    };
    // Conflict copies are only announced; the folder is already active by now and stays so.
    if (!has_conflict("/player") && !has_conflict("/social")) return;
    const std::string message = "Syncthing conflict copies were found. Review the data folder.";
    status_changed.emit(message);
    sync_conflict_found.emit(message);
}

void PlayerDataRoot::follow_folder() {
    const Files::Path place = _use->place(_place);
    // Moves on only if the manifest has a new place and none is left at the old path. If there is
    // still one at the old path, the game stays there.
    if (place.empty() || place == _place || has_manifest(_root_path)) return;
    _place = place;
    _root_path = normal_path(place.parent_path().string());
    // The id stays the same, since it is the same data. A folder named from outside must not
    // replace the player's own choice, and a name that is not valid UTF-8 can't be stored in the
    // pointer.
    if (!_override_active && Text::is_valid_utf8(_root_path)) _write_pointer(_root_path, _root_id);
    moved.emit();
}

void PlayerDataRoot::_look_around() {
    // Planned before anything else, so that the return below doesn't end the chain of looks.
    _next_look = after(SECONDS_BETWEEN_LOOKS, [this] { _look_around(); });
    if (_look.is_under_way()) return; // a disk that sleeps, or lies in a network, takes its time
    // The work gets copies of all it needs and doesn't touch this object, whose folder may change
    // meanwhile.
    const auto look = [files = instance().files(), folder = store_path(), use = _use] {
        return Sight{!holds_data(files, folder), use->has_others(FileUse::STAYING)};
    };
    _look.start(*this, look, [this, folder = store_path()](const Sight& seen) {
        // Comes before the news is told. After a renaming, the look found the old path empty, but
        // store_path() is already the new one; the comparison below then fails and the folder is
        // not reported as gone.
        follow_folder();
        const auto tell = [](bool& before, bool now, const Signal<bool>& changed) {
            // Emits only when the value differs from the last look, not once a second.
            if (std::exchange(before, now) != now) changed.emit(now);
        };
        tell(_is_missed, seen.is_gone && folder == store_path(), gone_changed);
        tell(_is_open_elsewhere, seen.is_open_elsewhere, open_elsewhere_changed);
    });
}

bool PlayerDataRoot::_validate(const std::string& path, bool is_chosen) {
    if (!Files::Path(path).is_absolute()) return _fail("Choose an absolute filesystem folder.");
    // A folder named from outside is not written to the pointer, so its name need not be valid
    // UTF-8.
    if (!_override_active && !Text::is_valid_utf8(path)) return _fail(UNWRITABLE_NAME);
    // The app's own data folder is exempt, wherever the private folder may lie.
    const PathClass found = path == app_data_path() ? PathClass::ALLOWED : _classify(path);
    if (found == PathClass::SOURCE_PROJECT)
        return _fail("The project folder cannot be used as the player data folder.");
    if (found == PathClass::INSTALLATION)
        return _fail("The application installation folder cannot be used as the player data folder.");
    const Files& files = instance().files();
    // Only a chosen folder may be made. At the start a missing one may be on a disk that isn't
    // there, and an empty folder in its place would hide that.
    if (!files.is_folder(path) && !(is_chosen && files.make_folder(path)))
        return _fail("The selected data folder is unavailable.");
    // Whoever has his data there already plays on with it, though its disk may be full just now.
    if (!is_chosen) return true;
    // The name carries the first 12 characters of the device id, so that devices sharing a
    // synchronized folder don't use the same file. Both writing and removing must succeed.
    const std::string probe = format("%s/.kelpmoor-write-%s.tmp", path, Text::first(_device_id, 12));
    if (!files.write(probe, "probe") || !files.remove(probe))
        return _fail("The Kelpmoor data folder is unavailable or unwritable.");
    return true;
}

// ---- Choosing another folder

std::string PlayerDataRoot::default_visible_path() const {
    const Files::Path documents = Folders::documents();
    const std::string path = documents.empty() ? "" : normal_path((documents / "KELPMOOR").string());
    // Asks beforehand what _validate() would refuse, so that no unusable folder is suggested.
    // Without a documents folder the path is empty, thus not absolute, and the result is empty
    // too.
    const bool is_usable =
        Files::Path(path).is_absolute() && Text::is_valid_utf8(path) && _classify(path) == PathClass::ALLOWED;
    return is_usable ? path : "";
}

bool PlayerDataRoot::select_new_root(const std::string& given_path, bool app_data) {
    if (_override_active) return _fail(OVERRIDDEN);
    // The pointer written below carries the device id, so there must be one by then.
    if (!is_id(_device_id)) _device_id = Crypto::random_id();
    const std::string path = app_data ? app_data_path() : normal_path(given_path);
    if (!_validate(path, true)) return false;

    std::string id;
    if (has_manifest(path)) {
        id = _read_or_mend_root_id(path);
        if (id.empty()) return _fail("The selected folder has a malformed Kelpmoor manifest.");
    } else {
        // A folder without a manifest may still hold data: with just "player/player_save.json" in
        // it, it passes and gets a new manifest around the files it has. Other contents are
        // refused, except in the app-data folder.
        if (!app_data && !instance().files().list(path).empty() && !holds_data(instance().files(), path))
            return _fail("Choose an empty folder or an existing Kelpmoor data folder.");
        id = _create_layout(path);
        if (id.empty()) return _fail("The Kelpmoor data folder could not be created.");
    }
    // Written before _enter(), so that a failure here leaves the folder in use untouched.
    if (!_write_pointer(path, id)) return _fail_unsaved_pointer();
    _enter(path, id);
    _mode = app_data ? Mode::APP_DATA : Mode::SELECTED_FOLDER;
    status_changed.emit("Data folder ready.");
    return true;
}

bool PlayerDataRoot::use_existing_root(const std::string& path) {
    if (_override_active) return _fail(OVERRIDDEN);
    if (!is_id(_device_id)) _device_id = Crypto::random_id();
    // Kept because _activate() enters the new folder before the pointer is written; a failure
    // there has to be undone.
    const std::string before = store_path();
    if (!_activate(path, "", true)) return false;
    if (!_write_pointer(_root_path, _root_id)) {
        // store_path() now falls back to the former folder, so stores go on there, while the empty
        // root_path() shows that no folder is open.
        _last_root_path = before;
        _root_path.clear();
        _root_id.clear();
        return _fail_unsaved_pointer();
    }
    _mode = _root_path == app_data_path() ? Mode::APP_DATA : Mode::SELECTED_FOLDER;
    return true;
}

// ---- Laying a folder out

DataFolderResult PlayerDataRoot::create_unbound_root(const std::string& given_path) {
    const std::string path = normal_path(given_path);
    // The reason comes from _fail(), so _error_message and status_changed are affected even though
    // the active folder is not.
    if (!_validate(path, true)) return {.message = _error_message};
    // _validate() has removed its probe again, so a fresh folder counts as empty here.
    if (!instance().files().list(path).empty())
        return {.message = "The destination staging folder is not empty."};
    const std::string id = _create_layout(path);
    if (id.empty()) return {.message = "The portable layout could not be created."};
    return {.ok = true, .root_id = id};
}

DataFolderResult PlayerDataRoot::create_app_data_layout_for_migration(const std::string& given_path) {
    const std::string path = normal_path(given_path);
    if (!_validate(path, true)) return {.message = _error_message};
    // Unlike create_unbound_root(), this accepts a folder that is laid out already and returns its
    // id, so a second call gives the same one.
    if (has_manifest(path)) {
        const std::string id = _read_or_mend_root_id(path);
        if (id.empty()) return {.message = "The app-data manifest is malformed."};
        return {.ok = true, .root_id = id};
    }
    const std::string id = _create_layout(path);
    if (id.empty()) return {.message = "The app-data layout could not be created."};
    return {.ok = true, .root_id = id};
}

std::string PlayerDataRoot::_create_layout(const std::string& path, const std::string& wanted_id) {
    const Files& files = instance().files();
    // Making the folders comes first: if one fails, no manifest has been written that would pass
    // the folder off as complete.
    for (const std::string_view folder : LAYOUT)
        if (!files.make_folder(Files::Path(path) / folder)) return "";
    const int64_t now = instance().clock().unix_seconds();
    const Dictionary manifest{{"format_version", MANIFEST_VERSION},
                              {"layout_version", LAYOUT_VERSION},
                              {"application", APPLICATION_ID},
                              {"root_id", is_id(wanted_id) ? wanted_id : Crypto::random_id()},
                              {"created_at_unix", now},
                              {"last_opened_at_unix", now}};
    // Another game that starts at the same moment may be quicker; then it has named the folder.
    const auto is_nameless = [&] { return _read_root_id(path).empty(); };
    // The result is not looked at, because the id read back at the end decides. That may be the
    // one another game has just written.
    files.replace(Files::Path(path) / MANIFEST_FILENAME, Json::write(manifest), Files::Readers::EVERYBODY,
                  is_nameless);
    // Returns what the manifest on disk says, not the id made above. It is empty if the manifest
    // could not be written or the README fails.
    return files.replace(Files::Path(path) / README_FILENAME, README) ? _read_root_id(path) : "";
}

bool PlayerDataRoot::has_manifest(const std::string& folder) const {
    return instance().files().exists(Files::Path(folder) / MANIFEST_FILENAME);
}

std::string PlayerDataRoot::_read_root_id(const std::string& folder) const {
    const auto manifest =
        read_dictionary(instance().files(), format("%s/%s", folder, MANIFEST_FILENAME), MOST_MANIFEST_BYTES);
    if (!manifest) return "";
    const std::string id = (*manifest)["root_id"].text_or("");
    // All four must hold. A missing, damaged or foreign manifest gives the same empty id, so
    // callers who need the difference look further.
    const bool is_valid = (*manifest)["format_version"].to_number() == MANIFEST_VERSION &&
                          (*manifest)["layout_version"].to_number() == LAYOUT_VERSION &&
                          (*manifest)["application"] == Value(APPLICATION_ID) && is_id(id);
    return is_valid ? id : "";
}

std::string PlayerDataRoot::_read_or_mend_root_id(const std::string& folder) {
    std::string id = _read_root_id(folder);
    // A sound manifest is returned as it is, without writing anything.
    if (!id.empty()) return id;
    const Files& files = instance().files();
    const Files::Path manifest = Files::Path(folder) / MANIFEST_FILENAME;
    const auto content = read_dictionary(files, manifest.string(), MOST_MANIFEST_BYTES);
    // Gives a name such as "kelpmoor_data.json.corrupt-1700000000" beside the manifest.
    const Files::Path kept =
        files.free_name(format("%s.corrupt-%d", manifest.string(), instance().clock().unix_seconds()));
    // Content that doesn't parse at all counts as damage. The copy must succeed before anything is
    // replaced, or the old content would be lost.
    if ((content && is_of_others(*content)) || !files.copy(manifest, kept)) return "";
    // Other devices know the folder by its id, so it keeps the one that this device remembers.
    if (const auto pointer = _read_pointer();
        pointer && (*pointer)["selected_absolute_path"] == Value(folder))
        id = (*pointer)["expected_root_id"].text_or("");
    // If the pointer names another folder or has no id, the id is empty here and _create_layout()
    // draws a new one.
    return _create_layout(folder, id);
}

bool PlayerDataRoot::holds_data(const Files& files, const std::string& folder) {
    // One known file is enough, so a folder that has lost only its manifest is not taken for gone.
    // No member is used, which lets the look call this with its copies.
    const auto has = [&](std::string_view file) { return files.exists(Files::Path(folder) / file); };
    return has(MANIFEST_FILENAME) || std::ranges::any_of(PORTABLE_FILES, has);
}

// ---- The pointer

std::string PlayerDataRoot::_pointer_path() const {
    return (instance().private_folder() / "data_root_bootstrap.json").string();
}

std::string PlayerDataRoot::app_data_path() const {
    return normal_path((instance().private_folder() / "portable-data").string());
}

std::optional<Dictionary> PlayerDataRoot::_read_pointer() const {
    const Files& files = instance().files();
    // The backup is asked only if the pointer itself is missing or doesn't parse. One that parses
    // but has another version is returned and judged by the caller.
    if (auto pointer = read_dictionary(files, _pointer_path(), MOST_POINTER_BYTES)) return pointer;
    return read_dictionary(files, Files::backup_of(_pointer_path()).string(), MOST_POINTER_BYTES);
}

bool PlayerDataRoot::_write_pointer(const std::string& path, const std::string& root_id) {
    const int64_t now = instance().clock().unix_seconds();
    const Files& files = instance().files();
    // Somebody may still find out where the old data lies.
    const auto before = _read_pointer();
    // A pointer of another version or one that nobody can read is moved aside under a new name
    // before the new one takes its place. A damaged one whose backup still reads is simply
    // replaced.
    const bool is_ours = before && (*before)["format_version"].to_number() == BOOTSTRAP_VERSION;
    if (files.exists(_pointer_path()) && !is_ours)
        files.move(_pointer_path(), files.free_name(format("%s.corrupt-%d", _pointer_path(), now)));
    const Dictionary pointer{{"format_version", BOOTSTRAP_VERSION},
                             {"selected_absolute_path", path},
                             {"expected_root_id", root_id},
                             {"device_id", _device_id},
                             {"selected_at_unix", now},
                             {"last_successfully_opened_at_unix", now}};
    return files.replace(_pointer_path(), Json::write(pointer));
}

// ---- Paths

std::string PlayerDataRoot::normal_path(std::string_view path) {
    // Works on the text alone and asks no disk, so links are not resolved. "C:\Games\.\a\..\b\"
    // becomes "C:/Games/b".
    std::string text(path);
    std::ranges::replace(text, '\\', '/');
    std::string root = text.starts_with('/') ? "/" : "";
    if (has_drive(text)) {
        // "C:/x" has the root "C:/", three characters; "C:x" has just "C:", as it is relative to
        // that drive's current folder.
        root = text.substr(0, text.size() > 2 && text[2] == '/' ? 3 : 2);
        text.erase(0, root.size());
    }
    std::vector<std::string> parts;
    for (std::string& part : Text::split(text, '/')) {
        if (part.empty() || part == ".") continue;
        // ".." is kept only where a relative path has nothing left to go up from: "../../a" stays,
        // "a/../b" becomes "b". Above a root it is dropped, so "/../a" becomes "/a".
        if (part != ".." || (root.empty() && (parts.empty() || parts.back() == "..")))
            parts.push_back(std::move(part));
        else if (!parts.empty())
            parts.pop_back();
    }
    // A root without parts keeps its slash, so "/" stays "/"; classify_candidate_path() recognises
    // a bare root by that.
    std::string normal = root;
    for (size_t i = 0; i < parts.size(); ++i) normal += (i > 0 ? "/" : "") + parts[i];
    return normal;
}

PlayerDataRoot::PathClass PlayerDataRoot::classify_candidate_path(std::string_view candidate_path,
                                                                  std::string_view project_reference,
                                                                  std::string_view installation_reference,
                                                                  bool case_insensitive) {
    const auto comparable = [&](std::string_view path) {
        const std::string normal = normal_path(Text::trim(path));
        return case_insensitive ? Text::lower(normal) : normal;
    };
    const std::string candidate = comparable(candidate_path);
    const auto is_inside = [&](std::string_view reference_path) {
        const std::string reference = comparable(reference_path);
        // An empty or relative reference matches nothing, which is how _classify() leaves the
        // project out. A bare root such as "C:/" would claim the whole disk.
        if (!is_absolute(reference) || reference.ends_with('/')) return false;
        // The added "/" makes the match end at a whole name: "/games/kelpmoor-data" is not inside
        // "/games/kelpmoor".
        return candidate == reference || candidate.starts_with(reference + "/");
    };
    // Says nothing about whether a relative path can be used; _validate() and
    // default_visible_path() check that themselves.
    if (!is_absolute(candidate)) return PathClass::ALLOWED;
    // The project is asked first, so a path that lies in both counts as the project's.
    if (is_inside(project_reference)) return PathClass::SOURCE_PROJECT;
    return is_inside(installation_reference) ? PathClass::INSTALLATION : PathClass::ALLOWED;
}

PlayerDataRoot::PathClass PlayerDataRoot::_classify(const std::string& path) const {
    // Where the game is built, its content lies in the project's own folder; installed, beside the program.
    std::error_code ignored;
    const Files::Path program = Folders::of_program();
    // With an error code canonical() doesn't throw but gives an empty path, and the empty project
    // then excludes nothing.
    const Files::Path project =
        std::filesystem::canonical(instance().content().folder(), ignored).parent_path();
    // When both are the same folder the game is installed, and the project is passed as empty so
    // that the message speaks of the installation.
    return classify_candidate_path(path, project == program ? "" : project.string(), program.string());
}
