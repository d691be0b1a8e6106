// ChaCha20 (RFC 8439), whose blocks can be made in any order.
#include "engine/common/stream/scratch_cipher.h"

#include <algorithm>
#include <bit>

#include "engine/common/random_bytes.h"

namespace kx {

namespace {

constexpr size_t kKeyAt = 4, kCounterAt = 12, kKeyWords = 8;

void QuarterRound(uint32_t& a, uint32_t& b, uint32_t& c, uint32_t& d) {
    a += b;
    d = std::rotl(d ^ a, 16);
    c += d;
    b = std::rotl(b ^ c, 12);
    a += b;
    d = std::rotl(d ^ a, 8);
    c += d;
    b = std::rotl(b ^ c, 7);
}

}  // namespace

ScratchCipher::ScratchCipher() : m_state{0x61707865, 0x3320646E, 0x79622D32, 0x6B206574} {
    std::array<uint8_t, kKeyWords * sizeof(uint32_t)> key;
    FillAtRandom(key);
    for (size_t i = 0; i < key.size(); ++i)
        m_state[kKeyAt + i / sizeof(uint32_t)] |= uint32_t{key[i]} << 8 * (i % sizeof(uint32_t));
}

void ScratchCipher::makeBlock(uint64_t number) {
    m_state[kCounterAt] = static_cast<uint32_t>(number);
    m_state[kCounterAt + 1] = static_cast<uint32_t>(number >> 32);
    std::array<uint32_t, 16> x = m_state;
    for (int round = 0; round < 20; round += 2) {
        for (size_t i = 0; i < 4; ++i) QuarterRound(x[i], x[4 + i], x[8 + i], x[12 + i]);
        for (size_t i = 0; i < 4; ++i)
            QuarterRound(x[i], x[4 + (i + 1) % 4], x[8 + (i + 2) % 4], x[12 + (i + 3) % 4]);
    }
    for (size_t i = 0; i < kBlockSize; ++i)
        m_keystream[i] = static_cast<uint8_t>((x[i / 4] + m_state[i / 4]) >> 8 * (i % 4));
    m_block = number;
}

void ScratchCipher::apply(size_t position, std::span<uint8_t> bytes) {
    while (!bytes.empty()) {
        const size_t within = position % kBlockSize;
        if (position / kBlockSize != m_block) makeBlock(position / kBlockSize);
        const std::span<uint8_t> part = bytes.first(std::min(bytes.size(), kBlockSize - within));
        for (size_t i = 0; i < part.size(); ++i) part[i] ^= m_keystream[within + i];
        position += part.size();
        bytes = bytes.subspan(part.size());
    }
}

}  // namespace kx
