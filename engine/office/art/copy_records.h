// Functions that walk through records, copy them, and write others like them.
#pragma once

#include <vector>

#include "engine/office/art/art_records.h"

namespace kx::art {

using Bytes = std::vector<uint8_t>;

// Calls `visit` for each record that is not a container, as deep as sound drawings go.
template <typename Visit>
void ForEachAtom(ByteReader records, Visit visit, int depth = 0) {
    constexpr int kDeepest = 128;
    while (const auto record = NextRecord(records)) {
        if (record->version != RecordHeader::kContainerVersion)
            visit(*record);
        else if (depth < kDeepest)
            ForEachAtom(record->body, visit, depth + 1);
    }
}

// Returns the bytes that `write` writes to its argument.
template <typename Write>
Bytes Capture(Write write) {
    CMemStream out;
    write(out);
    return {out.getBuffer().begin(), out.getBuffer().end()};
}

inline void WriteBytes(CStream& out, std::span<const uint8_t> bytes) {
    if (!bytes.empty()) out.write(bytes.data(), bytes.size());
}
// Writes all unread bytes.
inline void WriteBytes(CStream& out, ByteReader bytes) { WriteBytes(out, bytes.bytes(bytes.left())); }

// Writes a record with the header of another one and a new body.
template <typename WriteBody>
void WriteLike(CStream& out, const RecordHeader& header, WriteBody writeBody) {
    WriteRecord(out, header.type, header.version, header.instance, writeBody);
}
inline void CopyRecord(CStream& out, const Record& record) {
    WriteLike(out, record, [&] { WriteBytes(out, record.body); });
}

// Copies the records of a container, except those for which `replace` returns true, after writing a
// replacement or nothing.
template <typename Replace>
void CopyRecords(CStream& out, ByteReader container, Replace replace) {
    while (const auto record = NextRecord(container)) {
        if (!replace(*record)) CopyRecord(out, *record);
    }
}
// The same, including the container's own header.
template <typename Replace>
bool RewriteContainer(CStream& out, const Record& container, Replace replace) {
    WriteLike(out, container, [&] { CopyRecords(out, container.body, replace); });
    return true;
}

}  // namespace kx::art
