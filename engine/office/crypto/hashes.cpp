/*
 * Computes the digests block by block. update gathers input in m_block and hands each full block
 * to the addBlock of the state, which mixes it into what the state holds; get pads the rest, reads
 * the digest off the state and begins afresh. MD2 has its own Finish, while the others share one
 * that follows kBigEndian.
 */
#include "engine/office/crypto/hashes.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace kx {

namespace {

using Words16 = std::array<uint32_t, 16>;

// The bytes 01 02 03 04 give 0x01020304 when bigEndian is set and 0x04030201 otherwise, whatever
// the byte order of the machine.
template <bool bigEndian>
Words16 ReadBlock(const uint8_t* block) {
    Words16 words;
    for (uint32_t& word : words) {
        word = bigEndian ? block[0] << 24 | block[1] << 16 | block[2] << 8 | block[3]
                         : block[3] << 24 | block[2] << 16 | block[1] << 8 | block[0];
        block += sizeof word;
    }
    return words;
}

template <size_t count>
void Add(std::array<uint32_t, count>& sum, const std::array<uint32_t, count>& words) {
    for (size_t i = 0; i < count; ++i) sum[i] += words[i];
}

// ---- The end of a message: fills its last block, with one more where that has no room.

template <typename State, typename Block>
typename Hash<State>::Digest Finish(State& state, Block& block, uint64_t size) {
    constexpr size_t kCountSize = 8;
    size_t used = size % block.size();
    // update hashes a block as soon as it is full, so there is always room for this byte.
    block[used++] = 0x80;
    std::fill(block.begin() + used, block.end(), 0);
    // With 55 bytes in the last block, used is now 56 and the count just fits; with 56 it is 57,
    // and the count goes into an extra block of zeros.
    if (used > block.size() - kCountSize) {
        state.addBlock(block.data());
        block.fill(0);
    }
    for (size_t i = 0; i < kCountSize; ++i) {
        // The count is in bits. Its lowest byte goes last in a big-endian block and at offset 56
        // in the others.
        const size_t place = State::kBigEndian ? block.size() - 1 - i : block.size() - kCountSize + i;
        block[place] = static_cast<uint8_t>(size * 8 >> 8 * i);
    }
    state.addBlock(block.data());

    typename Hash<State>::Digest digest;
    for (size_t i = 0; i < digest.size(); ++i)
        digest[i] = static_cast<uint8_t>(state.words[i / 4] >> 8 * (State::kBigEndian ? 3 - i % 4 : i % 4));
    return digest;
}

// Each byte of padding holds the number of bytes added: a rest of 13 gets three bytes of 3, and an
// empty rest a whole block of 16. The checksum of all blocks, padding included, is then hashed as
// one more block.
template <typename Block>
Md2::Digest Finish(hash_state::Md2& state, Block& block, uint64_t size) {
    const size_t used = size % block.size();
    std::fill(block.begin() + used, block.end(), static_cast<uint8_t>(block.size() - used));
    state.addBlock(block.data());
    // addBlock changes state.checksum while it reads its input, so it must be given a copy.
    const auto checksum = state.checksum;
    state.addBlock(checksum.data());
    return state.digest;
}

}  // namespace

// Leaves fewer than kBlockSize bytes in m_block, which Finish relies on. With 60 bytes held and 10
// more coming, blocks of 64 take 4 to fill up and the other 6 start the next.
template <typename State>
void Hash<State>::update(std::span<const uint8_t> bytes) {
    size_t used = m_size % kBlockSize;
    m_size += bytes.size();
    while (used + bytes.size() >= kBlockSize) {
        const size_t part = kBlockSize - used;
        std::copy_n(bytes.begin(), part, m_block.begin() + used);
        m_state.addBlock(m_block.data());
        bytes = bytes.subspan(part);
        used = 0;
    }
    std::copy(bytes.begin(), bytes.end(), m_block.begin() + used);
}

template <typename State>
void Hash<State>::updateNumber(uint32_t number) {
    uint8_t bytes[sizeof number];
    for (uint8_t& byte : bytes) {
        byte = static_cast<uint8_t>(number);
        number >>= 8;
    }
    update(bytes);
}

template <typename State>
void Hash<State>::updateText(std::u16string_view text) {
    for (char16_t unit : text)
        update(std::array{static_cast<uint8_t>(unit), static_cast<uint8_t>(unit >> 8)});
}

template <typename State>
typename Hash<State>::Digest Hash<State>::get() {
    // Finish pads in m_block itself and advances the state, so the object must be reset before it
    // can take another message.
    const Digest digest = Finish(m_state, m_block, m_size);
    *this = Hash();
    return digest;
}

// ---- The algorithms

namespace hash_state {

void Md2::addBlock(const uint8_t* block) {
    static constexpr uint8_t kDigitsOfPi[256] = {
        41,  46,  67,  201, 162, 216, 124, 1,   61,  54,  84,  161, 236, 240, 6,   19,  98,  167, 5,   243,
        192, 199, 115, 140, 152, 147, 43,  217, 188, 76,  130, 202, 30,  155, 87,  60,  253, 212, 224, 22,
        103, 66,  111, 24,  138, 23,  229, 18,  190, 78,  196, 214, 218, 158, 222, 73,  160, 251, 245, 142,
        187, 47,  238, 122, 169, 104, 121, 145, 21,  178, 7,   63,  148, 194, 16,  137, 11,  34,  95,  33,
        128, 127, 93,  154, 90,  144, 50,  39,  53,  62,  204, 231, 191, 247, 151, 3,   255, 25,  48,  179,
        72,  165, 181, 209, 215, 94,  146, 42,  172, 86,  170, 198, 79,  184, 56,  210, 150, 164, 125, 182,
        118, 252, 107, 226, 156, 116, 4,   241, 69,  157, 112, 89,  100, 113, 135, 32,  134, 91,  207, 101,
        230, 45,  168, 2,   27,  96,  37,  173, 174, 176, 185, 246, 28,  70,  97,  105, 52,  64,  126, 15,
        85,  71,  163, 35,  221, 81,  175, 58,  195, 92,  249, 206, 186, 197, 234, 38,  44,  83,  13,  110,
        133, 40,  132, 9,   211, 223, 205, 244, 65,  129, 77,  82,  106, 220, 55,  200, 108, 193, 171, 250,
        36,  225, 123, 8,   12,  189, 177, 74,  120, 136, 149, 139, 227, 99,  232, 109, 233, 203, 213, 254,
        59,  0,   29,  57,  242, 239, 183, 14,  102, 88,  208, 228, 166, 119, 114, 248, 235, 117, 75,  10,
        49,  68,  80,  180, 143, 237, 31,  26,  219, 153, 141, 51,  159, 17,  131, 20};
    uint8_t last = checksum.back();
    // The checksum is a chain: each byte depends on the one before it, and the first on the last
    // byte left by the previous block.
    for (size_t i = 0; i < kBlockSize; ++i) last = checksum[i] ^= kDigitsOfPi[block[i] ^ last];

    uint8_t mixed[48];
    for (size_t i = 0; i < kBlockSize; ++i) {
        mixed[i] = digest[i];
        mixed[16 + i] = block[i];
        mixed[32 + i] = block[i] ^ digest[i];
    }
    uint8_t value = 0;
    // value is carried from byte to byte and from round to round. Adding the round number, modulo
    // 256, makes the rounds differ from each other.
    for (uint8_t round = 0; round < 18; ++round) {
        for (uint8_t& byte : mixed) value = byte ^= kDigitsOfPi[value];
        value += round;
    }
    std::copy_n(mixed, kBlockSize, digest.begin());
}

// Each round of the others mixes three words in one of these ways.
constexpr auto kChoose = [](uint32_t b, uint32_t c, uint32_t d) { return (b & c) | (~b & d); };
constexpr auto kMajority = [](uint32_t b, uint32_t c, uint32_t d) { return (b & c) | (b & d) | (c & d); };
constexpr auto kParity = [](uint32_t b, uint32_t c, uint32_t d) { return b ^ c ^ d; };

void Md4::addBlock(const uint8_t* block) {
    const Words16 input = ReadBlock<kBigEndian>(block);
    uint32_t a = words[0], b = words[1], c = words[2], d = words[3];
    using Order = std::array<uint8_t, 16>;
    // The published steps swap the roles of a to d; here the values move along instead. After 16
    // steps, a multiple of four, each is back in its own place.
    auto runRound = [&](auto mix, uint32_t constant, std::array<int, 4> shifts, const Order& order) {
        for (size_t i = 0; i < order.size(); ++i) {
            const uint32_t sum = a + mix(b, c, d) + input[order[i]] + constant;
            a = d;
            d = c;
            c = b;
            b = std::rotl(sum, shifts[i % 4]);
        }
    };
    runRound(kChoose, 0, {3, 7, 11, 19}, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15});
    runRound(kMajority, 0x5A827999, {3, 5, 9, 13}, {0, 4, 8, 12, 1, 5, 9, 13, 2, 6, 10, 14, 3, 7, 11, 15});
    runRound(kParity, 0x6ED9EBA1, {3, 9, 11, 15}, {0, 8, 4, 12, 2, 10, 6, 14, 1, 9, 5, 13, 3, 11, 7, 15});
    Add(words, {a, b, c, d});
}

void Md5::addBlock(const uint8_t* block) {
    // The constant of step i is the whole part of |sin(i + 1)| times 2 to the power of 32, with
    // the angle in radians.
    static const auto kSines = [] {
        std::array<uint32_t, 64> sines;
        for (size_t i = 0; i < sines.size(); ++i)
            sines[i] = static_cast<uint32_t>(std::fabs(std::sin(static_cast<double>(i + 1))) * 4294967296.0);
        return sines;
    }();
    const Words16 input = ReadBlock<kBigEndian>(block);
    uint32_t a = words[0], b = words[1], c = words[2], d = words[3];
    // sine lives in the closure and moves on from call to call, so the rounds must run in this
    // order to meet their own constants. first and step pick the words: 1 and 5 give 1, 6, 11, 0
    // and so on.
    auto runRound = [&, sine = kSines.begin()](auto mix, std::array<int, 4> shifts, size_t first,
                                               size_t step) mutable {
        for (size_t i = 0; i < 16; ++i) {
            const uint32_t sum = a + mix(b, c, d) + input[(first + i * step) % 16] + *sine++;
            a = d;
            d = c;
            c = b;
            b += std::rotl(sum, shifts[i % 4]);
        }
    };
    runRound(kChoose, {7, 12, 17, 22}, 0, 1);
    // The same choice with d as the selector: (b & d) | (c & ~d).
    runRound([](uint32_t b, uint32_t c, uint32_t d) { return kChoose(d, b, c); }, {5, 9, 14, 20}, 1, 5);
    runRound(kParity, {4, 11, 16, 23}, 5, 3);
    runRound([](uint32_t b, uint32_t c, uint32_t d) { return c ^ (b | ~d); }, {6, 10, 15, 21}, 0, 7);
    Add(words, {a, b, c, d});
}

// The rotation in the schedule is all that separates SHA, with 0, from SHA-1, with 1.
template <int rotation>
void Sha<rotation>::addBlock(const uint8_t* block) {
    std::array<uint32_t, 80> schedule;
    std::ranges::copy(ReadBlock<kBigEndian>(block), schedule.begin());
    for (size_t i = 16; i < schedule.size(); ++i)
        schedule[i] =
            std::rotl(schedule[i - 3] ^ schedule[i - 8] ^ schedule[i - 14] ^ schedule[i - 16], rotation);

    uint32_t a = words[0], b = words[1], c = words[2], d = words[3], e = words[4];
    // input moves on across the calls, 20 words in each, so the four rounds use up the 80 words of
    // the schedule.
    auto runRound = [&, input = schedule.begin()](auto mix, uint32_t constant) mutable {
        for (int i = 0; i < 20; ++i) {
            const uint32_t sum = std::rotl(a, 5) + mix(b, c, d) + e + *input++ + constant;
            e = d;
            d = c;
            c = std::rotl(b, 30);
            b = a;
            a = sum;
        }
    };
    runRound(kChoose, 0x5A827999);
    runRound(kParity, 0x6ED9EBA1);
    runRound(kMajority, 0x8F1BBCDC);
    runRound(kParity, 0xCA62C1D6);
    Add(words, {a, b, c, d, e});
}

}  // namespace hash_state

// The member templates are defined here and not in the header, so a new algorithm needs a line of
// its own to link elsewhere.
template class Hash<hash_state::Md2>;
template class Hash<hash_state::Md4>;
template class Hash<hash_state::Md5>;
template class Hash<hash_state::Sha<0>>;
template class Hash<hash_state::Sha<1>>;

}  // namespace kx
