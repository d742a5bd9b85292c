/*
 * Locks text with a key made from a passphrase, and opens it again. Both ways go through prepare,
 * which derives the key and feeds in the mark, and then through run, which handles the text. They
 * differ in the tag: locking reads it after run, while unlocking must hand it over before. Each
 * lock draws a new salt and nonce, so the same text and passphrase give another box every time.
 */
#include "engine/crypto/Strongbox.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include "engine/crypto/Crypto.h"

// A box is: its mark, the salt of the passphrase, the cipher's nonce, its tag, and the locked text.
// The key comes from scrypt, the cipher is AES-256-GCM, and the mark is covered by the tag.
namespace {

constexpr std::string_view MARK = "KMBOX1\r\n"; // a change of line ends shows at once
// HEADER is 8 + 16 + 12 + 16 = 52 bytes, which is how much longer a box is than its text.
constexpr size_t SALT = 16, NONCE = 12, TAG = 16, HEADER = MARK.size() + SALT + NONCE + TAG;
// scrypt needs about 128 * BLOCK * ROUNDS bytes, here 128 MiB, which must stay below MOST_MEMORY.
// The box doesn't record these costs, so changing ROUNDS, BLOCK or LANES makes existing boxes
// impossible to open.
constexpr uint64_t ROUNDS = 1 << 17, BLOCK = 8, LANES = 1, MOST_MEMORY = 256 << 20;

const uint8_t* bytes(std::string_view text) { return reinterpret_cast<const uint8_t*>(text.data()); }

struct Secret {
    std::array<uint8_t, 32> key{};
    // Wipes the key on every way out of prepare; a plain fill could be optimised away.
    ~Secret() { OPENSSL_cleanse(key.data(), key.size()); }
};

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

Cipher prepare(std::string_view passphrase, std::string_view salt, std::string_view nonce, bool is_locking) {
    Secret secret;
    Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    int ignored;
    // The order counts: the key needs the salt, the cipher needs the key, and the mark must go in
    // before any text. Without an output buffer GCM only authenticates what it is given, so the
    // mark stays readable.
    const bool is_ready =
        EVP_PBE_scrypt(passphrase.data(), passphrase.size(), bytes(salt), salt.size(), ROUNDS, BLOCK, LANES,
                       MOST_MEMORY, secret.key.data(), secret.key.size()) == 1 &&
        EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, secret.key.data(), bytes(nonce),
                          is_locking) == 1 &&
        EVP_CipherUpdate(cipher.get(), nullptr, &ignored, bytes(MARK), int(MARK.size())) == 1;
    if (!is_ready) cipher.reset();
    return cipher;
}

// The text through the cipher; nothing when its tag doesn't fit.
std::optional<std::string> run(const Cipher& cipher, std::string_view text) {
    // GCM adds no padding, so the result is as long as the text. When unlocking, the final call
    // compares the tag, and nothing is handed out before it has agreed.
    std::string result(text.size(), '\0');
    auto* out = reinterpret_cast<uint8_t*>(result.data());
    int size = 0, rest = 0;
    if (EVP_CipherUpdate(cipher.get(), out, &size, bytes(text), int(text.size())) != 1 ||
        EVP_CipherFinal_ex(cipher.get(), out + size, &rest) != 1)
        return std::nullopt;
    return result;
}

} // namespace

namespace Strongbox {

std::string lock(std::string_view text, std::string_view passphrase) {
    // One draw of 28 bytes: the first 16 are the salt, the other 12 the nonce. They are stored in
    // that order, as unlock cuts them.
    const Bytes random = Crypto::random_bytes(SALT + NONCE);
    const std::string chance(random.begin(), random.end());
    const Cipher cipher = prepare(passphrase, chance.substr(0, SALT), chance.substr(SALT), true);
    const std::optional<std::string> locked = cipher ? run(cipher, text) : std::nullopt;
    std::string tag(TAG, '\0');
    if (!locked || EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_GET_TAG, int(TAG), tag.data()) != 1)
        return {};
    return std::string(MARK) + chance + tag + *locked;
}

std::optional<std::string> unlock(std::string_view box, std::string_view passphrase) {
    if (box.size() < HEADER || !box.starts_with(MARK)) return std::nullopt;
    // Cuts the next part off the front, so the calls must follow the order in the box. Afterwards
    // box holds just the locked text. The parts are views into the caller's memory.
    const auto take = [&](size_t count) {
        const std::string_view taken = box.substr(0, count);
        box.remove_prefix(count);
        return taken;
    };
    take(MARK.size());
    const std::string_view salt = take(SALT), nonce = take(NONCE);
    std::string tag(take(TAG));
    const Cipher cipher = prepare(passphrase, salt, nonce, false);
    if (!cipher || EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_SET_TAG, int(TAG), tag.data()) != 1)
        return std::nullopt;
    return run(cipher, box);
}

} // namespace Strongbox
