#pragma once

#include <string_view>

#include "game/network/session/ConnectionEndpoint.h"

// Understands what players type: a host name, an IPv4 or an IPv6 address, with or without a port.
namespace EndpointParser {

constexpr int DEFAULT_PORT = ConnectionEndpoint::DEFAULT_PORT;

ConnectionEndpoint parse(std::string_view text, int default_port = DEFAULT_PORT);
// Of a host without brackets and a port that belong together.
ConnectionEndpoint parse_parts(const std::string& host, int64_t port);

} // namespace EndpointParser
