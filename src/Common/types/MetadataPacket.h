#pragma once

#include <cstdint>
#include <span>

// Ancillary packets, as lists and picture headers hold them, one behind the other:
//   0xFF | flag, 7 low bits of the line | 4 high bits of the line | 2 bytes of its own | n | n bytes | closing byte
namespace metadata {

constexpr uint32_t frameLimit = 256;    // bytes of packets in a frame
constexpr uint32_t pictureLimit = 255;  // a header counts them in one byte

using Bytes = std::span<const uint8_t>;

// Takes the first packet off a list. It is empty where the list ends: at any byte but the marker, or at a cut packet.
inline Bytes takePacket(Bytes &list) {
  constexpr size_t overhead = 7;
  if (list.size() < overhead || list[0] != 0xFF || list.size() < overhead + list[5]) return {};
  const Bytes packet = list.first(overhead + list[5]);
  list = list.subspan(packet.size());
  return packet;
}

// Packets for field pictures must have it.
inline bool hasFlag(Bytes packet) { return packet[1] & 0x80; }

inline bool inSecondField(Bytes packet) { return ((packet[1] & 0x7F) | (packet[2] & 0x0F) << 7) >= 564; }

}  // namespace metadata
