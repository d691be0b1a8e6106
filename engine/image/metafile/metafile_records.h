// Iterates the records of an uncompressed metafile, and checks their sizes.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/common/memory/heap.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"

namespace kx {

class MetafileRecords {
public:
    enum class Format : uint8_t { wmf, emf };

    // The first record is at the current position of the stream.
    MetafileRecords(std::shared_ptr<CStream> stream, Format format);

    // Goes to the next record. Returns false at the end, if the data is damaged, and when no more work
    // may be done. May yield to other tasks.
    bool next();

    uint32_t type() const { return m_type; }
    // The record including its type and size. If it is too large for the memory, only the beginning.
    ByteReader data() const { return ByteReader(m_buffer.data(), m_held); }
    size_t size() const { return m_size; }
    // A stream for a part of the record of any size, limited to the record.
    StreamRange part(size_t offset, size_t size = SIZE_MAX) const;

private:
    void countProgress();

    std::shared_ptr<CStream> m_stream;
    Format m_format;
    size_t m_streamSize;
    size_t m_count = 0;
    size_t m_start = 0;  // of the record
    size_t m_next;
    uint32_t m_type = 0;
    size_t m_size = 0;
    HeapBlock m_buffer;
    size_t m_held = 0;
};

}  // namespace kx
