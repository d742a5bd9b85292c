#pragma once

#include "game/save/RecordStore.h"

// Remembers everybody whom this player has met, and tells a returning friend from a stranger with his name.
class KnownPlayerStore : public RecordStore {
public:
    static constexpr size_t MAX_RECORDS = 500;
    static constexpr std::string_view KNOWN = "Known player", NEW = "New identity",
                                      FAMILIAR_NAME = "New identity using a familiar name";

    // What is to be said of somebody whose identity has just been proven, who is then remembered.
    // Empty when fingerprint or name are none.
    std::string observe(const std::string& fingerprint, const std::string& display_name);
    // The same without remembering anything.
    std::string identity_status(const std::string& fingerprint, const std::string& display_name);
    // What is to be said of somebody who wasn't known when he came and is now called so.
    std::string newcomer_status(const std::string& fingerprint, const std::string& display_name);
    Dictionary get_record(const std::string& fingerprint);

private:
    std::string key_of(const Value& record) const override;
    bool may_lack_records() const override { return false; }
    void _forget_oldest();
};
