#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <span>

// What stands in a datagram. Its first byte tells the kind:
//   STREAM  a packet of the SCTP library without its ports and its checksum, which UDP has already
//   LOOSE   a piece of a message that may get lost
namespace Datagram {

enum Kind : uint8_t { STREAM = 1, LOOSE = 2 };

constexpr size_t MOST_BYTES = 1232; // passes every IPv6 line whole

constexpr size_t SCTP_HEADER = 12;  // ports, tag, checksum
constexpr size_t STREAM_HEADER = 5; // kind, tag
// Where a datagram is received, so that a full SCTP header fits before what follows the tag.
constexpr size_t MARGIN = SCTP_HEADER - STREAM_HEADER;

inline std::span<const uint8_t> pack_stream(std::span<const uint8_t> packet,
                                            std::array<uint8_t, MOST_BYTES>& out) {
    if (packet.size() < SCTP_HEADER || packet.size() - MARGIN > out.size()) return {};
    out[0] = STREAM;
    std::memcpy(&out[1], &packet[4], 4);
    std::memcpy(&out[STREAM_HEADER], packet.data() + SCTP_HEADER, packet.size() - SCTP_HEADER);
    return std::span(out).first(packet.size() - MARGIN);
}

// The SCTP packet in a buffer that holds a datagram behind the margin; ports and checksum are not filled in.
inline std::span<uint8_t> unpack_stream(std::span<uint8_t> buffer) {
    std::memmove(&buffer[4], &buffer[MARGIN + 1], 4);
    return buffer;
}

struct LooseHeader {
    uint32_t token;    // known only to the two ends
    uint16_t sequence; // per channel; older messages than the last are dropped
    uint8_t channel;
    uint8_t part, last_part;

    static constexpr size_t SIZE = 9;
    static constexpr size_t MOST_PARTS = 16;
    static constexpr size_t PART_BYTES = MOST_BYTES - SIZE;

    void write(uint8_t* out) const {
        out[0] = LOOSE;
        for (int i = 0; i < 4; ++i) out[1 + i] = uint8_t(token >> 8 * i);
        out[5] = uint8_t(sequence);
        out[6] = uint8_t(sequence >> 8);
        out[7] = channel;
        out[8] = uint8_t(part << 4 | last_part);
    }
    static LooseHeader read(const uint8_t* in) {
        uint32_t token = 0;
        for (int i = 0; i < 4; ++i) token |= uint32_t(in[1 + i]) << 8 * i;
        return {token, uint16_t(in[5] | in[6] << 8), in[7], uint8_t(in[8] >> 4), uint8_t(in[8] & 15)};
    }
};

} // namespace Datagram
