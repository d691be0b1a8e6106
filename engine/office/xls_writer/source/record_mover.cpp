/*
 * Rewrites the cell references in one record at a time, reading from m_in and building the new
 * record in m_out. A table maps the id of a record to the method for its layout; that method asks
 * m_cells where the old ranges are today and has m_formulas update the tokens. The rule read last
 * and the rules by number persist between calls, because later records of a conditional format
 * rely on the bounds and cell of their head. Those records therefore have to pass through the same
 * object, behind their head.
 */
#include "engine/office/xls_writer/source/record_mover.h"

#include <algorithm>

#include "engine/office/xls/record_stream.h"
#include "engine/office/xls_writer/record_writer.h"
#include "engine/sheet/model/sheet.h"

namespace kx::xls {

using namespace sheet;
using KeptCell = SourceCells::KeptCell;

namespace {

constexpr size_t kFutureHeaderSize = 12;
constexpr size_t kRangeSize = 8;
constexpr size_t kHeaderFlagsSize = 4;  // before the range of a FrtRefHeader

// Skips the characters after their count.
void SkipCharacters(ByteReader& bytes, size_t count) {
    // The first byte is read even for a count of zero. Its lowest bit gives the width: 5
    // characters take 10 bytes if it is set, else 5.
    const bool isWide = Bit(bytes.u8(), 0);
    bytes.skip(count * (isWide ? 2 : 1));
}

}  // namespace

struct RecordMover::Row {
    Record id;
    Move move;
};

const RecordMover::Row RecordMover::kMoves[] = {
    {Record::CondFmt, &RecordMover::moveFormatHead},
    {Record::CondFmt12, &RecordMover::moveWideFormatHead},
    {Record::Cf, &RecordMover::moveFormat},
    {Record::Cf12, &RecordMover::moveWideFormat},
    {Record::CfEx, &RecordMover::moveFormatExtension},
    {Record::Dv, &RecordMover::moveValidation},
    {Record::SxView, &RecordMover::movePivotTable},
    {Record::DConRef, &RecordMover::moveSourceRange},
    {Record::AutoFilter12, &RecordMover::moveFilter},
    {Record::ScenMan, &RecordMover::moveScenarioResults},
    {Record::Scenario, &RecordMover::moveScenario},
    {Record::Feat, &RecordMover::moveFeature},
    {Record::Feature11, &RecordMover::moveTable},
    {Record::Feature12, &RecordMover::moveTable},
    {Record::PhoneticInfo, &RecordMover::movePhonetics},
    {Record::HorizontalPageBreaks, &RecordMover::moveRowBreaks},
    {Record::VerticalPageBreaks, &RecordMover::moveColumnBreaks},
};

// A false result tells the caller to drop the record. The data is replaced only after the method
// has succeeded, so a false result or an exception leaves it as it was.
bool RecordMover::move(Record id, std::vector<uint8_t>& data) {
    const Row* row = std::ranges::find(kMoves, id, &Row::id);
    if (row == std::end(kMoves)) return true;
    m_in = ByteReader(data);
    m_out.clear();
    if (!(this->*row->move)()) return false;
    // Whatever the method has not read is carried over as it stands. Methods that write the whole
    // rest themselves, such as moveScenario, empty m_in so that old bytes are not appended here.
    copy(m_in.left());
    data.assign(m_out.data().begin(), m_out.data().end());
    return true;
}

// ---- Fields

uint8_t RecordMover::copyU8() {
    const uint8_t value = m_in.u8();
    m_out.u8(value);
    return value;
}

uint16_t RecordMover::copyU16() {
    const uint16_t value = m_in.u16();
    m_out.u16(value);
    return value;
}

// [MS-XLS] 2.5.209 Ref8U
xlsCellRange RecordMover::readRange() {
    xlsCellRange range;
    range.firstRow = m_in.u16();
    range.lastRow = m_in.u16();
    range.firstCol = m_in.u16();
    range.lastCol = m_in.u16();
    // A range over all columns of the format means whole rows, so it is widened to the last column
    // of the model.
    if (range.firstCol == 0 && range.lastCol >= kLastBiffColumn) range.lastCol = kLastColumn;
    return range;
}

// Nothing for a range that was deleted, moved to another sheet, or moved beyond the columns of the format.
std::optional<xlsCellRange> RecordMover::onThisSheet(const std::optional<SourceCells::Place>& place) const {
    const bool isHere = place && place->sheet == m_sheet->sheet && place->range.firstCol <= kLastBiffColumn;
    return isHere ? std::optional(place->range) : std::nullopt;
}

std::optional<xlsCellRange> RecordMover::rangeToday(const xlsCellRange& range) const {
    return onThisSheet(m_cells.placeOf(*m_sheet, range));
}

// Both return the remaining ranges.
std::vector<xlsCellRange> RecordMover::readRanges(size_t count) {
    std::vector<xlsCellRange> ranges;
    for (; count > 0; --count)
        if (const auto today = rangeToday(readRange())) ranges.push_back(*today);
    return ranges;
}

// A range can come back in several pieces or none. The kept cell, which is handed on with the
// formulas, comes from the first stored range that has any piece left: if the first is deleted and
// the second survives, it is looked up for the second.
std::vector<xlsCellRange> RecordMover::readRuleRanges(size_t count, std::optional<KeptCell>& kept) {
    std::vector<xlsCellRange> ranges;
    for (; count > 0; --count) {
        const xlsCellRange before = readRange();
        const bool isFirst = ranges.empty();
        for (const xlsCellRange& today : m_cells.cellsOfRule(*m_sheet, before, *m_target))
            if (today.firstCol <= kLastBiffColumn) ranges.push_back(today);
        if (isFirst && !ranges.empty()) kept = m_cells.findKept(*m_sheet, before, *m_target);
    }
    return ranges;
}

// The callers have already written the size, so the update has to leave the length of the tokens
// as it was. Without a kept cell, the formula is taken to stand on m_target.
void RecordMover::moveFormula(size_t size, const std::optional<KeptCell>& cell) {
    const std::span<const uint8_t> before = m_in.bytes(size);
    std::vector<uint8_t> tokens(before.begin(), before.end());
    m_formulas.bringUpToDate(tokens, m_sheet, cell, cell ? cell->sheet : m_target);
    m_out.bytes(tokens);
}

// ---- Conditional formats

// [MS-XLS] 2.5.56 CondFmtStructure
bool RecordMover::moveFormatHead() {
    copyU16();
    // The number shares its field with a flag in the lowest bit. With 4 numbers in use, 7 (number
    // 3, flag set) becomes 15 (number 7, flag set).
    const uint16_t numberAndFlag = m_in.u16();
    const auto number = static_cast<uint16_t>(Bits(numberAndFlag, 1, 15));
    m_out.u16(numberAndFlag + AtBit(1, m_numbersInUse));
    m_in.skip(kRangeSize);
    m_rule = {};
    const std::vector<xlsCellRange> ranges = readRuleRanges(m_in.u16(), m_rule.cell);
    if (ranges.empty()) return false;
    m_rule.bounds = ranges.front();
    for (const xlsCellRange& range : ranges) m_rule.bounds = m_rule.bounds.united(range);
    // The key is the number from the file, not the raised one, because that is what a CfEx record
    // names.
    m_rules[number] = m_rule;
    PutRange(m_out, m_rule.bounds);
    PutRanges(m_out, ranges);
    return true;
}

// The header of the newer records also has the bounds.
bool RecordMover::moveWideFormatHead() {
    const std::span<const uint8_t> flags = m_in.bytes(kHeaderFlagsSize);
    m_in.skip(kRangeSize);
    if (!moveFormatHead()) return false;
    // The bounds belong in front but are known only after the head has been written, so its bytes
    // are taken out of m_out and put back behind the header.
    const ByteWriter body = std::exchange(m_out, {});
    m_out.bytes(flags);
    PutRange(m_out, m_rule.bounds);
    m_out.bytes(body.data());
    return true;
}

// 2.4.42: the formulas are at the end.
bool RecordMover::moveFormat() {
    copy(2);
    const size_t first = copyU16(), second = copyU16();
    // Without this check the unsigned subtraction below would wrap around. With 60 bytes left and
    // formulas of 7 and 5, the 48 bytes before them are copied.
    if (m_in.left() < first + second) throw DamagedData("a conditional format ends early");
    copy(m_in.left() - first - second);
    moveFormula(first, m_rule.cell);
    moveFormula(second, m_rule.cell);
    return true;
}

// 2.4.43
bool RecordMover::moveWideFormat() {
    enum Kind : uint8_t { kColorScale = 3, kDataBar = 4, kIcons = 6 };
    constexpr size_t kColorSize = 16, kPriorityAndTemplateSize = 5;
    copy(kHeaderFlagsSize);
    m_in.skip(kRangeSize);
    PutRange(m_out, m_rule.bounds);
    const uint8_t kind = copyU8();
    copy(1);
    const size_t first = copyU16(), second = copyU16();
    const size_t looksSize = m_in.u32();
    m_out.u32(looksSize);
    copy(looksSize > 0 ? looksSize : sizeof(uint16_t));
    moveFormula(first, m_rule.cell);
    moveFormula(second, m_rule.cell);
    moveFormula(copyU16(), m_rule.cell);  // the formula for when the rule is active
    copy(kPriorityAndTemplateSize);
    copy(copyU8());  // the parameters of the template

    // The data of each kind begins with three unused bytes.
    if (kind == kColorScale) {
        moveThresholds(sizeof(double));
    } else if (kind == kDataBar) {
        copy(6 + kColorSize);
        moveThreshold();
        moveThreshold();
    } else if (kind == kIcons) {
        moveThresholds(5);
    }
    return true;
}

// The count, then the thresholds, each followed by further data.
void RecordMover::moveThresholds(size_t sizeBehindEach) {
    copy(3);
    const int count = copyU8();
    copy(2);
    for (int index = 0; index < count; ++index) {
        moveThreshold();
        copy(sizeBehindEach);
    }
}

// 2.5.38 CFVO
void RecordMover::moveThreshold() {
    constexpr uint8_t kLeastValue = 2, kGreatestValue = 3;
    const uint8_t kind = copyU8();
    const size_t size = copyU16();
    moveFormula(size, m_rule.cell);
    // A number follows only if there is no formula and the kind needs a value: kind 1 with size 0
    // is followed by 8 bytes, kind 2 by none.
    if (size == 0 && kind != kLeastValue && kind != kGreatestValue) copy(sizeof(double));
}

// 2.4.44: additional data of an earlier format, or the header for a newer one.
bool RecordMover::moveFormatExtension() {
    const std::span<const uint8_t> flags = m_in.bytes(kHeaderFlagsSize);
    m_in.skip(kRangeSize);
    const uint32_t isAnnouncement = m_in.u32();
    const uint16_t number = m_in.u16();
    const auto rule = m_rules.find(number);
    // The number is unknown if its CondFmt record was dropped, and this record then goes too.
    if (rule == m_rules.end()) return false;
    // A Cf12 record that follows takes its bounds and cell from m_rule.
    m_rule = rule->second;
    m_out.bytes(flags);
    PutRange(m_out, m_rule.bounds);
    m_out.u32(isAnnouncement).u16(number + m_numbersInUse);
    return true;
}

// ---- Other records with cells

// 2.4.94: the ranges are stored after the formulas that are relative to them.
bool RecordMover::moveValidation() {
    constexpr int kTextCount = 4;
    // The formulas cannot be updated until the cell is known, so a second reader first runs over
    // the texts and formulas to the ranges.
    ByteReader ahead = m_in;
    ahead.skip(sizeof(uint32_t));
    for (int text = 0; text < kTextCount; ++text) SkipCharacters(ahead, ahead.u16());
    const size_t textsEnd = ahead.position();
    for (int formula = 0; formula < 2; ++formula) {
        const size_t size = ahead.u16();
        ahead.skip(sizeof(uint16_t) + size);
    }

    std::optional<KeptCell> cell;
    // The ranges are read through m_in, which is then set back to the start to copy the texts and
    // formulas.
    const ByteReader start = std::exchange(m_in, ahead);
    const std::vector<xlsCellRange> ranges = readRuleRanges(m_in.u16(), cell);
    const ByteReader end = std::exchange(m_in, start);
    if (ranges.empty()) return false;
    copy(textsEnd);
    for (int formula = 0; formula < 2; ++formula) {
        const size_t size = copyU16();
        copy(sizeof(uint16_t));
        moveFormula(size, cell);
    }
    // Continuing behind the old ranges keeps move from appending them to the new ones.
    m_in = end;
    PutRanges(m_out, ranges);
    return true;
}

// 2.4.313. If its cells are no longer one range, the table is dropped, and only its cells are saved.
bool RecordMover::movePivotTable() {
    const xlsCellRange before = readRange();
    const auto today = rangeToday(before);
    // The new range must also be that of a pivot table which the sheet has today.
    if (!today || std::ranges::count(m_cells.pivotTablesOn(*m_sheet->sheet), *today) == 0) return false;
    PutRange(m_out, *today);
    const int32_t rows = today->firstRow - before.firstRow, columns = today->firstCol - before.firstCol;
    // Two rows and a column inside the table shift with its corner: if the table moves from row 4
    // to row 10, a 5 becomes 11.
    m_out.u16(m_in.u16() + rows);
    m_out.u16(m_in.u16() + rows);
    m_out.u16(m_in.u16() + columns);
    return true;
}

// 2.4.86: cells from which a pivot table or a consolidation takes its data.
bool RecordMover::moveSourceRange() {
    constexpr char16_t kSheetOfThisWorkbook = 2;
    const int32_t firstRow = m_in.u16(), lastRow = m_in.u16(), firstCol = m_in.u8(), lastCol = m_in.u8();
    const size_t length = m_in.u16();
    const bool isWide = length > 0 && Bit(m_in.u8(), 0);
    std::u16string name;
    while (name.size() < length) name += isWide ? m_in.u16() : m_in.u8();

    xlsCellRange range{firstRow, firstCol, lastRow, lastCol};
    // The name of a sheet in this workbook is looked up as it was in the file and replaced by the
    // present one. If the range has no place today, the old range and name are written.
    if (name.starts_with(kSheetOfThisWorkbook)) {
        const SourceSheet* sheet = m_cells.findByName(std::u16string_view(name).substr(1));
        const auto place = sheet ? m_cells.placeOf(*sheet, range) : std::nullopt;
        if (place && place->range.lastCol <= kLastBiffColumn) {
            range = place->range;
            name = name[0] + std::u16string(place->sheet->name().view());
        }
    }
    m_out.u16(range.firstRow).u16(range.lastRow).u8(range.firstCol).u8(range.lastCol).u16(name.size());
    if (!name.empty()) m_out.u8(1).utf16(name);
    return true;
}

// 2.4.7: a condition for a column of the filter's range; the column number follows.
bool RecordMover::moveFilter() {
    copy(kHeaderFlagsSize);
    const xlsCellRange before = readRange();
    const auto today = rangeToday(before);
    // The column number is copied unchanged, so the range must be as wide as before.
    if (!today || today->getColCount() != before.getColCount()) return false;
    PutRange(m_out, *today);
    return true;
}

// 2.4.246
bool RecordMover::moveScenarioResults() {
    constexpr size_t kCountsSize = 6;
    copy(kCountsSize);
    // The record stays even if no result cell is left, since it is also the head of the scenarios.
    PutRanges(m_out, readRanges(m_in.u16()));
    return true;
}

// 2.4.244: three texts, the cells that it changes, and for each of them a value and a number format.
bool RecordMover::moveScenario() {
    ByteReader ahead = m_in;
    const size_t count = ahead.u16();
    ahead.skip(2);
    const size_t nameLength = ahead.u8();
    const bool hasComment = ahead.u8() > 0;
    ahead.skip(1);
    SkipCharacters(ahead, nameLength);
    SkipCharacters(ahead, ahead.u16());
    if (hasComment) SkipCharacters(ahead, ahead.u16());
    const size_t textsEnd = ahead.position();

    // Cells, values and formats are three parallel lists, so a deleted cell must disappear from
    // each. If the second of three cells is gone, isLeft is true, false, true, and the first and
    // third entry of each list are written with a count of 2.
    ByteWriter cells, values, formats;
    std::vector<bool> isLeft;
    while (isLeft.size() < count) {
        const int32_t row = ahead.u16(), col = ahead.u16();
        const auto today = rangeToday({row, col, row, col});
        isLeft.push_back(today.has_value());
        if (today) cells.u16(today->firstRow).u16(today->firstCol);
    }
    for (const bool stays : isLeft) {
        const size_t start = ahead.position();
        SkipCharacters(ahead, ahead.u16());
        const size_t size = ahead.position() - start;
        if (stays) values.bytes(ahead.partAt(start, size).bytes(size));
    }
    for (const bool stays : isLeft) {
        // The list of formats may end early; 0 stands in for the rest.
        const uint16_t format = ahead.left() >= sizeof(uint16_t) ? ahead.u16() : uint16_t{0};
        if (stays) formats.u16(format);
    }

    m_out.u16(std::ranges::count(isLeft, true));
    m_in.skip(sizeof(uint16_t));
    copy(textsEnd - sizeof(uint16_t));
    m_out.bytes(cells.data()).bytes(values.data()).bytes(formats.data());
    m_in = {};
    return cells.size() > 0;
}

// 2.4.111: protected ranges, checks that are off, and smart tags.
bool RecordMover::moveFeature() {
    copy(kFutureHeaderSize + 7);
    const size_t count = m_in.u16();
    const std::span<const uint8_t> sizes = m_in.bytes(6);
    const std::vector<xlsCellRange> ranges = readRanges(count);
    m_out.u16(ranges.size()).bytes(sizes);
    for (const xlsCellRange& range : ranges) PutRange(m_out, range);
    return !ranges.empty();
}

// 2.4.113: if its columns are no longer those that it lists, the table is dropped, and only its cells are
// saved.
bool RecordMover::moveTable() {
    const std::span<const uint8_t> flags = m_in.bytes(kHeaderFlagsSize);
    m_in.skip(kRangeSize);
    const std::span<const uint8_t> kind = m_in.bytes(7);
    const uint16_t count = m_in.u16();
    const std::span<const uint8_t> sizes = m_in.bytes(6);
    const xlsCellRange before = readRange();
    // A table with more than one range is dropped as well.
    const auto today = count == 1 ? rangeToday(before) : std::nullopt;
    if (!today || today->getColCount() != before.getColCount()) return false;
    m_out.bytes(flags);
    PutRange(m_out, *today);
    m_out.bytes(kind).u16(count).bytes(sizes);
    PutRange(m_out, *today);
    return true;
}

// 2.4.192
bool RecordMover::movePhonetics() {
    copy(sizeof(uint32_t));
    const std::vector<xlsCellRange> ranges = readRanges(m_in.u16());
    PutRanges(m_out, ranges);
    return true;
}

// 2.4.142, 2.4.343: the breaks that do not cross the whole sheet are stored, without their count.
bool RecordMover::moveBreaks(ShiftAxis axis) {
    const bool areRows = axis == ShiftAxis::Vertical;
    const int32_t lastAcross = areRows ? kLastBiffColumn : kLastRow;
    for (size_t count = m_in.u16(); count > 0 && m_in.left() >= 3 * sizeof(uint16_t); --count) {
        const int32_t index = m_in.u16(), first = m_in.u16(), last = m_in.u16();
        if (first == 0 && last >= lastAcross) continue;
        // A break is treated as a range one row or column thick. A row break at 20 over columns 0
        // to 5 becomes 23, 0, 5 when three rows are inserted above it.
        const auto today = rangeToday(areRows ? xlsCellRange(index, first, index, last)
                                              : xlsCellRange(first, index, last, index));
        if (!today) continue;
        m_out.u16(areRows ? today->firstRow : today->firstCol)
            .u16(areRows ? today->firstCol : today->firstRow)
            .u16(areRows ? today->lastCol : today->lastRow);
    }
    m_in = {};
    // If no partial break remains, the record is dropped.
    return m_out.size() > 0;
}

}  // namespace kx::xls
