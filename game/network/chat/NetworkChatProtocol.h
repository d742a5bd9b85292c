#pragma once

#include "engine/core/Entries.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/session/NetworkProtocol.h"

// What is said in the chat. A player signs his words, and everybody who hears them looks at that signature
// again: the host can carry a line or lose it, but not change it.
namespace NetworkChatProtocol {

constexpr Capability CAPABILITY = NetworkProtocol::CHAT_CAPABILITY;
constexpr size_t MAX_VISIBLE_CHARACTERS = 256, MAX_UTF8_BYTES = 1024;
constexpr size_t MAX_HISTORY = 100, LATE_JOIN_HISTORY = 50; // lines
constexpr size_t MAX_ID_LENGTH = 96;

enum Kind : int { PLAYER, SYSTEM };

// On one line and without blanks at its ends; empty when it can't be said. A clean one stays as it is.
std::string sanitize_body(std::string_view text);

// From a player to his host.
struct Request {
    std::string request_id, session_id, body, sender_fingerprint;
    Bytes sender_signature;

    static void describe(Entries<Request>& entries) { describe_words(entries); }
    template <class Record>
    static void describe_words(Entries<Record>& entries) {
        entries.add("request_id", &Record::request_id, 1, MAX_ID_LENGTH);
        entries.add("session_id", &Record::session_id, 1, MAX_ID_LENGTH);
        entries.add("body", &Record::body, 1, MAX_VISIBLE_CHARACTERS);
        entries.add("sender_fingerprint", &Record::sender_fingerprint);
        entries.add("sender_signature", &Record::sender_signature, 0,
                    NetworkIdentityCrypto::MAX_SIGNATURE_BYTES);
        entries.must([](const Record& record) {
            return sanitize_body(record.body) == record.body &&
                   NetworkIdentityCrypto::valid_fingerprint(record.sender_fingerprint);
        });
    }
};

// From the host to everybody.
struct Message : Request {
    std::string message_id;
    int64_t sequence = 0;
    Kind kind = SYSTEM;
    int sender_peer_id = 0; // 0 for the host's own lines
    std::string sender_display_name;
    std::optional<std::string> sender_public_key; // with the first line of somebody who has left

    static void describe(Entries<Message>& entries) {
        describe_words(entries);
        entries.add("message_id", &Message::message_id, 1, MAX_ID_LENGTH);
        entries.add("sequence", &Message::sequence, 0);
        entries.add("kind", &Message::kind, PLAYER, SYSTEM);
        entries.add("sender_peer_id", &Message::sender_peer_id);
        entries.add("sender_display_name", &Message::sender_display_name, 0,
                    NetworkProtocol::MAX_DISPLAY_NAME_LENGTH);
        entries.add("sender_public_key", &Message::sender_public_key);
    }
};

List signature_fields(const Request& words);

} // namespace NetworkChatProtocol
