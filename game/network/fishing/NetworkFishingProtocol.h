#pragma once

#include "engine/core/Entries.h"
#include "game/fishing/FightDisplay.h"

// What the host, the one who fishes and those who watch say to each other.
namespace NetworkFishingProtocol {

constexpr size_t MAX_ID_LENGTH = 96, MAX_MESSAGE_LENGTH = 128;
constexpr size_t MAX_EVIDENCE_FISH_IDS = 256, MAX_RARITY_MULTIPLIERS = 16, MAX_BARRIERS = 32;
constexpr double MAX_REEL_SPEED = 10, MAX_MULTIPLIER = 10;
constexpr int64_t MAX_BARRIER_DAMAGE = 100;
constexpr double SNAPSHOT_RATE = 1.0 / 20; // seconds from one to the next

// Why a host refuses a cast. It travels as a text that games of every age know, so these texts never change;
// what a player reads is written elsewhere.
enum class Refusal {
    NONE,
    ENDED,
    ALREADY_FISHING,
    COOLER_FULL,
    NO_ROD,
    NOT_HERE,
    NOTHING_BITES,
    NO_BAIT,
    OTHER,
};
std::string text_of(Refusal refusal);
Refusal refusal_in(const std::string& text);
constexpr const char *ENDED = "Fishing attempt ended.", *COOLER_FULL = "Cooler is full."; // also later on

// What a caster says that he can do. What he ate and drank isn't in it: the host knows that itself.
struct CastEvidence {
    std::string rod_id;
    std::optional<std::string> bait_id;
    double reel_speed = 0;
    int64_t barrier_damage = 0;
    double bite_multiplier = 1;
    List rarity_multipliers = List(5, 1.0);
    List discovered_fish_ids;
    bool capacity_available = false;
};

struct CastRequest : CastEvidence {
    std::string request_id, session_id;
    List origin, target;
    double charge = 0;

    static void describe(Entries<CastRequest>& entries);
    // Empty when the host can look at it, else what is wrong with it.
    static std::string read(CastRequest& request, const Value& data);
};

struct CastAcceptance {
    std::string request_id, attempt_id;
    int owner_peer_id = 0;
    Vec3 origin{0, 0, 0}, target{0, 0, 0}; // as the host has them

    static void describe(Entries<CastAcceptance>& entries);
};

struct FishingInput {
    std::string attempt_id;
    int64_t sequence = 0;
    bool held = false, pressed = false;

    static void describe(Entries<FishingInput>& entries);
};

struct BiteNotice {
    std::string attempt_id;
    int owner_peer_id = 0;

    static void describe(Entries<BiteNotice>& entries);
};

// How an attempt stands, twenty times a second.
struct FishingSnapshot : FightDisplay {
    std::string attempt_id;
    int owner_peer_id = 0;
    int phase = 0;
    int64_t acknowledged_input_sequence = 0;
    Vec3 bobber_position{0, 0, 0};

    static void describe(Entries<FishingSnapshot>& entries);
};

// Asks whether the cooler has room for a fish.
struct CapacityProbe {
    std::string attempt_id, capacity_nonce, catch_id;

    static void describe(Entries<CapacityProbe>& entries);
};

// The fish, for the one who caught it.
struct TargetOutcome {
    enum Outcome : int { CATCH };

    std::string result_id, request_id, attempt_id, session_id;
    int owner_peer_id = 0;
    Outcome outcome = CATCH;
    Dictionary fish_catch;

    static void describe(Entries<TargetOutcome>& entries);
};

// How it ended, for everybody.
struct PublicOutcome {
    std::string attempt_id;
    int owner_peer_id = 0;
    std::string outcome; // "catch", "escape", "cancelled" or "withdrawal"
    std::string message;
    std::optional<Dictionary> fish_catch;

    static void describe(Entries<PublicOutcome>& entries);
};

} // namespace NetworkFishingProtocol
