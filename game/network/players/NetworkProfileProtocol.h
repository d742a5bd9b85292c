#pragma once

#include "engine/core/Entries.h"
#include "engine/network/NetworkPeer.h"

// What is said while a player changes name and look in a running game.
namespace NetworkProfileProtocol {

constexpr Channel RELIABLE_CHANNEL{0};
constexpr size_t MAX_SUGGESTIONS = 3;
constexpr size_t MAX_REQUEST_ID_LENGTH = 64;
constexpr std::string_view SIGNATURE_DOMAIN = "profile_update";

// Does somebody else have this name?
struct NameQuestion {
    std::string request_id, session_id, display_name;

    static void describe(Entries<NameQuestion>& entries) { describe_question(entries); }
    template <class Question>
    static void describe_question(Entries<Question>& entries);
};
struct NameAnswer {
    std::string request_id;
    bool has_conflict = false;              // somebody else has it
    std::vector<std::string> suggestions{}; // similar ones that are free

    static void describe(Entries<NameAnswer>& entries);
};

struct ProfileChange : NameQuestion {
    Dictionary appearance{};
    bool use_anyway = false; // whoever else has the name
    std::string sender_fingerprint{};
    Bytes sender_signature{};

    static void describe(Entries<ProfileChange>& entries);
    List signed_fields() const;
};
struct ProfileResult {
    std::string request_id;
    bool accepted = true, conflict = false;
    std::vector<std::string> suggestions{};
    std::string message{};

    static void describe(Entries<ProfileResult>& entries);
};

// A player's record keeps of his last change only what proves it: name and look stand beside it.
Dictionary authorization_of(const ProfileChange& change);
std::optional<ProfileChange> authorized_change(Dictionary authorization, const std::string& display_name,
                                               const Value& appearance);

} // namespace NetworkProfileProtocol
