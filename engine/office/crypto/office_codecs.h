// The ciphers of the binary office formats, and how they make their keys of a password. New files get RC4.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/common/stream/stream.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/crypto/rc4.h"

namespace kx {

// The longest password that these formats allow.
constexpr size_t kLongestBinaryPassword = 15;

// RC4 with a new key for each block of a stream. Blocks have 512 bytes in text documents and 1024 in
// workbooks.
class Rc4Codec : public Decryptor {
public:
    // Both read what a file says of its protection, from the version on, and throw UnknownProtection. Text
    // documents and workbooks have keys of the programs' own, presentations those of the system's crypto
    // library.
    Rc4Codec(size_t blockSize, ByteReader header);
    static Rc4Codec withSystemKeys(size_t blockSize, ByteReader header);
    // For new files, with a salt of their own. Throw EngineError for a longer password than the format has:
    // kLongestBinaryPassword with the programs' own keys.
    Rc4Codec(size_t blockSize, std::u16string_view password);
    static Rc4Codec withSystemKeys(size_t blockSize, std::u16string_view password);
    ~Rc4Codec() override { Wipe(m_digest.data(), m_digest.size()); }

    bool setPassword(std::u16string_view password) override;
    // Writes the encryption header of a new file, as the constructor with a header reads it again.
    void writeHeader(ByteWriter& out) const;
    // Deciphers or enciphers, in place, bytes that are at `position` of their stream.
    void decode(size_t position, std::span<uint8_t> bytes);
    // The whole stream, deciphered or enciphered as it is read, after `plainSize` bytes that stay as they
    // are. It does not refer to the codec, which may be destroyed first.
    std::unique_ptr<CStream> decryptStream(std::unique_ptr<CStream> source, size_t plainSize = 0) const;

private:
    using Bytes16 = std::array<uint8_t, 16>;
    using Bytes20 = std::array<uint8_t, 20>;

    explicit Rc4Codec(size_t blockSize) : m_blockSize(blockSize) {}
    void protect(std::u16string_view password);
    bool deriveKey(std::u16string_view password);
    void setBlock(size_t block);

    size_t m_blockSize;
    size_t m_systemKeySize = 0;  // in bytes; 0 for the program's own keys, which have 40 bits
    Bytes16 m_salt{};
    Bytes16 m_verifier{};      // enciphered, as is its hash
    Bytes20 m_verifierHash{};  // the last 4 bytes only with a key of the system
    Bytes20 m_digest{};        // of password and salt, likewise
    std::optional<Rc4> m_cipher;
    size_t m_block = 0;  // where the cipher is, and how far in the block
    size_t m_within = 0;
};

// The obfuscation of workbooks before 1997: 16 bytes made of the password, over and over.
class XorCodec {
public:
    // One to 15 bytes, in the author's code page.
    explicit XorCodec(std::string_view password);
    ~XorCodec() { Wipe(m_bytes.data(), m_bytes.size()); }

    bool verifyKey(uint16_t key, uint16_t verifier) const { return key == m_key && verifier == m_verifier; }
    // Deciphers in place, beginning with the byte at `index` of the 16.
    void decode(size_t index, std::span<uint8_t> bytes) const;

private:
    std::array<uint8_t, 16> m_bytes{};
    uint16_t m_key;
    uint16_t m_verifier;
};

}  // namespace kx
