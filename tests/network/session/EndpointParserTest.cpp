/*
 * Checks how a typed address is split into host and port and written back in one form. The first
 * table holds spellings that must be understood, with 7777 filled in where no port is given; the
 * second holds mistakes and the message that each must produce.
 */
#include <gtest/gtest.h>

#include "game/network/session/EndpointParser.h"

namespace {

TEST(EndpointParser, UnderstandsWhatPlayersType) {
    struct Case {
        const char *typed, *host;
        int port;
        const char* normalized;
    };
    // Two or more colons without brackets mean an IPv6 address without a port. Spaces around the
    // parts are dropped, letters become small, and only IPv6 hosts are written back in brackets.
    for (const Case& each : std::initializer_list<Case>{
             {"10.0.0.5:25565", "10.0.0.5", 25565, "10.0.0.5:25565"},
             {"LAKESIDE-PC", "lakeside-pc", 7777, "lakeside-pc:7777"},
             {"10.0.0.5:+80", "10.0.0.5", 80, "10.0.0.5:80"},
             {"10.0.0.5:", "10.0.0.5", 7777, "10.0.0.5:7777"},
             {"[FE80::1]:7000", "fe80::1", 7000, "[fe80::1]:7000"},
             {" \t[ FE80::1 ] : 7000\r\n", "fe80::1", 7000, "[fe80::1]:7000"},
             {"::1", "::1", 7777, "[::1]:7777"},
             {"fe80::1:8000", "fe80::1:8000", 7777, "[fe80::1:8000]:7777"}, // the last group is part of it
             {"[10.0.0.5]:80", "10.0.0.5", 80, "10.0.0.5:80"},
         }) {
        const ConnectionEndpoint endpoint = EndpointParser::parse(each.typed);
        EXPECT_TRUE(endpoint.is_valid()) << each.typed << ": " << endpoint.error_message;
        EXPECT_EQ(endpoint.host, each.host) << each.typed;
        EXPECT_EQ(endpoint.port, each.port) << each.typed;
        EXPECT_EQ(endpoint.normalized_display, each.normalized) << each.typed;
    }
}

TEST(EndpointParser, SaysWhatIsWrong) {
    // A port that is a number but out of range gets another message than one that is no whole
    // number. -5 and the 20 digits, too many for a 64-bit integer, belong to the first kind.
    const std::pair<const char*, const char*> cases[] = {
        {"  ", "Enter a hostname or IP address."},
        {"[::1", "The IPv6 address is missing a closing bracket."},
        {"[::1]:", "Use [IPv6]:port for an IPv6 port."},
        {"[::1]x", "Use [IPv6]:port for an IPv6 port."},
        {"10.0.0.5]:80", "IPv6 brackets are malformed."},
        {"[]:80", "The hostname or IP address is empty."},
        {":80", "The hostname or IP address is empty."},
        {"my pc", "The hostname or IP address contains whitespace."},
        {"10.0.0.5:abc", "The port must be a number from 1 to 65535."},
        {"10.0.0.5:8.0", "The port must be a number from 1 to 65535."},
        {"10.0.0.5:0", "The port must be from 1 to 65535."},
        {"10.0.0.5:65536", "The port must be from 1 to 65535."},
        {"10.0.0.5:-5", "The port must be from 1 to 65535."},
        {"10.0.0.5:99999999999999999999", "The port must be from 1 to 65535."},
    };
    for (const auto& [typed, message] : cases) {
        const ConnectionEndpoint endpoint = EndpointParser::parse(typed);
        EXPECT_EQ(endpoint.error_message, message) << typed;
        EXPECT_FALSE(endpoint.is_valid()) << typed;
        // Nothing half read may be left: the two texts joined are empty only if both are.
        EXPECT_EQ(endpoint.host + endpoint.normalized_display, "") << typed;
    }
    // A default of 0 is refused when it would have to stand in for the missing port.
    EXPECT_EQ(EndpointParser::parse("10.0.0.5", 0).error_message, "The configured default port is invalid.");
}

} // namespace
