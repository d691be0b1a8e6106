// The format of a position of a sheet: that of its cell, else of its row and its column.
#include "engine/sheet/formula/result_format.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

// The default format counts as no format: row 7 with a default column gives 7, a default row with
// column 5 gives 5. Two different formats are merged, the row's laid over the column's, and the
// result is added to the workbook, so even a mere query can extend its pool.
XFIndex FormatAtCrossing(xlsWorkbook& workbook, XFIndex row, XFIndex column) {
    if (column == kDefaultXF) return row;
    if (row == kDefaultXF || row == column) return column;
    xlsXF merged = workbook.getXF(column);
    merged.mergeFrom(workbook.getXF(row));
    return workbook.addXF(merged);
}

// All groups count as set, so that merging with another format changes nothing.
xlsXF WithAllGroups(xlsXF xf) {
    xf.usedNumberFormat = xf.usedFont = xf.usedAlignment = xf.usedBorder = xf.usedFill = xf.usedProtection =
        true;
    return xf;
}

// visit(part of the range, the format of its rows, the format of its columns)
template <typename Visit>
void ForEachCrossing(const xlsSegmentList& rows, const xlsSegmentList& columns, const xlsCellRange& range,
                     Visit visit) {
    // Neighbouring runs with the same format are taken together. With runs 0-4 and 5-9 both in
    // format 3 and another format from 10, starting at 2 gives 9, or 7 if the range ends there.
    auto endOfFormat = [](const xlsSegmentList& runs, int32_t first, int32_t last) {
        int32_t end = first - 1;
        for (XFIndex xf = runs.seek(first).xf; end < last && runs.seek(end + 1).xf == xf;)
            end = runs.seek(end + 1).lastIndex;
        return std::min(end, last);
    };
    // The parts cover the range without gaps or overlaps, and their number depends on how often
    // formats change, not on how many cells there are.
    for (int32_t row = range.firstRow, lastRow; row <= range.lastRow; row = lastRow + 1) {
        lastRow = endOfFormat(rows, row, range.lastRow);
        for (int32_t col = range.firstCol, lastCol; col <= range.lastCol; col = lastCol + 1) {
            lastCol = endOfFormat(columns, col, range.lastCol);
            visit(xlsCellRange(row, col, lastRow, lastCol), rows.seek(row).xf, columns.seek(col).xf);
        }
    }
}

}  // namespace

XFIndex xlsSheet::getRunXF(int32_t row, int32_t col) const {
    return FormatAtCrossing(m_workbook, rowRuns.seek(row).xf, colRuns.seek(col).xf);
}

// The format of an existing cell stands alone; those of its row and column are not merged into it.
XFIndex xlsSheet::getXFIndexAt(int32_t row, int32_t col) const {
    const xlsCell* cell = getCell(row, col);
    return cell ? cell->getXFIndex() : getRunXF(row, col);
}

const xlsXF& xlsSheet::getCellOrEmptyXF(int32_t row, int32_t col) const {
    return m_workbook.getXF(getXFIndexAt(row, col));
}

const xlsNumberFormat& xlsSheet::getNumberFormatAt(int32_t row, int32_t col) const {
    return m_workbook.getNumFormatOfXF(getCellOrEmptyXF(row, col));
}

FormatCategory xlsSheet::getNumberFormatCategory(int32_t row, int32_t col) const {
    return getNumberFormatAt(row, col).getCategory();
}

// Works in three passes: existing cells, then the runs of whole rows or columns, then new cells
// where the runs do not yield the wanted format. For a range like B2:C3 the runs stay as they are,
// so its blank positions get cells if the change makes a difference.
void xlsSheet::changeFormats(const xlsCellRange& range, const std::function<void(xlsXF&)>& change) {
    if (range.isInvalid()) return;
    // Each old format is changed once and its result reused, so `change` must depend on nothing
    // but the format it is given.
    std::unordered_map<XFIndex, XFIndex> known;
    auto changed = [&](XFIndex old) {
        auto [entry, isNew] = known.try_emplace(old);
        if (isNew) {
            xlsXF xf = m_workbook.getXF(old);
            change(xf);
            entry->second = m_workbook.addXF(xf);
        }
        return entry->second;
    };
    cells.forEachCell(range,
                      [&](int32_t, int32_t, xlsCell& cell) { cell.setXFIndex(changed(cell.getXFIndex())); });

    // The last pass needs the formats from before the change, and the mapping below overwrites
    // them.
    const xlsSegmentList oldRows = rowRuns;
    const xlsSegmentList oldColumns = colRuns;
    if (range.spansAllRows()) colRuns.mapXF(range.firstCol, range.lastCol, changed);
    if (range.spansAllColumns()) {
        // Most columns have the format of the last one. In the others, the intersections with the rows get
        // cells below.
        XFIndex farColumns = oldColumns.seek(kLastColumn).xf;
        rowRuns.mapXF(range.firstRow, range.lastRow, [&](XFIndex row) {
            // In a change of the whole sheet the columns already carry the new format, so rows
            // without one of their own can stay at the default.
            if (range.spansAllRows() && row == kDefaultXF) return row;
            XFIndex wanted = changed(FormatAtCrossing(m_workbook, row, farColumns));
            // Reads the columns after their own mapping above, so that order matters. If they have
            // a format, it would be merged into the row's; setting all groups prevents that.
            bool columnsShowThrough = colRuns.seek(kLastColumn).xf != kDefaultXF;
            return columnsShowThrough ? m_workbook.addXF(WithAllGroups(m_workbook.getXF(wanted))) : wanted;
        });
    }
    ForEachCrossing(oldRows, oldColumns, range, [&](const xlsCellRange& part, XFIndex row, XFIndex column) {
        XFIndex wanted = changed(FormatAtCrossing(m_workbook, row, column));
        // Formats are uniform within a part, so its first position speaks for all of it.
        XFIndex fromRuns = getRunXF(part.firstRow, part.firstCol);
        // Compared with all groups set, so that a difference in the group flags alone creates no
        // cells. Cells that already exist keep what the first pass gave them.
        if (WithAllGroups(m_workbook.getXF(wanted)) != WithAllGroups(m_workbook.getXF(fromRuns)))
            fillBlankCells(part, wanted);
    });
    markRowsChanged(range.firstRow, range.lastRow);
}

void xlsSheet::applyNumberFormat(const xlsCellRange& range, int32_t formatIndex) {
    changeFormats(range, [&](xlsXF& xf) {
        xf.numberFormat = static_cast<uint16_t>(formatIndex);
        // Marks the group as set, so the number format counts when row and column formats are
        // merged.
        xf.usedNumberFormat = true;
    });
}

bool xlsSheet::applyAutoDateFormat(int32_t row, int32_t col) {
    const xlsCell* cell = getCell(row, col);
    if (!cell || !cell->hasFormula() || getNumberFormatCategory(row, col) != FormatCategory::general)
        return false;
    const auto format = formatOfResult(*cell->formula(), {*this, row, col}, cell->value());
    if (!format) return false;
    applyNumberFormat({row, col}, m_workbook.addNumFormat(*format));
    return true;
}

bool xlsSheet::columnsHaveOtherXF(XFIndex xf) const {
    return std::ranges::any_of(colRuns.segments(), [&](const xlsSegment& run) { return run.xf != xf; });
}

}  // namespace kx::sheet
