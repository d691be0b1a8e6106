// OLE compound files, which hold the binary office documents and the protected ones of the newer formats: a
// small file system, with storages for its folders and streams for its files. For protected documents see
// crypto/decryption_context.h.
//
// Of a damaged file as much is read as possible. A stream ends at its first missing sector; it is for the
// readers of the formats to find that data is missing.
#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/common/memory/heap_allocator.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"
#include "engine/office/storage/compound_format.h"

namespace kx {

// Whether a file that begins with these bytes is a compound file. Fewer than eight are compared as far as
// they go.
bool IsCompoundSignature(std::span<const uint8_t> start);

// Names of streams and storages ignore the case of ASCII letters.
bool IsSameEntryName(std::u16string_view a, std::u16string_view b);

class CompoundFile {
public:
    // Throw EngineError when this is no compound file.
    explicit CompoundFile(const Utf8Text& path);
    explicit CompoundFile(std::shared_ptr<CStream> file);

    // One of the document's own streams; null when there is none of this name. Every call gives a new one, at
    // its start. They can be read in turn and outlive the compound file.
    std::unique_ptr<CStream> openStream(std::u16string_view name) const;

    // All entries of the file: the root, then each storage before its contents.
    const std::vector<CompoundDirEntry>& entries() const { return m_entries; }
    std::unique_ptr<CStream> open(const CompoundDirEntry& stream) const;

private:
    // The position of a part of a stream in the file.
    struct Run {
        size_t start;  // within the stream
        size_t offset;
        size_t size;
        size_t end() const { return start + size; }
    };
    using Runs = HeapVector<Run>;
    using SectorTable = HeapVector<uint32_t>;  // the sector that follows each one
    class CompoundFileStream;

    Run placeOfSector(size_t sector) const;
    Run placeOfMiniSector(size_t sector) const;
    template <typename PlaceOf>
    static Runs FollowChain(const SectorTable& table, uint32_t sector, uint64_t size, PlaceOf placeOf);
    Runs followChain(uint32_t sector, uint64_t size = UINT64_MAX) const;
    SectorTable readTable(Runs runs, size_t count) const;

    Runs findFat(ByteReader header) const;
    void readDirectory(uint32_t firstSector);

    std::shared_ptr<CStream> m_file;
    size_t m_sectorSize = 0;
    size_t m_sectorCount = 0;
    SectorTable m_fat;
    SectorTable m_miniFat;
    Runs m_miniStream;
    std::vector<CompoundDirEntry> m_entries;
    size_t m_documentStorage = CompoundDirEntry::kRoot;
};

}  // namespace kx
