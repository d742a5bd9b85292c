/*
 * Makes, reads, writes and uses RSA keys through OpenSSL's EVP calls. A key that arrives as PEM
 * text must pass rsa_only before an object is built around it. Signing and verifying both get
 * their context from prepare, so padding and digest agree on both sides. A private key and the
 * public key taken from it share one EVP_PKEY, which is freed with its last owner.
 */
#include "engine/crypto/SigningKey.h"

#include <openssl/core_names.h>
#include <openssl/decoder.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

namespace {

using Key = std::shared_ptr<evp_pkey_st>;
using Text = std::unique_ptr<BIO, decltype(&BIO_free)>;
using Work = std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)>;

// The BIO reads the caller's memory without copying it, so the text must outlive the BIO.
Text reading(std::string_view text) { return {BIO_new_mem_buf(text.data(), int(text.size())), &BIO_free}; }

std::string written(const Text& text) {
    // BIO_get_mem_data only lends a pointer into the BIO's own buffer, hence the copy on return.
    char* data = nullptr;
    const long size = BIO_get_mem_data(text.get(), &data);
    return {data, size_t(size)};
}

// Without it a key that claims to be locked would make the game wait for somebody at the terminal.
int refuse_password(char*, int, int, void*) { return -1; }

// Only RSA with the usual exponent. With a long one a stranger's key takes hundreds of times as long to
// check.
Key rsa_only(EVP_PKEY* made) {
    // Owned from the start, so that a refused key is freed on return. A null from a failed read is
    // fine too and comes out as null.
    Key key(made, &EVP_PKEY_free);
    BIGNUM* exponent = nullptr;
    const bool is_usual = key && EVP_PKEY_is_a(key.get(), "RSA") &&
                          EVP_PKEY_get_bn_param(key.get(), OSSL_PKEY_PARAM_RSA_E, &exponent) == 1 &&
                          BN_is_word(exponent, RSA_F4);
    // OpenSSL allocated this number because the pointer was null. When the checks stopped earlier
    // it still is null, which BN_free accepts.
    BN_free(exponent);
    return is_usual ? key : nullptr;
}

// Ready to sign or verify a SHA-256 digest with PKCS #1 v1.5.
Work prepare(const Key& key, int (*begin)(EVP_PKEY_CTX*)) {
    Work work(EVP_PKEY_CTX_new_from_pkey(nullptr, key.get(), nullptr), &EVP_PKEY_CTX_free);
    const bool is_ready = work && begin(work.get()) > 0 &&
                          EVP_PKEY_CTX_set_rsa_padding(work.get(), RSA_PKCS1_PADDING) > 0 &&
                          EVP_PKEY_CTX_set_signature_md(work.get(), EVP_sha256()) > 0;
    // A context that is only half set up is dropped, so callers need to test for nothing but null.
    if (!is_ready) work.reset();
    return work;
}

// OpenSSL calls this again and again while it looks for primes, and gives up when it returns 0.
int go_on(EVP_PKEY_CTX* work) {
    return !static_cast<const std::stop_token*>(EVP_PKEY_CTX_get_app_data(work))->stop_requested();
}

} // namespace

std::optional<PublicKey> PublicKey::from_pem(std::string_view text) {
    // As PEM_read_bio_PUBKEY, but told what to expect it takes a third of the time.
    EVP_PKEY* made = nullptr;
    const std::unique_ptr<OSSL_DECODER_CTX, decltype(&OSSL_DECODER_CTX_free)> work(
        OSSL_DECODER_CTX_new_for_pkey(&made, "PEM", "SubjectPublicKeyInfo", "RSA", EVP_PKEY_PUBLIC_KEY,
                                      nullptr, nullptr),
        &OSSL_DECODER_CTX_free);
    if (!work) return std::nullopt;
    OSSL_DECODER_CTX_set_pem_password_cb(work.get(), &refuse_password, nullptr);
    // The result isn't needed: on failure made stays null, which rsa_only passes on. The BIO is a
    // temporary that lives until this statement ends.
    OSSL_DECODER_from_bio(work.get(), reading(text).get());
    const Key key = rsa_only(made);
    return key ? std::optional(PublicKey(key)) : std::nullopt;
}

std::string PublicKey::to_pem() const {
    const Text text(BIO_new(BIO_s_mem()), &BIO_free);
    PEM_write_bio_PUBKEY(text.get(), _key.get());
    return written(text);
}

bool PublicKey::verify(std::span<const uint8_t> sha256, std::span<const uint8_t> signature) const {
    const Work work = prepare(_key, &EVP_PKEY_verify_init);
    // A wrong signature gives 0 and other failures can give negative numbers, so only 1 counts as
    // a yes.
    return work &&
           EVP_PKEY_verify(work.get(), signature.data(), signature.size(), sha256.data(), sha256.size()) == 1;
}

std::optional<PrivateKey> PrivateKey::make(int bits, std::stop_token stop) {
    const Work work(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr), &EVP_PKEY_CTX_free);
    if (!work || EVP_PKEY_keygen_init(work.get()) <= 0 ||
        EVP_PKEY_CTX_set_rsa_keygen_bits(work.get(), bits) <= 0)
        return std::nullopt;
    // Only the address is kept. That works because stop is a parameter of this call and outlives
    // the generation below.
    EVP_PKEY_CTX_set_app_data(work.get(), &stop);
    EVP_PKEY_CTX_set_cb(work.get(), &go_on);
    EVP_PKEY* made = nullptr;
    if (EVP_PKEY_generate(work.get(), &made) <= 0) return std::nullopt;
    // No need for rsa_only here: the context is for RSA, and its generator takes the usual
    // exponent unless told otherwise.
    return PrivateKey(Key(made, &EVP_PKEY_free));
}

std::optional<PrivateKey> PrivateKey::from_pem(std::string_view text) {
    const Key key =
        rsa_only(PEM_read_bio_PrivateKey(reading(text).get(), nullptr, &refuse_password, nullptr));
    return key ? std::optional(PrivateKey(key)) : std::nullopt;
}

std::string PrivateKey::to_pem() const {
    const Text text(BIO_new(BIO_s_mem()), &BIO_free);
    PEM_write_bio_PrivateKey(text.get(), _key.get(), nullptr, nullptr, 0, nullptr, nullptr);
    return written(text);
}

Bytes PrivateKey::sign(std::span<const uint8_t> sha256) const {
    const Work work = prepare(_key, &EVP_PKEY_sign_init);
    // The key's size is the most that a signature can take, such as 256 bytes for 2048 bits.
    // EVP_PKEY_sign reads it as the room there is and writes back the length used.
    size_t size = size_t(EVP_PKEY_get_size(_key.get()));
    Bytes signature(size);
    if (!work || EVP_PKEY_sign(work.get(), signature.data(), &size, sha256.data(), sha256.size()) <= 0)
        return {};
    signature.resize(size);
    return signature;
}
