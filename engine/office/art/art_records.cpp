/*
 * Reads and writes the 8-byte headers that frame the records, and cuts a container's body into
 * them one by one.
 */
#include "engine/office/art/art_records.h"

#include <algorithm>
#include <array>

namespace kx::art {

RecordHeader ReadRecordHeader(ByteReader& bytes) {
    // The low 4 bits are the version, the upper 12 the instance: 0x6E01 gives 1 and 0x6E0.
    const uint16_t verInst = bytes.u16();
    return {static_cast<uint8_t>(verInst & 0xF), static_cast<uint16_t>(verInst >> 4), bytes.u16(),
            bytes.u32()};
}

RecordHeader ReadStreamRecordHeader(CStream& stream) {
    std::array<uint8_t, RecordHeader::kSize> bytes{};
    // The reader covers just the bytes received, so a short read throws.
    ByteReader reader(bytes.data(), stream.read(bytes.data(), bytes.size()));
    return ReadRecordHeader(reader);
}

std::optional<Record> NextRecord(ByteReader& container) {
    if (container.left() < RecordHeader::kSize) return {};
    const RecordHeader header = ReadRecordHeader(container);
    return Record{header, container.part(std::min<size_t>(header.length, container.left()))};
}

void WriteRecordHeader(CStream& out, const RecordHeader& header) {
    out << static_cast<uint16_t>(header.instance << 4 | header.version) << header.type << header.length;
}

}  // namespace kx::art
