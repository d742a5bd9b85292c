#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/core/Log.h"

// Everything below content/, named by its path there without an ending. What is loaded is loaded once and
// shared by all games of the process; nobody changes it. Several threads may load.
class Content {
public:
    explicit Content(std::filesystem::path folder) : _folder(std::move(folder)) {}
    // Beside the program, or where it is installed.
    static std::filesystem::path find_folder();

    // T::load(content, path) makes it, or gives nullptr when there is none.
    template <class T>
    std::shared_ptr<const T> get(std::string_view path) {
        const std::lock_guard lock(_mutex); // what is loaded may load more
        const Key key{typeid(T), std::string(path)};
        if (const auto found = _loaded.find(key); found != _loaded.end())
            return std::static_pointer_cast<const T>(found->second);
        std::shared_ptr<const T> made = T::load(*this, key.second);
        _loaded.emplace(key, made);
        return made;
    }

    // The bytes of a file, with its ending.
    std::optional<std::string> read(std::string_view path) const;
    bool has(std::string_view path) const;
    // The names in a folder that end so, sorted, without the ending.
    std::vector<std::string> list(std::string_view folder, std::string_view ending) const;
    const std::filesystem::path& folder() const { return _folder; }
    // What is wrong with the files, for those who edit them.
    Log& log() { return _log; }

private:
    using Key = std::pair<std::type_index, std::string>;

    std::filesystem::path _folder;
    Log _log;
    std::map<Key, std::shared_ptr<const void>> _loaded;
    std::recursive_mutex _mutex;
};
