#pragma once

#include <string>

#include "game/save/DataFolderResult.h"

class PlayerDataRoot;

// Moves player data into another data folder. Everything is copied and read back beside the destination
// first, then takes its place, and only then does the game turn to it. When a step fails, both folders are as
// before.
class PortableDataMigration {
public:
    // Older versions of the game kept their files loose in the private folder. Whoever has a data
    // folder that is missing just now has moved long ago: they are no longer his data.
    static bool legacy_files_present(const PlayerDataRoot& data_root);

    static DataFolderResult migrate_legacy_to(PlayerDataRoot& data_root, const std::string& destination);
    // The folder that was active stays as it is.
    static DataFolderResult migrate_active_to(PlayerDataRoot& data_root, const std::string& destination);
    // Into the data folder that lies in the private folder.
    static DataFolderResult adopt_legacy_app_data(PlayerDataRoot& data_root);

    // In the place of the data set at the destination, of which a backup is kept on this device.
    static DataFolderResult replace_existing_with_legacy(PlayerDataRoot& data_root,
                                                         const std::string& destination);
    static DataFolderResult replace_existing_with_active(PlayerDataRoot& data_root,
                                                         const std::string& destination);
};
