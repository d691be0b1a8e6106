// ECMA-376 18.5: a table of the XLSX file, whose cells are plain ones in the workbook.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/xlsx_reader/tables.h"
#include "engine/sheet/model/auto_filter.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {
class SourceCells;
struct SourceSheet;
}  // namespace kx::sheet

namespace kx::xlsx::writer {

// Programs refuse a table whose columns are not called as its headings read. So the columns follow the cells,
// and a heading that can name none gets a text that does.
class SourceTable {
public:
    SourceTable(XmlSource table, const sheet::SourceCells& cells, const sheet::SourceSheet& sheet);

    // False when its headings or all of its rows are gone, or some are merged: the rest stays as plain cells.
    bool isThere() const { return !m_range.isInvalid(); }
    bool hasFilter() const { return static_cast<bool>(m_table.child("autoFilter")); }
    // Whether the sheet would show it if no table before this one had any.
    bool isFilterShown() const;
    // These replace the filter of the file: by none, or by that of the sheet, which may reach beyond the
    // table.
    void removeFilter() { m_filter = ""; }
    bool takeFilter(const sheet::xlsAutoFilter& filter);
    // Keeps the file's, but the sheet will not show it.
    void passOverFilter();

    // What formulas may say of it today.
    XlsxTable forFormulas() const;
    // The table as it reads today. Adds the headings that must read otherwise than their cells.
    std::string text(std::map<sheet::CellPosition, RefString>& headings) const;

private:
    std::vector<XmlSource> sourceColumns() const;
    std::vector<int32_t> sourceNumbers() const;
    std::string withNamesOfToday(XmlSource formula) const;
    std::string columnText(int32_t index, XmlSource source, const std::string& name) const;
    std::vector<std::string> columnNames(const std::vector<XmlSource>& sources) const;
    std::string filterToday() const;

    XmlSource m_table;
    const sheet::SourceCells& m_cells;
    const sheet::SourceSheet& m_sheet;
    sheet::xlsCellRange m_before = sheet::xlsCellRange::unset();
    sheet::xlsCellRange m_range = sheet::xlsCellRange::unset();
    bool m_hasHeadings = true;
    bool m_hasTotals = false;
    std::optional<std::string> m_filter;
};

}  // namespace kx::xlsx::writer
