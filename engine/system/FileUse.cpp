#include "engine/system/FileUse.h"

#include <fcntl.h>
#include <unistd.h>
#include <utility>

namespace {

// Everybody may share the file; who asks for it alone hears whether anybody does.
struct flock share(short type) {
    struct flock lock {};
    lock.l_type = type;
    lock.l_whence = SEEK_SET;
    return lock;
}

} // namespace

FileUse::FileUse(const std::filesystem::path& file)
    : _file(::open(file.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK)) {
    struct flock lock = share(F_RDLCK);
    if (_file >= 0) ::fcntl(_file, F_OFD_SETLK, &lock);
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

bool FileUse::has_others() const {
    struct flock lock = share(F_WRLCK);
    return _file >= 0 && ::fcntl(_file, F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}
