/*
 * Cleans a typed line into one that can be sent, and lists what its signature covers.
 */
#include "game/network/chat/NetworkChatProtocol.h"

namespace NetworkChatProtocol {

std::string sanitize_body(std::string_view text) {
    const auto breaks_line = [](char c) { return c == '\r' || c == '\n' || c == '\t'; };
    // Where char is signed, the bytes of a longer UTF-8 character are negative; c >= 0 keeps them
    // from counting as controls.
    const auto is_control = [](char c) { return (c >= 0 && c < ' ') || c == 0x7F; };
    std::string body(text);
    std::ranges::replace_if(body, breaks_line, ' ');
    body = Text::trim(body);
    const bool can_be_said = body.size() <= MAX_UTF8_BYTES && Text::length(body) <= MAX_VISIBLE_CHARACTERS &&
                             std::ranges::none_of(body, is_control);
    return can_be_said ? body : std::string();
}

List signature_fields(const Request& words) {
    return {words.session_id, words.request_id, words.sender_fingerprint, words.body};
}

} // namespace NetworkChatProtocol
