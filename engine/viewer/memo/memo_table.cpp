#include "engine/viewer/memo/memo_table.h"

#include <algorithm>

#include "engine/viewer/memo/memo_fields.h"

namespace kx {

static void Exchange(MemoFields& fields, MemoBand& band) {
    // The size stands here too, as older readers want it.
    auto shortSize = static_cast<uint16_t>(std::min(band.size, 0xFFFF));
    fields(band.axis, band.first, band.last, shortSize, band.format, band.isHidden);
    if (fields.isReading()) band.size = shortSize;
    fields(band.size);
}

static void Exchange(MemoFields& fields, MemoMerge& merge) {
    fields(merge.firstColumn, merge.firstRow, merge.lastColumn, merge.lastRow);
}

static void Exchange(MemoFields& fields, MemoCell& cell) {
    fields(cell.format);
    const size_t length = fields.count<uint16_t>(cell.text.size());
    fields(cell.isValue);
    fields.units(cell.text, length);
    fields.list(cell.fontRuns, fields.count<uint32_t>(cell.fontRuns.size()),
                [&](MemoFontRun& run) { fields(run.position, run.fontIndex); });
    fields(cell.valueKind);
}

namespace {

// Tags of the records within a table's record.
constexpr uint8_t kTable = 59;
constexpr uint8_t kBand = 60;
constexpr uint8_t kRow = 61;
constexpr uint8_t kCell = 62;
constexpr uint8_t kMerge = 63;

void Exchange(MemoFields& fields, MemoItem& table, uint32_t& rowCount) {
    fields(table.defaultColumnWidth, table.defaultRowHeight, table.showsGridLines, table.viewValues, rowCount,
           table.sheetKind, table.isEmpty, table.printsGridLines, table.margins);
    fields.counted<uint16_t>(table.headerText);
    fields.counted<uint16_t>(table.footerText);
}

MemoRow ReadRow(ByteReader contents) {
    MemoRow row;
    const size_t count = contents.atEnd() ? 0 : contents.u16();
    while (row.cells.size() < count && !contents.atEnd()) {
        auto [tag, cell] = NextMemoRecord(contents);
        if (tag != kCell) break;
        row.cells.push_back(cell.atEnd() ? nullptr
                                         : std::make_unique<MemoCell>(ReadMemoRecord<MemoCell>(cell)));
    }
    return row;
}

void WriteRow(CStream& target, const MemoRow& row) {
    if (row.cells.empty()) return target.writeTagged(kRow, 0);
    WriteMemoRecord(target, kRow, [&] {
        MemoFields(target).count<uint16_t>(row.cells.size());
        for (const auto& cell : row.cells) {
            if (cell)
                WriteMemoRecord(target, kCell, *cell);
            else
                target.writeTagged(kCell, 0);
        }
    });
}

}  // namespace

void MemoMergeIndex::setMerges(std::vector<MemoMerge> merges) {
    m_merges = std::move(merges);
    std::stable_sort(m_merges.begin(), m_merges.end(), [](const MemoMerge& a, const MemoMerge& b) {
        return std::pair(a.firstRow, a.firstColumn) < std::pair(b.firstRow, b.firstColumn);
    });
    m_lastRows.clear();
    for (const MemoMerge& merge : m_merges)
        m_lastRows.push_back(m_lastRows.empty() ? merge.lastRow : std::max(m_lastRows.back(), merge.lastRow));
}

const MemoMerge* MemoMergeIndex::find(int32_t row, int32_t column) const {
    auto behind = std::upper_bound(m_merges.begin(), m_merges.end(), std::pair(row, column),
                                   [](auto cell, const MemoMerge& merge) {
                                       return cell < std::pair(merge.firstRow, merge.firstColumn);
                                   });
    for (size_t i = behind - m_merges.begin(); i-- > 0 && m_lastRows[i] >= row;)
        if (m_merges[i].contains(row, column)) return &m_merges[i];
    return nullptr;
}

const MemoCell* MemoItem::getCell(int32_t row, int32_t column) const {
    if (row < 0 || column < 0 || static_cast<size_t>(row) >= rows.size()) return nullptr;
    return rows[row].getCell(column);
}

const MemoBand* MemoItem::findBand(int32_t position, MemoAxis axis) const {
    for (const MemoBand& band : bands) {
        if (band.axis != axis) continue;
        if (band.first > position) return nullptr;
        if (position <= band.last) return &band;
    }
    return nullptr;
}

int16_t MemoItem::getCellColour(int32_t row, int32_t column) const {
    if (const MemoCell* cell = getCell(row, column)) return cell->format & MemoCell::kFormatMask;
    for (const MemoBand* band : {findBand(row, MemoAxis::rows), findBand(column, MemoAxis::columns)})
        if (band && band->format != MemoBand::kNoFormat) return band->format;
    return MemoBand::kNoFormat;
}

void MemoItem::read(ByteReader record) {
    std::vector<MemoMerge> ranges;
    uint32_t rowCount = 0;
    while (!record.atEnd()) {
        auto [tag, contents] = NextMemoRecord(record);
        if (tag == kRow) {
            if (rows.size() < rowCount) rows.push_back(ReadRow(contents));
        } else if (contents.atEnd()) {
            continue;
        } else if (tag == kTable) {
            MemoFields fields(contents);
            Exchange(fields, *this, rowCount);
        } else if (tag == kBand) {
            bands.push_back(ReadMemoRecord<MemoBand>(contents));
        } else if (tag == kMerge) {
            ranges.push_back(ReadMemoRecord<MemoMerge>(contents));
        }
    }
    merges.setMerges(std::move(ranges));
}

void MemoItem::write(CStream& target) const {
    WriteMemoRecord(target, kTable, [&] {
        MemoFields fields(target);
        auto rowCount = static_cast<uint32_t>(rows.size());
        Exchange(fields, ForWriting(*this), rowCount);
    });
    WriteMemoRecords(target, kBand, bands);
    for (const MemoRow& row : rows) WriteRow(target, row);
    WriteMemoRecords(target, kMerge, merges.merges());
}

}  // namespace kx
