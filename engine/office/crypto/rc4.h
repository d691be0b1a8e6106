// The RC4 stream cipher of the binary office formats. Deciphering and enciphering are the same.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "engine/office/crypto/wipe.h"

namespace kx {

class Rc4 {
public:
    explicit Rc4(std::span<const uint8_t> key);
    ~Rc4() { Wipe(m_state.data(), m_state.size()); }

    // Enciphers or deciphers the bytes in place, continuing where the last call ended.
    void apply(std::span<uint8_t> bytes);
    void skip(size_t count);

private:
    uint8_t next();

    std::array<uint8_t, 256> m_state;
    uint8_t m_i = 0;
    uint8_t m_j = 0;
};

}  // namespace kx
