/*
 * Works out where the program, its private data and the user's documents lie, from /proc,
 * environment variables and the desktop's settings file. Nothing is created here, and an empty
 * path stands for what could not be found.
 */
#include "engine/system/Folders.h"

#include <cstdlib>
#include <fstream>
#include <string>

namespace {

std::filesystem::path home() {
    const char* folder = std::getenv("HOME");
    return folder ? folder : "";
}

// A relative value counts as unset, since it would depend on the folder the program was started
// in.
std::filesystem::path absolute_from_environment(const char* name) {
    const char* value = std::getenv(name);
    return value && value[0] == '/' ? value : "";
}

// The line XDG_DOCUMENTS_DIR="$HOME/Documents" of the desktop's own list.
std::filesystem::path documents_in_user_dirs() {
    std::filesystem::path settings = absolute_from_environment("XDG_CONFIG_HOME");
    if (settings.empty()) settings = home() / ".config";
    std::ifstream file(settings / "user-dirs.dirs");
    const std::string key = "XDG_DOCUMENTS_DIR=\"", home_key = "$HOME/";
    for (std::string line; std::getline(file, line);) {
        if (!line.starts_with(key) || !line.ends_with('"')) continue;
        // Cuts off the key and the closing quote: $HOME/Documents is left, and becomes Documents
        // below home().
        const std::string value = line.substr(key.size(), line.size() - key.size() - 1);
        return value.starts_with(home_key) ? home() / value.substr(home_key.size())
                                           : std::filesystem::path(value);
    }
    return {};
}

} // namespace

namespace Folders {

std::filesystem::path of_program() {
    std::error_code error;
    // When the link can't be read the path is empty, and so is its parent.
    return std::filesystem::read_symlink("/proc/self/exe", error).parent_path();
}

std::filesystem::path private_data(const char* program_name) {
    const std::filesystem::path data = absolute_from_environment("XDG_DATA_HOME");
    return (data.empty() ? home() / ".local/share" : data) / program_name;
}

std::filesystem::path documents() {
    std::filesystem::path folder = documents_in_user_dirs();
    // Without HOME this would be a relative path.
    if (folder.empty() && !home().empty()) folder = home() / "Documents";
    std::error_code ignored;
    return std::filesystem::is_directory(folder, ignored) ? folder : std::filesystem::path();
}

} // namespace Folders
