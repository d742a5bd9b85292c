#include "game/network/mail/NetworkMailProtocol.h"

#include <charconv>

#include "game/progression/PlayerAssetReservationService.h"

namespace NetworkMailProtocol {

namespace {

constexpr size_t MOST_ATTACHMENT_ENTRIES = 3;

// The shortest one that is read as the same number, so that everybody finds the same.
std::string number_text(const Value& value) {
    std::array<char, 32> text{};
    const auto [end, error] =
        std::to_chars(text.data(), text.data() + text.size(), value.to_number().value_or(0));
    return {text.data(), end};
}

bool is_one_of(const auto& ids, const std::string& id) { return std::ranges::find(ids, id) != ids.end(); }

void replace_all(std::string& text, std::string_view from, std::string_view to) {
    for (size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

} // namespace

std::string sanitize_body(std::string_view text) {
    const auto cannot_be_written = [](char c) {
        return (c >= 0 && c < ' ' && c != '\t' && c != '\n' && c != '\r') || c == 0x7F;
    };
    std::string body(text);
    while (!body.empty() && body.back() >= 0 && body.back() <= ' ') body.pop_back();
    if (Text::trim(body).empty() || std::ranges::any_of(body, cannot_be_written)) return {};
    replace_all(body, "\r\n", "\n");
    replace_all(body, "\r", "\n");
    replace_all(body, "\t", "    ");
    return body.size() <= MAX_BODY_BYTES && Text::length(body) <= MAX_BODY_CHARACTERS ? body : std::string();
}

bool SendRequest::is_sound(const SendRequest& words) {
    const Dictionary* attachment = words.attachment.to_dictionary();
    return is_one_of(GREETINGS, words.greeting_id) && is_one_of(SALUTATIONS, words.salutation_id) &&
           sanitize_body(words.body) == words.body && attachment &&
           attachment->size() <= MOST_ATTACHMENT_ENTRIES &&
           NetworkIdentityCrypto::valid_fingerprint(words.sender_fingerprint) &&
           NetworkIdentityCrypto::valid_fingerprint(words.recipient_fingerprint);
}

List attachment_signature_fields(const Value& attachment) {
    using Gift = PlayerAssetReservationService;
    const auto integer = [](const Value& value, int64_t otherwise = 0) {
        return value.to_integer().value_or(otherwise);
    };
    const int64_t type = integer(attachment["type"]);
    const Value& fish = attachment["catch"];
    switch (type) {
    case Gift::FISH_COIN:
        return {type, integer(attachment["amount"])};
    case Gift::FISH:
        return {type,
                attachment["catch_id"].text_or(""),
                fish["fish_id"].text_or(""),
                number_text(fish["weight_lb"]),
                number_text(fish["display_scale"]),
                integer(fish["quality"], -1),
                integer(fish["sale_value"]),
                fish["is_favorited"].to_boolean().value_or(false)};
    case Gift::CONSUMABLE:
        return {type, attachment["item_id"].text_or(""), integer(attachment["quantity"])};
    default:
        return {type};
    }
}

List mail_signature_fields(const SendRequest& words) {
    List fields{words.session_id,  words.request_id, words.sender_fingerprint, words.recipient_fingerprint,
                words.greeting_id, words.body,       words.salutation_id,      words.reservation_id};
    for (Value& field : attachment_signature_fields(words.attachment)) fields.push_back(std::move(field));
    return fields;
}

List acceptance_signature_fields(const Action& action, const Letter& letter) {
    return {action.session_id, action.request_id, action.mail_id, letter.sender_fingerprint,
            letter.recipient_fingerprint};
}

} // namespace NetworkMailProtocol
