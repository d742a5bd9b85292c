/*
 * Fills scenes of the interface with made-up players, fish, servers and sessions, so that a page
 * can be looked at without a game around it. show_sample finds the path in a table and runs the
 * function beside it. That function casts the scene to its own class, adds the services the page
 * asks for below the scene, hands them over through setup or configure, and then opens or
 * activates the page where it has such a step. The small add_ functions are shared, so a player, a
 * fishing spot or a list of servers looks alike wherever one is wanted.
 */
#include "tools/gallery/Samples.h"

#include "engine/core/Instance.h"
#include "engine/drawing/Picture.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/PlayerWallet.h"
#include "game/fish/FishSelector.h"
#include "game/fish/FishSpecies.h"
#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/jobs/PlayerJobService.h"
#include "game/network/identity/HostIdentityStore.h"
#include "game/network/identity/IdentityBackupService.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/identity/PlayerIdentityStore.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/players/HostBanStore.h"
#include "game/network/players/KnownPlayerStore.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/players/NetworkProfileService.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/network/session/EndpointParser.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/PlayerSpawnService.h"
#include "game/network/session/SavedServerStore.h"
#include "game/network/trade/NetworkSaleService.h"
#include "game/network/trade/NetworkShopService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAppearanceStore.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/save/PlayerDataRoot.h"
#include "game/save/PlayerSaveManager.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/settings/PlayerSettingsManager.h"
#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/components/CoolerFishSprite.h"
#include "game/ui/hud/FishingPanel.h"
#include "game/ui/hud/HotbarUI.h"
#include "game/ui/InterfaceFontController.h"
#include "game/ui/join/JoinGamePage.h"
#include "game/ui/logbook/LogbookPage.h"
#include "game/ui/menu/BagPage.h"
#include "game/ui/menu/CoolerPage.h"
#include "game/ui/menu/PlayerMenu.h"
#include "game/ui/menu/TackleBoxPage.h"
#include "game/ui/pause/PauseMenu.h"
#include "game/ui/players/PlayersPage.h"
#include "game/ui/profile/ProfilePage.h"
#include "game/ui/settings/SettingsPanel.h"
#include "game/ui/shop/FishingShop.h"
#include "game/ui/tidewire/TheTidewirePage.h"
#include "game/ui/TypewriterReveal.h"
#include "game/ui/UIPalette.h"
#include "game/world/WorldTimeService.h"
#include "game/world/WorldWeatherService.h"

namespace {

// Somebody who owns a bit of everything.
Player& add_sample_player(Node& scene) {
    Instance& game = scene.instance();
    auto& player = scene.add(game.make_scene<Player>("player/player"));
    // Hidden, so that the player lends its belongings to the sample without its figure standing in
    // the picture.
    player.set_visible(false);
    // Both catalogs and the reservations are in place before set_up; the wallet, bag and inventory
    // are touched only after it.
    player.item_catalog = game.content().get<ItemCatalog>("items/items");
    player.fish_catalog = game.content().get<FishSpecies>("fish/species");
    player.reservations = &player.add_new<PlayerAssetReservationService>("Letters");
    player.set_up();
    player.wallet->credit(1450);
    for (const char* id : {"basic_fishing_rod", "art_kit", "coffee", "worms"}) player.bag->add_item(id);
    FishSelector selector;
    // One roll serves for the whole loop below.
    selector.begin_roll();
    // One catch of each candidate species. show_fish and show_hotbar take the front of this list,
    // so the catalog must have at least one species.
    for (const auto& species : player.fish_catalog->candidates)
        player.inventory->add_catch(selector.create_catch(species));
    return player;
}

void show_fish(Node& scene) {
    const Player& player = add_sample_player(scene);
    // The catch belongs to the player's inventory and is only borrowed here; the player stays
    // below the scene.
    const FishCatch& fish = *player.inventory->get_all_catches().front();
    // A cast to a reference throws std::bad_cast if the scene is of another class, so a path and
    // its function in SAMPLES have to fit together. The same goes for the other samples.
    auto& sprite = dynamic_cast<CoolerFishSprite&>(scene);
    sprite.configure(fish.catch_id, fish.fish->display_name,
                     scene.instance().content().get<Picture>(fish.fish->display_texture), 0, 1,
                     UIPalette::get_quality_color(fish.quality));
    // The target is the place where the sprite already is, so it has no way to travel.
    sprite.set_target_position(sprite.position(), true);
    sprite.set_item_state(true, true, true);
}

void show_question(Node& scene) {
    auto& page = dynamic_cast<BubbleConfirmationPage&>(scene);
    // The question and both answers are set before the transition starts, so the page comes in
    // complete.
    page.configure("return to title?\n\nyour progress is saved.", "return", "stay");
    page.transition_in(0.3);
}

// Where nobody fishes; it only tells what a page wants to hear.
FishingSpot& add_fishing_spot(Node& scene) {
    auto& spot = scene.add(scene.instance().make_scene<FishingSpot>("fishing/fishing_spot"));
    // With its frames and unused input turned off, the spot plays no game of its own. A sample
    // that wants a certain state sets it by hand, as show_fight does.
    spot.set_frame_enabled(false);
    spot.set_unused_input_enabled(false);
    return spot;
}

void show_hotbar(Node& scene) {
    const Player& player = add_sample_player(scene);
    player.hotbar->assign_item(2, "coffee");
    // A fish goes into its slot by the id of the single catch, while an item such as the coffee
    // goes by the id of its kind.
    player.hotbar->assign_fish(4, player.inventory->get_all_catches().front()->catch_id);
    auto& hotbar = dynamic_cast<HotbarUI&>(scene);
    hotbar.setup(player, add_fishing_spot(scene));
    hotbar.set_presentation_visible(true, false);
    // The choice is made on the player's hotbar, not on the page, once the page knows that player.
    // Slot 2 is the one with the coffee.
    player.hotbar->select_slot(2);
}

void show_fight(Node& scene) {
    FishingSpot& spot = add_fishing_spot(scene);
    // The panel gets to know the spot first: a signal reaches only those who are connected when it
    // is emitted.
    dynamic_cast<FishingPanel&>(scene).setup(spot);
    spot.state = FishingSpot::FIGHTING;
    // A fight in the middle of things: the first barrier is down to 0 of 40, the second is active
    // with 37 of 40 left, and the last two are whole. The progress of 0.56 is just the position of
    // that second barrier, so the fish is held there, while the chase at 0.31 has passed only the
    // first one at 0.22.
    spot.catch_display_changed.emit({.progress = 0.56,
                                     .chase_progress = 0.31,
                                     .barrier_positions = {0.22f, 0.56f, 0.72f, 0.9f},
                                     .barrier_health = {0, 37, 44, 41},
                                     .barrier_max_health = {40, 40, 44, 41},
                                     .active_barrier_index = 1,
                                     .visible = true});
}

// A third of all species has been caught, some in several qualities.
void show_logbook(Node& scene) {
    const Player& player = add_sample_player(scene);
    const auto& species = player.fish_catalog->candidates;
    // The index also decides how many qualities are marked: species 0 gets quality 0 alone,
    // species 3 gets 0 to 3, species 6 gets 0 and 1, species 9 gets 0 to 4 and species 12 gets 0
    // to 2. From species 15 on the pattern repeats, so each number of qualities from one to five
    // turns up if the catalog is long enough.
    for (size_t i = 0; i < species.size(); i += 3)
        for (int quality = 0; quality <= int(i % 5); ++quality)
            player.collection_log->mark_quality_discovered(species[i]->id, quality);
    auto& page = dynamic_cast<LogbookPage&>(scene);
    page.setup(player);
    page.activate();
    page.focus_initial();
}

// A day's jobs, some of them done.
void show_tidewire(Node& scene) {
    const Player& player = add_sample_player(scene);
    auto& time = scene.add_new<WorldTimeService>("Time");
    auto& weather = scene.add_new<WorldWeatherService>("Weather");
    auto& jobs = scene.add_new<PlayerJobService>("Jobs");
    jobs.setup({.owned = player, .world_time = &time, .world_weather = &weather});
    // Both signals live only as long as this function, so whatever the jobs are to hear has to be
    // emitted before it returns. Nothing is emitted on sold.
    PlayerJobService::CatchSignal caught;
    PlayerJobService::SaleSignal sold;
    jobs.bind_authoritative_services(caught, sold);
    jobs.follow_session(true);
    jobs.begin_progression_session();
    auto& page = dynamic_cast<TheTidewirePage&>(scene);
    page.setup(jobs, time);
    // Each fish the player owns is reported as if just caught, which moves on the jobs that count
    // catches. This has to follow the binding and the start of the session, or the jobs would not
    // hear of it; it comes before activate, so the page opens on the finished state.
    for (const auto& fish : player.inventory->get_all_catches()) caught.emit(fish);
    page.activate();
    page.focus_initial();
}

void show_settings(Node& scene) {
    auto& panel = dynamic_cast<SettingsPanel&>(scene);
    panel.setup_controller_mapping(scene.add_new<ControllerMappingManager>("Controllers"));
    auto& folder = scene.add_new<PlayerDataRoot>("Folder");
    folder.select_new_root("", true);
    auto& player = scene.add_new<PlayerIdentityStore>("Player");
    auto& host = scene.add_new<HostIdentityStore>("Host");
    // The backup service is built from the folder and both identity stores, which is why these
    // three are made first.
    panel.setup_data_and_identity(
        {.data_root = &folder,
         .backups = &scene.add_new<IdentityBackupService>("Backups", folder, player, host),
         .session = &scene.add_new<NetworkSession>("Session"),
         .fonts = &scene.add_new<InterfaceFontController>("Fonts")});
    // Opening comes last, when the controllers, the data folder and the identities have been
    // handed over.
    panel.open_panel(&scene.add_new<PlayerSettingsManager>("Settings"));
}

// Who has been about.
SavedServerStore& add_servers(Node& scene) {
    auto& folder = scene.add_new<PlayerDataRoot>("Folder");
    // The root is selected before path_for is asked for a path inside it.
    folder.select_new_root("", true);
    auto& servers = scene.add_new<SavedServerStore>("Servers");
    servers.configure_storage(folder.path_for("saved_servers"), folder);
    // The addresses take the shapes that the parser has to tell apart: a host name, a bare IPv4
    // address, one with a port, and an IPv6 address in brackets. The number goes into the record
    // of the last connection; with 0 none is recorded, so that server is saved but was never
    // joined.
    for (const auto& [name, address, players] :
         {std::tuple("Clover's cove", "clover.example.net", 3), std::tuple("The old pier", "192.168.1.20", 1),
          std::tuple("Friday night fishing", "203.0.113.58:7801", 8),
          std::tuple("Grandpa's pond", "[fd12:3456::9]", 0)}) {
        const ConnectionEndpoint endpoint = EndpointParser::parse(address);
        const auto entry = servers.save_or_update_entry(name, endpoint);
        if (players > 0) servers.record_successful_connection(endpoint, 8, "Clover", 1, players);
        // Saving may give no entry, so it is checked before its id is used. Only the server with 3
        // players becomes a favorite.
        if (entry) servers.set_favorite(entry->entry_id, players == 3);
    }
    return servers;
}

void show_pause_menu(Node& scene) {
    auto& menu = dynamic_cast<PauseMenu&>(scene);
    // Members in braces are initialized in the order they are written, so the player is added to
    // the scene first and the trust store last.
    menu.setup({.player = &add_sample_player(scene),
                .fishing_spot = &add_fishing_spot(scene),
                .saves = &scene.add_new<PlayerSaveManager>("Saves"),
                .settings = &scene.add_new<PlayerSettingsManager>("Settings"),
                .session = &scene.add_new<NetworkSession>("Session"),
                .saved_servers = &add_servers(scene),
                .server_trust = &scene.add_new<ServerTrustStore>("Trust")});
    menu.open_menu();
}

// A host with seven guests, whose names are as long and as foreign as they can be.
struct FullHouse : NetworkPlayerListService {
    using NetworkPlayerListService::NetworkPlayerListService;

    // The place in this list ties everything together: get_entries and records both walk it and
    // make the fingerprint from the same index, so a player has the same name and fingerprint in
    // each list. The first is the host. Whoever adds a name must also raise the two counts of 8
    // below.
    static constexpr const char* NAMES[] = {"Rusty",
                                            "Clover",
                                            "WWWWWWWWWWWWWWWWWWWWWWWW",
                                            "רוני מהחוף הצפוני 7",
                                            "صياد السمك الكبير",
                                            "釣り好きのたぬきさんと小さな島の仲間たちの物語だ",
                                            "Moss",
                                            "Pebble"};
    // Makes 64 characters, 58 times the letter a and six hexadecimal digits: index 0 ends in
    // 4a7f21, index 1 in 4baef2. Players differ only in these last digits, which is where the
    // compact suffix has to tell them apart.
    static std::string fingerprint(size_t i) {
        return std::string(58, 'a') + format("%06x", 4882209 + 77777 * i);
    }

    std::vector<PlayerListEntry> get_entries() override {
        std::vector<PlayerListEntry> entries;
        // Single players stand for the special cases: index 0 is both host and local player and
        // can be neither kicked nor banned, 3 is muted, 4 comes with a new identity, and 6 has a
        // ping of -1 instead of a time. The others get 31 ms per place, so the last one has 217.
        for (size_t i = 0; i < std::size(NAMES); ++i)
            entries.push_back(
                {.peer_id = int(i) + 1,
                 .full_fingerprint = fingerprint(i),
                 .compact_fingerprint = NetworkIdentityCrypto::compact_suffix(fingerprint(i)),
                 .display_name = NAMES[i],
                 .is_host = i == 0,
                 .is_local_player = i == 0,
                 .continuity_state = i == 4 ? "New identity using a familiar name" : "Known player",
                 .ping_to_host_ms = i == 6 ? -1 : int(i) * 31,
                 .muted = i == 3,
                 .can_kick = i > 0,
                 .can_ban = i > 0});
        return entries;
    }
    // Relationships and bans come from the same records and differ only in the key that holds the
    // fingerprint.
    std::vector<Dictionary> get_relationships() override { return records("fingerprint"); }
    std::vector<Dictionary> get_bans() override { return records("target_fingerprint"); }
    static std::vector<Dictionary> records(const char* key) {
        std::vector<Dictionary> records;
        // Every second player is blocked, at index 1, 3, 5 and 7. The bans lie 9000000 seconds
        // apart, about 104 days, so that their dates can be told from each other.
        for (size_t i = 0; i < std::size(NAMES); ++i)
            records.push_back({{key, fingerprint(i)},
                               {"last_known_display_name", NAMES[i]},
                               {"blocked", i % 2 == 1},
                               {"banned_unix", int64_t(1788000000 + 9000000 * i)}});
        return records;
    }
    int get_connected_count() const override { return 8; }
    int get_max_players() const override { return 8; }
    // Agrees with get_entries, where the local player is the host.
    bool is_local_host() const override { return true; }
    std::pair<int, int> get_session_artwork_counts() const override { return {2, 348}; }
};

void show_players(Node& scene) {
    auto& page = dynamic_cast<PlayersPage&>(scene);
    // The base class wants these to be constructed, though the answers that FullHouse overrides
    // don't use them.
    const NetworkPlayerListService::Collaborators nobody{
        .session = scene.add_new<NetworkSession>("Session"),
        .relationships = scene.add_new<PlayerRelationshipStore>("Relationships"),
        .host_bans = scene.add_new<HostBanStore>("Bans"),
        .known_players = scene.add_new<KnownPlayerStore>("KnownPlayers"),
        .spawn_service = scene.add_new<PlayerSpawnService>("Avatars")};
    page.setup(scene.add_new<FullHouse>("Players", nobody));
    page.activate();
}

void show_profile(Node& scene) {
    // Joined with Node so that the scene can hold it like any other child; its address is then
    // good beyond the end of this function.
    struct Pace : Node, TypewriterReveal {};
    auto& session = scene.add_new<NetworkSession>("Session");
    auto& preferences = scene.add_new<NetworkProfilePreferences>("Preferences");
    auto& appearance = scene.add_new<PlayerAppearanceStore>("Appearance");
    auto& profiles = scene.add_new<NetworkProfileService>("Profiles", session, preferences, appearance,
                                                          scene.add_new<PlayerSpawnService>("Avatars"));
    auto& page = dynamic_cast<ProfilePage&>(scene);
    page.setup({.profiles = &profiles,
                .experience = add_sample_player(scene).experience,
                .reveal = &scene.add_new<Pace>("Pace"),
                .controllers = &scene.add_new<ControllerMappingManager>("Controllers"),
                .settings = &scene.add_new<PlayerSettingsManager>("Settings")});
    page.activate();
}

void show_join_page(Node& scene) {
    auto& page = dynamic_cast<JoinGamePage&>(scene);
    page.setup({.session = &scene.add_new<NetworkSession>("Session"),
                .saved_servers = &add_servers(scene),
                .server_trust = &scene.add_new<ServerTrustStore>("Trust")});
    // There is no server to join, so each request is answered at once with a failure, which lets
    // that state of the page be seen too. The lambda refers to the page that sends the signal, so
    // it has a page for as long as there is a signal.
    page.join_requested.connect(&page, [&page](const std::string&) {
        page.set_status({"", ConnectionFailure::UNREACHABLE});
    });
    page.open_page("clover.example.net:7777");
}

// Turns the id of a buyer into its content path: main_fishing_shop becomes
// economy/buyers/main_fishing_shop.
std::shared_ptr<const FishBuyerProfile> buyer(const Node& scene, std::string_view id) {
    return scene.instance().content().get<FishBuyerProfile>(format("economy/buyers/%s", id));
}

// Gives back the T that is already there and adds one only if there is none, so that services set
// up on the same node can share a session and a save manager.
template <class T>
T& add_once(Node& scene) {
    T* known = scene.first<T>();
    return known ? *known : scene.add_new<T>({});
}

// Where nobody trades.
template <class Service>
Service& add_shut_service(Node& scene, const Belongings& owned) {
    // Works for a Service whose Collaborators have session, saves and owned in this order; another
    // one doesn't compile.
    return scene.add_new<Service>("Service",
                                  typename Service::Collaborators{.session = add_once<NetworkSession>(scene),
                                                                  .saves = add_once<PlayerSaveManager>(scene),
                                                                  .owned = owned});
}

// With the fullest cooler that there can be.
void set_up_menu(PlayerMenu& menu, Player& player, FishingSpot& spot) {
    constexpr size_t MOST_FISH = 100;
    FishSelector selector;
    selector.begin_roll();
    const auto& species = player.fish_catalog->candidates;
    // Goes on from the catches the player has and walks through the species in turn. With 40
    // species and one catch of each, the next is 40 % 40, the first species again, and the last is
    // 99 % 40, number 19. The loop counts on each add_catch making the inventory longer, and on a
    // catalog that isn't empty.
    while (player.inventory->get_all_catches().size() < MOST_FISH)
        player.inventory->add_catch(
            selector.create_catch(species[player.inventory->get_all_catches().size() % species.size()]));
    spot.set_gameplay_input_enabled(true);
    menu.setup({.player = &player,
                .fishing_spot = &spot,
                .controllers = &menu.add_new<ControllerMappingManager>("Controllers")});
    // The menu gets its own setup first, then its pages one by one, each found by class and name.
    menu.require<CoolerPage>("CoolerPage")
        .setup({.owned = player,
                .sales = &add_shut_service<NetworkSaleService>(menu, player),
                .buyer = buyer(menu, NetworkSaleService::PELICAN_BUYER_ID)});
    menu.require<BagPage>("BagPage").setup(player);
    menu.require<TackleBoxPage>("TackleBoxPage").setup(player);
}

void show_player_menu(Node& scene) {
    auto& menu = dynamic_cast<PlayerMenu&>(scene);
    // Which of the two is added first isn't fixed by the language; neither needs the other.
    set_up_menu(menu, add_sample_player(scene), add_fishing_spot(scene));
    menu.open_menu();
}

void show_shop(Node& scene) {
    // Static because the shop gets only its address, which has to stay good after this function
    // returns.
    static const TypewriterReveal reveal;
    Player& player = add_sample_player(scene);
    FishingSpot& spot = add_fishing_spot(scene);
    // The shop needs a player menu to work with, so a complete one is added below it. Only the
    // shop is opened here.
    auto& menu = scene.add(scene.instance().make_scene<PlayerMenu>("ui/menu/player_menu"));
    set_up_menu(menu, player, spot);
    auto& shop = dynamic_cast<FishingShop&>(scene);
    shop.setup({.player = &player,
                .fishing_spot = &spot,
                .service = &add_shut_service<NetworkShopService>(scene, player),
                .player_menu = &menu,
                .buyer = buyer(scene, NetworkSaleService::MAIN_SHOP_BUYER_ID),
                .reveal = &reveal});
    shop.open_menu();
}

// Pairs the path of a scene with the function that fills it. The function casts to the class of
// just that scene, so a path that moves or changes its class needs its row changed as well.
constexpr std::pair<std::string_view, void (*)(Node&)> SAMPLES[] = {
    {"ui/menu/player_menu", show_player_menu},
    {"ui/shop/fishing_shop", show_shop},
    {"ui/tidewire/tidewire_page", show_tidewire},
    {"ui/logbook/logbook_page", show_logbook},
    {"ui/hud/hotbar", show_hotbar},
    {"ui/hud/fishing_panel", show_fight},
    {"ui/components/cooler_fish_sprite", show_fish},
    {"ui/components/bubble_menu/bubble_confirmation_page", show_question},
    {"ui/join/join_game_page", show_join_page},
    {"ui/pause/pause_menu", show_pause_menu},
    {"ui/players/players_page", show_players},
    {"ui/profile/profile_page", show_profile},
    {"ui/settings/settings_panel", show_settings},
};

} // namespace

// Compares whole paths. The loop doesn't stop at a match, but no path is in the table twice, so at
// most one function runs.
void show_sample(const std::string& path, Node& scene) {
    for (const auto& [shown, show] : SAMPLES)
        if (shown == path) show(scene);
}
