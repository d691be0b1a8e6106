// The compound file of an XLS workbook, to read and to change.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/stream/file.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/document_properties.h"

namespace kx {

class CompoundFileWriter;

class WorkbookStorage {
public:
    // An empty one.
    WorkbookStorage() = default;
    // Throws EngineError when this is no compound file.
    explicit WorkbookStorage(std::shared_ptr<CStream> file) : m_file(std::in_place, std::move(file)) {}

    // Null when there is no such stream.
    std::shared_ptr<CStream> openStream(std::u16string_view name) const;
    // An empty stream to write to and read from, in place of the one of this name.
    std::shared_ptr<CStream> createStream(std::u16string_view name);
    // A stream or storage of the file, with all that lies in it.
    void remove(std::u16string_view name) { m_removed.emplace_back(name); }

    // Those that a file had in another format. Not for one that has its own.
    void setProperties(DocumentProperties properties) { m_properties = std::move(properties); }

    // Stores what was created, with everything else as it was. Whatever fails leaves the old file whole.
    void commit(const Utf8Text& target);
    void write(CStream& target);

private:
    struct Created {
        std::u16string name;
        std::shared_ptr<CFile> data;
    };
    const Created* findCreated(std::u16string_view name) const;
    void keepEntries(CompoundFileWriter& writer) const;
    CompoundFileWriter newFile() const;

    std::optional<CompoundFile> m_file;
    std::vector<Created> m_created;
    std::vector<std::u16string> m_removed;
    DocumentProperties m_properties;
};

}  // namespace kx
