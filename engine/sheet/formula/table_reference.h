// References to tables as formulas have them: "Sales[Price]", "Sales[[#Totals],[Price]:[Tax]]", "[@Price]".
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/model/table.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {

// A keyword such as "#Totals", or the name of a column.
struct TableItem {
    xlsStringBuffer text;
    bool isKeyword = false;
    // Where it stands in the formula, without brackets of its own.
    size_t start = 0, end = 0;
    bool hasBrackets = true;
};
// From behind the opening bracket to behind the closing one.
std::vector<TableItem> ReadTableItems(xlsString& text);

// Without a name it is that around the formula.
PlacedTable TableNamed(std::u16string_view name, const FormulaSite& site);

struct TableCells {
    TablePart part;
    xlsCellRange range;
};
// For a formula in this row; without one, for a defined name, whose relative references count from the first
// row. Nothing where the table has no such cells.
std::optional<TableCells> FindTableCells(const PlacedTable& table, std::span<const TableItem> items,
                                         std::optional<int32_t> ownRow);

// In the form of XLSX files or of the entry field, where a formula within the table need not name it.
void AppendTableReference(xlsStringBuffer& out, const PlacedTable& table, const TableCells& cells,
                          const FormulaSite& site, bool isForFile);

// A formula that only other programs can calculate, or that fills a column of a table in the file: tables and
// columns as they are called today, and #REF! for those that are gone. Without `namesTables` it gets their
// cells. What it says of `original` is meant of `copy`, if there is one.
RefString WithTablesOfToday(const RefString& formula, const FormulaSite& site, bool namesTables = true,
                            std::u16string_view original = {}, const PlacedTable& copy = {});

}  // namespace kx::sheet
