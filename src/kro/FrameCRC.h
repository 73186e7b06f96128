#pragma once

#include <cstdint>

// CRC-32 with the polynomial 0x04C11DB7, most significant bit first, without reflection and final inversion.
uint32_t GetCRC32(uint32_t crc, uint32_t word);
// Of whole words; 0 for any other length. Ends a line on standard output.
uint32_t GetBufferCRC32(const uint8_t *buffer, uint32_t length, uint32_t crc);

// Whether every picture of a frame ends as its header says: with the end marker or with the CRC of what comes before.
// The frame must have the size that the catalogue gives for the compression ID in its header. Returns 0 or
// KRO_ERROR_CRC, which is also the answer for an ID without such a size.
int CheckFrameCRC(const uint8_t *frame);
