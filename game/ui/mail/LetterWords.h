/*
 * Pairs the greeting and salutation ids of the mail protocol with the words shown for them,
 * matched by position.
 */
#pragma once

#include <array>
#include <string_view>

#include "game/network/mail/NetworkMailProtocol.h"

// How letters begin and end.
namespace LetterWords {

constexpr std::array<std::string_view, NetworkMailProtocol::GREETINGS.size()> GREETING_LABELS{
    "Dear", "To", "Hey", "Greetings"};
constexpr std::array<std::string_view, NetworkMailProtocol::SALUTATIONS.size()> SALUTATION_LABELS{
    "Love", "From", "Cheers", "Salutations", "Good Luck Have Fun"};

// Where the id stands in ids is where its word stands in labels, so both must keep one order. The
// id has to be among ids: one not found gives an index past the last label.
constexpr std::string_view label_of(const auto& ids, const auto& labels, std::string_view id) {
    return labels[size_t(std::ranges::find(ids, id) - ids.begin())];
}
constexpr std::string_view greeting(std::string_view id) {
    return label_of(NetworkMailProtocol::GREETINGS, GREETING_LABELS, id);
}
constexpr std::string_view salutation(std::string_view id) {
    return label_of(NetworkMailProtocol::SALUTATIONS, SALUTATION_LABELS, id);
}

} // namespace LetterWords
