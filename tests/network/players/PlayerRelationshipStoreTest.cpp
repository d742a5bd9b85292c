/*
 * Checks that mutes and blocks are kept on disk and survive a restart. Relationships opens a store
 * on a folder; a second one on the same folder stands for the next start of the game, so state()
 * read there shows what was really written. The count of changes must rise only with a change that
 * was saved.
 */
#include "game/network/players/PlayerRelationshipStore.h"

#include "tests/network/StoreGame.h"

namespace {

struct Relationships : StoreGame<PlayerRelationshipStore> {
    explicit Relationships(const TestFolder& folder) : StoreGame(folder, "player_relationships") {
        store.relationship_changed.connect([this](const std::string&) { ++changes; });
    }
    std::string state(const std::string& fingerprint) {
        return std::string(store.is_muted(fingerprint) ? "muted " : "") +
               (store.is_blocked(fingerprint) ? "blocked" : "");
    }
    int changes = 0;
};

TEST(PlayerRelationshipStore, WhoIsBlockedIsMutedToo) {
    const TestFolder folder;
    const std::string ann = some_fingerprint(1);
    struct Step {
        bool blocks, value;
        const char* state;
    };
    // Each step builds on the file that the one before left. Unmuting somebody who is blocked
    // succeeds, yet he still counts as muted; after the unblock his record is gone.
    for (const Step& step : {Step{false, true, "muted "}, Step{true, true, "muted blocked"},
                             Step{false, false, "muted blocked"}, Step{true, false, ""}}) {
        Relationships game(folder);
        EXPECT_TRUE(step.blocks ? game.store.set_blocked(ann, "Ann", step.value)
                                : game.store.set_muted(ann, "Ann", step.value));
        EXPECT_EQ(game.changes, 1);
        EXPECT_EQ(game.state(ann), step.state);
        EXPECT_EQ(Relationships(folder).state(ann), step.state);
        EXPECT_EQ(game.store.get_records().size(), *step.state ? 1u : 0u);
    }
    Relationships game(folder);
    EXPECT_FALSE(game.store.set_muted(ann, "An\tn", true));
    // One character short, so this is no fingerprint.
    EXPECT_FALSE(game.store.set_muted(ann.substr(1), "Ann", true));
    EXPECT_EQ(game.changes, 0);
}

TEST(PlayerRelationshipStore, AChangeIsKeptWholeOrNotAtAll) {
    const TestFolder folder;
    Relationships game(folder);
    List records{Dictionary{{"fingerprint", some_fingerprint(0)}, {"muted", false}, {"blocked", true}},
                 Dictionary{{"fingerprint", some_fingerprint(1)}, {"muted", false}, {"blocked", false}}};
    for (int i = 2; i < 600; ++i)
        records.push_back(
            Dictionary{{"fingerprint", some_fingerprint(i)}, {"muted", true}, {"updated_unix", 7}});
    game.write(Dictionary{{"format_version", 1}, {"records", records}});
    EXPECT_EQ(game.state(some_fingerprint(0)), "muted blocked");
    // Of 600 records the one that neither mutes nor blocks is dropped, which leaves 599.
    EXPECT_EQ(game.store.get_records().size(), 599u);

    game.files().fails = [](Files::Step step, const Files::Path&) { return step == Files::Step::WRITE; };
    EXPECT_FALSE(game.store.set_blocked(some_fingerprint(300), "Ann", true));
    game.files().fails = nullptr;
    EXPECT_EQ(game.changes, 0);
    // The failed write leaves the old state in memory too.
    EXPECT_EQ(game.state(some_fingerprint(300)), "muted ");
    EXPECT_EQ(game.store.get_records().size(), 599u);

    EXPECT_TRUE(game.store.set_muted(some_fingerprint(600), "Ann", true));
    EXPECT_EQ(Relationships(folder).store.get_records().size(), 500u);
    // Saving keeps 500 of now 600 records. Record 0, which has no time, and records 2 to 100 make
    // up the 100 that go, so 101 is the first to stay.
    EXPECT_EQ(game.state(some_fingerprint(100)), "");
    EXPECT_EQ(game.state(some_fingerprint(101)), "muted ");
}

} // namespace
