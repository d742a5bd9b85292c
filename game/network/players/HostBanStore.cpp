/*
 * Keeps the bans of several host identities in one set of records, each under a key made of the
 * host's and the target's fingerprint. Changes are made in memory first and then pass through
 * _save_or_restore, which gets a copy of the earlier records to go back to. Listeners hear of a
 * change only after that has succeeded.
 */
#include "game/network/players/HostBanStore.h"

#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/players/NetworkProfilePreferences.h"

namespace {

std::string key(const std::string& host_fingerprint, const std::string& target_fingerprint) {
    return host_fingerprint + ":" + target_fingerprint;
}

} // namespace

// An empty key stands for a record in which either fingerprint is not valid.
std::string HostBanStore::key_of(const Value& record) const {
    const Value &host = record["host_fingerprint"], &target = record["target_fingerprint"];
    if (!NetworkIdentityCrypto::valid_fingerprint(host) || !NetworkIdentityCrypto::valid_fingerprint(target))
        return {};
    return key(*host.to_text(), *target.to_text());
}

// In the file the bans of one host stand together.
Value HostBanStore::content() const {
    Value whole = RecordStore::content();
    List& list = *whole.to_dictionary()->find("records")->to_list();
    std::map<std::string, size_t> places;
    // emplace leaves a host that is already there alone, so each gets the place of its first
    // appearance. Hosts A, B, A give A 0 and B 1, and the list becomes A, A, B. The stable sort
    // keeps the order within a host.
    for (const Value& record : list) places.emplace(*record["host_fingerprint"].to_text(), places.size());
    std::ranges::stable_sort(
        list, {}, [&](const Value& record) { return places[*record["host_fingerprint"].to_text()]; });
    return whole;
}

std::vector<std::string> HostBanStore::_keys_of_host(const std::string& host_fingerprint) {
    std::vector<std::string> keys;
    for (const Value::Entry& record : records())
        if (record.key.starts_with(host_fingerprint + ":")) keys.push_back(record.key);
    return keys;
}

bool HostBanStore::is_banned(const std::string& host_fingerprint, const std::string& target_fingerprint) {
    return records().has(key(host_fingerprint, target_fingerprint));
}

bool HostBanStore::ban(const std::string& host_fingerprint, const std::string& target_fingerprint,
                       const std::string& display_name) {
    if (!NetworkIdentityCrypto::valid_fingerprint(host_fingerprint) ||
        !NetworkIdentityCrypto::valid_fingerprint(target_fingerprint) ||
        !NetworkProfilePreferences::is_valid_display_name(display_name))
        return false;
    // Copied before anything is touched, so that the new ban and the bans it pushes out are undone
    // together if saving fails.
    Dictionary before = records();
    records().set(key(host_fingerprint, target_fingerprint),
                  Dictionary{{"host_fingerprint", host_fingerprint},
                             {"target_fingerprint", target_fingerprint},
                             {"last_known_display_name", display_name},
                             {"banned_unix", now_unix()},
                             {"reason", "host_ban"}});
    const std::vector<std::string> keys = _keys_of_host(host_fingerprint);
    // Drops the first of this host's bans until MAX_BANS remain: with 501 only index 0 goes.
    // Adding on the left avoids a subtraction that would wrap around below zero for a short list.
    for (size_t i = 0; i + MAX_BANS < keys.size(); ++i) records().erase(keys[i]);
    return _save_or_restore(std::move(before));
}

bool HostBanStore::unban(const std::string& host_fingerprint, const std::string& target_fingerprint) {
    Dictionary before = records();
    records().erase(key(host_fingerprint, target_fingerprint));
    return _save_or_restore(std::move(before));
}

bool HostBanStore::_save_or_restore(Dictionary before) {
    if (!save_or_restore(records(), std::move(before))) return false;
    // Reached only after a successful save, so nobody is told of a change that was taken back.
    bans_changed.emit();
    return true;
}

std::vector<Dictionary> HostBanStore::get_bans(const std::string& host_fingerprint) {
    std::vector<Dictionary> bans;
    // The records are copied out, so callers can change what they get without touching the store.
    for (const std::string& key : _keys_of_host(host_fingerprint))
        bans.push_back(*records()[key].to_dictionary());
    return sorted_by_name(std::move(bans));
}
