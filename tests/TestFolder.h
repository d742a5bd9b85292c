#pragma once

#include <filesystem>
#include <stdlib.h>
#include <unistd.h>

// An empty folder that goes with the test. It lies in memory where it can, so that nobody waits for a disk.
class TestFolder {
public:
    TestFolder() {
        const bool has_memory = ::access("/dev/shm", W_OK) == 0;
        const std::filesystem::path parent = has_memory ? "/dev/shm" : std::filesystem::temp_directory_path();
        std::string name = (parent / "kelpmoor-test-XXXXXX").string();
        _path = ::mkdtemp(name.data());
    }
    ~TestFolder() {
        std::error_code ignored;
        std::filesystem::remove_all(_path, ignored);
    }
    TestFolder(const TestFolder&) = delete;
    TestFolder& operator=(const TestFolder&) = delete;

    const std::filesystem::path& path() const { return _path; }
    std::filesystem::path operator/(std::string_view name) const { return _path / name; }

private:
    std::filesystem::path _path;
};
