/*
 * Compares SHA-256 with the well-known digests of "abc" and of no bytes, and checks that a random
 * id has 32 hex digits and differs from the next.
 */
#include <gtest/gtest.h>

#include "engine/core/Text.h"
#include "engine/crypto/Crypto.h"

namespace {

TEST(Crypto, HashesAsEverybodyDoesAndMakesIdsThatDiffer) {
    EXPECT_EQ(Crypto::sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(Crypto::sha256(Bytes()), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    const std::string id = Crypto::random_id();
    EXPECT_TRUE(Text::is_hex(id, 32));
    EXPECT_NE(id, Crypto::random_id());
}

} // namespace
