// Bytes written one after the other into memory, with a position that can go back to fill in what was not
// known yet.
#pragma once

#include <cstdint>
#include <span>

#include "engine/common/heap_allocator.h"

namespace kx {

class CMemoryBuffer {
public:
    // Overwrites from the position on and grows at the end.
    void write(const void* data, size_t size);
    void putByte(uint8_t byte) { write(&byte, 1); }
    // False, and nothing changed, for a position beyond the end.
    bool seek(size_t position);
    size_t position() const { return m_position; }

    size_t size() const { return m_bytes.size(); }
    std::span<const uint8_t> bytes() const { return m_bytes; }

private:
    HeapVector<uint8_t> m_bytes;
    size_t m_position = 0;
};

}  // namespace kx
