#pragma once

#include <filesystem>

// Tells running programs that use the same file of each other, for as long as each keeps its object. Nothing
// is written, and who crashes is gone.
class FileUse {
public:
    FileUse() = default;
    explicit FileUse(const std::filesystem::path& file);
    FileUse(FileUse&& other) noexcept;
    FileUse& operator=(FileUse&& other) noexcept;
    ~FileUse();

    // False also where the file system can't tell.
    bool has_others() const;
    // Where the file lies now, wherever it or its folders were moved. Empty when it is gone, also into the
    // trash or with its disk, or when the system can't tell. No disk is asked while it is where it was
    // before.
    std::filesystem::path place(const std::filesystem::path& before = {}) const;

private:
    int _file = -1;
};
