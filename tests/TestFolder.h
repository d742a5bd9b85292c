/*
 * Makes a new folder under the system's temporary one and deletes it with all it holds at
 * destruction.
 */
#pragma once

#include <filesystem>
#include <stdlib.h>

// An empty folder that goes with the test.
class TestFolder {
public:
    TestFolder() {
        // mkdtemp() writes over the six X, so the name has to be a changeable string.
        std::string name = (std::filesystem::temp_directory_path() / "kelpmoor-test-XXXXXX").string();
        _path = ::mkdtemp(name.data());
    }
    ~TestFolder() {
        // With an error code remove_all() reports failures there instead of throwing.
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
