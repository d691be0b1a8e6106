// The tables of a sheet (ECMA-376 18.5). A formula names their rows and columns, as in "SUM(Sales[Price])",
// and means all that they have today. So they follow their cells, and where a file's table is damaged it has
// none.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class ReferenceChange;
class xlsSheet;
class xlsWorkbook;

// Rows of a table: one of its parts, or neighbouring ones together.
enum class TableRows : uint8_t {
    none = 0,
    headings = 1,
    data = 2,
    totals = 4,
    all = 7,
    own = 8,  // the one in which the formula stands
};
constexpr TableRows operator|(TableRows a, TableRows b) {
    return static_cast<TableRows>(static_cast<uint8_t>(a) | static_cast<uint8_t>(b));
}

// What of a table a reference means.
struct TablePart {
    uint16_t table = 0;  // its id; 0 for plain cells
    TableRows rows = TableRows::none;
    bool hasColumns = false;  // those of the cells that are referred to; else all
    bool operator==(const TablePart&) const = default;
};

struct xlsTable {
    struct Column {
        RefString name;            // in the file: see columnNames
        int32_t sourceIndex = -1;  // there; -1 for a new one
    };

    uint16_t id = 0;
    RefString name;
    xlsCellRange range = xlsCellRange::unset();  // with its headings and totals
    bool hasHeadings = true;
    bool hasTotals = false;
    std::vector<Column> columns;
    std::string part;     // in the XLSX file, for what else that says of it
    bool isCopy = false;  // of the one that the part is for

    xlsCellRange dataRows() const {
        return {range.firstRow + hasHeadings, range.firstCol, range.lastRow - hasTotals, range.lastCol};
    }
    // With the headings.
    xlsCellRange withoutTotals() const { return {range.topLeft(), dataRows().bottomRight()}; }
    // Over all columns. Nothing where the table has no such rows; `own` is the formula's.
    std::optional<xlsCellRange> rows(TableRows which, int32_t own = -1) const;
    // What a reference means that named these cells before. Nothing if that is no longer all of them.
    std::optional<xlsCellRange> cellsOf(const TablePart& part, const xlsCellRange& before) const;
};

struct PlacedTable {
    xlsSheet* sheet = nullptr;
    const xlsTable* table = nullptr;

    explicit operator bool() const { return table; }
};

// They are null for a table with merged cells, too: no program takes it for one.
const xlsTable* findTable(const xlsSheet& sheet, uint16_t id);
const xlsTable* findTableAround(const xlsSheet& sheet, const xlsCellRange& cells);
PlacedTable findTable(const xlsWorkbook& workbook, std::u16string_view name, bool mayHaveMergedCells = false);

// The names of the columns as the headings read today; each is another, and none is empty.
std::vector<RefString> columnNames(const xlsSheet& sheet, const xlsTable& table);

// False, and nothing changes, for one that is damaged: outside the sheet, over another, without rows or a
// name of its own. It gets an id, and as many columns as its cells have.
bool addTable(xlsSheet& sheet, xlsTable table);
// For a copy.
RefString freeTableName(const xlsWorkbook& workbook, const RefString& name);

// To be called before the formulas follow the same change. Both sheets are the same unless cells move to
// another.
void adjustTables(xlsSheet& sheet, xlsSheet& target, const ReferenceChange& change);

}  // namespace kx::sheet
