#pragma once

#include <cstdint>
#include <span>

// Whether the SCTP library may see a packet. It trusts lengths that strangers wrote, and a single bad one can
// stop the process; so it gets to see only what it sends itself between two games.
bool is_sound_packet(std::span<const uint8_t> packet, bool is_for_host);
// Whether a sound one begins a connection.
bool asks_to_come_in(std::span<const uint8_t> packet);
