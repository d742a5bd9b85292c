/*
 * Checks the rules for two handshake greetings without a session or socket. A sound greeting is
 * built with the protocol's own make function, then one field at a time is spoiled. The identity
 * hello gets a plain yes or no, the client hello a message, which is empty if nothing is wrong.
 * Two further tests pin down the list of profile fields to be signed and the clean-up of
 * capability lists.
 */
#include "game/network/session/NetworkProtocol.h"

#include <gtest/gtest.h>

namespace {

using Protocol = NetworkProtocol;

// Sound values. Bad ones below differ from them by one character in length (63 or 33 zeros) or
// only in case (64 capitals).
const std::string FINGERPRINT(64, 'a'), NONCE(64, '0'), ATTEMPT(32, '0');

// The record comes by value, so a case spoils its own copy and hello is still sound for the next
// one.
Dictionary with(Dictionary record, std::string_view key, Value value) {
    record.set(key, std::move(value));
    return record;
}

TEST(NetworkProtocol, TakesOnlyAWellFormedIdentityHello) {
    const Dictionary hello = Protocol::make_identity_hello("key", FINGERPRINT, NONCE, ATTEMPT);
    EXPECT_TRUE(Protocol::validate_identity_hello(hello));
    EXPECT_TRUE(Protocol::validate_identity_hello(with(hello, "protocol_version", 4))) // judged by the host
        << "another version must be understood, or it could not be told so";
    const std::pair<const char*, Value> wrong[] = {
        {"protocol_version", 3.0},
        {"public_key", std::string(8193, 'x')},
        {"fingerprint", std::string(64, 'A')},
        {"client_nonce", std::string(63, '0')},
        {"attempt_id", std::string(33, '0')},
        {"capability_flags", Dictionary()},
    };
    for (const auto& [key, value] : wrong) {
        EXPECT_FALSE(Protocol::validate_identity_hello(with(hello, key, value))) << key;
        // A missing field must fail as a wrong one does. It is erased from a fresh copy, or later
        // keys would fail because of earlier ones.
        Dictionary incomplete = hello;
        incomplete.erase(key);
        EXPECT_FALSE(Protocol::validate_identity_hello(incomplete)) << key;
    }
    EXPECT_FALSE(Protocol::validate_identity_hello(List{}));
}

TEST(NetworkProtocol, SaysWhatIsWrongWithAClientHello) {
    const Dictionary hello = Protocol::make_client_hello("profile", "Ann", NONCE, {}, FINGERPRINT, {1, 2});
    const auto list = [](size_t count, size_t length) { return List(count, std::string(length, 'x')); };
    // Long values that still pass. The name has 24 letters but 48 bytes in UTF-8, so its limit
    // counts letters; 25 plain ones are refused below.
    const std::pair<const char*, Value> sound[] = {{"capability_flags", list(32, 64)},
                                                   {"client_nonce", std::string(96, 'x')},
                                                   {"display_name", "ÄÖÜÄÖÜÄÖÜÄÖÜÄÖÜÄÖÜÄÖÜÄÖÜ"}};
    for (const auto& [key, value] : sound)
        EXPECT_EQ(Protocol::validate_client_hello(with(hello, key, value)), "") << key;

    struct Case {
        const char* key;
        Value value;
        const char* message;
    };
    // A wrong type gets the message of its field, a string of the wrong length the common one
    // about limits: nonce 0 is "invalid", but 97 characters are "outside allowed limits".
    // Capabilities have one message for both.
    for (const Case& each : std::initializer_list<Case>{
             {"protocol_version", 3.0, "Protocol version is invalid."},
             {"game_build", 1, "Game build is invalid."},
             {"local_profile_id", nullptr, "Profile ID is invalid."},
             {"display_name", Bytes{65}, "Display name is invalid."},
             {"client_nonce", 0, "Client nonce is invalid."},
             {"capability_flags", list(33, 1), "Capabilities are invalid."},
             {"capability_flags", list(1, 65), "Capabilities are invalid."},
             {"capability_flags", list(1, 0), "Capabilities are invalid."},
             {"capability_flags", List{1}, "Capabilities are invalid."},
             {"cosmetic_snapshot", List{}, "Cosmetic snapshot is invalid."},
             {"identity_fingerprint", std::string(64, 'A'), "Profile identity proof is invalid."},
             {"identity_signature", "text", "Profile identity proof is invalid."},
             {"local_profile_id", "", "Handshake strings are outside allowed limits."},
             {"display_name", std::string(25, 'x'), "Handshake strings are outside allowed limits."},
             {"client_nonce", std::string(97, 'x'), "Handshake strings are outside allowed limits."},
         })
        EXPECT_EQ(Protocol::validate_client_hello(with(hello, each.key, each.value)), each.message)
            << each.key;

    // Two fields are gone, but the message names only one of them.
    Dictionary incomplete = hello;
    incomplete.erase("identity_signature");
    incomplete.erase("display_name");
    EXPECT_EQ(Protocol::validate_client_hello(incomplete), "Handshake is missing display_name.");
    EXPECT_EQ(Protocol::validate_client_hello(7), "Handshake payload is not a dictionary.");
}

// Both ends must sign the same, whatever the look says.
TEST(NetworkProtocol, SignsTheProfileInOneOrder) {
    const auto fields_of = [](const Dictionary& look) {
        return Protocol::client_profile_fields(
            Protocol::make_client_hello("profile", "Ann", "nonce", look, "print"));
    };
    // The order within the look doesn't count, and parts it lacks keep their place as empty
    // strings. The scale becomes a whole percentage in coarser steps: 1.27 gives 125, not 127.
    EXPECT_EQ(fields_of({{"tail", "long"}, {"species", "cat"}, {"scale", 1.27}, {"mouth", "three"}}),
              (List{"nonce", "print", "profile", "Ann", "cat", 125, "", "", "", "", "three", "long"}));
    const std::pair<Value, int> scales[] = {{nullptr, 100}, {2.0, 150}, {"1.2", 100}, {0, 50}};
    // Place 5 holds the scale. 2.0 is cut to 150 and 0 raised to 50; what isn't a number counts as
    // 100, even the text "1.2".
    for (const auto& [scale, percent] : scales)
        EXPECT_EQ(fields_of({{"scale", scale}})[5], percent) << percent;
}

TEST(NetworkProtocol, KeepsOnlyUsefulCapabilities) {
    // The first "b" stays in front of "a", so nothing is sorted; the second is dropped, as are the
    // number, the empty string and the one of 65 characters.
    EXPECT_EQ(Protocol::sanitized_capabilities(List{"b", "a", 3, "", std::string(65, 'x'), "b"}),
              (std::vector<std::string>{"b", "a"}));
    EXPECT_TRUE(Protocol::sanitized_capabilities("a").empty());
}

} // namespace
