/*
 * Reads, writes, replaces, copies and removes files, folders and links with the system's own
 * calls. Before its main steps a method asks _fails, so that a test can make just that step go
 * wrong. New content goes through a second file beside the old one: make_held creates and locks
 * it, _write_to fills it, it is synced, and only then does move give it the final name. The lock
 * lasts as long as the Descriptor is open. Thus repair and clear_aside can tell a file that is
 * still being written from a leftover.
 */
#include "engine/system/Files.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "engine/core/Text.h"

namespace fs = std::filesystem;

namespace {

// An open file or folder that closes itself.
class Descriptor {
public:
    Descriptor(const Files::Path& path, int flags, mode_t mode = 0)
        : _number(::open(path.c_str(), flags | O_CLOEXEC, mode)) {}
    ~Descriptor() {
        if (_number >= 0) ::close(_number);
    }
    // The other one is left with -1, so the file is closed once, and a lock on it outlasts the
    // return from make_held.
    Descriptor(Descriptor&& other) noexcept : _number(std::exchange(other._number, -1)) {}
    Descriptor& operator=(Descriptor&&) = delete;
    // Number 0 is an open file too. Tests such as !file come here and not to the int, under which
    // 0 would count as closed.
    explicit operator bool() const { return _number >= 0; }
    operator int() const { return _number; }

private:
    int _number;
};

// Some file systems can't be told to sync; what they can't do is no failure.
bool sync_to_disk(int file) { return ::fsync(file) == 0 || errno == EINVAL || errno == ENOTSUP; }

// For the owner alone 0666 becomes 0600 and 0777 becomes 0700.
mode_t mode_for(Files::Readers readers, mode_t everybody) {
    return readers == Files::Readers::OWNER ? everybody & 0700 : everybody;
}

// Keeps other programs from a file for as long as it stays open. False when one of them has it, or had it and
// has moved it away. Some file systems can't keep anybody out.
bool hold(const Descriptor& file, const Files::Path& path) {
    // Only a lock that somebody else has counts as a refusal; after other errors the file is used
    // without one.
    if (::flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) return false;
    struct stat held, found;
    // Between opening and locking, the last holder may have renamed or removed the file. Then the
    // lock is on something that no longer has this name, which the inode and device numbers show.
    return ::fstat(file, &held) == 0 && ::lstat(path.c_str(), &found) == 0 && held.st_ino == found.st_ino &&
           held.st_dev == found.st_dev;
}

void remove_unless_held(const Files::Path& path) {
    const Descriptor file(path, O_RDWR | O_NONBLOCK | O_NOFOLLOW);
    // A link can't be opened because of O_NOFOLLOW, and the error is not ENOENT, so the link
    // itself is removed.
    if (file ? hold(file, path) : errno != ENOENT) ::unlink(path.c_str());
}

// A new file that is held from the start. Who else writes there is done in a moment.
Descriptor make_held(const Files::Path& path, mode_t mode) {
    // 200 tries with a millisecond between them: about a fifth of a second.
    for (int patience = 200; patience > 0; --patience) {
        remove_unless_held(path);
        Descriptor file(path, O_WRONLY | O_CREAT | O_EXCL, mode);
        // A file that was made but could not be held was taken away in between, so it is tried
        // again. An error other than EEXIST won't pass by waiting: the closed Descriptor goes back
        // at once.
        if (file ? hold(file, path) : errno != EEXIST) return file;
        ::usleep(1000);
    }
    // An empty path can't be opened, so this is a closed one.
    return Descriptor("", 0);
}

} // namespace

std::optional<std::string> Files::read(const Path& path, size_t most_bytes) const {
    if (_fails(Step::OPEN, path)) return std::nullopt;
    const Descriptor file(path, O_RDONLY | O_NONBLOCK);
    struct stat about;
    // Asks the opened file and not the path, so that type and size belong to what is read.
    // O_NONBLOCK keeps a pipe from blocking the open.
    if (!file || ::fstat(file, &about) != 0 || !S_ISREG(about.st_mode)) return std::nullopt;
    if (uint64_t(about.st_size) > most_bytes || _fails(Step::READ, path)) return std::nullopt;

    // One byte more than expected, so that a file that grows meanwhile is noticed.
    std::string content(size_t(about.st_size) + 1, '\0');
    size_t size = 0;
    while (size < content.size()) {
        const ssize_t count = ::read(file, content.data() + size, content.size() - size);
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) return std::nullopt;
        if (count == 0) break;
        size += size_t(count);
    }
    // For 100 bytes there is room for 101. Size 100 at the end is right, 101 means that the file
    // grew. One that shrank gives what was left.
    if (size == content.size()) return std::nullopt;
    content.resize(size);
    return content;
}

bool Files::_write_to(int file, const Path& path, std::string_view content) const {
    // A full disk takes a part of it.
    const bool is_cut_short = _fails(Step::WRITE, path);
    if (is_cut_short) content = content.substr(0, content.size() / 2);
    while (!content.empty()) {
        const ssize_t count = ::write(file, content.data(), content.size());
        if (count < 0 && errno == EINTR) continue;
        // Zero would change nothing and repeat for ever.
        if (count <= 0) return false;
        content.remove_prefix(size_t(count));
    }
    return !is_cut_short;
}

bool Files::write(const Path& path, std::string_view content, Readers readers) const {
    // A new file has the right access from its first byte on, and is no link into somewhere else.
    if (_fails(Step::OPEN, path) || (::unlink(path.c_str()) != 0 && errno != ENOENT)) return false;
    const Descriptor file(path, O_WRONLY | O_CREAT | O_EXCL, mode_for(readers, 0666));
    if (!file) return false;
    if (_write_to(file, path, content) && !_fails(Step::SYNC, path) && sync_to_disk(file)) return true;
    remove(path);
    return false;
}

bool Files::replace(const Path& file, std::string_view content, Readers readers,
                    const std::function<bool()>& may_take_place) const {
    const Path aside = aside_of(file);
    if (!make_folder(file.parent_path()) || _fails(Step::OPEN, aside)) return false;
    const Descriptor made = make_held(aside, mode_for(readers, 0666));
    if (!made) return false;
    // The sync has to come before the move: else the new name could be on the disk before the
    // content. The objection is asked for last, when nothing but the move is left.
    if (!_write_to(made, aside, content) || _fails(Step::SYNC, aside) || !sync_to_disk(made) ||
        (may_take_place && !may_take_place())) {
        remove(aside);
        return false;
    }
    if (!move(aside, file)) return false;
    // The new name is an entry of the folder, which syncing the file doesn't cover.
    _sync_folder(file.parent_path());
    // Only now, since until the move the backup may be the only whole copy.
    remove(backup_of(file));
    return true;
}

// The next failing call overwrites errno, so this must be asked right after the failure.
bool Files::is_disk_full() { return errno == ENOSPC || errno == EDQUOT; }

bool Files::repair(const Path& file, Backup backup) const {
    // Remembered from before the move, so that a backup just brought back isn't taken for an old
    // file.
    const bool is_there = exists(file);
    const bool is_back = !is_there && exists(backup_of(file)) && move(backup_of(file), file);
    if (is_there && backup == Backup::REMOVE) remove(backup_of(file));
    clear_aside(file);
    return is_back;
}

void Files::clear_aside(const Path& file) const {
    if (exists(aside_of(file)) && !_fails(Step::REMOVE, aside_of(file))) remove_unless_held(aside_of(file));
}

bool Files::exists(const Path& path) const {
    struct stat about;
    return ::lstat(path.c_str(), &about) == 0 || (errno != ENOENT && errno != ENOTDIR);
}

// Follows links, unlike exists: a link to a folder is one.
bool Files::is_folder(const Path& path) const {
    struct stat about;
    return ::stat(path.c_str(), &about) == 0 && S_ISDIR(about.st_mode);
}

bool Files::is_inside(const Path& path, const Path& folder) const {
    std::error_code ignored;
    // Also works for a path whose last parts don't exist yet.
    Path place = fs::weakly_canonical(path, ignored);
    while (!fs::equivalent(place, folder, ignored)) {
        // The root and the empty path are their own parents; there the climb ends.
        if (place == place.parent_path()) return false;
        place = place.parent_path();
    }
    return true;
}

Files::Path Files::free_name(const Path& wanted) const {
    Path free = wanted;
    struct stat about;
    // When "net" is taken it tries "net-2", then "net-3". An error counts as free here, so the
    // search ends.
    for (int number = 2; ::lstat(free.c_str(), &about) == 0; ++number)
        free = format("%s-%d", wanted.string(), number);
    return free;
}

bool Files::make_folder(const Path& folder, Readers readers) const {
    if (folder.empty() || is_folder(folder)) return true;
    // Missing parents are open to everybody; the readers hold for the last folder alone.
    if (!make_folder(folder.parent_path()) || _fails(Step::MAKE_FOLDER, folder)) return false;
    // Somebody else may have made it since the first look.
    return ::mkdir(folder.c_str(), mode_for(readers, 0777)) == 0 || is_folder(folder);
}

bool Files::move(const Path& from, const Path& to) const {
    return !_fails(Step::RENAME, from) && ::rename(from.c_str(), to.c_str()) == 0;
}

bool Files::copy(const Path& from, const Path& to) const {
    if (exists(to)) return false;
    std::error_code error;
    const fs::file_status about = fs::symlink_status(from, error);
    if (fs::is_symlink(about)) {
        if (_fails(Step::WRITE, to)) return false;
        fs::copy_symlink(from, to, error);
        return !error;
    }
    if (!fs::is_directory(about)) return _copy_file(from, to);

    // Not list, which shows an unreadable folder as empty and leaves out hidden names: the copy
    // would lack them unnoticed.
    const auto names = _entries(from);
    if (!names || !make_folder(to)) return false;
    if (!std::ranges::all_of(*names, [&](const std::string& name) { return copy(from / name, to / name); }))
        return false;
    _sync_folder(to);
    return true;
}

bool Files::_copy_file(const Path& from, const Path& to) const {
    if (_fails(Step::OPEN, from)) return false;
    const Descriptor source(from, O_RDONLY | O_NONBLOCK | O_NOFOLLOW);
    struct stat about;
    if (!source || ::fstat(source, &about) != 0 || !S_ISREG(about.st_mode)) return false;
    // Takes over the access rights, but no set-user, set-group or sticky bit.
    const Descriptor target(to, O_WRONLY | O_CREAT | O_EXCL, about.st_mode & 0777);
    if (!target) return false;

    std::string part(1 << 16, '\0');
    for (;;) {
        const ssize_t count = _fails(Step::READ, from) ? -1 : ::read(source, part.data(), part.size());
        if (count < 0 && errno == EINTR) continue;
        if (count == 0) return !_fails(Step::SYNC, to) && sync_to_disk(target);
        if (count < 0 || !_write_to(target, to, std::string_view(part).substr(0, size_t(count))))
            return false;
    }
}

bool Files::remove(const Path& path) const {
    std::error_code error;
    const fs::file_status about = fs::symlink_status(path, error);
    if (about.type() == fs::file_type::not_found) return true;
    // Results are not looked at: whatever stays behind keeps the folder from being empty, and its
    // own removal below fails. A link to a folder is no directory here, so its target keeps its
    // content.
    if (fs::is_directory(about))
        for (const std::string& name : list(path, true)) remove(path / name);
    return !_fails(Step::REMOVE, path) && ::remove(path.c_str()) == 0;
}

std::vector<std::string> Files::list(const Path& folder, bool with_hidden) const {
    std::vector<std::string> names = _entries(folder).value_or(std::vector<std::string>());
    if (!with_hidden) std::erase_if(names, [](const std::string& name) { return name.starts_with('.'); });
    return names;
}

std::optional<std::vector<std::string>> Files::_entries(const Path& folder) const {
    if (_fails(Step::LIST, folder)) return std::nullopt;
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error))
        names.push_back(entry->path().filename().string());
    // An error also ends the loop, so a half-read folder is told from a whole one only here.
    if (error) return std::nullopt;
    std::ranges::sort(names);
    return names;
}

void Files::_sync_folder(const Path& folder) const {
    if (_fails(Step::SYNC, folder)) return;
    if (const Descriptor opened(folder, O_RDONLY | O_DIRECTORY); opened) ::fsync(opened);
}
