/*
 * Finds the content folder and looks up, reads and lists files below it. A file that can't be
 * opened gives nullopt, and a folder that can't be opened an empty list.
 */
#include "engine/core/Content.h"

#include <algorithm>
#include <fstream>

#include "engine/system/Folders.h"

std::filesystem::path Content::find_folder() {
    const std::filesystem::path program = Folders::of_program();
    std::error_code ignored;
    for (const auto& folder : {program / "content", program / "../share/kelpmoor/content"})
        if (std::filesystem::is_directory(folder, ignored)) return folder;
    // With neither folder there, the caller still gets a path, though nothing exists at it.
    return program / "content";
}

std::optional<std::string> Content::read(std::string_view path) const {
    std::ifstream file(_folder / path, std::ios::binary | std::ios::ate);
    if (!file) return std::nullopt;
    // The file was opened at its end, so tellg() is its size; a failed -1 becomes 0.
    std::string bytes(size_t(std::max<std::streamoff>(file.tellg(), 0)), '\0');
    file.seekg(0);
    if (!file.read(bytes.data(), std::streamsize(bytes.size()))) return std::nullopt;
    return bytes;
}

bool Content::has(std::string_view path) const {
    std::error_code ignored;
    return std::filesystem::exists(_folder / path, ignored);
}

std::vector<std::string> Content::list(std::string_view folder, std::string_view ending) const {
    std::vector<std::string> names;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(_folder / folder, error)) {
        std::string name = entry.path().filename().string();
        if (!name.ends_with(ending)) continue;
        // With the ending ".txt", "notes.txt" becomes "notes".
        name.resize(name.size() - ending.size());
        names.push_back(std::move(name));
    }
    // Directory iteration promises no order.
    std::ranges::sort(names);
    return names;
}
