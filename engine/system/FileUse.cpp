#include "engine/system/FileUse.h"

#include <fcntl.h>
#include <unistd.h>
#include <utility>

namespace {

// Each kind has a byte that all may share; who asks for it alone hears whether anybody does.
struct flock share(short type, FileUse::Kind kind) {
    struct flock lock {};
    lock.l_type = type;
    lock.l_whence = SEEK_SET;
    lock.l_start = kind;
    lock.l_len = 1;
    return lock;
}

} // namespace

FileUse::FileUse(const std::filesystem::path& file)
    : _file(::open(file.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK)) {
    become(STAYING);
}

FileUse::FileUse(FileUse&& other) noexcept : _file(std::exchange(other._file, -1)) {}

FileUse& FileUse::operator=(FileUse&& other) noexcept {
    std::swap(_file, other._file);
    return *this;
}

FileUse::~FileUse() {
    if (_file >= 0) ::close(_file);
}

std::filesystem::path FileUse::place(const std::filesystem::path& before) const {
    std::error_code unknown;
    const std::filesystem::path own = "/proc/self/fd/" + std::to_string(_file),
                                place = std::filesystem::read_symlink(own, unknown);
    if (place == before) return place;
    const auto has = [&](const char* part) { return place.string().find(part) != std::string::npos; };
    // Whatever is deleted, or lay on a disk that is gone, still has a name.
    const bool is_there = std::filesystem::equivalent(place, own, unknown);
    return !is_there || has("/Trash/files/") || has("/.Trash") ? "" : place;
}

void FileUse::become(Kind kind) const {
    for (struct flock lock : {share(F_RDLCK, kind), share(F_UNLCK, kind == LEAVING ? STAYING : LEAVING)})
        if (_file >= 0) ::fcntl(_file, F_OFD_SETLK, &lock);
}

bool FileUse::has_others(Kind kind) const {
    struct flock lock = share(F_WRLCK, kind);
    const bool is_shared = _file >= 0 && ::fcntl(_file, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
    return is_shared && (kind == STAYING || lock.l_len > 0); // an older game shares the whole file, and stays
}
