/*
 * Keeps a record for each identity met, under its fingerprint, and sorts arrivals into known, new,
 * and new with a name that resembles another's. observe judges first and records afterwards,
 * dropping the longest unseen when there are too many.
 */
#include "game/network/players/KnownPlayerStore.h"

#include "engine/core/Text.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/players/NetworkProfilePreferences.h"

std::string KnownPlayerStore::key_of(const Value& record) const {
    return NetworkIdentityCrypto::valid_fingerprint(record["fingerprint"]) ? *record["fingerprint"].to_text()
                                                                           : "";
}

std::string KnownPlayerStore::identity_status(const std::string& fingerprint,
                                              const std::string& display_name) {
    // The fingerprint decides before the name does: somebody known stays KNOWN even under a new
    // name.
    return records().has(fingerprint) ? std::string(KNOWN) : newcomer_status(fingerprint, display_name);
}

std::string KnownPlayerStore::newcomer_status(const std::string& fingerprint,
                                              const std::string& display_name) {
    const bool is_familiar = std::ranges::any_of(records(), [&](const Value::Entry& record) {
        const std::string* last_name = record.value["last_known_display_name"].to_text();
        // His own record is left out, because observe may already have stored him under this very
        // name and he would then look like his own double.
        return record.key != fingerprint && last_name && Text::look_alike(*last_name, display_name);
    });
    return std::string(is_familiar ? FAMILIAR_NAME : NEW);
}

std::string KnownPlayerStore::observe(const std::string& fingerprint, const std::string& display_name) {
    if (!NetworkIdentityCrypto::valid_fingerprint(fingerprint) ||
        !NetworkProfilePreferences::is_valid_display_name(display_name))
        return {};
    // Has to come before the record is made, or every newcomer would count as KNOWN.
    const std::string status = identity_status(fingerprint, display_name);
    // Set at the first meeting only; later ones renew just the name and the time last seen.
    if (!records().has(fingerprint))
        records().set(fingerprint, Dictionary{{"fingerprint", fingerprint},
                                              {"first_seen_unix", now_unix()},
                                              {"locally_verified", false}});
    Dictionary& record = *records().find(fingerprint)->to_dictionary();
    record.set("last_known_display_name", display_name);
    record.set("last_seen_unix", now_unix());
    while (records().size() > MAX_RECORDS) _forget_oldest();
    save_soon();
    return status;
}

void KnownPlayerStore::_forget_oldest() {
    const auto last_seen = [](const Value::Entry& record) {
        // A record without a readable time counts as 0 and so is the first to go.
        return record.value["last_seen_unix"].to_number().value_or(0);
    };
    // The key is copied, since the original lies in the entry that is being erased.
    records().erase(std::string(std::ranges::min_element(records(), {}, last_seen)->key));
}

Dictionary KnownPlayerStore::get_record(const std::string& fingerprint) {
    const Value* record = records().find(fingerprint);
    // Gives a copy, which is empty for somebody unknown.
    return record ? *record->to_dictionary() : Dictionary();
}
