// Where the top-level records of a binary presentation lie ([MS-PPT] 2.1.2). Each save appends those that it
// has changed and a directory of them; of two with one id the newer counts.
#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "engine/common/memory/heap.h"
#include "engine/office/art/art_records.h"

namespace kx {
class CompoundFile;
}

namespace kx::ppt {

// Whether it has the streams of a presentation, be they damaged or protected.
bool HoldsPresentation(const CompoundFile& file);

struct PersistObject : art::RecordHeader {
    HeapBlock bytes;  // behind the header

    ByteReader body() const { return ByteReader(bytes.span()); }
};

class PersistDirectory {
public:
    // Throws EngineError: kErrorPasswordNeeded for a protected file, else kErrorCannotOpen.
    explicit PersistDirectory(const CompoundFile& file);

    uint32_t documentId() const { return m_documentId; }
    const std::map<uint32_t, uint32_t>& offsets() const { return m_offsets; }
    // Throws DamagedData when there is none.
    PersistObject read(uint32_t persistId) const;
    // With its header. Null when there is none, or it ends beyond the stream.
    std::shared_ptr<CStream> open(uint32_t persistId) const;

private:
    PersistObject readAt(uint32_t offset) const;
    uint32_t findEditBefore(uint32_t end) const;
    void readUserEdits(uint32_t offset);

    std::shared_ptr<CStream> m_stream;
    std::map<uint32_t, uint32_t> m_offsets;  // by persist id
    uint32_t m_documentId = 0;
};

}  // namespace kx::ppt
