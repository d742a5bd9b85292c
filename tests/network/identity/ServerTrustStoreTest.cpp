/*
 * Checks that a store of server fingerprints keeps one pin for an address and port, that the pin
 * outlives the game, and that a first visit, a match and a changed key are told apart. Each Pins
 * opens the store on the same folder with its own time, so a later one reads what an earlier one
 * has saved.
 */
#include "game/network/identity/ServerTrustStore.h"

#include "game/network/session/EndpointParser.h"
#include "tests/network/StoreGame.h"

namespace {

using Verification = ServerTrustStore::Verification;

struct Pins : StoreGame<ServerTrustStore> {
    explicit Pins(const TestFolder& folder, int64_t now) : StoreGame(folder, "server_trust") {
        instance.clock().set_unix_seconds(now);
    }
    Verification verify(const char* address, const std::string& fingerprint) {
        return store.verify(EndpointParser::parse(address), fingerprint);
    }
};

TEST(ServerTrustStore, NoticesAnotherHostAtAKnownAddress) {
    const TestFolder folder;
    const std::string key = some_fingerprint(1), other_key = some_fingerprint(2);
    const ConnectionEndpoint local = EndpointParser::parse("127.0.0.1"),
                             six = EndpointParser::parse("[::1]:7777");
    {
        // Gone at the end of this block, so what the next Pins knows must come from the disk.
        Pins game(folder, 100);
        EXPECT_EQ(game.verify("127.0.0.1", key), Verification::FIRST_SEEN);
        game.store.touch(local);
        // Touching an address that was not trusted pins nothing.
        EXPECT_FALSE(game.files().exists(game.path));
        EXPECT_TRUE(game.store.trust(local, key, std::string(100, 'k')));
        EXPECT_TRUE(game.store.trust(six, key));
        EXPECT_FALSE(game.store.trust(local, "A" + key.substr(1)));
        EXPECT_FALSE(game.store.trust({}, key));
    }
    Pins game(folder, 200);
    // Without a port, 7777 is meant.
    EXPECT_EQ(game.verify("127.0.0.1:7777", key), Verification::MATCH);
    EXPECT_EQ(game.verify("127.0.0.1:7778", key), Verification::FIRST_SEEN);
    EXPECT_EQ(game.verify("127.0.0.1", other_key), Verification::CHANGED);
    EXPECT_EQ(game.store.verify({}, key), Verification::CHANGED);
    EXPECT_EQ(game.store.get_record(six)["normalized_host"], "::1");
    EXPECT_EQ(game.store.get_record(local)["last_observed_server_name"], std::string(80, 'k'));

    EXPECT_TRUE(game.store.trust(local, other_key));
    // The new key keeps the old first_seen_unix of 100.
    const Dictionary pin = Pins(folder, 300).store.get_record(local);
    EXPECT_EQ(pin["fingerprint"], other_key);
    EXPECT_EQ(pin["first_seen_unix"], 100);
    EXPECT_EQ(pin["last_seen_unix"], 200);
}

} // namespace
