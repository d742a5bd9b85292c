/*
 * Builds one complete letter for mail tests, in the form in which a reader's game would get it
 * from the host. The writer's request is filled in first, then signed with the writer's test key,
 * and what belongs to the delivery is added last.
 */
#pragma once

#include "game/network/mail/NetworkMailProtocol.h"
#include "tests/network/TestIdentities.h"

// A letter as a host delivers it, signed by one of the tests' players.
inline NetworkMailProtocol::Letter make_signed_letter(const std::string& id, const std::string& session_id,
                                                      const LetterGift& gift, size_t writer, size_t reader,
                                                      int writer_peer, int reader_peer) {
    // Identities and peer ids come in separately and nothing here ties them together, so the
    // caller must pass the pairs that the session under test uses.
    NetworkMailProtocol::Letter letter{{.recipient_peer_id = reader_peer,
                                        .greeting_id = "dear",
                                        .body = "hello",
                                        .salutation_id = "love",
                                        .attachment = gift,
                                        .request_id = id,
                                        .session_id = session_id,
                                        .reservation_id = "reservation:1",
                                        .sender_fingerprint = TestIdentities::fingerprint(writer),
                                        .recipient_fingerprint = TestIdentities::fingerprint(reader)}};
    // The signed fields are read from the letter at this point, so changing any of them afterwards
    // would leave a signature that no longer fits.
    letter.sender_signature =
        NetworkIdentityCrypto::sign_fields(PrivateKey::from_pem(TestIdentities::private_pem(writer)),
                                           "mail_send", NetworkMailProtocol::mail_signature_fields(letter));
    // One id serves as request id and mail id, so two letters that are to count as different need
    // different ids.
    letter.mail_id = id;
    letter.sequence = 1;
    letter.sender_peer_id = writer_peer;
    letter.sender_public_key = TestIdentities::public_pem(writer);
    return letter;
}
