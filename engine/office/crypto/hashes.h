// The message digests that old documents use, by their published definitions: MD2, MD4, MD5, SHA and SHA-1,
// and HMAC over each of them. Nothing new should rely on one.
//
//     Sha1 hash;
//     hash.update(salt);
//     hash.update(password);
//     Sha1::Digest digest = hash.get();
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "engine/office/crypto/wipe.h"

namespace kx {

template <typename State>
class Hash {
public:
    static constexpr size_t kBlockSize = State::kBlockSize;
    using Digest = std::array<uint8_t, State::kDigestSize>;

    ~Hash() { Wipe(this, sizeof *this); }
    void update(std::span<const uint8_t> bytes);
    // In the order of bytes that files have.
    void updateNumber(uint32_t number);
    void updateText(std::u16string_view text);
    // The digest of everything since the last one: a new message begins.
    Digest get();
    static Digest of(std::span<const uint8_t> message) {
        Hash hash;
        hash.update(message);
        return hash.get();
    }

private:
    State m_state;
    std::array<uint8_t, kBlockSize> m_block{};  // filled up to the size of the message so far
    uint64_t m_size = 0;
};

// What the algorithms keep between two blocks.
namespace hash_state {

struct Md2 {
    static constexpr size_t kBlockSize = 16, kDigestSize = 16;
    std::array<uint8_t, 16> digest{}, checksum{};
    void addBlock(const uint8_t* block);
};

struct FourWords {
    static constexpr size_t kBlockSize = 64, kDigestSize = 16;
    static constexpr bool kBigEndian = false;
    std::array<uint32_t, 4> words{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
};
struct Md4 : FourWords {
    void addBlock(const uint8_t* block);
};
struct Md5 : FourWords {
    void addBlock(const uint8_t* block);
};

template <int rotation>
struct Sha {
    static constexpr size_t kBlockSize = 64, kDigestSize = 20;
    static constexpr bool kBigEndian = true;
    std::array<uint32_t, 5> words{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    void addBlock(const uint8_t* block);
};

}  // namespace hash_state

using Md2 = Hash<hash_state::Md2>;
using Md4 = Hash<hash_state::Md4>;
using Md5 = Hash<hash_state::Md5>;
using Sha = Hash<hash_state::Sha<0>>;  // as it was first published
using Sha1 = Hash<hash_state::Sha<1>>;

// A digest that only those who have the key can make. The key stays for the next message.
template <typename Algorithm>
class Hmac {
public:
    explicit Hmac(std::span<const uint8_t> key) {
        if (key.size() > m_key.size()) {
            const auto digest = Algorithm::of(key);
            std::copy(digest.begin(), digest.end(), m_key.begin());
        } else {
            std::copy(key.begin(), key.end(), m_key.begin());
        }
        begin(m_inner, 0x36);
    }
    ~Hmac() { Wipe(m_key.data(), m_key.size()); }

    void update(std::span<const uint8_t> bytes) { m_inner.update(bytes); }
    typename Algorithm::Digest get() {
        const auto inner = m_inner.get();
        Algorithm outer;
        begin(outer, 0x5C);
        outer.update(inner);
        begin(m_inner, 0x36);
        return outer.get();
    }

private:
    void begin(Algorithm& hash, uint8_t pad) const {
        auto block = m_key;
        for (uint8_t& byte : block) byte ^= pad;
        hash.update(block);
        Wipe(block.data(), block.size());
    }

    std::array<uint8_t, Algorithm::kBlockSize> m_key{};
    Algorithm m_inner;
};

}  // namespace kx
