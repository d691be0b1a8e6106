/*
 * Handles the RC4 and XOR protections of old Office files. An Rc4Codec starts either from a
 * header, which setPassword checks a password against, or from a new password, for which protect
 * makes the verifier that writeHeader stores. In both cases deriveKey fills m_digest, setBlock
 * turns it into the key of one block, and decode runs the cipher over data at a given position. An
 * m_systemKeySize of 0 selects the MD5 scheme, any other value the SHA-1 scheme with keys of that
 * many bytes.
 */
#include "engine/office/crypto/office_codecs.h"

#include <algorithm>
#include <bit>

#include "engine/common/errors.h"
#include "engine/common/random_bytes.h"
#include "engine/office/crypto/decrypted_stream.h"
#include "engine/office/crypto/hashes.h"

namespace kx {

// ---- RC4

namespace {

constexpr uint16_t kOwnVersion = 1;      // major and minor
constexpr size_t kDigestBytesInKey = 5;  // 40 bits, all that could be exported once
constexpr uint32_t kSystemRc4 = 0x6801, kSystemSha1 = 0x8004, kMostSystemBits = 128;

}  // namespace

Rc4Codec::Rc4Codec(size_t blockSize, ByteReader header) : m_blockSize(blockSize) {
    if (header.u16() != kOwnVersion || header.u16() != kOwnVersion) throw UnknownProtection();
    std::ranges::copy(header.bytes(m_salt.size()), m_salt.begin());
    std::ranges::copy(header.bytes(m_verifier.size()), m_verifier.begin());
    std::ranges::copy(header.bytes(Md5::Digest().size()), m_verifierHash.begin());
}

// [MS-OFFCRYPTO] 2.3.5.1
Rc4Codec Rc4Codec::withSystemKeys(size_t blockSize, ByteReader header) {
    constexpr uint16_t kFirstMajor = 2, kLastMajor = 4, kMinor = 2;
    constexpr uint32_t kDefault = 0, kDefaultBits = 40;
    Rc4Codec codec(blockSize);
    const uint16_t major = header.u16();
    const bool isKnownVersion = major >= kFirstMajor && major <= kLastMajor && header.u16() == kMinor;
    if (!isKnownVersion) throw UnknownProtection();
    header.skip(sizeof(uint32_t));  // flags, repeated in the part that follows
    // The description of the cipher is cut out by its stated size, so the salt after it is found
    // however long the provider's name is.
    ByteReader cipher = header.part(header.u32());
    cipher.skip(2 * sizeof(uint32_t));
    const uint32_t method = cipher.u32(), hash = cipher.u32(), bits = cipher.u32();
    codec.m_systemKeySize = (bits == kDefault ? kDefaultBits : bits) / 8;
    const bool isKnown =
        (method == kSystemRc4 || method == kDefault) && (hash == kSystemSha1 || hash == kDefault) &&
        codec.m_systemKeySize >= kDefaultBits / 8 && codec.m_systemKeySize <= kMostSystemBits / 8;
    if (!isKnown || header.u32() != codec.m_salt.size()) throw UnknownProtection();
    std::ranges::copy(header.bytes(codec.m_salt.size()), codec.m_salt.begin());
    std::ranges::copy(header.bytes(codec.m_verifier.size()), codec.m_verifier.begin());
    if (header.u32() != codec.m_verifierHash.size()) throw UnknownProtection();
    std::ranges::copy(header.bytes(codec.m_verifierHash.size()), codec.m_verifierHash.begin());
    return codec;
}

Rc4Codec::Rc4Codec(size_t blockSize, std::u16string_view password) : m_blockSize(blockSize) {
    protect(password);
}

Rc4Codec Rc4Codec::withSystemKeys(size_t blockSize, std::u16string_view password) {
    Rc4Codec codec(blockSize);
    // Must be set before protect, which chooses the hash and the derivation of the key by it.
    codec.m_systemKeySize = kMostSystemBits / 8;
    codec.protect(password);
    return codec;
}

void Rc4Codec::protect(std::u16string_view password) {
    FillAtRandom(m_salt);
    FillAtRandom(m_verifier);
    if (m_systemKeySize > 0)
        m_verifierHash = Sha1::of(m_verifier);
    else
        std::ranges::copy(Md5::of(m_verifier), m_verifierHash.begin());
    if (!deriveKey(password))
        throw EngineError(kErrorCannotWriteFile, "the format has no passwords of this length");
    // The hash was taken of the plain verifier, so both are enciphered only now. RC4 undoes
    // itself, so decode serves for this too; the hash continues the key stream at position 16,
    // where setPassword expects it.
    decode(0, m_verifier);
    decode(m_verifier.size(), m_verifierHash);
}

void Rc4Codec::writeHeader(ByteWriter& out) const {
    if (m_systemKeySize == 0) {
        out.u16(kOwnVersion).u16(kOwnVersion).bytes(m_salt).bytes(m_verifier);
        out.bytes(std::span(m_verifierHash).first(Md5::Digest().size()));
        return;
    }
    constexpr uint16_t kMajor = 2, kMinor = 2;
    constexpr uint32_t kCryptoApi = 4, kRc4Provider = 1;
    ByteWriter cipher;
    cipher.u32(kCryptoApi).u32(0).u32(kSystemRc4).u32(kSystemSha1).u32(8 * m_systemKeySize).u32(kRc4Provider);
    cipher.u32(0).u32(0).utf16(u"Microsoft Enhanced Cryptographic Provider v1.0").u16(0);
    out.u16(kMajor).u16(kMinor).u32(kCryptoApi).u32(cipher.size()).bytes(cipher.data());
    out.u32(m_salt.size()).bytes(m_salt).bytes(m_verifier).u32(m_verifierHash.size()).bytes(m_verifierHash);
}

bool Rc4Codec::deriveKey(std::u16string_view password) {
    // Without a cipher, decode has to call setBlock, so it cannot go on with the key of an earlier
    // password.
    m_cipher.reset();
    if (m_systemKeySize > 0) {
        constexpr size_t kLongestPassword = 244;
        if (password.empty() || password.size() > kLongestPassword) return false;
        Sha1 hash;
        hash.update(m_salt);
        hash.updateText(password);
        m_digest = hash.get();
        return true;
    }
    if (password.empty() || password.size() > kLongestBinaryPassword) return false;
    Md5 hash;
    hash.updateText(password);
    const Md5::Digest ofPassword = hash.get();
    for (int i = 0; i < 16; ++i) {
        hash.update(std::span(ofPassword).first(kDigestBytesInKey));
        hash.update(m_salt);
    }
    std::ranges::copy(hash.get(), m_digest.begin());
    return true;
}

// Deciphers copies of the verifier and its hash and checks that they match, so the stored ones
// remain for another try. A failed try can leave the wrong key in m_digest: decode data only after
// true.
bool Rc4Codec::setPassword(std::u16string_view password) {
    if (!deriveKey(password)) return false;
    Bytes16 plain = m_verifier;
    Bytes20 plainHash = m_verifierHash;
    decode(0, plain);
    decode(plain.size(), plainHash);
    if (m_systemKeySize > 0) return Sha1::of(plain) == plainHash;
    return std::ranges::equal(Md5::of(plain), std::span(plainHash).first(Md5::Digest().size()));
}

// The block number is hashed into the key, so blocks can be deciphered in any order. The MD5
// scheme feeds in only 5 bytes of m_digest, but uses all 16 bytes of the result as the key.
void Rc4Codec::setBlock(size_t block) {
    const auto number = static_cast<uint32_t>(block);
    if (m_systemKeySize > 0) {
        Sha1 hash;
        hash.update(m_digest);
        hash.updateNumber(number);
        Sha1::Digest digest = hash.get();
        Bytes16 key{};
        std::copy_n(digest.begin(), m_systemKeySize, key.begin());
        // One of 40 bits is filled up with zeros, any other is used as it is.
        const bool isFilledUp = m_systemKeySize == kDigestBytesInKey;
        m_cipher.emplace(std::span(key).first(isFilledUp ? key.size() : m_systemKeySize));
        Wipe(key.data(), key.size());
        Wipe(digest.data(), digest.size());
    } else {
        Md5 hash;
        hash.update(std::span(m_digest).first(kDigestBytesInKey));
        hash.updateNumber(number);
        m_cipher.emplace(hash.get());
    }
    m_block = block;
    m_within = 0;
}

// Takes any position, though going back within a block means making its key again. With blocks of
// 512, 100 bytes at position 1000 start at 488 in block 1: 24 are done there and 76 in block 2.
void Rc4Codec::decode(size_t position, std::span<uint8_t> bytes) {
    while (!bytes.empty()) {
        const size_t block = position / m_blockSize, within = position % m_blockSize;
        // The cipher only runs forward.
        if (!m_cipher || block != m_block || within < m_within) setBlock(block);
        m_cipher->skip(within - m_within);
        const auto part = bytes.first(std::min(bytes.size(), m_blockSize - within));
        m_cipher->apply(part);
        m_within = within + part.size();
        position += part.size();
        bytes = bytes.subspan(part.size());
    }
}

std::unique_ptr<CStream> Rc4Codec::decryptStream(std::unique_ptr<CStream> source, size_t plainSize) const {
    const size_t size = source->getSize();
    // The stream gets its own copy of the codec, key included, so the password must have been set
    // before this call.
    return std::make_unique<DecryptedStream>(
        std::move(source), size,
        [codec = *this, plainSize](size_t position, std::span<uint8_t> bytes) mutable {
            // The first plainSize bytes pass unchanged. If there are 100, the piece at 0 is
            // deciphered from 100 on and the piece at 4096 as a whole; the inner min keeps the
            // subtraction from wrapping.
            const size_t plain = std::min(plainSize - std::min(plainSize, position), bytes.size());
            codec.decode(position + plain, bytes.subspan(plain));
        });
}

// ---- XOR

namespace {

// What follows a short password.
constexpr uint8_t kPadding[] = {0xBB, 0xFF, 0xFF, 0xBA, 0xFF, 0xFF, 0xB9, 0x80,
                                0x00, 0xBE, 0x0F, 0x00, 0xBF, 0x0F, 0x00};

// One step of a 16-bit feedback register: 0x8000 turns into 0x0001, which is odd and so becomes
// 0x1021; then come 0x2042 and 0x4084.
uint16_t TurnKey(uint16_t key) {
    key = std::rotl(key, 1);
    return key & 1 ? key ^ 0x1020 : key;
}

// Goes from the last character to the first. Each of its bits that counts has a turn of the
// register, xored into the key when the bit is set. end makes eight turns for each character,
// which brings in the length.
uint16_t XorKey(std::string_view password) {
    uint16_t key = 0, bit = 0x8000, end = 0xFFFF;
    for (size_t i = password.size(); i-- > 0;) {
        for (int shift = 0; shift < 8; ++shift) {
            bit = TurnKey(bit);
            end = TurnKey(end);
            // The highest bit of a character does not count.
            if (shift < 7 && password[i] >> shift & 1) key ^= bit;
        }
    }
    return key ^ end;
}

// Rotates each character within 15 bits by its place, counted from 1. For "a", 0x61 becomes 0xC2,
// and 0x0001 ^ 0xCE4B ^ 0x00C2 gives 0xCE88.
uint16_t XorVerifier(std::string_view password) {
    uint32_t verifier = static_cast<uint32_t>(password.size()) ^ 0xCE4B;
    for (size_t i = 0; i < password.size(); ++i) {
        const uint32_t character = static_cast<uint8_t>(password[i]), turn = (i + 1) % 15;
        verifier ^= (character << turn & 0x7FFF) | character >> (15 - turn);
    }
    return static_cast<uint16_t>(verifier);
}

}  // namespace

// The password must fit into m_bytes and leave no more than the 15 bytes that kPadding can fill.
// The low byte of m_key goes into even places and the high byte into odd ones.
XorCodec::XorCodec(std::string_view password) : m_key(XorKey(password)), m_verifier(XorVerifier(password)) {
    const auto rest = std::ranges::copy(password, m_bytes.begin()).out;
    std::copy_n(kPadding, m_bytes.end() - rest, rest);
    for (size_t i = 0; i < m_bytes.size(); ++i) {
        const uint8_t ofKey = static_cast<uint8_t>(i % 2 == 0 ? m_key : m_key >> 8);
        m_bytes[i] = std::rotl(static_cast<uint8_t>(m_bytes[i] ^ ofKey), 2);
    }
}

// Keeps no position: index chooses the key byte for the first byte, and the key repeats. The
// rotation comes before the xor, so unlike with RC4 a second pass does not restore the input.
void XorCodec::decode(size_t index, std::span<uint8_t> bytes) const {
    for (uint8_t& byte : bytes) byte = std::rotl(byte, 3) ^ m_bytes[index++ % m_bytes.size()];
}

}  // namespace kx
