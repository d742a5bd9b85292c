/*
 * Checks the words of a letter and lays out the values that are signed. Signer and verifier build
 * these lists separately, so order, types and number format must agree on every machine. A body
 * has to be in its sanitized form already when is_sound() sees it, so the signed text is the text
 * that is shown.
 */
#include "game/network/mail/NetworkMailProtocol.h"

#include <charconv>

namespace NetworkMailProtocol {

namespace {

// The shortest one that is read as the same number, so that everybody finds the same.
std::string number_text(const Value& value) {
    std::array<char, 32> text{};
    const auto [end, error] =
        std::to_chars(text.data(), text.data() + text.size(), value.to_number().value_or(0));
    return {text.data(), end};
}

bool is_one_of(const auto& ids, const std::string& id) { return std::ranges::find(ids, id) != ids.end(); }

void replace_all(std::string& text, std::string_view from, std::string_view to) {
    // Goes on behind the inserted text, so a replacement isn't searched again. The text to find
    // must not be empty, or it would match without end.
    for (size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

} // namespace

std::string sanitize_body(std::string_view text) {
    const auto cannot_be_written = [](char c) {
        // Where char is signed, the bytes of multi-byte UTF-8 characters are negative; c >= 0 lets
        // them pass.
        return (c >= 0 && c < ' ' && c != '\t' && c != '\n' && c != '\r') || c == 0x7F;
    };
    std::string body(text);
    while (!body.empty() && body.back() >= 0 && body.back() <= ' ') body.pop_back();
    if (Text::trim(body).empty() || std::ranges::any_of(body, cannot_be_written)) return {};
    // Pairs go first, or "\r\n" would turn into two line breaks.
    replace_all(body, "\r\n", "\n");
    replace_all(body, "\r", "\n");
    replace_all(body, "\t", "    ");
    // Measured after the tabs have grown: 1998 letters and one tab make 2002 characters, so the
    // result is empty.
    return body.size() <= MAX_BODY_BYTES && Text::length(body) <= MAX_BODY_CHARACTERS ? body : std::string();
}

// An empty body would equal its sanitized form; the minimum length of 1 in describe_words() rules
// it out.
bool SendRequest::is_sound(const SendRequest& words) {
    return is_one_of(GREETINGS, words.greeting_id) && is_one_of(SALUTATIONS, words.salutation_id) &&
           sanitize_body(words.body) == words.body &&
           NetworkIdentityCrypto::valid_fingerprint(words.sender_fingerprint) &&
           NetworkIdentityCrypto::valid_fingerprint(words.recipient_fingerprint);
}

List attachment_signature_fields(const LetterGift& gift) {
    const Dictionary& fish = gift.fish;
    switch (gift.type) {
    case LetterGift::FISH_COIN:
        return {gift.type, gift.amount};
    case LetterGift::FISH:
        return {gift.type,
                gift.catch_id,
                fish["fish_id"].text_or(""),
                number_text(fish["weight_lb"]),
                number_text(fish["display_scale"]),
                fish["quality"].to_integer().value_or(-1),
                fish["sale_value"].to_integer().value_or(0),
                fish["is_favorited"].to_boolean().value_or(false)};
    case LetterGift::CONSUMABLE:
        return {gift.type, gift.item_id, gift.quantity};
    default:
        return {gift.type};
    }
}

List mail_signature_fields(const SendRequest& words) {
    List fields{words.session_id,  words.request_id, words.sender_fingerprint, words.recipient_fingerprint,
                words.greeting_id, words.body,       words.salutation_id,      words.reservation_id};
    for (Value& field : attachment_signature_fields(words.attachment)) fields.push_back(std::move(field));
    return fields;
}

// The transfer_id is left out, since the host creates it only after checking this signature.
List acceptance_signature_fields(const Action& action, const Letter& letter) {
    return {action.session_id, action.request_id, action.mail_id, letter.sender_fingerprint,
            letter.recipient_fingerprint};
}

} // namespace NetworkMailProtocol
