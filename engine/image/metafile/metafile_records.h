// The records of a metafile, one after the other. They come from the picture's unpacked bytes and are checked
// against what is left of them.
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

    // The first record begins where the stream is.
    MetafileRecords(std::shared_ptr<CStream> stream, Format format);

    // Goes to the next record; false at the end, and where the data is damaged. Other tasks get their turn
    // here.
    bool next();

    uint32_t type() const { return m_type; }
    // From the start of the record, with its type and size. Of one that is too large for the memory only the
    // beginning.
    ByteReader data() const { return ByteReader(m_buffer.data(), m_held); }
    size_t size() const { return m_size; }
    // A part of the record, however large it is. Ends with the record.
    StreamRange part(size_t offset, size_t size = SIZE_MAX) const;

private:
    void countProgress();

    std::shared_ptr<CStream> m_stream;
    Format m_format;
    size_t m_streamSize;
    size_t m_start = 0;  // of the record
    size_t m_next;
    uint32_t m_type = 0;
    size_t m_size = 0;
    HeapBlock m_buffer;
    size_t m_held = 0;
};

}  // namespace kx
