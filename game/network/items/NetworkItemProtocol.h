#pragma once

#include "game/items/ItemData.h"
#include "game/network/HostRequests.h"
#include "game/network/OwnerRelay.h"

// What is said of the things that players use and hold in their hands.
namespace NetworkItemProtocol {

constexpr Capability ITEM_USE_CAPABILITY = NetworkProtocol::ITEM_USE_CAPABILITY,
                     EQUIPMENT_CAPABILITY = NetworkProtocol::EQUIPMENT_CAPABILITY;
constexpr size_t MAX_ITEM_ID_LENGTH = 96;
constexpr int64_t MAX_QUANTITY = 99;

struct Request : HostRequest {
    std::string item_id;
    int64_t quantity = 0; // that the player has

    static void describe(Entries<Request>& entries) {
        describe_ids(entries);
        entries.add("item_id", &Request::item_id, 1, MAX_ITEM_ID_LENGTH);
        entries.add("quantity", &Request::quantity, 1, MAX_QUANTITY);
    }
};

struct Answer : HostAnswer {
    std::string item_id;
    int64_t quantity = 0; // that is used up
    double duration = 0;  // of its effect, in seconds

    static void describe(Entries<Answer>& entries) {
        describe_answer(entries);
        entries.add("item_id", &Answer::item_id, 1, MAX_ITEM_ID_LENGTH);
        entries.add("quantity", &Answer::quantity, 0, 1);
        entries.add("duration", &Answer::duration, 0);
    }
};

// An effect that begins, on every copy of the player's avatar.
struct EffectSnapshot {
    std::string session_id;
    int owner_peer_id = 0;
    std::string item_id;
    double remaining = 0; // seconds

    static void describe(Entries<EffectSnapshot>& entries) {
        entries.add("session_id", &EffectSnapshot::session_id);
        entries.add("owner_peer_id", &EffectSnapshot::owner_peer_id);
        entries.add("item_id", &EffectSnapshot::item_id);
        entries.add("remaining", &EffectSnapshot::remaining);
    }
};

// What a player has in his hand.
struct EquippedState : OwnerState {
    static constexpr int NOTHING = -1;
    std::string item_id; // empty for nothing
    int category = NOTHING;
    bool owns_item = false;

    static void describe(Entries<EquippedState>& entries) {
        describe_owner(entries);
        entries.add("item_id", &EquippedState::item_id, 0, MAX_ITEM_ID_LENGTH);
        entries.add("category", &EquippedState::category, NOTHING, ItemData::LURE);
        entries.add("owns_item", &EquippedState::owns_item);
    }
};

} // namespace NetworkItemProtocol
