#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <stop_token>
#include <string>
#include <string_view>

#include "engine/core/Value.h"

struct evp_pkey_st;

// Tells whether something was signed by the owner of the private key that belongs to it.
class PublicKey {
public:
    // Nothing unless the text is an RSA key as we make them, of any length.
    static std::optional<PublicKey> from_pem(std::string_view text);
    std::string to_pem() const;
    bool verify(std::span<const uint8_t> sha256, std::span<const uint8_t> signature) const;

private:
    friend class PrivateKey;
    explicit PublicKey(std::shared_ptr<evp_pkey_st> key) : _key(std::move(key)) {}

    std::shared_ptr<evp_pkey_st> _key;
};

// An RSA key that signs for its owner.
class PrivateKey {
public:
    // Takes about half a second, and now and then more than one. Nothing when it is told to stop.
    static std::optional<PrivateKey> make(int bits, std::stop_token stop = {});
    static std::optional<PrivateKey> from_pem(std::string_view text);
    std::string to_pem() const;
    PublicKey public_key() const { return PublicKey(_key); }
    // The same digest always gives the same signature; empty when it can't be made.
    Bytes sign(std::span<const uint8_t> sha256) const;

private:
    explicit PrivateKey(std::shared_ptr<evp_pkey_st> key) : _key(std::move(key)) {}

    std::shared_ptr<evp_pkey_st> _key;
};
