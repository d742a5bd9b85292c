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
        another->send(way, std::array<uint8_t, 2>{2, 2});
        std::array<uint8_t, 10> datagram;
        UdpAddress from;
        for (const auto& [socket, length, sender] : {std::tuple(&*ones, 1u, &*one), {&all, 2u, &*another}}) {
            EXPECT_EQ(socket->receive(datagram, from), length) << address;
            EXPECT_EQ(from.port, sender->port());
            EXPECT_FALSE(socket->receive(datagram, from));
        }
        EXPECT_FALSE(UdpSocket::open(all.port())) << "two games share a port";
    }
}

} // namespace
