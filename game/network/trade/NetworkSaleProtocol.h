/*
 * Defines what a seller asks of his host, namely to sell 1 to 64 catches to one buyer, and what
 * the host answers. The describe() functions state the fields and their bounds next to the
 * structs, on top of the ids and answer fields that all host requests share.
 */
#pragma once

#include <set>

#include "game/network/HostRequests.h"

// What a seller and his host say to each other.
namespace NetworkSaleProtocol {

constexpr Capability CAPABILITY = NetworkProtocol::SALE_CAPABILITY;
constexpr size_t MAX_CATCH_ID_LENGTH = 160, MAX_CATCHES_PER_REQUEST = 64;

struct Request : HostRequest {
    std::string buyer_id;
    List catches; // as other players see them, in the order chosen

    static void describe(Entries<Request>& entries) {
        describe_ids(entries);
        entries.add("buyer_id", &Request::buyer_id, 1, MAX_ID_LENGTH);
        entries.add("catches", &Request::catches, 1, MAX_CATCHES_PER_REQUEST);
        // The catch ids must differ within one request: for A, B, A the third insert() reports
        // false and the whole request fails. The length test stands before it because the text is
        // dereferenced there.
        entries.must([](const Request& request) {
            std::set<std::string> seen;
            return std::ranges::all_of(request.catches, [&](const Value& fish_catch) {
                return Text::has_length(fish_catch["catch_id"], 1, MAX_CATCH_ID_LENGTH) &&
                       seen.insert(*fish_catch["catch_id"].to_text()).second &&
                       fish_catch["fish_id"].to_text() && fish_catch["is_favorited"].to_boolean();
            });
        });
    }
};

struct Answer : HostAnswer {
    std::optional<std::string> buyer_id; // of a sale that was granted
    std::vector<std::string> catch_ids;
    int64_t payout = 0, base_value = 0;

    static void describe(Entries<Answer>& entries) {
        describe_answer(entries);
        entries.add("buyer_id", &Answer::buyer_id);
        entries.add("catch_ids", &Answer::catch_ids, 0, MAX_CATCHES_PER_REQUEST);
        entries.add("payout", &Answer::payout, 0);
        entries.add("base_value", &Answer::base_value, 0);
    }
};

} // namespace NetworkSaleProtocol
