/*
 * Replaces a file only while its content still has the hash its store last saw, and otherwise puts
 * the new bytes into a copy in the conflict directory. write_guarded() hashes the file, hands the
 * same check on to Files::replace, and sorts a failure into three outcomes: the folder went away,
 * the disk refused, or the content is not the expected one. In all three the expected hash comes
 * back unchanged.
 */
#include "game/save/PortableFileGuard.h"

#include "engine/core/Text.h"
#include "engine/crypto/Crypto.h"

namespace {

// Where the copy was written; empty when it could not be.
std::string write_conflict_copy(const Files& files, const std::string& path, std::string_view bytes,
                                const std::string& directory, const std::string& device_id,
                                const std::string& local_date_time, const std::string& earlier_copy) {
    // Repeated saves during one conflict overwrite the same copy, so it holds the newest state and
    // copies don't pile up. When that fails, a new one is tried below.
    if (!earlier_copy.empty() && files.replace(earlier_copy, bytes)) return earlier_copy;
    if (directory.empty() || !files.make_folder(directory)) return "";
    const std::string name = format("%s.local-%s-%s", Files::Path(path).filename().string(),
                                    Text::first(device_id, 16), local_date_time);
    const std::string copy = files.free_name(Files::Path(directory) / name).string();
    return files.write(copy, bytes) ? copy : "";
}

// To be asked for at once, or the system no longer knows why the disk did not take the file.
std::string advice_for(const std::string& path) {
    return format(Files::is_disk_full() ? "There is no room left on the disk of %s.\n\nMake some: until then "
                                          "nothing is saved."
                                        : "%s can't be written to.\n\nMake sure that it isn't "
                                          "write-protected: until then nothing is saved.",
                  Files::Path(path).parent_path().string());
}

} // namespace

PortableFileGuard::Result
PortableFileGuard::write_guarded(const Files& files, const std::string& path, std::string_view bytes,
                                 const std::string& expected_hash, const std::string& conflict_directory,
                                 const std::string& device_id, const std::string& local_date_time,
                                 const std::string& earlier_copy, const std::function<bool()>& is_in_place) {
    bool is_known = false;
    const auto look = [&] {
        const std::optional<std::string> current = files.read(path);
        // A missing file counts as empty and matches an empty expected hash. One that exists but
        // can't be read never matches, so it is not replaced. The latest answer stays in is_known
        // for the sorting below.
        return is_known =
                   (current || !files.exists(path)) && hash_bytes(current.value_or("")) == expected_hash;
    };
    // It takes a while until new content is on the disk, so look again before it replaces the file.
    if (look() && files.replace(path, bytes, Files::Readers::EVERYBODY, look))
        return {.ok = true, .hash = hash_bytes(bytes)};
    const std::string advice = advice_for(path);
    // Neither ok nor conflict, and no message: with the folder gone, a mismatch says nothing about
    // the file.
    if (is_in_place && !is_in_place()) return {.hash = expected_hash};
    // The last look found the expected content, so the write itself failed and no copy is made.
    if (is_known) return {.hash = expected_hash, .message = advice};
    // Because the old hash stays, the next save meets the same mismatch again.
    Result result{.conflict = true, .hash = expected_hash};
    result.conflict_path =
        write_conflict_copy(files, path, bytes, conflict_directory, device_id, local_date_time, earlier_copy);
    result.message =
        result.conflict_path.empty()
            ? "This file changed on another device.\nYour current data could not be preserved."
            : "This file changed on another device.\nYour current data was preserved as a conflict copy.";
    return result;
}

std::string PortableFileGuard::hash_bytes(std::string_view bytes) {
    return bytes.empty() ? "" : Crypto::sha256(bytes);
}

bool PortableFileGuard::has_syncthing_conflict(const Files& files, const std::string& directory) {
    return std::ranges::any_of(files.list(directory), [](const std::string& name) {
        const std::string lower = Text::lower(name);
        return lower.find("sync-conflict") != lower.npos || lower.find(".syncthing.") != lower.npos;
    });
}
