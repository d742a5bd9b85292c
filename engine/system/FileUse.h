#pragma once

#include <filesystem>

// Tells running programs that use the same file of each other, for as long as each keeps its object. Nothing
// is written, and who crashes is gone.
class FileUse {
public:
    // Whoever is about to end says so, and whether he stays after all.
    enum Kind { STAYING, LEAVING };

    FileUse() = default;
    explicit FileUse(const std::filesystem::path& file);
    FileUse(FileUse&& other) noexcept;
    FileUse& operator=(FileUse&& other) noexcept;
    ~FileUse();

    void become(Kind kind) const;
    // False also where the file system can't tell.
    bool has_others(Kind kind) const;
    // Where the file lies now, wherever it or its folders were moved. Empty when it is gone, also into the
    // trash or with its disk, or when the system can't tell. No disk is asked while it is where it was
    // before.
    std::filesystem::path place(const std::filesystem::path& before = {}) const;

private:
    int _file = -1;
};
