/*
 * Finds the colours that kept records refer to, and carries the extensions of cell formats over
 * into a new file. AddColorsOf steps to the formatting inside a record and leaves the walk through
 * its optional parts to the helpers. For the extensions, the same checksum is used twice:
 * HasValidExtensions computes it over the original Xf records to compare it with the stored one,
 * and WriteFormatExtensions stores the one of the newly written records. The extensions are then
 * renumbered to the formats of the new file.
 */
#include "engine/office/xls_writer/source/format_extensions.h"

#include <array>

#include "engine/office/xls_writer/style_writer.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr size_t kFutureHeaderSize = 12;

constexpr std::array<uint32_t, 256> MakeChecksumTable() {
    constexpr uint32_t kPolynomial = 0xAF;
    std::array<uint32_t, 256> table{};
    for (uint32_t index = 0; index < table.size(); ++index) {
        uint32_t value = index << 24;
        // Shifts the byte out at the top, and mixes in the polynomial whenever a set bit leaves.
        // For index 1 this happens only in the eighth step, so its entry is 0xAF; for index 2 it
        // happens one step earlier, which gives 0x15E.
        for (int bit = 0; bit < 8; ++bit) value = value << 1 ^ (value >> 31 ? kPolynomial : 0);
        table[index] = value & 0xFFFF;
    }
    return table;
}

// [MS-XLS] 2.5.92 DXFN
void AddColorsOfDifferences(ByteReader data, std::set<ColorValue>& colors) {
    constexpr size_t kFontSize = 118, kFontColorField = 80, kAlignmentSize = 8;
    // The upper bits tell which parts follow, in the order of the checks below. Parts without
    // colours must be skipped too, or everything after them would be read from the wrong place.
    const uint32_t parts = data.u32();
    const bool hasOwnNumberFormat = Bit(data.u16(), 0);
    if (Bit(parts, 25)) {
        const size_t size = data.u16();  // of the whole field, or just two bytes without a format code
        // The size includes its own two bytes, which are already read: 20 leaves 18 to skip. The
        // minimum keeps a size of 0 or 1 from wrapping around.
        if (hasOwnNumberFormat) data.skip(size - std::min(size, sizeof(uint16_t)));
    }
    if (Bit(parts, 26)) colors.insert(data.part(kFontSize).partAt(kFontColorField, 4).u32());
    if (Bit(parts, 27)) data.skip(kAlignmentSize);
    if (Bit(parts, 28)) {
        const uint32_t sides = data.u32(), more = data.u32();
        // Borders hold four palette colours of seven bits each, two in either word.
        for (uint32_t color : {Bits(sides, 16, 7), Bits(sides, 23, 7), Bits(more, 0, 7), Bits(more, 7, 7)})
            colors.insert(color);
    }
    if (Bit(parts, 29)) {
        const uint32_t pattern = data.u32();
        colors.insert(Bits(pattern, 16, 7));
        colors.insert(Bits(pattern, 23, 7));
    }
}

// 2.5.93 DXFN12
void AddColorsOfWideDifferences(ByteReader data, std::set<ColorValue>& colors) {
    // A size of 0 means that there are no differences. Otherwise the reader is limited to that
    // many bytes.
    if (const uint32_t size = data.u32()) AddColorsOfDifferences(data.part(size), colors);
}

}  // namespace

void FormatChecksum::add(std::span<const uint8_t> record) {
    static constexpr std::array<uint32_t, 256> kTable = MakeChecksumTable();
    // The top byte of the value, combined with the next byte, selects the entry. The value runs on
    // from record to record, so the records must be added in the order of the file.
    for (uint8_t byte : record) m_value = m_value << 8 ^ kTable[m_value >> 24 ^ byte];
    ++m_count;
}

bool HasValidExtensions(BiffRecordStream& globals) {
    FormatChecksum checksum;
    globals.seek(0);
    while (globals.nextRecord() && globals.id() != Record::Eof) {
        if (globals.id() == Record::Xf) checksum.add(globals.readBytes(globals.left()));
        // The stored checksum is compared with the Xf records passed so far, so those after it
        // would not count. A record too short for its fields is passed over, and without a usable
        // one the result is false.
        if (globals.id() != Record::XfCrc || globals.left() < kFutureHeaderSize + 8) continue;
        globals.skip(kFutureHeaderSize + sizeof(uint16_t));
        return globals.readUInt16() == checksum.count() && globals.readUInt32() == checksum.value();
    }
    return false;
}

void WriteFormatExtensions(BiffRecordWriter& records, const KeptRecords& globals, const StyleWriter& styles,
                           const FormatChecksum& checksum) {
    constexpr size_t kFormatField = kFutureHeaderSize + 2;
    // After the id come 12 zero bytes: the remaining 10 of the header and 2 before the count. This
    // is the layout that HasValidExtensions reads.
    records.beginRecord(Record::XfCrc).u16(AtBit(0, Record::XfCrc)).zeros(kFutureHeaderSize);
    records.u16(checksum.count()).u32(checksum.value());
    for (const KeptRecords::Entry& entry : globals.entries()) {
        if (entry.id != Record::XfExt || entry.data.size() < kFormatField + sizeof(uint16_t)) continue;
        const std::span<const uint8_t> data = entry.data;
        const XFIndex format = ByteReader(data.subspan(kFormatField)).u16();
        // Extensions of formats that are not written are dropped. For the others only the two
        // bytes of the format number, at offset 14, are replaced.
        if (styles.holds(format))
            records.beginRecord(entry.id)
                .bytes(data.first(kFormatField))
                .u16(styles.numberOf(format))
                .bytes(data.subspan(kFormatField + sizeof(uint16_t)));
    }
}

void AddColorsOf(const KeptRecords::Entry& record, std::set<ColorValue>& colors) try {
    constexpr size_t kFormatHead = 6;
    ByteReader data(record.data);
    switch (record.id) {
        case Record::Cf:
            data.skip(kFormatHead);
            return AddColorsOfDifferences(data, colors);
        case Record::Cf12:
            data.skip(kFutureHeaderSize + kFormatHead);
            return AddColorsOfWideDifferences(data, colors);
        case Record::CfEx: {
            // Reads the header and the field after it, 16 bytes in all. If that field is not zero,
            // the record holds no colours of its own to collect.
            const bool isAnnouncement = data.part(kFutureHeaderSize + 4).partAt(kFutureHeaderSize, 4).u32();
            if (isAnnouncement) return;
            data.skip(9);
            if (data.u8()) AddColorsOfWideDifferences(data, colors);
            return;
        }
        // The colour of the tab.
        case Record::SheetExt:
            data.skip(kFutureHeaderSize + sizeof(uint32_t));
            colors.insert(Bits(data.u32(), 0, 7));
            return;
        // The colour of the grid lines.
        case Record::Window2:
            // The colour comes after the options and the first visible row and column, at byte 6,
            // where WriteWindow also puts it.
            data.skip(3 * sizeof(uint16_t));
            colors.insert(data.u16());
            return;
        default:
            return;
    }
} catch (const DamagedData&) {
}

}  // namespace kx::xls
