/*
 * Keeps one record per fingerprint with a muted and a blocked flag. set_muted() and set_blocked()
 * differ only in the small function they hand to _change(), which checks the input, edits a copy
 * of the record, stores or erases it, saves, and then emits relationship_changed. A failed save
 * gives false and no signal. Lookups and the sorted list read the flags through flag_of(), so a
 * flag that is no boolean counts as false.
 */
#include "game/network/players/PlayerRelationshipStore.h"

#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/players/NetworkProfilePreferences.h"

namespace {

bool flag_of(const Value& record, std::string_view flag) { return record[flag].to_boolean().value_or(false); }

} // namespace

std::string PlayerRelationshipStore::key_of(const Value& record) const {
    return NetworkIdentityCrypto::valid_fingerprint(record["fingerprint"]) ? *record["fingerprint"].to_text()
                                                                           : "";
}

// Blocked wins: a record with blocked true and muted false or absent comes out with both true.
void PlayerRelationshipStore::complete(Dictionary& record) const {
    const bool blocked = flag_of(record, "blocked"), muted = flag_of(record, "muted") || blocked;
    record.set("blocked", blocked);
    record.set("muted", muted);
}

bool PlayerRelationshipStore::_has_flag(const std::string& fingerprint, std::string_view flag) {
    const Value* record = records().find(fingerprint);
    return record && flag_of(*record, flag);
}

bool PlayerRelationshipStore::set_muted(const std::string& fingerprint, const std::string& display_name,
                                        bool value) {
    // Unmuting a blocked player changes neither flag: value is false, but blocked keeps muted
    // true.
    return _change(fingerprint, display_name, [&](bool& muted, bool& blocked) { muted = value || blocked; });
}

bool PlayerRelationshipStore::set_blocked(const std::string& fingerprint, const std::string& display_name,
                                          bool value) {
    // Unblocking clears the mute as well, even one set before the block, so _change() then erases
    // the record.
    return _change(fingerprint, display_name, [&](bool& muted, bool& blocked) { muted = blocked = value; });
}

bool PlayerRelationshipStore::_change(const std::string& fingerprint, const std::string& display_name,
                                      const std::function<void(bool&, bool&)>& change) {
    if (!NetworkIdentityCrypto::valid_fingerprint(fingerprint) ||
        !NetworkProfilePreferences::is_valid_display_name(display_name))
        return false;
    // A full copy, for going back if saving fails. known points into this copy, so it must not be
    // used once before is moved away.
    Dictionary before = records();
    const Value* known = before.find(fingerprint);
    Dictionary record = known ? *known->to_dictionary()
                              : Dictionary{{"fingerprint", fingerprint}, {"created_unix", now_unix()}};
    bool muted = flag_of(record, "muted"), blocked = flag_of(record, "blocked");
    change(muted, blocked);
    record.set("muted", muted);
    record.set("blocked", blocked);
    record.set("last_known_display_name", display_name);
    record.set("updated_unix", now_unix());

    // A record with neither flag isn't kept. Beyond MAX_RECORDS the first in the dictionary's
    // order goes, its key copied before the entry is erased.
    if (muted || blocked)
        records().set(fingerprint, std::move(record));
    else
        records().erase(fingerprint);
    while (records().size() > MAX_RECORDS) records().erase(std::string(records().begin()->key));
    if (!save_or_restore(records(), std::move(before))) return false;
    relationship_changed.emit(fingerprint);
    return true;
}

std::vector<Dictionary> PlayerRelationshipStore::get_records() {
    std::vector<Dictionary> found;
    for (const Value::Entry& record : records())
        if (flag_of(record.value, "muted") || flag_of(record.value, "blocked"))
            found.push_back(*record.value.to_dictionary());
    return sorted_by_name(std::move(found));
}
