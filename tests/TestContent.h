/*
 * Gives tests two kinds of content: a folder of their own that they fill with write(), and the
 * game's real one. make_fish() and make_catch() build a fish without reading either.
 */
#pragma once

#include <fstream>

#include <gtest/gtest.h>

#include "engine/core/Content.h"
#include "game/fish/FishSpecies.h"
#include "tests/TestFolder.h"

// A content folder of a test's own.
struct TestContent {
    TestFolder folder;
    // Stays below the folder: it is built from its path, and is gone before the folder is deleted.
    Content content{folder.path()};

    // Tests may load broken files on purpose; their complaints aren't printed.
    TestContent() { content.log().set_printed(false); }

    void write(const std::string& path, std::string_view bytes) {
        std::filesystem::create_directories((folder / path).parent_path());
        std::ofstream(folder / path, std::ios::binary) << bytes;
    }
};

// The game's own content.
inline Content& game_content() {
    // Opened at the first call and then shared by all tests of the process.
    static Content content(Content::find_folder());
    return content;
}

inline std::shared_ptr<const FishPool> fish_catalog() {
    return game_content().get<FishSpecies>("fish/species");
}

// A species of its own for rules that need one with plain numbers.
inline std::shared_ptr<FishData> make_fish(std::string id = "minnow") {
    FishData fish;
    fish.id = fish.display_name = std::move(id);
    fish.catch_profile = std::make_shared<CatchDifficultyProfile>();
    fish.weight_min_lb = 1;
    fish.weight_max_lb = 5;
    fish.sell_value_min = 4;
    fish.sell_value_max = 7;
    return std::make_shared<FishData>(fish);
}

inline std::shared_ptr<FishCatch> make_catch(std::shared_ptr<const FishData> fish, double weight_lb = 2,
                                             int quality = FishQuality::BORING) {
    auto made = std::make_shared<FishCatch>();
    made->fish_id = fish->id;
    made->ensure_identity();
    made->weight_lb = weight_lb;
    made->display_scale = fish->get_display_scale_for_weight(weight_lb);
    made->quality = quality;
    made->sale_value = FishQuality::apply_sale_value(fish->get_sale_value_for_weight(weight_lb), quality);
    // Comes last, as the lines above still read the species through this pointer, which is null
    // once moved from.
    made->fish = std::move(fish);
    return made;
}
