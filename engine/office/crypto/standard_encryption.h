// What both directions of the standard encryption of OOXML packages share ([MS-OFFCRYPTO] 2.3.4.5
// to 2.3.4.9).
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace kx::standard_encryption {

// The bits of EncryptionHeaderFlags.
constexpr uint32_t kCryptoApi = 0x04, kExternal = 0x10, kAes = 0x20;
// The algorithm ids of EncryptionHeader.
constexpr uint32_t kAes128 = 0x660E, kSha1 = 0x8004;

using Key = std::array<uint8_t, 16>;

// The salt is plain; the other two are enciphered with the key.
struct EncryptionVerifier {
    std::array<uint8_t, 16> salt{};
    std::array<uint8_t, 16> verifier{};
    std::array<uint8_t, 32> verifierHash{};
};

// The caller wipes the key after use.
void DeriveKey(std::u16string_view password, std::span<const uint8_t> salt, Key& key);

}  // namespace kx::standard_encryption
