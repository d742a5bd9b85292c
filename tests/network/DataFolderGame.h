#pragma once

#include "game/save/PlayerDataRoot.h"
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

// What a data folder has told, to the very end of its game.
struct DataFolderWords {
    std::vector<std::string> messages, conflicts; // of these, where copies lie
};

// A game that keeps its data below a folder of the test. Another one with the same folder is the next start.
struct DataFolderGame : DataFolderWords, TestGame {
    PlayerDataRoot& data_root;

    explicit DataFolderGame(const TestFolder& folder, std::vector<std::string> arguments = {},
                            std::map<std::string, std::string> environment = {},
                            std::optional<Vec2i> window = {})
        : TestGame(Instance::Options{.arguments = std::move(arguments),
                                     .private_folder = folder / "private",
                                     .environment = std::move(environment),
                                     .window = window}),
          data_root(root().add_new<PlayerDataRoot>("PlayerDataRoot")) {
        data_root.status_changed.connect([this](const std::string& message) { messages.push_back(message); });
        data_root.conflict_detected.connect(
            [this](const std::string&, const std::string& path) { conflicts.push_back(path); });
    }

    Files& files() { return instance.files(); }
    std::string read(const std::string& path) { return files().read(path).value_or("(none)"); }
};
