#pragma once

#include <string>

// How an operation on a whole data folder ended.
struct DataFolderResult {
    bool ok = false;
    std::string message{};
    // There is another data set already: the player must choose between the two, which are never merged.
    bool requires_existing_root_decision = false;
    std::string root_id{};
    // Where older data is still to be found.
    std::string recovery_path{}, previous_root{}, replaced_root_backup{};
};
