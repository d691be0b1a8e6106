// Writes compound files (compound_file.h).
//
//     CompoundFileWriter writer;
//     writer.addStream(u"WordDocument", text);
//     writer.addStream(u"1Table", table);
//     writer.commit(path);
#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"
#include "engine/office/storage/compound_format.h"

namespace kx {

class CompoundFileWriter {
public:
    CompoundFileWriter();

    // The class of the program that the file belongs to.
    void setRootClassId(std::span<const uint8_t, 16> classId);
    // The stream is stored whole. It is read when the file is written, not before.
    void addStream(std::u16string_view name, std::shared_ptr<CStream> data);
    // Copies an entry of another file and returns its index here. `entry.storage` must be the index that this
    // function returned for that storage. A root replaces the one that the writer starts with.
    size_t addEntry(const CompoundDirEntry& entry, std::shared_ptr<CStream> data = nullptr);

    // Throws EngineError(kErrorCannotWriteFile) also for a stream of 2 GB or more, a name of more than 31
    // units, and two equal names in one storage.
    void write(CStream& output);
    // Replaces the file at `target`, which is unchanged when anything fails.
    void commit(const Utf8Text& target);

private:
    struct Entry : CompoundDirEntry {
        std::shared_ptr<CStream> data;
        uint32_t left = compound::kNoEntry;
        uint32_t right = compound::kNoEntry;
        uint32_t child = compound::kNoEntry;
        bool isRed = false;
    };

    void linkEntries();
    uint32_t linkSiblings(std::span<const uint32_t> sorted, int fullLevels);
    void writeDirectory(CStream& output) const;

    std::vector<Entry> m_entries;
};

}  // namespace kx
