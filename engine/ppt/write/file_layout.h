// Writes the streams of a binary presentation, with a single directory and edit.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "engine/office/storage/document_properties.h"
#include "engine/ppt/write/document_tables.h"
#include "engine/ppt/write/record_builder.h"

namespace kx::ppt {

class PptBinaryWriter {
public:
    // Starts with all top-level records of `source`, which is null for a new file. They are read only when
    // the file is written.
    explicit PptBinaryWriter(const PptSourceFile* source);

    uint32_t documentId() const { return m_documentId; }
    uint32_t newPersistId() { return ++m_lastId; }
    // Whole records.
    void set(uint32_t persistId, const Bytes& record);
    void remove(uint32_t persistId) { m_objects.erase(persistId); }
    // The pictures of the source that its records refer to. Nothing if one of these is damaged.
    std::optional<std::set<uint32_t>> findUsedBlips() const;

    // The properties for a new file. An existing one keeps its own.
    DocumentProperties properties;

    // Copies the other streams of the source. If anything fails, the target stays as it was.
    void assembleCompoundFile(const std::string& path, const DocumentTables& tables,
                              uint32_t firstSlideId) const;

private:
    const PptSourceFile* m_source;
    std::map<uint32_t, std::shared_ptr<CStream>> m_objects;
    uint32_t m_documentId = 1;
    uint32_t m_lastId = 1;
};

}  // namespace kx::ppt
