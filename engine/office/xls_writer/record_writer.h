// Writes BIFF8 records to a stream. Data that does not fit into one record continues in Continue records;
// fields are not divided.
//
//     records.begin(Record::Scl).u16(zoom).u16(100);
//     records.flush();
//
// A record ends when the next one begins. Numbers are truncated to the width of their field.
#pragma once

#include <span>
#include <string_view>

#include "engine/common/stream/byte_writer.h"
#include "engine/common/stream/stream.h"
#include "engine/office/xls/record_ids.h"
#include "engine/sheet/formula/operand.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::xls {

// A value shifted to its position in a bit field.
template <typename T>
constexpr uint32_t AtBit(int first, T value) {
    return static_cast<uint32_t>(value) << first;
}

// [MS-XLS] 2.5.192 SerAr: an element of an array constant, or a cell of another workbook.
void PutSerializedValue(ByteWriter& out, const sheet::xlsOperand& value);

class BiffRecordWriter {
public:
    explicit BiffRecordWriter(CStream& output) : m_output(output) {}

    BiffRecordWriter& beginRecord(Record id);
    void flushRecord();
    // The data so far of the record, or of its last Continue record.
    std::span<const uint8_t> data() const { return m_data.data(); }
    // The position of the next record in the stream.
    size_t getOutputPosition() {
        flushRecord();
        return m_output.tell();
    }

    BiffRecordWriter& u8(uint64_t value) { return room(1).u8(value), *this; }
    BiffRecordWriter& u16(uint64_t value) { return room(2).u16(value), *this; }
    BiffRecordWriter& u32(uint64_t value) { return room(4).u32(value), *this; }
    BiffRecordWriter& f64(double value) { return room(8).f64(value), *this; }
    BiffRecordWriter& zeros(size_t count) { return room(count).zeros(count), *this; }
    BiffRecordWriter& bytes(std::span<const uint8_t> data);

    // These are limited to the columns of the format.
    BiffRecordWriter& cell(sheet::CellPosition position);
    BiffRecordWriter& range(const sheet::xlsCellRange& cells);       // [MS-XLS] 2.5.208 Ref8U
    BiffRecordWriter& shortRange(const sheet::xlsCellRange& cells);  // 2.5.210 RefU

    // The flags and the characters. The second and third function write a count of one or two bytes before,
    // and truncate the text to the longest that it can count.
    BiffRecordWriter& writeStringBody(std::u16string_view text);
    BiffRecordWriter& writeShortString(std::u16string_view text);
    BiffRecordWriter& writeLongString(std::u16string_view text);
    // 2.5.293 XLUnicodeRichExtendedString, up to its runs.
    BiffRecordWriter& richString(std::u16string_view text, size_t runCount);

private:
    ByteWriter& room(size_t size);
    void putUnits(std::u16string_view text, bool isWide);

    CStream& m_output;
    std::optional<Record> m_id;
    ByteWriter m_data;
};

// [MS-XLS] 2.5.208 Ref8U; and their count with all of them. For data that is added to a record later.
void PutRange(ByteWriter& out, const sheet::xlsCellRange& cells);
void PutRanges(ByteWriter& out, std::span<const sheet::xlsCellRange> ranges);

}  // namespace kx::xls
