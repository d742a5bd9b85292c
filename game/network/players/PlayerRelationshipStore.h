#pragma once

#include "game/save/RecordStore.h"

// Whom the player has muted or blocked, in every game and on every device. A blocked player is muted too.
class PlayerRelationshipStore : public RecordStore {
public:
    static constexpr size_t MAX_RECORDS = 500;

    Signal<const std::string&> relationship_changed; // fingerprint

    bool is_muted(const std::string& fingerprint) { return _has_flag(fingerprint, "muted"); }
    bool is_blocked(const std::string& fingerprint) { return _has_flag(fingerprint, "blocked"); }
    // True when the change is on the disk.
    bool set_muted(const std::string& fingerprint, const std::string& display_name, bool value);
    bool set_blocked(const std::string& fingerprint, const std::string& display_name, bool value);
    // Everybody muted or blocked, sorted by name.
    std::vector<Dictionary> get_records();

private:
    std::string key_of(const Value& record) const override;
    void complete(Dictionary& record) const override;
    bool _has_flag(const std::string& fingerprint, std::string_view flag);
    bool _change(const std::string& fingerprint, const std::string& display_name,
                 const std::function<void(bool& muted, bool& blocked)>& change);
};
