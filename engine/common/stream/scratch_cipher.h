// The cipher of temporary files. Its key is random and only in memory, so that nothing of a document can be
// read on the disk after the file or the process is gone.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace kx {

class ScratchCipher {
public:
    // With a key of its own. Throws EngineError.
    ScratchCipher();

    // Enciphers or deciphers, in place, bytes that are at `position` of the file.
    void apply(size_t position, std::span<uint8_t> bytes);

private:
    static constexpr size_t kBlockSize = 64;

    void makeBlock(uint64_t number);

    std::array<uint32_t, 16> m_state;
    std::array<uint8_t, kBlockSize> m_keystream;
    uint64_t m_block = UINT64_MAX;  // whose keystream that is
};

}  // namespace kx
