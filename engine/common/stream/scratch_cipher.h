// The encryption of temporary files. The key is random and only in memory, so that the contents cannot be
// read from the disk by anyone else.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace kx {

class ScratchCipher {
public:
    // Creates a new key. Throws EngineError.
    ScratchCipher();

    // Encrypts or decrypts, in place, the bytes at `position` of the file.
    void apply(size_t position, std::span<uint8_t> bytes);

private:
    static constexpr size_t kBlockSize = 64;

    void makeBlock(uint64_t number);

    std::array<uint32_t, 16> m_state;
    std::array<uint8_t, kBlockSize> m_keystream;
    uint64_t m_block = UINT64_MAX;  // the block of the current keystream
};

}  // namespace kx
