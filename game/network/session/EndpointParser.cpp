/*
 * Turns typed text into a ConnectionEndpoint in steps: trim, split into host and port, check both,
 * then fill in the normalized forms. The split and port helpers report errors as fixed texts, and
 * parse() puts the first one into error_message. The host is set only after every check, so a
 * failed endpoint has an empty host.
 */
#include "game/network/session/EndpointParser.h"

#include "engine/core/Text.h"

namespace {

struct Parts {
    std::string host, port;
    const char* error = nullptr;
};

Parts split_brackets(const std::string& text) {
    const size_t end = text.find(']');
    if (end == text.npos) return {.error = "The IPv6 address is missing a closing bracket."};
    const std::string rest = Text::trim(text.substr(end + 1));
    // "[::1]" leaves nothing and is fine, "[::1]:80" leaves ":80", while "[::1]:" and "[::1]80"
    // are refused.
    if (!rest.empty() && (rest[0] != ':' || rest.size() == 1))
        return {.error = "Use [IPv6]:port for an IPv6 port."};
    return {Text::trim(text.substr(1, end - 1)), rest.empty() ? rest : Text::trim(rest.substr(1))};
}

Parts split(const std::string& text) {
    if (text.starts_with('[')) return split_brackets(text);
    if (text.find_first_of("[]") != text.npos) return {.error = "IPv6 brackets are malformed."};
    // More than one colon make an IPv6 address, to which no port can be added without brackets.
    const size_t colon = text.find(':');
    // "::1" is all host. "example:" gives an empty port, for which parse() keeps the default.
    if (colon == text.npos || text.find(':', colon + 1) != text.npos) return {text, ""};
    return {Text::trim(text.substr(0, colon)), Text::trim(text.substr(colon + 1))};
}

const char* read_port(std::string_view text, int& port) {
    const bool is_negative = text.starts_with('-');
    // The sign is taken off first, so "-5" is told about the range and not that it is no number.
    if (is_negative || text.starts_with('+')) text.remove_prefix(1);
    if (text.empty() || text.find_first_not_of("0123456789") != text.npos)
        return "The port must be a number from 1 to 65535.";
    // Digits too many for an int, as in 99999999999, come back as an error and get the range
    // message.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
    if (error != std::errc() || is_negative || port < 1 || port > 65535)
        return "The port must be from 1 to 65535.";
    return nullptr;
}

} // namespace

ConnectionEndpoint EndpointParser::parse(std::string_view text, int default_port) {
    ConnectionEndpoint endpoint;
    endpoint.original_display = Text::trim(text);
    endpoint.port = default_port;
    const auto fail = [&](const char* message) {
        endpoint.error_message = message;
        return endpoint;
    };
    if (default_port < 1 || default_port > 65535) return fail("The configured default port is invalid.");
    if (endpoint.original_display.empty()) return fail("Enter a hostname or IP address.");
    const Parts parts = split(endpoint.original_display);
    if (parts.error) return fail(parts.error);
    if (parts.host.empty()) return fail("The hostname or IP address is empty.");
    if (parts.host.find_first_of(" \t\n") != parts.host.npos)
        return fail("The hostname or IP address contains whitespace.");
    if (!parts.port.empty())
        if (const char* error = read_port(parts.port, endpoint.port)) return fail(error);

    endpoint.host = Text::lower(parts.host);
    const bool is_ipv6 = endpoint.host.find(':') != endpoint.host.npos;
    endpoint.normalized_display = format(is_ipv6 ? "[%s]:%d" : "%s:%d", endpoint.host, endpoint.port);
    return endpoint;
}

// The port is always written out, so 0 is refused and not replaced by the default. "::1" and 7777
// become "[::1]:7777", since without brackets it would all be read as host.
ConnectionEndpoint EndpointParser::parse_parts(const std::string& host, int64_t port) {
    return parse(format(host.find(':') != host.npos ? "[%s]:%d" : "%s:%d", host, port));
}
