/*
 * Checks the memory of players met before: what it says about a fingerprint and a name, when it
 * writes its file and whom it drops when full. Observing somebody records him and returns his
 * status as it was before, while asking for a status changes nothing. Writes are held back, so a
 * test must let time pass or end the game before another game on the same folder can see what was
 * observed.
 */
#include "game/network/players/KnownPlayerStore.h"

#include "tests/network/StoreGame.h"

namespace {

struct KnownPlayers : StoreGame<KnownPlayerStore> {
    explicit KnownPlayers(const TestFolder& folder) : StoreGame(folder, "known_players") {}
};

TEST(KnownPlayerStore, TellsAFriendFromAStrangerWithHisName) {
    const TestFolder folder;
    const std::string ann = some_fingerprint(1), stranger = some_fingerprint(2), third = some_fingerprint(3);
    {
        // The inner block ends this game before the next one opens the folder, so that what it has
        // observed is in the file by then.
        KnownPlayers game(folder);
        EXPECT_EQ(game.store.identity_status(ann, "Ann"), "New identity");
        // Still new, because the question above left no record.
        EXPECT_EQ(game.store.observe(ann, "Ann"), "New identity");
        // The fingerprint decides, not the name. The new name takes the place of the old one,
        // which the checks below rely on.
        EXPECT_EQ(game.store.observe(ann, "Änne"), "Known player");
    }
    KnownPlayers game(folder);
    EXPECT_EQ(game.store.identity_status(stranger, "ÄNNE"), "New identity using a familiar name");
    // The name holds a zero-width space and a word joiner, which can't be seen on screen and so
    // must not make it look like a different name.
    EXPECT_EQ(game.store.identity_status(stranger, "Än\u200Bne\u2060"), "New identity using a familiar name");
    EXPECT_EQ(game.store.observe(stranger, "Ann"), "New identity");         // nobody is called that any more
    EXPECT_EQ(game.store.newcomer_status(stranger, "Ann"), "New identity"); // but himself

    // Refused are an empty name, one of 25 characters, one with a tab inside, and a fingerprint of
    // the right length with a capital letter in it.
    for (const auto& [fingerprint, name] :
         {std::pair(third, std::string()), std::pair(third, std::string(25, 'x')),
          std::pair(third, std::string("a\tb")), std::pair("A" + third.substr(1), std::string("Bo"))}) {
        EXPECT_EQ(game.store.observe(fingerprint, name), "") << name;
        EXPECT_TRUE(game.store.get_record(fingerprint).empty()) << name;
    }
}

// A host may let any number of people come and go.
TEST(KnownPlayerStore, WritesAtMostOnceASecondAndAtTheEnd) {
    const TestFolder folder;
    {
        KnownPlayers game(folder);
        int writes = 0;
        std::string before = game.read(game.path);
        // 300 steps of 0.01 make three seconds, so about three writes are due although every step
        // brings a new player.
        for (int i = 0; i < 300; ++i) {
            game.store.observe(some_fingerprint(i), "Ann");
            game.step(0.01);
            // The exchange returns the old contents and leaves the new ones in before. The right
            // side is a reference to it, so old is compared with new.
            writes += std::exchange(before, game.read(game.path)) != before;
        }
        EXPECT_NEAR(writes, 3, 1);
    }
    // The last player came 0.01 seconds before the game ended, so he may well be saved only by the
    // write at the end.
    EXPECT_FALSE(KnownPlayers(folder).store.get_record(some_fingerprint(299)).empty());
}

TEST(KnownPlayerStore, TellsOnceThatItsFileWasChangedElsewhere) {
    const TestFolder folder;
    KnownPlayers game(folder);
    game.store.observe(some_fingerprint(0), "Ann");
    // The store has already read its file, so this counts as a change from outside. In the next
    // test the same call comes before the first use and is simply what the store reads.
    game.write(Dictionary{{"format_version", 1}, {"records", List{}}});
    for (int friends = 1; friends < 5; ++friends) {
        game.store.observe(some_fingerprint(friends), "Ann");
        // Two seconds are more than the wait between writes, so each of the four rounds could
        // raise a conflict of its own.
        game.run(2);
    }
    EXPECT_EQ(game.conflicts.size(), 1u);
}

TEST(KnownPlayerStore, ForgetsWhomItHasNotSeenForLongest) {
    const TestFolder folder;
    KnownPlayers game(folder);
    List records;
    // Player 0 was seen last at 1000 and player 499 at 501, but player 77 at 5, so neither the
    // first nor the last in the file is the oldest.
    for (int i = 0; i < 500; ++i)
        records.push_back(Dictionary{{"fingerprint", some_fingerprint(i)},
                                     {"last_known_display_name", "Bo"},
                                     {"last_seen_unix", i == 77 ? 5 : 1000 - i},
                                     {"note", "kept"}});
    game.write(Dictionary{{"format_version", 1}, {"records", records}});
    game.store.observe(some_fingerprint(500), "Ann");
    game.store.observe(some_fingerprint(499), "Ann"); // would have been the next
    // Player 500 pushes out 77. Since 499 has just been seen again, 501 pushes out 498, seen at
    // 502.
    game.store.observe(some_fingerprint(501), "Ann");
    // This game is still running, so the write that comes with time has to happen before the next
    // game reads the file.
    game.run(1.1);

    KnownPlayers next(folder);
    const auto is_known = [&](int number) {
        return !next.store.get_record(some_fingerprint(number)).empty();
    };
    EXPECT_FALSE(is_known(77) || is_known(498));
    EXPECT_TRUE(is_known(0) && is_known(497) && is_known(499) && is_known(500) && is_known(501));
    // Seeing 499 again updates his record without losing a field that the store doesn't know.
    EXPECT_EQ(next.store.get_record(some_fingerprint(499))["note"], "kept");
}

} // namespace
