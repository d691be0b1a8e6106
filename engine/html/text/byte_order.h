// Little-endian numbers at an address, without bounds checks: for writers that fill in their own records.
// Data from files is read with ByteReader.
#pragma once

#include <cstdint>

namespace kx {

inline void PutLE16(uint8_t* to, uint32_t value) {
    to[0] = static_cast<uint8_t>(value);
    to[1] = static_cast<uint8_t>(value >> 8);
}
inline void PutLE32(uint8_t* to, uint32_t value) {
    PutLE16(to, value);
    PutLE16(to + 2, value >> 16);
}
inline int16_t GetLE16(const uint8_t* from) { return static_cast<int16_t>(from[0] | from[1] << 8); }
inline uint32_t LEToHost32(const uint8_t* from) {
    return from[0] | from[1] << 8 | from[2] << 16 | static_cast<uint32_t>(from[3]) << 24;
}

}  // namespace kx
