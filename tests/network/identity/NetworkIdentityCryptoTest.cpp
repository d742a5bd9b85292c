/*
 * Pins down the exact bytes that get signed, which signatures and public keys are believed, and
 * how fingerprints are shown. An action and its typed fields are turned into canonical bytes, and
 * a signature holds as long as both sides build the same ones. Public keys arrive as text from
 * others, so load_public_key() has to give either a key or nothing for whatever it gets.
 */
#include <gtest/gtest.h>

#include "game/network/identity/NetworkIdentityCrypto.h"
#include "tests/network/TestIdentities.h"

namespace {

using Identity = NetworkIdentityCrypto;

// The views carry their length, so zero bytes inside a piece are kept.
Bytes bytes_of(std::initializer_list<std::string_view> pieces) {
    Bytes bytes;
    for (const std::string_view piece : pieces) bytes.insert(bytes.end(), piece.begin(), piece.end());
    return bytes;
}

// Other builds of the game sign the same bytes, or nobody believes anybody.
TEST(NetworkIdentityCrypto, SignsTheSameBytesForEver) {
    using namespace std::string_view_literals;
    // Each text follows its length in four bytes, highest first: 8, 11 and 9. The sv ending keeps
    // the zero bytes, where a plain C string would stop. The literal is split before chat_send
    // because c is a hex digit and would be read as part of the escape before it.
    const std::string_view header = "\0\0\0\x08KELPMOOR\0\0\0\x0bidentity_v1\0\0\0\x09"
                                    "chat_send"sv;
    EXPECT_EQ(Identity::canonical_bytes("chat_send", {}), bytes_of({header}));
    // A field begins with a byte for its type: 1 for text, 2 for a whole number in eight bytes, 3
    // for a truth value, 4 for raw bytes. 300 is 256 + 44 and ends in 01 2c, -1 is eight times ff,
    // and é has the length 2 because bytes are counted.
    EXPECT_EQ(Identity::canonical_bytes("chat_send", {"é", -1, 300, false, Bytes{10, 11}}),
              bytes_of({header, "\1\0\0\0\2\xC3\xA9"sv, "\2\xff\xff\xff\xff\xff\xff\xff\xff"sv,
                        "\2\0\0\0\0\0\0\1\x2c"sv, "\3\0"sv, "\4\0\0\0\2\x0a\x0b"sv}));
    // One unfit field empties the whole result even after a good one, so no statement is made with
    // a part left out.
    for (const Value& unfit : {Value(5.0), Value(), Value(List{}), Value(Dictionary())})
        EXPECT_TRUE(Identity::canonical_bytes("chat_send", {"a", unfit}).empty());
}

TEST(NetworkIdentityCrypto, BelievesOnlyTheExactStatement) {
    const auto key = PrivateKey::from_pem(TestIdentities::private_pem(0));
    const auto own = Identity::load_public_key(TestIdentities::public_pem(0));
    const auto other = Identity::load_public_key(TestIdentities::public_pem(1));
    const List fields{"5", 7, true};
    const Bytes signature = Identity::sign_fields(key, "mail_send", fields);
    // 384 bytes are 3072 bits, as long as the modulus of the RSA key.
    EXPECT_EQ(signature.size(), 384u);
    EXPECT_TRUE(Identity::verify_fields(own, "mail_send", fields, signature));
    EXPECT_FALSE(Identity::verify_fields(other, "mail_send", fields, signature));
    EXPECT_FALSE(Identity::verify_fields(own, "mail_accept", fields, signature));
    // The number 5 and the text "5" begin with different type bytes, so one can't pass for the
    // other.
    EXPECT_FALSE(Identity::verify_fields(own, "mail_send", {5, 7, true}, signature));
    EXPECT_FALSE(Identity::verify_fields(own, "mail_send", {7, "5", true}, signature));
    // A key that could not be loaded is nullopt, and it confirms nothing.
    EXPECT_FALSE(Identity::verify_fields(std::nullopt, "mail_send", fields, signature));
    EXPECT_FALSE(Identity::verify_fields(own, "mail_send", fields, {}));
    Bytes changed = signature;
    changed[200] ^= 1;
    EXPECT_FALSE(Identity::verify_fields(own, "mail_send", fields, changed));
    // A fraction has no canonical bytes, and then there is no signature at all.
    EXPECT_TRUE(Identity::sign_fields(key, "mail_send", {1.5}).empty());
}

TEST(NetworkIdentityCrypto, KnowsAKeyHoweverItsLinesEnd) {
    const std::string pem = TestIdentities::public_pem(0), fingerprint = TestIdentities::fingerprint(0);
    std::string with_crlf, with_cr;
    // The copies differ from pem in their line ends alone. All forms must give one fingerprint, as
    // this is what tells whose key it is.
    for (const char c : pem) {
        with_crlf += c == '\n' ? "\r\n" : std::string(1, c);
        with_cr += c == '\n' ? '\r' : c;
    }
    for (const std::string& text : {pem, with_crlf, with_cr, "\n \n" + pem + "  \r\n\n"}) {
        EXPECT_EQ(Identity::fingerprint_public_pem(text), fingerprint);
        EXPECT_TRUE(Identity::load_public_key(text));
    }
    // Others send these. One that is locked must not make the game ask for a password at its terminal.
    const std::string locked = "-----BEGIN PUBLIC KEY-----\nProc-Type: 4,ENCRYPTED\nDEK-Info: "
                               "AES-128-CBC,0123456789ABCDEF0123456789ABCDEF\n\n" +
                               pem.substr(pem.find('\n') + 1);
    const std::string elliptic =
        "-----BEGIN PUBLIC KEY-----\nMCowBQYDK2VwAyEAGb9ECWmEzf6FQbrBZ9w7lshQhqowtrbLDFw4rXAxZuE=\n-----END "
        "PUBLIC KEY-----\n";
    const std::string other_exponent = "-----BEGIN PUBLIC KEY-----\n"
                                       "MFowDQYJKoZIhvcNAQEBBQADSQAwRgJBAMoo8mPMhH34ACk0AOweTX/lEiP1Go5g\n"
                                       "MaS8RErAJ2A7wz8cfYwa+nKnlojeYUTVTO0zTbQDpoAXBijy7DfiXukCAQM=\n"
                                       "-----END PUBLIC KEY-----\n";
    // Its owner would be somebody else with each way to write it.
    std::string in_longer_lines = pem;
    // The heading takes 26 characters and a line break, so with the usual 64 per line the first
    // break from 64 on is at 91, the end of the first line of the key. Without it, two lines
    // become one of 128.
    in_longer_lines.erase(pem.find('\n', 64), 1);
    // Blank space around a key was accepted above, but a stray 1 before or after it is not, nor is
    // half a key or a private one.
    for (const std::string& text :
         {std::string(), std::string("key"), locked, elliptic, other_exponent, pem.substr(0, pem.size() / 2),
          std::string(TestIdentities::private_pem(0)), std::string(9000, 'A'), "1\n" + pem, pem + "1",
          in_longer_lines})
        EXPECT_FALSE(Identity::load_public_key(text)) << text.substr(0, 60);
}

TEST(NetworkIdentityCrypto, ShowsFingerprintsInGroups) {
    const std::string fingerprint = "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef";
    // The default is five groups of four, in capitals. The number is kept between 1 and 8: 0 gives
    // one group, and 9 gives all 64 digits as far as eight groups reach, 32 characters with 7
    // dashes, 39 in all.
    EXPECT_EQ(Identity::format_fingerprint(fingerprint), "0123-4567-89AB-CDEF-0123");
    EXPECT_EQ(Identity::format_fingerprint(fingerprint, 0), "0123");
    EXPECT_EQ(Identity::format_fingerprint(fingerprint, 9).size(), 39u);
    EXPECT_EQ(Identity::compact_suffix(fingerprint), "ABCDEF");
    // A fingerprint has exactly 64 small hex digits, so one too few, one too many and a capital A
    // are refused, like a number or nothing. The functions that show it then give a fixed text.
    for (const Value& wrong : {Value(fingerprint.substr(1)), Value(fingerprint + "0"),
                               Value("A" + fingerprint.substr(1)), Value(5), Value()}) {
        EXPECT_FALSE(Identity::valid_fingerprint(wrong));
        EXPECT_EQ(Identity::format_fingerprint(wrong.text_or("")), "Unavailable");
        EXPECT_EQ(Identity::compact_suffix(wrong.text_or("")), "??????");
    }
    // 32 gives 64 characters, so the argument is not the length of the text.
    EXPECT_EQ(Identity::secure_id(32).size(), 64u);
}

} // namespace
