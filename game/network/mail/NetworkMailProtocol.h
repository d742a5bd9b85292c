#pragma once

#include "engine/core/Entries.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/session/NetworkProtocol.h"
#include "game/progression/LetterGift.h"

// Letters between two players of a game, with or without a gift. The sender signs his words and the gift; in
// which state a letter is, only the host says.
namespace NetworkMailProtocol {

constexpr Capability CAPABILITY = NetworkProtocol::MAIL_CAPABILITY;
constexpr size_t MAX_ID_LENGTH = 96;
constexpr size_t MAX_BODY_CHARACTERS = 2000, MAX_BODY_BYTES = 8000;
constexpr size_t MAX_RECIPIENT_LETTERS = 100, MAX_SESSION_LETTERS = 200; // that a host keeps of each writer
constexpr std::array<std::string_view, 4> GREETINGS{"dear", "to", "hey", "greetings"};
constexpr std::array<std::string_view, 5> SALUTATIONS{"love", "from", "cheers", "salutations",
                                                      "good_luck_have_fun"};

enum State : int {
    SENT_UNREAD,
    READ,
    ACCEPTANCE_PENDING, // the gift is being handed over
    ACCEPTED,           // and has arrived
    DECLINED,
    ATTACHMENT_RECALLED, // it could not be handed over, or the sender left
    CANCELLED,           // the recipient didn't come back, or one of the two blocked the other
};
// Whether its gift can still be accepted or declined.
constexpr bool is_open(State state) { return state == SENT_UNREAD || state == READ; }

// Without blanks at its end; empty when it can't be sent. A clean one stays as it is.
std::string sanitize_body(std::string_view text);

// What somebody writes. The service fills in the rest.
struct SendRequest {
    int recipient_peer_id = 0;
    std::string greeting_id, body, salutation_id;
    LetterGift attachment{};

    std::string request_id, session_id;
    std::string reservation_id; // by which the sender holds the gift; empty without one
    std::string sender_fingerprint, recipient_fingerprint;
    Bytes sender_signature;

    static void describe(Entries<SendRequest>& entries) { describe_words(entries); }
    template <class Record>
    static void describe_words(Entries<Record>& entries) {
        entries.add("recipient_peer_id", &Record::recipient_peer_id, 1);
        entries.add("greeting_id", &Record::greeting_id);
        entries.add("body", &Record::body, 1, MAX_BODY_CHARACTERS);
        entries.add("salutation_id", &Record::salutation_id);
        entries.add("attachment", &Record::attachment);
        entries.add("request_id", &Record::request_id, 1, MAX_ID_LENGTH);
        entries.add("session_id", &Record::session_id, 1, MAX_ID_LENGTH);
        entries.add("reservation_id", &Record::reservation_id, 0, MAX_ID_LENGTH);
        entries.add("sender_fingerprint", &Record::sender_fingerprint);
        entries.add("recipient_fingerprint", &Record::recipient_fingerprint);
        entries.add("sender_signature", &Record::sender_signature, 0,
                    NetworkIdentityCrypto::MAX_SIGNATURE_BYTES);
        entries.must([](const Record& record) { return is_sound(record); });
    }
    static bool is_sound(const SendRequest& words);
};

struct Letter : SendRequest {
    std::string mail_id;
    int64_t sequence = 0; // 1 for the first letter of a game
    State state = SENT_UNREAD;
    int sender_peer_id = 0;
    std::string sender_display_name, recipient_display_name;
    std::string sender_public_key; // the sender may have left when somebody looks at the signature
    std::string transfer_id;       // once its gift is being handed over

    static void describe(Entries<Letter>& entries) {
        describe_words(entries);
        entries.add("mail_id", &Letter::mail_id, 1, MAX_ID_LENGTH);
        entries.add("sequence", &Letter::sequence, 1);
        entries.add("state", &Letter::state, SENT_UNREAD, CANCELLED);
        entries.add("sender_peer_id", &Letter::sender_peer_id, 1);
        for (const auto& [key, name] : {std::pair("sender_display_name", &Letter::sender_display_name),
                                        std::pair("recipient_display_name", &Letter::recipient_display_name)})
            entries.add(key, name, 0, NetworkProtocol::MAX_DISPLAY_NAME_LENGTH);
        entries.add("sender_public_key", &Letter::sender_public_key, 1,
                    NetworkIdentityCrypto::MAX_PUBLIC_KEY_BYTES);
        entries.add("transfer_id", &Letter::transfer_id, 0, MAX_ID_LENGTH);
    }
    bool has_gift() const { return attachment.type != LetterGift::NONE; }
};

// What the host makes of a letter.
struct SendResult {
    std::string request_id;
    bool accepted = false;
    std::string message;      // for the sender
    bool silent_drop = false; // one of the two has blocked the other, which the sender is not told

    static void describe(Entries<SendResult>& entries) {
        entries.add("request_id", &SendResult::request_id, 1, MAX_ID_LENGTH);
        entries.add("accepted", &SendResult::accepted);
        entries.add("message", &SendResult::message, 0, 160);
        entries.add("silent_drop", &SendResult::silent_drop);
    }
};

// The recipient reads a letter, accepts its gift or declines it.
struct Action {
    std::string request_id, session_id, mail_id;
    Bytes recipient_signature; // only of an acceptance

    static void describe(Entries<Action>& entries) {
        for (const auto& [key, id] :
             {std::pair("request_id", &Action::request_id), std::pair("session_id", &Action::session_id),
              std::pair("mail_id", &Action::mail_id)})
            entries.add(key, id, 1, MAX_ID_LENGTH);
        entries.add("recipient_signature", &Action::recipient_signature, 0,
                    NetworkIdentityCrypto::MAX_SIGNATURE_BYTES);
    }
};

// What is signed.
List mail_signature_fields(const SendRequest& words);
List attachment_signature_fields(const LetterGift& gift);
List acceptance_signature_fields(const Action& action, const Letter& letter);

} // namespace NetworkMailProtocol
