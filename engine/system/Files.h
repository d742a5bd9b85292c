#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// What a game does with files and folders. Links are copied, moved and removed as links, never followed.
class Files {
public:
    using Path = std::filesystem::path;

    enum class Step { OPEN, READ, WRITE, SYNC, RENAME, REMOVE, MAKE_FOLDER, LIST };
    // For tests: asked before every single step; that step fails when the answer is true.
    std::function<bool(Step, const Path&)> fails;

    // ---- Whole files

    static constexpr size_t MOST_BYTES = 16u << 20;
    // Nothing when there is no such file, when it is longer, or when it can't be read.
    std::optional<std::string> read(const Path& file, size_t most_bytes = MOST_BYTES) const;

    enum class Readers { EVERYBODY, OWNER };
    // Makes the file anew. True once its content is on the disk; after a failure there is no such file.
    bool write(const Path& file, std::string_view content, Readers readers = Readers::EVERYBODY) const;

    // Puts new content in the place of the old, in one step: whenever a program ends or the power fails, and
    // whoever else writes or looks meanwhile, there is the old file or the new one, whole. Somebody may still
    // object when the new content is on the disk and only has to take its place.
    bool replace(const Path& file, std::string_view content, Readers readers = Readers::EVERYBODY,
                 const std::function<bool()>& may_take_place = nullptr) const;
    // Whether there was no room left for what could not be written just now.
    static bool is_disk_full();

    enum class Backup { REMOVE, KEEP };
    // To be called before reading a file that is replaced now and then: clears away what was cut short, but
    // not what a running program still writes. Older versions of the game moved the old file aside first.
    // Such a backup comes back when the file is missing; else it may be kept as a second copy. True when the
    // file had to be brought back.
    bool repair(const Path& file, Backup backup = Backup::REMOVE) const;
    // Removes new content beside a file that nobody is writing any more.
    void clear_aside(const Path& file) const;
    static Path aside_of(const Path& file) { return file.string() + ".tmp"; }
    static Path backup_of(const Path& file) { return file.string() + ".backup"; }

    // ---- Files and folders

    // True also when the disk can't tell just now.
    bool exists(const Path& path) const;
    bool is_folder(const Path& path) const;
    // Whether a path leads to this folder or below it, however the two are written and linked.
    bool is_inside(const Path& path, const Path& folder) const;
    // This path, or with a number at its end when there is something already.
    Path free_name(const Path& wanted) const;
    // With its parents. True also when it was there.
    bool make_folder(const Path& folder, Readers readers = Readers::EVERYBODY) const;
    // Also onto an empty folder, when a folder is moved.
    bool move(const Path& from, const Path& to) const;
    // A file, or a folder with all that is in it, to a place where nothing is yet.
    bool copy(const Path& from, const Path& to) const;
    // A file, or a folder with all that is in it. True when nothing is left.
    bool remove(const Path& path) const;
    // Names in order. Hidden ones begin with a dot. A folder that can't be opened has none.
    std::vector<std::string> list(const Path& folder, bool with_hidden = false) const;

private:
    bool _fails(Step step, const Path& path) const { return fails && fails(step, path); }
    bool _write_to(int file, const Path& path, std::string_view content) const;
    bool _copy_file(const Path& from, const Path& to) const;
    // All names in a folder; nothing when it can't be read to its end.
    std::optional<std::vector<std::string>> _entries(const Path& folder) const;
    void _sync_folder(const Path& folder) const;
};
