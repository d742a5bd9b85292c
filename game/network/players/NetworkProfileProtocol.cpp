/*
 * Lists the entries of the messages about names and profiles, with the rules they must meet when
 * read. A ProfileChange extends a NameQuestion and carries a signature over the fields from
 * signed_fields. authorization_of strips name and look from such a change, and authorized_change
 * puts them back so that the signature can be checked again.
 */
#include "game/network/players/NetworkProfileProtocol.h"

#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/players/NetworkProfilePreferences.h"
#include "game/network/session/NetworkProtocol.h"

namespace NetworkProfileProtocol {

// A template, so that ProfileChange can list these same entries as its own.
template <class Question>
void NameQuestion::describe_question(Entries<Question>& entries) {
    entries.add("request_id", &Question::request_id, 1, MAX_REQUEST_ID_LENGTH);
    entries.add("session_id", &Question::session_id);
    entries.add("display_name", &Question::display_name);
    entries.must([](const Question& question) {
        return NetworkProfilePreferences::is_valid_display_name(question.display_name);
    });
}
// The header calls this template while its body stands only here, so it has to be instantiated for
// other files to link. ProfileChange needs no such line, since its describe is in this file.
template void NameQuestion::describe_question(Entries<NameQuestion>&);

void NameAnswer::describe(Entries<NameAnswer>& entries) {
    entries.add("request_id", &NameAnswer::request_id);
    entries.add("has_conflict", &NameAnswer::has_conflict);
    entries.add("suggestions", &NameAnswer::suggestions);
}

void ProfileChange::describe(Entries<ProfileChange>& entries) {
    describe_question(entries);
    NetworkProtocol::add_appearance(entries, "appearance", &ProfileChange::appearance);
    entries.add("use_anyway", &ProfileChange::use_anyway);
    entries.add("sender_fingerprint", &ProfileChange::sender_fingerprint);
    entries.add("sender_signature", &ProfileChange::sender_signature);
    // Looks only at the form of the fingerprint, not at whose it is.
    entries.must([](const ProfileChange& change) {
        return NetworkIdentityCrypto::valid_fingerprint(change.sender_fingerprint);
    });
}

List ProfileChange::signed_fields() const {
    // Signer and verifier both build this list, so another order or another field would void
    // signatures already made. The signature itself is left out, as it doesn't exist yet when the
    // list is signed.
    List fields{session_id, request_id, sender_fingerprint, display_name};
    for (Value& field : NetworkProtocol::appearance_fields(appearance)) fields.push_back(std::move(field));
    fields.push_back(use_anyway);
    return fields;
}

void ProfileResult::describe(Entries<ProfileResult>& entries) {
    entries.add("request_id", &ProfileResult::request_id);
    entries.add("accepted", &ProfileResult::accepted);
    entries.add("conflict", &ProfileResult::conflict);
    entries.add("suggestions", &ProfileResult::suggestions);
    entries.add("message", &ProfileResult::message);
    entries.may_lack();
}

Dictionary authorization_of(const ProfileChange& change) {
    Dictionary authorization = Entries<ProfileChange>::write(change);
    authorization.erase("display_name");
    authorization.erase("appearance");
    return authorization;
}

std::optional<ProfileChange> authorized_change(Dictionary authorization, const std::string& display_name,
                                               const Value& appearance) {
    // Whatever name and look are given here come under the old signature: if they differ from
    // those that were signed, verifying the change fails.
    authorization.set("display_name", display_name);
    authorization.set("appearance", appearance);
    return Entries<ProfileChange>::read(authorization);
}

} // namespace NetworkProfileProtocol
