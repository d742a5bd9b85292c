#include "engine/core/Instance.h"
#include "game/main/SetUp.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/network/session/SavedServerStore.h"
#include "game/progression/PlayerAppearanceStore.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"

void set_up_data_folder(const GameParts& game) {
    auto& folder = game.get<PlayerDataRoot>();
    Log& log = game.scene.instance().log();
    folder.status_changed.connect(&folder, [&log](const std::string& message) { log.info("%s", message); });
    folder.open_elsewhere_changed.connect(&folder, [&log](bool is_open) {
        if (is_open)
            log.warning("Kelpmoor is open twice with the same player data. Close one of the two: "
                        "only one of them can go on saving.");
    });
    const bool is_first_start = !folder.resolve() && folder.error_message().empty();
    if (is_first_start) folder.select_new_root("", true);
    if (folder.root_path().empty())
        return log.error(
            "Nothing will be saved. %s%s", folder.error_message(),
            folder.missing_path().empty() ? "" : format(" Your data lies in %s.", folder.missing_path()));

    const auto open = [&folder](auto& store, std::string_view owner) {
        store.configure_storage(folder.path_for(owner), folder);
    };
    open(game.saves, "player_save");
    open(game.get<NetworkProfilePreferences>(), "network_profile");
    open(game.get<PlayerAppearanceStore>(), "player_appearance");
    open(game.get<SavedServerStore>(), "saved_servers");
    open(game.get<KnownPlayerStore>(), "known_players");
    open(game.get<PlayerRelationshipStore>(), "player_relationships");
    open(game.get<ServerTrustStore>(), "server_trust");
    open(game.get<HostBanStore>(), "host_bans");
    if (!game.get<HostBanStore>().load())
        log.error("The players that you banned could not be read: they can join your games again.");
}
