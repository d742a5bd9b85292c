/*
 * Checks the player's own profile file: which names are accepted, that the profile stays the same
 * from one start to the next, and what becomes of a file that can't be read as a profile. A
 * profile is loaded or created first and changed afterwards, and each change is saved at once or
 * refused as a whole. No outcome may destroy a file that was there before.
 */
#include "game/network/players/NetworkProfilePreferences.h"

#include "tests/network/StoreGame.h"

namespace {

struct Profile : StoreGame<NetworkProfilePreferences> {
    explicit Profile(const TestFolder& folder) : StoreGame(folder, "network_profile") {}
};

// The fraction in the time is deliberate: it is read as 12, which the last test uses to tell
// whether the file was taken over.
const Dictionary SOUND{{"format_version", 1.0}, {"profile_id", "mine"},       {"display_name", "Ann"},
                       {"voice_id", "deep"},    {"speech_speed_id", "quick"}, {"created_at_unix", 12.7}};

// Differs from the sound file in one key, so a case that fails points to that key alone.
Dictionary changed(const char* key, const Value& value) {
    Dictionary file = SOUND;
    file.set(key, value);
    return file;
}

TEST(NetworkProfilePreferences, KnowsANameWhenItSeesOne) {
    using namespace std::string_literals;
    for (const std::string& name : {"Ann"s, "  Ann\n"s, std::string(24, 'x'), "Жанна 🐟"s, "a b"s})
        EXPECT_TRUE(NetworkProfilePreferences::is_valid_display_name(name)) << name;
    // Space at the ends is cut off, so a name of nothing else is empty. A tab inside, a delete
    // character and a byte that isn't UTF-8 are refused, as are 25 characters where 24 pass.
    for (const std::string& name : {""s, " \t\n"s, std::string(25, 'x'), "a\tb"s, "a\x7f"s, "a\xff"s})
        EXPECT_FALSE(NetworkProfilePreferences::is_valid_display_name(name)) << name;
}

TEST(NetworkProfilePreferences, StaysTheSamePersonFromOneStartToTheNext) {
    const TestFolder folder;
    Profile game(folder);
    ASSERT_TRUE(game.store.load_or_create());
    EXPECT_EQ(game.store.profile_id.size(), 32u);
    EXPECT_EQ(game.store.display_name, "Player");
    EXPECT_TRUE(game.store.set_profile_identity(" Ann ", "deep", "quick"));
    // One bad part refuses the whole change: Bo must not be stored along with the valid speed, as
    // the next game's reading shows.
    EXPECT_FALSE(game.store.set_profile_identity("Bo", "loud", "quick"));
    EXPECT_FALSE(game.store.set_profile_identity("Bo", "deep", "never"));
    EXPECT_FALSE(game.store.set_display_name(" "));

    Profile next(folder);
    ASSERT_TRUE(next.store.load_or_create());
    EXPECT_EQ(next.store.profile_id, game.store.profile_id);
    EXPECT_EQ(next.store.display_name + next.store.voice_id + next.store.speech_speed_id, "Anndeepquick");
    ASSERT_TRUE(next.store.set_display_name("Bo"));
    EXPECT_FALSE(game.store.set_display_name("Cy")); // the file is no longer as this game knows it
    // The name that couldn't be saved isn't kept in memory either.
    EXPECT_EQ(game.store.display_name, "Ann");
    EXPECT_EQ(game.conflicts.size(), 1u);
}

TEST(NetworkProfilePreferences, KeepsAFileThatItCannotUse) {
    // USED takes the file as it is, MOVED_ASIDE renames it and starts a fresh profile, and REFUSED
    // leaves it alone and fails to load.
    enum Outcome { USED, MOVED_ASIDE, REFUSED };
    struct Case {
        const char* what;
        Value file;
        Outcome outcome;
        std::string voice = "deep";
    };
    // A missing or unknown voice only falls back to "natural", while a bad name, id or time costs
    // the whole file its use. A newer format is refused instead of moved.
    for (const Case& c :
         {Case{"sound", SOUND, USED}, Case{"without a voice", changed("voice_id", nullptr), USED, "natural"},
          Case{"with an unknown voice", changed("voice_id", "loud"), USED, "natural"},
          Case{"newer", changed("format_version", 2), REFUSED},
          Case{"older", changed("format_version", 0), MOVED_ASIDE},
          Case{"without a name", changed("display_name", ""), MOVED_ASIDE},
          Case{"with a long id", changed("profile_id", std::string(97, 'x')), MOVED_ASIDE},
          Case{"with a time in words", changed("created_at_unix", "now"), MOVED_ASIDE},
          Case{"a list", List{1}, MOVED_ASIDE}}) {
        const TestFolder folder;
        Profile game(folder);
        // The time becomes part of the name of the file moved aside, so it has to be fixed.
        game.instance.clock().set_unix_seconds(1000);
        game.write(c.file);
        const std::string before = game.read(game.path);
        EXPECT_EQ(game.store.load_or_create(), c.outcome != REFUSED) << c.what;
        EXPECT_EQ(game.store.get_problem().empty(), c.outcome != REFUSED) << c.what;
        const std::string kept = c.outcome == MOVED_ASIDE ? game.data_root.root_path() +
                                                                "/player/network_profile.corrupt.1000.json"
                                                          : game.path;
        // The old contents must survive unchanged in every case, under the new name or the old.
        EXPECT_EQ(game.read(kept), before) << c.what;
        EXPECT_EQ(game.store.profile_id == "mine", c.outcome == USED) << c.what;
        EXPECT_EQ(game.store.voice_id, c.outcome == USED ? c.voice : "natural") << c.what;
        EXPECT_EQ(game.store.created_at_unix == 12, c.outcome == USED) << c.what;
        // After a refusal nothing can be saved, which keeps the newer file from being overwritten.
        // A fresh profile can be changed like any other.
        EXPECT_EQ(game.store.set_display_name("Bo"), c.outcome != REFUSED) << c.what;
    }
}

} // namespace
