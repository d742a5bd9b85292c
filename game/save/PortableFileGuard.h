#pragma once

#include <string>
#include <string_view>

#include "engine/system/Files.h"

// Writes the files of the data folder, which a synchronisation tool may change while the game runs. A file
// that is no longer as its store knows it is left alone; what should have been written becomes a conflict
// copy.
class PortableFileGuard {
public:
    struct Result {
        bool ok = false;
        bool conflict = false;
        std::string hash{}; // of the file from now on, as far as its store knows
        std::string conflict_path{}, message{};
    };

    // The expected hash is that of the file when its store last read or wrote it; empty for no file. The time
    // names a conflict copy, unless an earlier one of the same conflict gives its place. Nothing is a
    // conflict when the whole data folder has gone to another place meanwhile.
    static Result write_guarded(const Files& files, const std::string& path, std::string_view bytes,
                                const std::string& expected_hash, const std::string& conflict_directory,
                                const std::string& device_id, const std::string& local_date_time,
                                const std::string& earlier_copy = {},
                                const std::function<bool()>& is_in_place = nullptr);

    // SHA-256 in lower-case hex; empty when there are no bytes.
    static std::string hash_bytes(std::string_view bytes);

    // Whether a synchronisation tool has left a conflict copy of its own in this folder.
    static bool has_syncthing_conflict(const Files& files, const std::string& directory);
};
