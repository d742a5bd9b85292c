/*
 * Checks over real local sockets that a socket opened for one sender gets that sender's datagrams
 * while the shared one gets the rest. It also checks which addresses count as one home.
 */
#include "engine/system/UdpSocket.h"

#include <gtest/gtest.h>

namespace {

TEST(UdpSocket, GivesASenderRoomOfHisOwn) {
    for (const char* address : {"127.0.0.1", "::1"}) {
        const UdpSocket all = *UdpSocket::open(0);
        const auto one = UdpSocket::open(0, address), another = UdpSocket::open(0, address);
        if (!one || !another) continue; // a machine without IPv6
        const UdpAddress way = *UdpAddress::find(address, all.port());
        const auto ones = all.open_for(*UdpAddress::find(address, one->port()));
        ASSERT_TRUE(ones);
        one->send(way, std::array<uint8_t, 1>{1});
        // The lengths 1 and 2 tell the two senders apart.
        another->send(way, std::array<uint8_t, 2>{2, 2});
        std::array<uint8_t, 10> datagram;
        UdpAddress from;
        for (const auto& [socket, length, sender] : {std::tuple(&*ones, 1u, &*one), {&all, 2u, &*another}}) {
            EXPECT_EQ(socket->receive(datagram, from), length) << address;
            EXPECT_EQ(from.port, sender->port());
            // Nothing more may wait on either socket, so no datagram went to the wrong one or to
            // both.
            EXPECT_FALSE(socket->receive(datagram, from));
        }
        EXPECT_FALSE(UdpSocket::open(all.port())) << "two games share a port";
    }
}

// Somebody at home has 80 bits of IPv6 to himself, and one address of IPv4 with all who live there.
TEST(UdpAddress, TellsWhoLivesTogether) {
    const auto live_together = [](const char* one, const char* other) {
        // The ports differ, so they must not count for the home.
        return UdpAddress::find(one, 1)->home() == UdpAddress::find(other, 2)->home();
    };
    EXPECT_TRUE(live_together("10.0.0.5", "10.0.0.5"));
    EXPECT_FALSE(live_together("10.0.0.5", "10.0.0.6"));
    // The same first 48 bits, 2001:db8:1, are enough; the other 80 may differ.
    EXPECT_TRUE(live_together("2001:db8:1::5", "2001:db8:1:ffff:1:2:3:4"));
    EXPECT_FALSE(live_together("2001:db8:1::5", "2001:db8:2::5"));
    EXPECT_FALSE(live_together("10.0.0.5", "::a00:5"));
}

} // namespace
