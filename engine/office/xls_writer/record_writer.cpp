/*
 * Gathers one record at a time in m_data and writes its header only when the record ends, since
 * the header holds the length. Fields pass through room, which closes a record that is too full
 * and opens a Continue record, so callers need not watch the limit. The last record stays in
 * memory until flushRecord, getOutputPosition or another beginRecord sends it out. The Put
 * functions append to a plain ByteWriter and check no limit themselves.
 */
#include "engine/office/xls_writer/record_writer.h"

#include <algorithm>

#include "engine/common/text/utf8.h"
#include "engine/common/text/wide_text.h"
#include "engine/sheet/model/cells/cell.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr uint8_t kWideCharacters = 0x01;
constexpr uint8_t kHasRuns = 0x08;
// The header of a string must be in the same record as its first character.
constexpr size_t kLongestStringHead = 9;

bool NeedsTwoBytes(std::u16string_view text) {
    return std::ranges::any_of(text, [](char16_t unit) { return unit > UINT8_MAX; });
}

// A range that lies wholly beyond the last column shrinks to that column and is not dropped.
int32_t InGrid(int32_t column) { return std::min(column, kLastBiffColumn); }

}  // namespace

void PutSerializedValue(ByteWriter& out, const xlsOperand& value) {
    enum Type : uint8_t { kNil = 0x00, kNumber = 0x01, kText = 0x02, kBoolean = 0x04, kError = 0x10 };
    const std::u16string_view text = WStrCut(value.getText().view(), UINT8_MAX);
    switch (value.getType()) {
        case ValueType::Number:
            out.u8(kNumber).f64(value.getValue());
            break;
        case ValueType::Text:
            out.u8(kText).u16(text.size()).u8(kWideCharacters).utf16(text);
            break;
        case ValueType::Boolean:
            // Values other than text take eight bytes after their type, so a boolean or an error
            // code is padded to the size of a double.
            out.u8(kBoolean).u32(value.isTrue()).u32(0);
            break;
        case ValueType::Error:
            out.u8(kError).u32(value.getBiffErrorCode()).u32(0);
            break;
        case ValueType::Empty:
            out.u8(kNil).f64(0);
    }
}

BiffRecordWriter& BiffRecordWriter::beginRecord(Record id) {
    flushRecord();
    m_id = id;
    return *this;
}

void BiffRecordWriter::flushRecord() {
    if (!m_id) return;
    // The id is in the low half and the length in the high half: id 0x3C with 4 bytes of data
    // gives 0x0004003C.
    m_output << static_cast<uint32_t>(AtBit(0, *m_id) | AtBit(16, m_data.size()));
    if (m_data.size() > 0) m_output.write(m_data.data().data(), m_data.size());
    m_id.reset();
    m_data.clear();
}

ByteWriter& BiffRecordWriter::room(size_t size) {
    // The size is checked once, so a single field must not be longer than kLongestRecord.
    if (m_data.size() + size > kLongestRecord) beginRecord(Record::Continue);
    return m_data;
}

BiffRecordWriter& BiffRecordWriter::bytes(std::span<const uint8_t> data) {
    while (!data.empty()) {
        // Asking for one byte ensures that the part below is not empty, so the loop advances even
        // when the record was full.
        ByteWriter& record = room(1);
        const auto part = data.first(std::min(data.size(), kLongestRecord - record.size()));
        record.bytes(part);
        data = data.subspan(part.size());
    }
    return *this;
}

BiffRecordWriter& BiffRecordWriter::cell(CellPosition position) {
    return u16(position.row).u16(InGrid(position.col));
}

BiffRecordWriter& BiffRecordWriter::range(const xlsCellRange& cells) {
    constexpr size_t kSize = 8;
    PutRange(room(kSize), cells);
    return *this;
}

void PutRange(ByteWriter& out, const xlsCellRange& cells) {
    out.u16(cells.firstRow).u16(cells.lastRow).u16(InGrid(cells.firstCol)).u16(InGrid(cells.lastCol));
}

void PutRanges(ByteWriter& out, std::span<const xlsCellRange> ranges) {
    out.u16(ranges.size());
    for (const xlsCellRange& range : ranges) PutRange(out, range);
}

BiffRecordWriter& BiffRecordWriter::shortRange(const xlsCellRange& cells) {
    return u16(cells.firstRow).u16(cells.lastRow).u8(InGrid(cells.firstCol)).u8(InGrid(cells.lastCol));
}

BiffRecordWriter& BiffRecordWriter::writeStringBody(std::u16string_view text) {
    const bool isWide = NeedsTwoBytes(text);
    u8(isWide);
    putUnits(text, isWide);
    return *this;
}

BiffRecordWriter& BiffRecordWriter::writeShortString(std::u16string_view text) {
    text = WStrCut(text, UINT8_MAX);
    room(kLongestStringHead).u8(text.size());
    return writeStringBody(text);
}

BiffRecordWriter& BiffRecordWriter::writeLongString(std::u16string_view text) { return richString(text, 0); }

BiffRecordWriter& BiffRecordWriter::richString(std::u16string_view text, size_t runCount) {
    text = WStrCut(text, xlsCell::kMaxTextLength);
    const bool isWide = NeedsTwoBytes(text);
    // The 9 bytes are the count (2), the flags (1), the run count (2) and a first character of up
    // to 4 bytes, a surrogate pair.
    room(kLongestStringHead).u16(text.size()).u8(isWide | (runCount > 0 ? kHasRuns : 0));
    if (runCount > 0) u16(runCount);
    putUnits(text, isWide);
    return *this;
}

// If the characters continue in the next record, that begins again with the flag for their width.
void BiffRecordWriter::putUnits(std::u16string_view text, bool isWide) {
    for (char16_t unit : text) {
        // A high surrogate asks for space for its partner too, so a pair is not divided: with 3
        // bytes left, both units move to the next record.
        const size_t size = !isWide ? 1 : IsHighSurrogate(unit) ? 4 : 2;
        if (m_data.size() + size > kLongestRecord) beginRecord(Record::Continue).u8(isWide);
        if (isWide)
            m_data.u16(unit);
        else
            m_data.u8(unit);
    }
}

}  // namespace kx::xls
