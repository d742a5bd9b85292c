/*
 * Finds the folder for the player's data and then gives each store its place in it. The first half
 * ends by calling found, either at once or after the player has answered; the second half relies
 * on a folder that is settled. The stores added here are later fetched by their class in other
 * set-up functions, so they have to be made before those run.
 */
#include "engine/core/Instance.h"
#include "engine/drawing/Window.h"
#include "engine/interface/Interface.h"
#include "game/main/SetUp.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/network/session/SavedServerStore.h"
#include "game/progression/PlayerAppearanceStore.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"
#include "game/ui/InterfaceFontController.h"
#include "game/ui/Notices.h"
#include "game/ui/settings/DataFolderSetup.h"
#include "game/ui/title/TitleBackground.h"

void find_data_folder(const GameParts& game, std::function<void()> found) {
    game.add<PlayerIdentityStore>(); // makes its key while somebody thinks about the folder
    auto& folder = game.get<PlayerDataRoot>();
    Log& log = game.scene.instance().log();
    folder.status_changed.connect(&folder, [&log](const std::string& message) { log.info("%s", message); });
    game.get<Notices>().follow(folder);
    // With a known folder everything goes on inside this call, and the question is never set up.
    if (folder.resolve()) return found();

    auto& question = game.get<DataFolderSetup>();
    question.setup(folder, game.get<InterfaceFontController>());
    // Connected before ask, so that the answer can't come too early. Moving found is fine here, as
    // its only other use has returned.
    question.folder_ready.connect(&question, std::move(found));
    game.get<TitleBackground>().set_active(true);
    game.scene.instance().interface().wait_for_rest();
    question.ask();
}

void set_up_data_folder(const GameParts& game) {
    auto& folder = game.get<PlayerDataRoot>();
    // Works for any store that has configure_storage. For "saved_servers" the store gets the path
    // that the folder gives for that name, and the folder itself.
    const auto open = [&folder](auto& store, std::string_view owner) {
        store.configure_storage(folder.path_for(owner), folder);
    };
    open(game.saves, "player_save");
    open(game.add<NetworkProfilePreferences>(), "network_profile");
    open(game.add<PlayerAppearanceStore>(), "player_appearance");
    open(game.add<SavedServerStore>(), "saved_servers");
    open(game.add<KnownPlayerStore>(), "known_players");
    open(game.add<PlayerRelationshipStore>(), "player_relationships");
    open(game.add<ServerTrustStore>(), "server_trust");
    open(game.add<HostBanStore>(), "host_bans");
    if (Window* window = game.scene.instance().window())
        window->leaving_changed.connect(&folder, &PlayerDataRoot::set_leaving);
    // What it couldn't take meanwhile it takes as soon as it is back, or found elsewhere.
    folder.gone_changed.connect(&game.saves, &PlayerSaveManager::begin_saving);
    folder.moved.connect(&game.saves, &PlayerSaveManager::begin_saving);
    game.get<Notices>().follow(game.saves);
    // Only after open has told the store where its file lies.
    if (!game.get<HostBanStore>().load()) game.get<Notices>().tell_of_unreadable_bans();
}
