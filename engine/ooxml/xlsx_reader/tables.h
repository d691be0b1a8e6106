// The tables of a workbook (ECMA-376 18.5). The model has none: their cells are plain ranges there, and a
// formula that names a table is given the cells that it means, so that it calculates and can be saved.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/model/auto_filter.h"

namespace kx {
class OpcPackage;
}

namespace kx::xlsx {

struct XlsxTable {
    const sheet::xlsSheet* sheet = nullptr;
    RefString name;
    sheet::xlsCellRange range = sheet::xlsCellRange::unset();  // with its headings and totals
    int32_t headerRows = 1;
    int32_t totalRows = 0;
    std::vector<RefString> columns;
    std::vector<RefString> formerColumns;  // their names in the file, if they can have others today
    std::optional<sheet::xlsAutoFilter> filter;
    bool isFilterShown = true;  // unless another one or none is to be shown
};

class XlsxTables {
public:
    void add(XlsxTable table) { m_tables.push_back(std::move(table)); }
    // Leaves out those that are damaged.
    void readTablesOf(const sheet::xlsSheet& sheet, OpcPackage& package, const std::string& sheetPart);

    // "SUM(Sales[Price])" becomes "SUM($C$2:$C$9)", for this cell or, without a sheet, for a defined name.
    // A reference that means no cells stays as it is written.
    RefString resolveReferences(const RefString& formula, const sheet::xlsSheet* sheet = nullptr,
                                sheet::CellPosition cell = {}) const;
    // "SUM(Sales[Price])" becomes "SUM(Sales[Cost])" if the column has got this name.
    RefString renameColumns(const RefString& formula, const sheet::xlsSheet* sheet,
                            sheet::CellPosition cell) const;
    // The filter that the sheet shows: that of its first table with a filter.
    std::optional<sheet::xlsAutoFilter> filterOn(const sheet::xlsSheet& sheet) const;

private:
    // Puts what `replace(table, items, reference)` gives in the place of each reference to a table.
    // Nothing leaves it as it is.
    template <typename Replace>
    RefString replaceReferences(const RefString& formula, const sheet::xlsSheet* sheet,
                                sheet::CellPosition cell, Replace replace) const;
    // Without a name, the one in which the cell lies.
    const XlsxTable* find(std::u16string_view name, const sheet::xlsSheet* sheet,
                          sheet::CellPosition cell) const;

    std::vector<XlsxTable> m_tables;
};

}  // namespace kx::xlsx
