/*
 * Stores a table as a sequence of tagged records and answers lookups by row and column. One
 * Exchange function per record type lists the fields for both reading and writing, so the two
 * cannot drift apart. The table's own record comes first because its row count limits the rows
 * read after it. Merged ranges are gathered while reading and indexed at the end.
 */
#include "engine/viewer/memo/memo_table.h"

#include <algorithm>

#include "engine/viewer/memo/memo_fields.h"

namespace kx {

static void Exchange(MemoFields& fields, MemoBand& band) {
    // Older readers use this 16-bit copy of the size.
    auto shortSize = static_cast<uint16_t>(std::min(band.m_nSize, 0xFFFF));
    fields(band.m_nAxis, band.m_nFirst, band.m_nLast, shortSize, band.m_nFormat, band.m_bHidden);
    // The short copy is the starting value for the full size read next. A size of 70000 is stored
    // as 65535 here and as 70000 after it.
    if (fields.isReading()) band.m_nSize = shortSize;
    fields(band.m_nSize);
}

static void Exchange(MemoFields& fields, MemoMerge& merge) {
    fields(merge.m_nFirstCol, merge.m_nFirstRow, merge.m_nLastCol, merge.m_nLastRow);
}

static void Exchange(MemoFields& fields, MemoCell& cell) {
    fields(cell.m_nFormat);
    // The length comes before the value flag but the characters after it, so it is held until
    // then.
    const size_t length = fields.count<uint16_t>(cell.m_Text.size());
    fields(cell.m_bValue);
    fields.units(cell.m_Text, length);
    fields.list(cell.m_FontRuns, fields.count<uint32_t>(cell.m_FontRuns.size()),
                [&](MemoFontRun& run) { fields(run.position, run.fontIndex); });
    fields(cell.m_nValueKind);
}

namespace {

// Tags of the records within a table's record.
constexpr uint8_t kTable = 59;
constexpr uint8_t kBand = 60;
constexpr uint8_t kRow = 61;
constexpr uint8_t kCell = 62;
constexpr uint8_t kMerge = 63;

// The row count is passed in separately because the table has no such field: it is the size of
// m_Rows when writing and a limit when reading.
void Exchange(MemoFields& fields, MemoItem& table, uint32_t& rowCount) {
    fields(table.m_nDefaultColumnWidth, table.m_nDefaultRowHeight, table.m_bShowsGridLines,
           table.m_ViewValues, rowCount, table.m_nSheetKind, table.m_bEmpty, table.m_bPrintsGridLines,
           table.m_nMargin);
    fields.counted<uint16_t>(table.m_HeaderText);
    fields.counted<uint16_t>(table.m_FooterText);
}

MemoRow ReadRow(ByteReader contents) {
    MemoRow row;
    // A row without cells has no contents at all, not even a count.
    const size_t count = contents.atEnd() ? 0 : contents.u16();
    while (row.m_Cells.size() < count && !contents.atEnd()) {
        auto [tag, cell] = NextMemoRecord(contents);
        if (tag != kCell) break;
        // An empty record stands for an empty cell and still takes its column, so the cells after
        // it keep their positions.
        row.m_Cells.push_back(cell.atEnd() ? nullptr
                                           : std::make_unique<MemoCell>(ReadMemoRecord<MemoCell>(cell)));
    }
    return row;
}

void WriteRow(CStream& target, const MemoRow& row) {
    // Empty rows are written too, as the index of a row is its position in the sequence.
    if (row.m_Cells.empty()) return target.writeTagged(kRow, 0);
    WriteMemoRecord(target, kRow, [&] {
        MemoFields(target).count<uint16_t>(row.m_Cells.size());
        for (const auto& cell : row.m_Cells) {
            if (cell)
                WriteMemoRecord(target, kCell, *cell);
            else
                target.writeTagged(kCell, 0);
        }
    });
}

}  // namespace

// Sorts the ranges by their start and notes, for each, the greatest last row so far: last rows 2,
// 9, 5 give 2, 9, 9. This tells find when to stop.
void MemoMergeIndex::setMerges(std::vector<MemoMerge> merges) {
    m_MergeList = std::move(merges);
    std::stable_sort(m_MergeList.begin(), m_MergeList.end(), [](const MemoMerge& a, const MemoMerge& b) {
        return std::pair(a.m_nFirstRow, a.m_nFirstCol) < std::pair(b.m_nFirstRow, b.m_nFirstCol);
    });
    m_LastRows.clear();
    for (const MemoMerge& merge : m_MergeList)
        m_LastRows.push_back(m_LastRows.empty() ? merge.m_nLastRow
                                                : std::max(m_LastRows.back(), merge.m_nLastRow));
}

// Goes back from the last range that starts at or before the cell. With A over rows 0 to 9 and B
// over row 2 only, both in column 0, cell (5, 0) passes B and finds A, while for row 12 the search
// ends at once, as no range reaches below row 9.
const MemoMerge* MemoMergeIndex::find(int32_t row, int32_t column) const {
    auto behind = std::upper_bound(m_MergeList.begin(), m_MergeList.end(), std::pair(row, column),
                                   [](auto cell, const MemoMerge& merge) {
                                       return cell < std::pair(merge.m_nFirstRow, merge.m_nFirstCol);
                                   });
    for (size_t i = behind - m_MergeList.begin(); i-- > 0 && m_LastRows[i] >= row;)
        if (m_MergeList[i].contains(row, column)) return &m_MergeList[i];
    return nullptr;
}

const MemoCell* MemoItem::getCell(int32_t row, int32_t column) const {
    // Negative values are refused before the casts to unsigned types.
    if (row < 0 || column < 0 || static_cast<size_t>(row) >= m_Rows.size()) return nullptr;
    return m_Rows[row].getCell(column);
}

const MemoBand* MemoItem::findBand(int32_t position, MemoAxis axis) const {
    for (const MemoBand& band : m_Bands) {
        if (band.m_nAxis != axis) continue;
        // Bands of an axis ascend, so no later one can hold the position.
        if (band.m_nFirst > position) return nullptr;
        if (position <= band.m_nLast) return &band;
    }
    return nullptr;
}

// A cell that exists decides alone: 0x1005 gives format 5. For an empty cell the row's band goes
// before the column's, and a band with kNoFormat is passed over.
int16_t MemoItem::getCellColour(int32_t row, int32_t column) const {
    if (const MemoCell* cell = getCell(row, column)) return cell->m_nFormat & MemoCell::kFormatMask;
    for (const MemoBand* band : {findBand(row, MemoAxis::rows), findBand(column, MemoAxis::columns)})
        if (band && band->m_nFormat != MemoBand::kNoFormat) return band->m_nFormat;
    return MemoBand::kNoFormat;
}

void MemoItem::read(ByteReader record) {
    std::vector<MemoMerge> ranges;
    uint32_t rowCount = 0;
    while (!record.atEnd()) {
        auto [tag, contents] = NextMemoRecord(record);
        if (tag == kRow) {
            // Must be tested before the check for empty contents, since an empty row is a valid
            // record. Rows beyond the count, or ahead of the table record, are dropped.
            if (m_Rows.size() < rowCount) m_Rows.push_back(ReadRow(contents));
        } else if (contents.atEnd()) {
            continue;
        } else if (tag == kTable) {
            MemoFields fields(contents);
            Exchange(fields, *this, rowCount);
        } else if (tag == kBand) {
            m_Bands.push_back(ReadMemoRecord<MemoBand>(contents));
        } else if (tag == kMerge) {
            ranges.push_back(ReadMemoRecord<MemoMerge>(contents));
        }
    }
    // The index sorts the complete list, so it is built once after the last record.
    m_Merges.setMerges(std::move(ranges));
}

void MemoItem::write(CStream& target) const {
    // Goes first: read keeps no row until it knows the row count.
    WriteMemoRecord(target, kTable, [&] {
        MemoFields fields(target);
        auto rowCount = static_cast<uint32_t>(m_Rows.size());
        Exchange(fields, ForWriting(*this), rowCount);
    });
    WriteMemoRecords(target, kBand, m_Bands);
    for (const MemoRow& row : m_Rows) WriteRow(target, row);
    WriteMemoRecords(target, kMerge, m_Merges.merges());
}

}  // namespace kx
