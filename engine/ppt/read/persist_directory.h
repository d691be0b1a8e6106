// The positions of the top-level records of a binary presentation ([MS-PPT] 2.1.2). Each save appends the
// changed records and a directory of them; the newest record with an id is valid.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/common/memory/heap.h"
#include "engine/office/art/art_records.h"
#include "engine/ppt/read/presentation_cipher.h"

namespace kx {
class CompoundFile;
}

namespace kx::ppt {

// Whether it has the streams of a presentation, even if they are damaged or protected.
bool HoldsPresentation(const CompoundFile& file);

struct PersistObject : art::RecordHeader {
    HeapBlock bytes;  // after the header

    ByteReader body() const { return ByteReader(bytes.span()); }
};

class PersistDirectory {
public:
    // Throws EngineError: as DecryptionContext::unlock for a protected file, else kErrorCannotOpen.
    explicit PersistDirectory(const CompoundFile& file);

    // Of a protected file.
    const std::optional<PresentationCipher>& cipher() const { return m_cipher; }

    uint32_t documentId() const { return m_documentId; }
    const std::map<uint32_t, uint32_t>& offsets() const { return m_offsets; }
    // Throws DamagedData when it does not exist.
    PersistObject read(uint32_t persistId) const;
    // Includes its header. Null when it does not exist, or exceeds the stream.
    std::shared_ptr<CStream> open(uint32_t persistId) const;

private:
    PersistObject readAt(uint32_t offset) const;
    void unlock(uint32_t sessionId);
    // What begins there; deciphered if the file is protected.
    std::shared_ptr<CStream> openAt(uint32_t persistId, uint32_t offset) const;
    uint32_t findEditBefore(uint32_t end) const;
    void listObjectsOf(const PersistObject& edit);
    void readUserEdits(uint32_t newest);
    void readEditsBefore(uint32_t offset, const PersistObject& newest);

    std::shared_ptr<CStream> m_stream;
    std::map<uint32_t, uint32_t> m_offsets;  // by persist id
    uint32_t m_documentId = 0;
    std::optional<PresentationCipher> m_cipher;
};

}  // namespace kx::ppt
