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
    // The keystream is made for this many bytes at once.
    static constexpr size_t kStretch = 256;

    // Creates a new key. Throws EngineError.
    ScratchCipher();

    // Encrypts or decrypts, in place, the bytes at `position` of the file.
    void apply(size_t position, std::span<uint8_t> bytes);

private:
    void makeKeystream(uint64_t stretch);

    std::array<uint32_t, 16> m_state;
    std::array<uint32_t, kStretch / sizeof(uint32_t)> m_keystream;
    uint64_t m_stretch = UINT64_MAX;  // the one of the current keystream
};

}  // namespace kx
