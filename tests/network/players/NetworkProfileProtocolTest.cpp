/*
 * Checks how a profile change is read from a Value and which fields its author signs. One complete
 * request serves as the pattern: the first test spoils one key at a time and expects the whole to
 * be refused. The second pins the content and order of the signed list, since a signature fits
 * only when both ends build the same list.
 */
#include "game/network/players/NetworkProfileProtocol.h"

#include "game/network/identity/NetworkIdentityCrypto.h"
#include "tests/TestContent.h"

namespace {

using NetworkProfileProtocol::ProfileChange;

// Each entry is valid here, so a changed copy can be refused only for the entry that was changed.
Dictionary request() {
    return {{"request_id", "request"},     {"session_id", "game"},
            {"display_name", "Ann"},       {"appearance", Dictionary{{"scale", 1.25}}},
            {"use_anyway", true},          {"sender_fingerprint", std::string(64, 'a')},
            {"sender_signature", Bytes{1}}};
}

TEST(NetworkProfileProtocol, TakesOnlyWellFormedRequests) {
    const auto is_valid = [](const Value& request) {
        return Entries<ProfileChange>::read(request).has_value();
    };
    EXPECT_TRUE(is_valid(request()));
    struct Case {
        const char* key;
        std::vector<Value> wrong;
    };
    for (const Case& c : {Case{"request_id", {"", std::string(65, 'x'), 5}}, Case{"session_id", {5}},
                          Case{"display_name", {"", std::string(25, 'x'), "a\x7f", Bytes{65}}},
                          Case{"appearance", {"cat"}}, Case{"use_anyway", {1, "true"}},
                          Case{"sender_fingerprint", {std::string(64, 'A'), std::string(63, 'a')}},
                          Case{"sender_signature", {"signature", List{1}}}}) {
        std::vector<Value> wrong = c.wrong;
        // An empty Value joins each list, so a key that holds nothing is refused like a wrong one.
        wrong.emplace_back();
        for (const Value& value : wrong) {
            Dictionary changed = request();
            changed.set(c.key, value);
            EXPECT_FALSE(is_valid(changed)) << c.key;
        }
    }
    Dictionary longest = request();
    // 64 characters still pass, where 65 were refused above.
    longest.set("request_id", std::string(64, 'x'));
    EXPECT_TRUE(is_valid(longest));
    EXPECT_FALSE(is_valid(List{}));
}

// Others check the same fields in the same order, whatever version of the game they have.
TEST(NetworkProfileProtocol, SignsTheSameFieldsForEver) {
    Dictionary signed_request = request();
    signed_request.set("appearance", Dictionary{{"species", "a"},
                                                {"scale", 1.25},
                                                {"fur_pattern", "b"},
                                                {"ears", "c"},
                                                {"eyes", "d"},
                                                {"nose", "e"},
                                                {"mouth", "f"},
                                                {"tail", "g"}});
    // The scale of 1.25 is signed as the whole number 125, and use_anyway comes last.
    EXPECT_EQ(
        Entries<ProfileChange>::read(signed_request)->signed_fields(),
        (List{"game", "request", std::string(64, 'a'), "Ann", "a", 125, "b", "c", "d", "e", "f", "g", true}));
    // A missing look still fills its places, with empty texts and a scale of 100, so the list
    // keeps its 13 entries.
    EXPECT_EQ(ProfileChange().signed_fields(),
              (List{"", "", "", "", "", 100, "", "", "", "", "", "", false}));
}

} // namespace
