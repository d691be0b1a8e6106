#include "engine/sheet/edit/filtered_rows.h"

#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

FilteredRows::FilteredRows(const xlsSheet& sheet, const xlsCellRange& range) : m_range(range) {
    for (const xlsCellRange& part : rowsHiddenByFilter(sheet, range)) {
        for (int32_t index = part.firstRow; index <= part.lastRow; ++index) {
            Row& row = m_rows.emplace_back(index, sheet.rowRuns.seek(index).xf);
            if (const xlsRow* cells = sheet.cells.getRow(index))
                for (const xlsCell& cell : cells->cells(range.firstCol, range.lastCol))
                    row.cells.createCell(cell.column()) = cell;
        }
    }
}

void FilteredRows::putBack(xlsSheet& sheet) {
    for (Row& row : m_rows) {
        if (m_range.spansAllColumns() && sheet.rowRuns.seek(row.index).xf != row.runFormat)
            sheet.rowRuns.setXF(row.index, row.index, row.runFormat);
        if (xlsRow* cells = sheet.cells.getRow(row.index)) cells->erase(m_range.firstCol, m_range.lastCol);
        if (!row.cells.isEmpty()) sheet.cells.getOrCreateRow(row.index).splice(std::move(row.cells), 0);
    }
    m_rows.clear();
}

}  // namespace kx::sheet
