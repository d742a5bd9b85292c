/*
 * Checks the two records with which a player introduces himself, IdentityHello and ClientHello:
 * what is read from a Dictionary, what is refused and what is signed. A valid record is written
 * out first and then read again with one entry changed, so each refusal has one cause. The signed
 * list must not depend on how the look was put together, as both ends build it on their own.
 */
#include "game/network/session/Hellos.h"

#include <gtest/gtest.h>

namespace {

const std::string FINGERPRINT(64, 'a'), NONCE(64, '0'), ATTEMPT(32, '0');

// Works on its own copy, so the valid record can be used again for the next case.
Dictionary with(Dictionary record, std::string_view key, Value value) {
    record.set(key, std::move(value));
    return record;
}

// Whether a record is understood, also with one entry changed or without it.
template <class Hello>
void expect_refusals(const Dictionary& hello, std::initializer_list<std::pair<const char*, Value>> wrong) {
    // Without this check the refusals below would prove nothing, for the record might be wrong
    // from the start.
    EXPECT_TRUE(Entries<Hello>::read(hello));
    for (const auto& [key, value] : wrong) {
        EXPECT_FALSE(Entries<Hello>::read(with(hello, key, value))) << key;
        EXPECT_FALSE(Entries<Hello>::read(with(hello, key, nullptr))) << key;
    }
    EXPECT_FALSE(Entries<Hello>::read(List{}));
}

TEST(Hellos, ComeWholeOrNotAtAll) {
    const auto list = [](size_t count, size_t length) { return List(count, std::string(length, 'x')); };
    const Dictionary greeting = Entries<IdentityHello>::write(
        {.public_key = "key", .fingerprint = FINGERPRINT, .client_nonce = NONCE, .attempt_id = ATTEMPT});
    // The version is refused as 3.0 because it must be an integer. The texts are one character too
    // long or too short, or have capitals in a fingerprint.
    expect_refusals<IdentityHello>(greeting, {{"protocol_version", 3.0},
                                              {"public_key", std::string(8193, 'x')},
                                              {"fingerprint", std::string(64, 'A')},
                                              {"client_nonce", std::string(63, '0')},
                                              {"attempt_id", std::string(33, '0')},
                                              {"capability_flags", Dictionary()}});
    EXPECT_TRUE(Entries<IdentityHello>::read(with(greeting, "protocol_version", 4)))
        << "another version must be understood, or it could not be told so";

    const Dictionary hello = Entries<ClientHello>::write({.local_profile_id = "profile",
                                                          .display_name = "Ann",
                                                          .client_nonce = NONCE,
                                                          .identity_fingerprint = FINGERPRINT,
                                                          .identity_signature = {1, 2}});
    // Of the lists of flags, the first has 33 entries, and the next two hold a text of 65
    // characters and an empty one.
    expect_refusals<ClientHello>(hello, {{"protocol_version", 3.0},
                                         {"game_build", 1},
                                         {"local_profile_id", ""},
                                         {"display_name", Bytes{65}},
                                         {"display_name", std::string(25, 'x')},
                                         {"client_nonce", std::string(97, 'x')},
                                         {"capability_flags", list(33, 1)},
                                         {"capability_flags", list(1, 65)},
                                         {"capability_flags", list(1, 0)},
                                         {"capability_flags", List{1}},
                                         {"cosmetic_snapshot", List{}},
                                         {"identity_fingerprint", std::string(64, 'A')},
                                         {"identity_signature", "text"}});
    // These lie right at the limits that are broken above. The name has 24 characters but 48 bytes
    // in UTF-8, so it is characters that are counted.
    const std::pair<const char*, Value> longest[] = {{"capability_flags", list(32, 64)},
                                                     {"client_nonce", std::string(96, 'x')},
                                                     {"display_name", "ÄÖÜÄÖÜÄÖÜÄÖÜÄÖÜÄÖÜÄÖÜÄÖÜ"}};
    for (const auto& [key, value] : longest)
        EXPECT_TRUE(Entries<ClientHello>::read(with(hello, key, value))) << key;
}

// Both ends must sign the same, whatever the look says.
TEST(Hellos, SignTheProfileInOneOrder) {
    const auto fields_of = [](const Dictionary& look) {
        return ClientHello{.local_profile_id = "profile",
                           .display_name = "Ann",
                           .client_nonce = "nonce",
                           .cosmetic_snapshot = look,
                           .identity_fingerprint = "print"}
            .signed_fields();
    };
    // 1.27 is signed as 125. Parts missing from the look leave empty texts, so mouth and tail keep
    // their places.
    EXPECT_EQ(fields_of({{"tail", "long"}, {"species", "cat"}, {"scale", 1.27}, {"mouth", "three"}}),
              (List{"nonce", "print", "profile", "Ann", "cat", 125, "", "", "", "", "three", "long"}));
    // The scale is held between 50 and 150 percent, and a value that is no number counts as 100.
    const std::pair<Value, int> scales[] = {{nullptr, 100}, {2.0, 150}, {"1.2", 100}, {0, 50}};
    for (const auto& [scale, percent] : scales)
        EXPECT_EQ(fields_of({{"scale", scale}})[5], percent) << percent;
}

TEST(NetworkProtocol, KeepsOnlyUsefulCapabilities) {
    // The empty text, the one of 65 characters and the second "b" go; the rest stays in the order
    // given.
    EXPECT_EQ(NetworkProtocol::sanitized_capabilities({"b", "a", "", std::string(65, 'x'), "b"}),
              (std::vector<std::string>{"b", "a"}));
}

} // namespace
