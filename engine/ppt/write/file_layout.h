// Writes the streams of a binary presentation, with a single directory and edit.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/document_properties.h"
#include "engine/ppt/read/presentation_cipher.h"
#include "engine/ppt/write/document_tables.h"
#include "engine/ppt/write/record_builder.h"

namespace kx::ppt {

class JoinedStream;

class PptBinaryWriter {
public:
    // Starts with all top-level records of `source`, which is null for a new file. They are read only when
    // the file is written.
    explicit PptBinaryWriter(const PptSourceFile* source);

    uint32_t documentId() const { return m_documentId; }
    uint32_t newPersistId() { return m_lastId = nextPersistId(); }
    // Whole records.
    void set(uint32_t persistId, const Bytes& record);
    void remove(uint32_t persistId) { m_objects.erase(persistId); }
    // Those of all records except the document's. Throws DamagedData.
    References findReferences() const;

    // The properties for a new file. An existing one keeps its own.
    DocumentProperties properties;
    // With one, everything that tells of the presentation is enciphered.
    std::u16string password;

    // Copies the other streams of the source. If anything fails, the target stays as it was.
    void assembleCompoundFile(const std::string& path, const DocumentTables& tables,
                              uint32_t firstSlideId) const;

private:
    uint32_t nextPersistId() const;
    // Returns the offset of the edit.
    uint32_t writeDocument(JoinedStream& out, uint32_t firstSlideId, const PresentationCipher* cipher) const;
    std::shared_ptr<CStream> joinPictures(const DocumentTables& tables,
                                          const PresentationCipher* cipher) const;
    CompoundFile summaryToProtect() const;

    const PptSourceFile* m_source;
    std::map<uint32_t, std::shared_ptr<CStream>> m_objects;
    uint32_t m_documentId = 1;
    uint32_t m_lastId = 1;
    std::set<uint32_t> m_namedIds;  // by the lists of the source, which may lack the objects themselves
};

}  // namespace kx::ppt
