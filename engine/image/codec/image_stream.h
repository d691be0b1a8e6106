// A buffered stream for reading the bytes of a picture one by one.
#pragma once

#include <array>

#include "engine/common/stream/stream.h"

namespace kx {

// Starts at the beginning of the source, which must not be used or changed meanwhile.
class ImageStream final : public CStream {
public:
    explicit ImageStream(CStream& source) : m_source(source) { source.seek(0); }

    // -1 at the end
    int32_t readByte() { return m_next < m_end || refill() ? m_buffer[m_next++] : -1; }

    size_t read(void* buffer, size_t count) override;
    void seek(size_t position) override;
    size_t tell() const override { return m_source.tell() - (m_end - m_next); }
    size_t getSize() override { return m_source.getSize(); }

private:
    bool refill();

    CStream& m_source;
    std::array<uint8_t, 4096> m_buffer;
    size_t m_next = 0;
    size_t m_end = 0;
};

}  // namespace kx
