// ChaCha20 (RFC 8439), whose blocks can be made in any order.
#include "engine/common/stream/scratch_cipher.h"

#include <algorithm>

#include "engine/common/random_bytes.h"

namespace kx {

namespace {

// Places in the state of 16 words: four constants, the key from word 4, the block counter in words
// 12 and 13. A block has 64 bytes, so a stretch of 256 bytes is 4 blocks.
constexpr size_t kKeyAt = 4, kCounterAt = 12, kKeyWords = 8, kWordsOfBlock = 16;
constexpr size_t kBlockSize = kWordsOfBlock * sizeof(uint32_t);

// The same word of several blocks, which are made together.
constexpr size_t kLanes = ScratchCipher::kStretch / kBlockSize;
using Lanes [[gnu::vector_size(kLanes * sizeof(uint32_t))]] = uint32_t;

// One step for all lanes at once: add, XOR, then rotate each word left by `bits`.
template <int bits>
void AddAndMix(Lanes& sum, Lanes addend, Lanes& mixed) {
    sum += addend;
    mixed ^= sum;
    mixed = mixed << bits | mixed >> (32 - bits);
}

void QuarterRound(Lanes& a, Lanes& b, Lanes& c, Lanes& d) {
    AddAndMix<16>(a, b, d);
    AddAndMix<12>(c, d, b);
    AddAndMix<8>(a, b, d);
    AddAndMix<7>(c, d, b);
}

}  // namespace

// The words that are not listed start as zero, so the key bytes can be put in with OR, lowest byte
// first. The counter words stay zero here; makeKeystream sets them in its own copy.
ScratchCipher::ScratchCipher() : m_state{0x61707865, 0x3320646E, 0x79622D32, 0x6B206574} {
    std::array<uint8_t, kKeyWords * sizeof(uint32_t)> key;
    FillAtRandom(key);
    for (size_t i = 0; i < key.size(); ++i)
        m_state[kKeyAt + i / sizeof(uint32_t)] |= uint32_t{key[i]} << 8 * (i % sizeof(uint32_t));
}

void ScratchCipher::makeKeystream(uint64_t stretch) {
    std::array<Lanes, kWordsOfBlock> start;
    for (size_t word = 0; word < kWordsOfBlock; ++word) start[word] = Lanes{} + m_state[word];
    for (size_t lane = 0; lane < kLanes; ++lane) {
        // Each lane gets its own block number: stretch 1 consists of the blocks 4 to 7.
        const uint64_t block = stretch * kLanes + lane;
        start[kCounterAt][lane] = static_cast<uint32_t>(block);
        start[kCounterAt + 1][lane] = static_cast<uint32_t>(block >> 32);
    }
    std::array<Lanes, kWordsOfBlock> x = start;
    for (int round = 0; round < 20; round += 2) {
        // First the columns of the 4 by 4 state, then its diagonals; one pass of the loop is two
        // rounds.
        for (size_t i = 0; i < 4; ++i) QuarterRound(x[i], x[4 + i], x[8 + i], x[12 + i]);
        for (size_t i = 0; i < 4; ++i)
            QuarterRound(x[i], x[4 + (i + 1) % 4], x[8 + (i + 2) % 4], x[12 + (i + 3) % 4]);
    }
    for (size_t word = 0; word < kWordsOfBlock; ++word) {
        // Without adding the start state, the rounds could be computed backwards to the key. The
        // lanes are then put one after the other: word 2 of lane 1 goes to index 18.
        x[word] += start[word];
        for (size_t lane = 0; lane < kLanes; ++lane) m_keystream[lane * kWordsOfBlock + word] = x[word][lane];
    }
    m_stretch = stretch;
}

// XOR with the same keystream undoes itself, so one method serves both directions. For 300 bytes
// at position 300 it takes 212 bytes from offset 44 of stretch 1, then 88 from stretch 2.
void ScratchCipher::apply(size_t position, std::span<uint8_t> bytes) {
    while (!bytes.empty()) {
        const size_t within = position % kStretch;
        // Small calls within one stretch share its keystream. The initial UINT64_MAX equals no
        // real stretch, so the first call makes one.
        if (position / kStretch != m_stretch) makeKeystream(position / kStretch);
        const auto* const keystream = reinterpret_cast<const uint8_t*>(m_keystream.data()) + within;
        const std::span<uint8_t> part = bytes.first(std::min(bytes.size(), kStretch - within));
        for (size_t i = 0; i < part.size(); ++i) part[i] ^= keystream[i];
        position += part.size();
        bytes = bytes.subspan(part.size());
    }
}

}  // namespace kx
