// The record tree of OfficeArt drawings ([MS-ODRAW] 2.2), which contain the shapes of DOC, XLS and PPT files.
// Presentations use the same header for all their records.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"

namespace kx::art {

enum RecordType : uint16_t {
    kDggContainer = 0xF000,
    kBStoreContainer = 0xF001,
    kDgContainer = 0xF002,
    kSpgrContainer = 0xF003,
    kSpContainer = 0xF004,
    kSolverContainer = 0xF005,
    kFDGG = 0xF006,
    kFBSE = 0xF007,
    kFDG = 0xF008,
    kFSPGR = 0xF009,
    kFSP = 0xF00A,
    kFOPT = 0xF00B,
    kClientTextbox = 0xF00D,
    kChildAnchor = 0xF00F,
    kClientAnchor = 0xF010,
    kClientData = 0xF011,
    kSplitMenuColors = 0xF11E,
    kSecondaryFOPT = 0xF121,
    kTertiaryFOPT = 0xF122,
};

// OfficeArtRecordHeader
struct RecordHeader {
    static constexpr size_t kSize = 8;
    static constexpr uint8_t kContainerVersion = 0xF;

    uint8_t version = 0;
    uint16_t instance = 0;  // a count or a kind, depending on the type
    uint16_t type = 0;
    uint32_t length = 0;  // of the body
};

// Both throw DamagedData when the bytes end early.
RecordHeader ReadRecordHeader(ByteReader& bytes);
RecordHeader ReadStreamRecordHeader(CStream& stream);

struct Record : RecordHeader {
    ByteReader body;
};
// The next record in a container's body; nothing at its end. A record that is longer than the rest of the
// container is cut there: some writers store wrong lengths, but the content is valid.
std::optional<Record> NextRecord(ByteReader& container);

void WriteRecordHeader(CStream& out, const RecordHeader& header);

// Writes a record with the body written by `writeBody`. The stream must be seekable.
template <typename WriteBody>
void WriteRecord(CStream& out, uint16_t type, uint8_t version, uint16_t instance, WriteBody&& writeBody) {
    const size_t start = out.tell();
    WriteRecordHeader(out, {});
    writeBody();
    const size_t end = out.tell();
    out.seek(start);
    WriteRecordHeader(out,
                      {version, instance, type, static_cast<uint32_t>(end - start - RecordHeader::kSize)});
    out.seek(end);
}

template <typename WriteBody>
void WriteContainer(CStream& out, uint16_t type, uint16_t instance, WriteBody&& writeBody) {
    WriteRecord(out, type, RecordHeader::kContainerVersion, instance, writeBody);
}

}  // namespace kx::art
