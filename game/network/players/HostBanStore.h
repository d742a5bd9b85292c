#pragma once

#include "game/save/RecordStore.h"

// Whom this device has banned from its games. A ban holds only under the host identity that made it.
class HostBanStore : public RecordStore {
public:
    static constexpr size_t MAX_BANS = 500; // of one host identity

    Signal<> bans_changed;

    bool is_banned(const std::string& host_fingerprint, const std::string& target_fingerprint);
    // True when it is on the disk.
    bool ban(const std::string& host_fingerprint, const std::string& target_fingerprint,
             const std::string& display_name);
    bool unban(const std::string& host_fingerprint, const std::string& target_fingerprint);
    // Sorted by name.
    std::vector<Dictionary> get_bans(const std::string& host_fingerprint);

private:
    std::string key_of(const Value& record) const override;
    Value content() const override;
    bool _save_or_restore(Dictionary before);
    std::vector<std::string> _keys_of_host(const std::string& host_fingerprint);
};
