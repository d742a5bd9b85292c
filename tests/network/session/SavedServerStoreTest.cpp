/*
 * Checks the list of saved servers in memory, in its change signal and in its file. Servers wraps
 * a store over a test folder, and another Servers over the same folder reads what the first has
 * written, which shows that a change reached the file. Besides names and addresses, the tests go
 * through failed writes, the record of earlier joins and damaged files.
 */
#include "game/network/session/SavedServerStore.h"

#include "game/network/session/EndpointParser.h"
#include "tests/network/StoreGame.h"

namespace {

struct Servers : StoreGame<SavedServerStore> {
    explicit Servers(const TestFolder& folder) : StoreGame(folder, "saved_servers") {
        store.data_changed.connect([this] { ++changes; });
    }
    std::optional<SavedServerEntry> save(const std::string& name, const std::string& address,
                                         const std::string& id = {}) {
        return store.save_or_update_entry(name, EndpointParser::parse(address), id);
    }
    // Joins the names in the order of the list, so that one comparison checks both; the last name
    // has its comma too.
    std::string names() {
        std::string names;
        for (const SavedServerEntry& entry : store.get_saved_entries()) names += entry.display_name + ", ";
        return names;
    }
    int changes = 0;
};

// The host serves as the id as well, so entries for different hosts never share one. The port is a
// Value so that a test can write one of the wrong kind.
Dictionary stored(const std::string& host, const Value& port, const std::string& name = "Pond") {
    return {{"entry_id", host}, {"host", host}, {"port", port}, {"display_name", name}};
}

TEST(SavedServerStore, KeepsEachAddressOnceUnderAnyName) {
    const TestFolder folder;
    Servers game(folder);
    const auto pond = game.save("  server 10 ", "Pond.example");
    ASSERT_TRUE(pond);
    EXPECT_EQ(pond->display_name, "server 10");
    // Capitals are lowered and the missing port becomes 7777, which is why the same address with
    // its port written out is refused below.
    EXPECT_EQ(pond->normalized_endpoint, "pond.example:7777");
    EXPECT_FALSE(game.save("Another", "pond.example:7777"));
    // A name of nothing but spaces and one of 81 characters are refused, not mended.
    for (const std::string& name : {std::string("  "), std::string(81, 'x')})
        EXPECT_FALSE(game.save(name, "other.example")) << name;
    EXPECT_FALSE(game.save("Nowhere", "[::"));
    // An unknown id doesn't prevent saving: the entry is new and gets an id of its own.
    const auto lake = game.save("Server 9", "[::1]", "an id that nobody has");
    ASSERT_TRUE(lake);
    EXPECT_NE(lake->entry_id, "an id that nobody has");
    // An update may not take an address that another entry holds, here that of the pond.
    EXPECT_FALSE(game.save("Server 9", "pond.example", lake->entry_id));
    EXPECT_TRUE(game.save("Lake", "[::1]", lake->entry_id));
    EXPECT_TRUE(game.save("Server 9", "[::1]:7778", lake->entry_id));
    EXPECT_EQ(game.names(), "Server 9, server 10, ");
    EXPECT_TRUE(game.store.set_favorite(pond->entry_id, true));
    // The favorite moves to the front, ahead of the name that came first before.
    EXPECT_EQ(Servers(folder).names(), "server 10, Server 9, ");
    EXPECT_EQ(Servers(folder).store.get_saved_entries()[1].get_endpoint().normalized_display, "[::1]:7778");
    EXPECT_TRUE(game.store.remove_saved_entry(lake->entry_id));
    EXPECT_FALSE(game.store.remove_saved_entry(lake->entry_id));
    // Two new entries, two updates, one favorite and one removal make 6; the refused calls add
    // nothing.
    EXPECT_EQ(game.changes, 6);

    // While writing fails, the list in memory must stay as it was. The pond is therefore still a
    // favorite below, and [::1] can be saved afterwards, which a leftover of the failed attempt
    // would prevent as a duplicate.
    game.files().fails = [](Files::Step step, const Files::Path&) { return step == Files::Step::WRITE; };
    EXPECT_FALSE(game.save("Lake", "[::1]"));
    EXPECT_FALSE(game.store.set_favorite(pond->entry_id, false));
    EXPECT_FALSE(game.store.remove_saved_entry(pond->entry_id));
    game.files().fails = nullptr; // there is room again
    EXPECT_TRUE(game.store.get_saved_entries().at(0).favorite);
    EXPECT_TRUE(game.save("Lake", "[::1]"));
}

TEST(SavedServerStore, RemembersHowJoiningWent) {
    const TestFolder folder;
    Servers game(folder);
    const ConnectionEndpoint pond = EndpointParser::parse("pond.example");
    ASSERT_TRUE(game.save("Pond", "pond.example"));
    EXPECT_TRUE(game.store.record_connection_failure(pond, std::string(60, 'E')));
    // Of the 60 characters 48 are kept.
    EXPECT_EQ(game.store.find_saved_by_endpoint(pond)->last_result_code, std::string(48, 'E'));
    const int changes = game.changes;
    // An address that isn't saved has no entry to change, so the call succeeds without a signal.
    EXPECT_TRUE(game.store.record_connection_failure(EndpointParser::parse("elsewhere"), "TIMEOUT"));
    EXPECT_EQ(game.changes, changes);

    for (int i = 0; i < 21; ++i) {
        game.instance.clock().set_unix_seconds(1000 + i);
        const std::string address = i == 5 ? "pond.example" : format("10.0.0.%d", i);
        EXPECT_TRUE(game.store.record_successful_connection(EndpointParser::parse(address), 8,
                                                            i == 5 ? std::string(1000, 'n') : "", -3, 2));
    }
    Servers next(folder);
    const std::vector<SavedServerEntry> recent = next.store.get_recent_entries();
    ASSERT_EQ(recent.size(), 20u);
    EXPECT_EQ(recent.front().display_name, "10.0.0.20:7777");
    EXPECT_EQ(recent.back().normalized_endpoint, "10.0.0.1:7777");
    const SavedServerEntry saved = *next.store.find_saved_by_endpoint(pond);
    // The name that the player chose outlives the one the server gave, which is kept beside it and
    // cut to 80 characters.
    EXPECT_EQ(saved.display_name, "Pond");
    EXPECT_EQ(saved.last_result_code, "SUCCESS");
    EXPECT_EQ(saved.last_success_at_unix, 1005);
    EXPECT_EQ(saved.last_observed_server_name.size(), 80u);
    EXPECT_EQ(saved.last_observed_protocol_version, 0);
    EXPECT_EQ(saved.last_observed_player_count, 2);
}

// Whatever the file is like, the rest of it is used, the player is told once, and nothing of it is lost.
TEST(SavedServerStore, MakesTheBestOfADamagedFile) {
    const std::string one = Json::write(Dictionary{{"format_version", 1}, {"entries", List{stored("a", 1)}}});
    List many;
    for (int i = 0; i < 150; ++i) many.push_back(stored(format("h%d", i), 7));
    struct Case {
        const char* what;
        // Without a value the file isn't there at all, which is different from an empty one.
        std::optional<std::string> file, backup;
        size_t entries;
        const char* warning;
        bool can_save;
    };
    const char *skipped = "Some malformed server entries were skipped.",
               *unreadable = "Saved servers could not be read. Direct connection is still available.";
    const auto with_entries = [](const Value& entries) {
        return Json::write(Dictionary{{"format_version", 1}, {"saved_entries", entries}});
    };
    // A backup helps both when the file is missing and when it can't be read. Single bad entries
    // cost only themselves, and "A" with port 1 and "a" with 1.0 are one address. Of 150 entries
    // 100 are shown, and saving is refused because it would lose the other 50.
    for (const Case& c :
         {Case{"no file", {}, {}, 0, "", true}, Case{"an old name for the list", one, {}, 1, "", true},
          Case{"a crash", {}, one, 1, "Recovered saved servers after an interrupted write.", true},
          Case{"damage", "{", one, 1, "Recovered saved servers from the local backup.", true},
          Case{"damage twice", "{", "{", 0, unreadable, false},
          Case{"nothing in it", "{}", {}, 0, unreadable, false},
          Case{"a newer game",
               R"({"format_version": 2})",
               {},
               0,
               "Saved servers use a newer format. Direct connection is still available.",
               false},
          Case{"no list", with_entries(5), {}, 0, "Some saved-server data was unavailable.", true},
          Case{"no port", with_entries(List{stored("a", nullptr), stored("b", 2)}), {}, 1, skipped, true},
          Case{"no name", with_entries(List{stored("a", 1, " "), 5}), {}, 0, skipped, true},
          Case{"one twice", with_entries(List{stored("A", 1), stored("a", 1.0)}), {}, 1, "", true},
          Case{"too many", with_entries(many), {}, 100, "", false}}) {
        const TestFolder folder;
        Servers game(folder);
        // The store already exists here, and still finds this text: it doesn't read its file
        // before it is first asked.
        if (c.file) game.files().write(game.path, *c.file);
        if (c.backup) game.files().write(Files::backup_of(game.path), *c.backup);
        EXPECT_EQ(game.store.get_saved_entries().size(), c.entries) << c.what;
        EXPECT_EQ(game.store.get_recovery_warning(), c.warning) << c.what;
        EXPECT_EQ(game.save("New", "new.example").has_value(), c.can_save) << c.what;
        if (c.can_save) {
            EXPECT_EQ(Servers(folder).store.get_saved_entries().size(), c.entries + 1) << c.what;
        } else {
            // Where saving is refused, the file must be left exactly as it was found.
            EXPECT_EQ(game.read(game.path), c.file) << c.what;
        }
    }
}

} // namespace
