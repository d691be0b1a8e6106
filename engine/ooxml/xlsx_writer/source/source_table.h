// ECMA-376 18.5: a table as the XLSX file has it, for the one that is on the sheet today.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/common/xml/xml_source.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {
class SourceCells;
struct SourceSheet;
}  // namespace kx::sheet

namespace kx::xlsx::writer {

// Programs refuse a table whose columns are not called as its headings read. So a heading that can name none
// gets a text that does.
class SourceTable {
public:
    // `home` is the sheet's in the file; null for a table that has come from another one, or is a copy.
    SourceTable(XmlSource source, const sheet::xlsTable& table, sheet::xlsSheet& sheet,
                const sheet::SourceCells& cells, const sheet::SourceSheet* home);

    bool hasFilter() const { return m_home && m_source.child("autoFilter"); }
    // Whether the sheet would show it if no table before this one had any.
    bool isFilterShown() const;
    // These replace the filter of the file: by none, or by that of the sheet, which may reach beyond the
    // table.
    void removeFilter() { m_filter = ""; }
    bool takeFilter(const sheet::xlsAutoFilter& filter);
    // Keeps the file's, but the sheet will not show it.
    void passOverFilter();

    // The table as it reads today; a copy has this number. Adds the headings that must read otherwise than
    // their cells.
    std::string text(std::map<sheet::CellPosition, RefString>& headings, int64_t numberOfCopy) const;

private:
    std::string ownAttributes(int64_t numberOfCopy) const;
    std::string formulaToday(XmlSource formula) const;
    std::string columnText(int32_t index, XmlSource source, const std::string& name) const;
    std::string filterToday() const;

    XmlSource m_source;
    const sheet::xlsTable& m_table;
    sheet::xlsSheet& m_sheet;
    const sheet::SourceCells& m_cells;
    const sheet::SourceSheet* m_home;
    std::optional<std::string> m_filter;
};

}  // namespace kx::xlsx::writer
