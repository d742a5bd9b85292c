#pragma once

#include "engine/core/Json.h"
#include "engine/crypto/Crypto.h"
#include "game/save/PortableStore.h"
#include "tests/network/DataFolderGame.h"

// A game with one store that keeps a file in the data folder. Another one with the same folder is the next
// start, or another device.
template <class Store>
struct StoreGame : DataFolderGame {
    Store& store;
    const std::string path;

    StoreGame(const TestFolder& folder, std::string_view owner)
        : DataFolderGame(folder), store(root().add_new<Store>(std::string(owner))),
          path(_open(folder, owner)) {
        store.configure_storage(path, data_root);
    }
    void write(const Value& content) { files().write(path, Json::write(content)); }

private:
    std::string _open(const TestFolder& folder, std::string_view owner) {
        if (!data_root.resolve()) data_root.select_new_root(folder / "data");
        return data_root.path_for(owner);
    }
};

// What a stranger could be known by.
inline std::string some_fingerprint(int number) { return Crypto::sha256(std::to_string(number)); }
