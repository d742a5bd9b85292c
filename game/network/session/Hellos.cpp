/*
 * Describes the messages with which a client and a host introduce themselves, and the entry by
 * which a player is spawned. Each describe() names the entries with their bounds, and must() adds
 * rules that bounds can't express. The signed_fields() lists fix what a signature covers. A
 * ClientHello's signature lives on: authorization() packs it, and SpawnEntry::is_authentic()
 * rebuilds the hello from the entry to verify it again.
 */
#include "game/network/session/Hellos.h"

#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/players/NetworkProfileProtocol.h"
#include "game/player/MovementSnapshot.h"

namespace {

using Identity = NetworkIdentityCrypto;

// Given as both lower and upper bound, so these texts have exactly 64 and 32 characters.
constexpr size_t NONCE_DIGITS = 64, ATTEMPT_DIGITS = 32;

// Looks at the length alone. Whether the text really holds a key only shows when it is loaded, as
// in ClientHello::is_signed_by().
bool is_key(const std::string& public_pem) {
    return public_pem.size() <= NetworkProtocol::MAX_PUBLIC_KEY_LENGTH;
}

} // namespace

void IdentityHello::describe(Entries<IdentityHello>& entries) {
    entries.add("protocol_version", &IdentityHello::protocol_version);
    entries.add("public_key", &IdentityHello::public_key, 0, NetworkProtocol::MAX_PUBLIC_KEY_LENGTH);
    entries.add("fingerprint", &IdentityHello::fingerprint);
    entries.add("client_nonce", &IdentityHello::client_nonce, NONCE_DIGITS, NONCE_DIGITS);
    entries.add("attempt_id", &IdentityHello::attempt_id, ATTEMPT_DIGITS, ATTEMPT_DIGITS);
    entries.add("capability_flags", &IdentityHello::capability_flags);
    // The fingerprint is checked for its form here, not for belonging to the key.
    entries.must([](const IdentityHello& hello) {
        return is_key(hello.public_key) && Identity::valid_fingerprint(hello.fingerprint);
    });
}

void ServerIdentityProof::describe(Entries<ServerIdentityProof>& entries) {
    entries.add("peer_id", &ServerIdentityProof::peer_id);
    entries.add("attempt_id", &ServerIdentityProof::attempt_id, ATTEMPT_DIGITS, ATTEMPT_DIGITS);
    entries.add("client_nonce", &ServerIdentityProof::client_nonce, NONCE_DIGITS, NONCE_DIGITS);
    entries.add("client_fingerprint", &ServerIdentityProof::client_fingerprint);
    entries.add("client_public_key", &ServerIdentityProof::client_public_key, 0,
                NetworkProtocol::MAX_PUBLIC_KEY_LENGTH);
    entries.may_lack();
    entries.add("server_nonce", &ServerIdentityProof::server_nonce, NONCE_DIGITS, NONCE_DIGITS);
    entries.add("server_fingerprint", &ServerIdentityProof::server_fingerprint);
    entries.add("session_id", &ServerIdentityProof::session_id);
    entries.add("generation", &ServerIdentityProof::generation);
    entries.add("expires_at_msec", &ServerIdentityProof::expires_at_msec);
    entries.add("server_public_key", &ServerIdentityProof::server_public_key, 0,
                NetworkProtocol::MAX_PUBLIC_KEY_LENGTH);
    entries.add("server_signature", &ServerIdentityProof::server_signature, 0, Identity::MAX_SIGNATURE_BYTES);
    entries.must([](const ServerIdentityProof& proof) {
        return is_key(proof.server_public_key) && Identity::valid_fingerprint(proof.client_fingerprint) &&
               Identity::valid_fingerprint(proof.server_fingerprint);
    });
}

// Signer and verifier must build the same list in the same order, so any change here makes older
// signatures fail. The version is this game's own constant, not one received, so games with
// different versions don't agree on the fields. The public keys are left out; the two fingerprints
// stand for them.
List ServerIdentityProof::signed_fields() const {
    return {NetworkProtocol::PROTOCOL_VERSION,
            attempt_id,
            client_fingerprint,
            client_nonce,
            server_fingerprint,
            server_nonce,
            session_id,
            peer_id,
            generation,
            expires_at_msec};
}

void ClientIdentityProof::describe(Entries<ClientIdentityProof>& entries) {
    entries.add("attempt_id", &ClientIdentityProof::attempt_id);
    entries.add("session_id", &ClientIdentityProof::session_id);
    entries.add("client_fingerprint", &ClientIdentityProof::client_fingerprint);
    entries.add("client_signature", &ClientIdentityProof::client_signature);
}

void ClientHello::describe(Entries<ClientHello>& entries) {
    using Protocol = NetworkProtocol;
    // No rule here compares version or build with this game's own, so a hello from another version
    // isn't refused by this description for that.
    entries.add("protocol_version", &ClientHello::protocol_version);
    entries.add("game_build", &ClientHello::game_build);
    entries.add("local_profile_id", &ClientHello::local_profile_id, 1, Protocol::MAX_PROFILE_ID_LENGTH);
    entries.add("display_name", &ClientHello::display_name, 1, Protocol::MAX_DISPLAY_NAME_LENGTH);
    entries.add("client_nonce", &ClientHello::client_nonce, 1, Protocol::MAX_NONCE_LENGTH);
    entries.add("capability_flags", &ClientHello::capability_flags, 0, Protocol::MAX_CAPABILITIES);
    Protocol::add_appearance(entries, "cosmetic_snapshot", &ClientHello::cosmetic_snapshot);
    entries.add("identity_fingerprint", &ClientHello::identity_fingerprint);
    entries.add("identity_signature", &ClientHello::identity_signature);
    // One unknown capability refuses the whole hello, while an empty list passes.
    entries.must([](const ClientHello& hello) {
        return Identity::valid_fingerprint(hello.identity_fingerprint) &&
               std::ranges::all_of(hello.capability_flags, Protocol::is_capability);
    });
}

// The look follows the four texts as separate fields, not as one dictionary. Whatever is added
// here must also be filled in by SpawnEntry::is_authentic(), or genuine signatures would fail
// there. Version, build and capabilities aren't covered by the signature.
List ClientHello::signed_fields() const {
    List fields{client_nonce, identity_fingerprint, local_profile_id, display_name};
    for (Value& field : NetworkProtocol::appearance_fields(cosmetic_snapshot))
        fields.push_back(std::move(field));
    return fields;
}

// SIGNED_AS goes into the check beside the fields, so a signature made under another domain
// doesn't count as a hello's.
bool ClientHello::is_signed_by(const std::string& public_pem) const {
    return Identity::verify_fields(Identity::load_public_key(public_pem), SIGNED_AS, signed_fields(),
                                   identity_signature);
}

// Holds just what a SpawnEntry lacks for checking the signature: the domain that tells which kind
// it is, the signature and the nonce. Name, profile, look and fingerprint are in the entry itself.
Dictionary ClientHello::authorization() const {
    return {{"domain", SIGNED_AS}, {"signature", identity_signature}, {"client_nonce", client_nonce}};
}

void ServerHello::describe(Entries<ServerHello>& entries) {
    entries.add("accepted", &ServerHello::accepted);
    entries.add("rejection_code", &ServerHello::rejection_code);
    entries.add("protocol_version", &ServerHello::protocol_version);
    entries.add("session_id", &ServerHello::session_id);
    entries.add("assigned_peer_id", &ServerHello::assigned_peer_id);
    entries.add("server_display_name", &ServerHello::server_display_name);
    // Neither count may be negative, but nothing here ties player_count to max_players.
    entries.add("player_count", &ServerHello::player_count, 0);
    entries.add("max_players", &ServerHello::max_players, 0);
    entries.add("capability_flags", &ServerHello::capability_flags);
}

void SpawnEntry::describe(Entries<SpawnEntry>& entries) {
    // Ids start at 1. Unlike in ClientHello, profile_id and display_name may be empty.
    entries.add("peer_id", &SpawnEntry::peer_id, 1);
    entries.add("profile_id", &SpawnEntry::profile_id, 0, NetworkProtocol::MAX_PROFILE_ID_LENGTH);
    entries.add("display_name", &SpawnEntry::display_name, 0, NetworkProtocol::MAX_DISPLAY_NAME_LENGTH);
    entries.add("position", &SpawnEntry::position);
    entries.add("yaw", &SpawnEntry::yaw);
    NetworkProtocol::add_appearance(entries, "appearance", &SpawnEntry::appearance);
    entries.may_lack();
    entries.add("identity_fingerprint", &SpawnEntry::identity_fingerprint);
    entries.add("identity_public_key", &SpawnEntry::identity_public_key, 0,
                NetworkProtocol::MAX_PUBLIC_KEY_LENGTH);
    entries.add("profile_authorization", &SpawnEntry::profile_authorization);
    entries.add("capability_flags", &SpawnEntry::capability_flags);
    entries.may_lack();
    // Each coordinate may lie between -FARTHEST and FARTHEST. NaN is refused too, because
    // comparing it gives false.
    entries.must([](const SpawnEntry& entry) {
        return std::ranges::all_of(
            entry.position, [](double number) { return std::abs(number) <= MovementSnapshot::FARTHEST; });
    });
}

bool SpawnEntry::is_authentic() const {
    const std::string key = Identity::normalize_public_pem(identity_public_key);
    const Dictionary& proof = profile_authorization;
    // Ties the key to the claimed fingerprint before anything is verified with it. Otherwise a
    // signature by any key would do for any fingerprint.
    if (Identity::fingerprint_public_pem(key) != identity_fingerprint) return false;
    // Only the host may come without a proof; for any other peer an empty one means false.
    if (proof.empty()) return peer_id == NetworkPeer::HOST;
    // The player still has the name and look given on joining. The hello is put together again
    // from this entry, so a different name, profile or look breaks the signature. Members not set
    // here aren't among the signed fields, and a missing nonce is read as empty text.
    if (proof["domain"] == ClientHello::SIGNED_AS) {
        const Bytes* signature = proof["signature"].to_bytes();
        return signature && ClientHello{.local_profile_id = profile_id,
                                        .display_name = display_name,
                                        .client_nonce = proof["client_nonce"].text_or(""),
                                        .cosmetic_snapshot = appearance,
                                        .identity_fingerprint = identity_fingerprint,
                                        .identity_signature = *signature}
                                .is_signed_by(key);
    }
    // Any other proof is taken as that of a later profile change, matched against the name and
    // look of this entry. If no change comes of it, the entry isn't authentic; otherwise the
    // change's own signature is verified under the profile domain with the same key.
    const auto change = NetworkProfileProtocol::authorized_change(proof, display_name, appearance);
    return change &&
           Identity::verify_fields(Identity::load_public_key(key), NetworkProfileProtocol::SIGNATURE_DOMAIN,
                                   change->signed_fields(), change->sender_signature);
}
