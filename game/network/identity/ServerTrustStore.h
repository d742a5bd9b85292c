#pragma once

#include "game/network/session/ConnectionEndpoint.h"
#include "game/save/RecordStore.h"

// Which host identity the player has accepted at which address. Another one there is shown to him first.
class ServerTrustStore : public RecordStore {
public:
    enum class Verification { FIRST_SEEN, MATCH, CHANGED };

    Verification verify(const ConnectionEndpoint& endpoint, const std::string& fingerprint);
    // Empty when there is no pin.
    Dictionary get_record(const ConnectionEndpoint& endpoint);
    // Pins an identity; false when it is not on the disk.
    bool trust(const ConnectionEndpoint& endpoint, const std::string& fingerprint,
               const std::string& server_name = {});
    // It was met there again.
    void touch(const ConnectionEndpoint& endpoint);

private:
    std::string key_of(const Value& record) const override;
};
