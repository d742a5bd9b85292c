/*
 * Reads and writes one JSON file for a store and tracks, by hash, which content it may replace.
 * Reading leaves the hash in _read_hash; only accept_file() makes it the expected one, which each
 * write then hands to PortableFileGuard. A save takes its content at once and writes it through
 * _writing while the game goes on. Reading, repairing, reconfiguring and the next write first wait
 * in finish_writing(), so two writes of one store never overlap.
 */
#include "game/save/PortableStore.h"

#include "engine/core/Instance.h"
#include "engine/core/Json.h"
#include "game/save/PlayerDataRoot.h"

void PortableStore::configure_storage(const std::string& path, PlayerDataRoot& data_root) {
    finish_writing();
    _path = path;
    // A second call with the same data root changes only the path, so the signals are not
    // connected twice.
    if (std::exchange(_data_root, &data_root) == &data_root) return;
    instance().ending.connect(this, &PortableStore::on_ending);
    data_root.moving.connect(this, [this] { finish_writing(); });
    data_root.moved.connect(this,
                            [this] { _path = _data_root->path_for(Files::Path(_path).stem().string()); });
}

// Whoever gets content must call accept_file() once it is taken over. Without that the expected
// hash stays as it was, and the next save ends as a conflict. A call before configure_storage()
// also uses up the one read.
std::optional<Dictionary> PortableStore::load_once() {
    if (std::exchange(_is_loaded, true) || !is_configured()) return std::nullopt;
    repair_file();
    if (!has_file()) return std::nullopt;
    const std::optional<Dictionary> content = read_file();
    if (content && (*content)["format_version"].to_number() == 1) return content;
    if (content) _is_write_blocked = true;
    refuse_file(content ? NEWER : UNREADABLE);
    return std::nullopt;
}

void PortableStore::refuse_file(const char* why) {
    _is_file_refused = true;
    instance().log().warning("%s %s.", Files::Path(_path).filename().string(), why);
}

bool PortableStore::has_file() const {
    const Files& files = instance().files();
    // A folder that is gone counts as having the file: load_once() then refuses it instead of
    // treating the store as new.
    return is_configured() &&
           (files.exists(_path) || files.exists(Files::backup_of(_path)) || is_folder_gone());
}

bool PortableStore::is_folder_gone() const { return _data_root && _data_root->is_gone(); }

bool PortableStore::repair_file(Files::Backup backup) {
    finish_writing();
    if (!is_configured()) return false;
    const Files& files = instance().files();
    const bool is_back = files.repair(_path, backup);
    // When the old file could not be brought back, a new one would be its end.
    if (!files.exists(_path) && files.exists(Files::backup_of(_path))) _is_write_blocked = true;
    return is_back;
}

std::optional<std::string> PortableStore::read_text() {
    finish_writing();
    std::optional<std::string> text = instance().files().read(_path);
    // A file that is missing or can't be read gives the same empty hash as an empty one.
    _read_hash = PortableFileGuard::hash_bytes(text.value_or(""));
    return text;
}

std::optional<Dictionary> PortableStore::read_file() {
    const std::optional<std::string> text = read_text();
    return text ? Json::parse_dictionary(*text) : std::nullopt;
}

std::optional<Dictionary> PortableStore::read_backup() const {
    const std::optional<std::string> text = instance().files().read(Files::backup_of(_path));
    return text ? Json::parse_dictionary(*text) : std::nullopt;
}

bool PortableStore::move_corrupt_file_aside() {
    const std::string_view ending = ".json";
    const std::string stem = _path.ends_with(ending) ? _path.substr(0, _path.size() - ending.size()) : _path;
    const Files& files = instance().files();
    // For example, a path ending in friends.json at second 1700000000 becomes
    // friends.corrupt.1700000000.json.
    const std::string name = format("%s.corrupt.%d.json", stem, instance().clock().unix_seconds());
    return files.move(_path, files.free_name(name));
}

bool PortableStore::save() {
    save({});
    return finish_writing();
}

bool PortableStore::save(Told finished) {
    _is_save_due = false;
    begin_writing(content(), std::move(finished));
    // A write that could not begin has already set _is_written to false through tell.
    return is_writing() || _is_written;
}

void PortableStore::save_soon() {
    _is_save_due = true;
    // Calls during the rest only leave _is_save_due set. Calls at 0, 0.3 and 0.8 seconds thus
    // write at 0 and once more at 1 second, and that write begins a new rest.
    if (std::exchange(_is_resting, true)) return;
    // When a write is still under way, the save stays due and is tried again after the rest, so
    // the caller doesn't wait here.
    if (!is_writing()) save({});
    after(1, [this] {
        _is_resting = false;
        if (_is_save_due) save_soon();
    });
}

void PortableStore::begin_writing(Value whole, Told finished) {
    finish_writing();
    if (_data_root) _data_root->follow_folder();
    const auto tell = [this, finished = std::move(finished)](const Value& written, const auto& result) {
        _is_written = result.ok;
        on_written(written, result);
        if (finished && !_is_ending) finished(result.ok);
    };
    if (whole.is_null() || _is_write_blocked || !is_configured() || !_data_root)
        return tell(whole, PortableFileGuard::Result());
    const Files& files = instance().files();
    // The outcome when the folder no longer holds data: not ok, with hash and conflict copy as
    // they were, so nothing is forgotten.
    const PortableFileGuard::Result before{.hash = _expected_hash, .conflict_path = _conflict_copy};
    // Text, path and hash are bound now, so changes to the store during the write wait for the
    // next save.
    const auto write = std::bind_front(PortableFileGuard::write_guarded, files, _path,
                                       Json::write(whole, Json::Keys::SORTED), _expected_hash,
                                       _data_root->conflict_directory(), _data_root->device_id(),
                                       instance().clock().local_date_time(), _conflict_copy);
    const auto write_if_there = [=, folder = _data_root->store_path()] {
        const auto is_there = [&] { return PlayerDataRoot::holds_data(files, folder); };
        return is_there() ? write(is_there) : before;
    };
    _writing.start(*this, write_if_there, [=, this, whole = std::move(whole)](const auto& result) {
        if (result.conflict && !std::exchange(_has_told_of_conflict, true))
            _data_root->report_conflict(result.message, result.conflict_path);
        // Both must be set before tell: on_written() or the waiting caller may begin another
        // write, which binds these values.
        _expected_hash = result.hash;
        _conflict_copy = result.conflict_path;
        tell(whole, result);
    });
}

bool PortableStore::finish_writing() {
    while (is_writing()) _writing.finish(); // whoever hears of the end may begin the next
    return _is_written;
}
