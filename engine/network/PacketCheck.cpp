#include "engine/network/PacketCheck.h"

#include "engine/network/Datagram.h"

namespace {

enum Chunk : uint8_t {
    DATA,
    GREETING,
    GREETING_ANSWER,
    RECEIPT,
    HEARTBEAT,
    HEARTBEAT_ANSWER,
    ABORT,
    SHUTDOWN,
    SHUTDOWN_ANSWER,
    COOKIE = 10,
    COOKIE_ANSWER,
    SHUTDOWN_END = 14,
};

constexpr uint8_t LAST = 1, UNORDERED = 4;   // flags of data; ours keeps its order
constexpr size_t SHORTEST_BEFORE_LAST = 600; // a message is cut only where a packet is full
constexpr size_t COOKIE_FIELD = 7;           // the only one in a greeting's answer
constexpr size_t REASONS_TO_STAY = 0xB0;     // from here on an abort would not end the connection
constexpr size_t LEAST_WINDOW = 1500;        // with less the library ends what there is already

size_t read_16(std::span<const uint8_t> bytes, size_t at) { return size_t(bytes[at] << 8 | bytes[at + 1]); }

// Whoever greets needs to know no secret. So he could end another's connection by a greeting in his name.
bool greets_well(std::span<const uint8_t> chunk) {
    const size_t tag = read_16(chunk, 4) | read_16(chunk, 6),
                 window = read_16(chunk, 8) << 16 | read_16(chunk, 10);
    return tag != 0 && window >= LEAST_WINDOW && read_16(chunk, 12) != 0 && read_16(chunk, 14) != 0;
}

bool is_sound_chunk(std::span<const uint8_t> chunk, bool is_for_host, bool is_alone) {
    const size_t length = chunk.size();
    switch (chunk[0]) {
    case DATA:
        return length > (chunk[1] & LAST ? 16 : SHORTEST_BEFORE_LAST) && !(chunk[1] & UNORDERED);
    case GREETING:
        return is_for_host && is_alone && length == 20 && greets_well(chunk);
    case GREETING_ANSWER:
        return !is_for_host && is_alone && length > 24 && read_16(chunk, 20) == COOKIE_FIELD &&
               read_16(chunk, 22) == length - 20 && greets_well(chunk);
    case RECEIPT:
        return length >= 16 && length == 16 + 4 * (read_16(chunk, 12) + read_16(chunk, 14));
    case HEARTBEAT:
    case HEARTBEAT_ANSWER:
        return length == 44 && read_16(chunk, 6) == length - 4;
    case ABORT:
        return length < 8 || read_16(chunk, 4) < REASONS_TO_STAY;
    case SHUTDOWN:
        return length == 8;
    case COOKIE:
        return is_for_host && is_alone; // or what follows it might end what it begins
    case COOKIE_ANSWER:
        return !is_for_host && length == 4;
    case SHUTDOWN_ANSWER:
    case SHUTDOWN_END:
        return length == 4;
    default:
        return false;
    }
}

} // namespace

bool is_sound_packet(std::span<const uint8_t> packet, bool is_for_host) {
    if (packet.size() <= Datagram::SCTP_HEADER) return false;
    for (size_t at = Datagram::SCTP_HEADER; at < packet.size();) {
        const auto rest = packet.subspan(at);
        const size_t length = rest.size() < 4 ? 0 : read_16(rest, 2), padded = (length + 3) & ~size_t(3);
        if (length < 4 || padded > rest.size()) return false;
        const bool is_alone = at == Datagram::SCTP_HEADER && padded == rest.size();
        if (!is_sound_chunk(rest.first(length), is_for_host, is_alone)) return false;
        at += padded;
    }
    return true;
}

bool asks_to_come_in(std::span<const uint8_t> packet) {
    return packet.size() > Datagram::SCTP_HEADER && packet[Datagram::SCTP_HEADER] == COOKIE;
}
