/*
 * Derives the AES key of a package from password and salt, by repeated SHA-1. Reader and writer
 * must get the same key, so each constant and the order of the updates are part of the file
 * format.
 */
#include "engine/office/crypto/standard_encryption.h"

#include <algorithm>

#include "engine/office/crypto/hashes.h"
#include "engine/office/crypto/wipe.h"

namespace kx::standard_encryption {

void DeriveKey(std::u16string_view password, std::span<const uint8_t> salt, Key& key) {
    constexpr uint32_t kRounds = 50000, kBlock = 0;
    constexpr uint8_t kInnerPad = 0x36;

    Sha1 hash;
    hash.update(salt);
    hash.updateText(password);
    Sha1::Digest digest = hash.get();
    for (uint32_t round = 0; round < kRounds; ++round) {
        // Relies on get() to start the hash afresh.
        hash.updateNumber(round);
        hash.update(digest);
        digest = hash.get();
    }
    hash.update(digest);
    hash.updateNumber(kBlock);
    digest = hash.get();

    std::array<uint8_t, Sha1::kBlockSize> mixed;
    mixed.fill(kInnerPad);
    for (size_t i = 0; i < digest.size(); ++i) mixed[i] ^= digest[i];
    digest = Sha1::of(mixed);
    // One digest of 20 bytes covers the 16 of the key.
    std::copy_n(digest.begin(), key.size(), key.begin());
    Wipe(mixed.data(), mixed.size());
    Wipe(digest.data(), digest.size());
}

}  // namespace kx::standard_encryption
