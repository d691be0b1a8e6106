/*
 * Sorts the values of a column together with their rows, so that a lookup takes a few binary
 * searches instead of a pass over the cells. Values are added first and sorted once; from then on
 * the same position in m_values and m_rows belongs to one cell, which divideAt relies on to turn
 * positions of values into rows.
 */
#include "engine/sheet/formula/column_index.h"

#include <algorithm>
#include <compare>

#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {
namespace {

// A strict order, unlike the comparison with a tolerance.
bool IsBefore(const xlsOperand& a, const xlsOperand& b) {
    // Types come first, so that the values of one type lie together, as divideAt needs.
    if (a.getType() != b.getType()) return a.getType() < b.getType();
    return a.isText() ? a.compare(b) < 0 : std::strong_order(a.getValue(), b.getValue()) < 0;
}

}  // namespace

void SortedValues::sort() {
    // Being stable, the sort keeps equal values in the order in which they were added.
    std::ranges::stable_sort(m_cells, IsBefore, &Cell::value);
    m_values.reserve(m_cells.size());
    m_rows.reserve(m_cells.size());
    for (Cell& cell : m_cells) {
        m_values.push_back(std::move(cell.value));
        m_rows.push_back(cell.row);
    }
    m_cells = {};
}

// With 1, 3, 3, 5 and a text, dividing at 3 gives one row below, two equal and one above; the text
// is in none of them.
SortedValues::Division SortedValues::divideAt(const xlsOperand& value) const {
    const auto alike = std::ranges::equal_range(m_values, value.getType(), {}, &xlsOperand::getType);
    const auto equal =
        std::ranges::partition_point(alike, [&](const xlsOperand& each) { return each.compare(value) < 0; });
    const auto above = std::ranges::partition_point(
        equal, alike.end(), [&](const xlsOperand& each) { return each.compare(value) == 0; });
    const auto rows = [&](auto first, auto last) {
        return Rows(m_rows).subspan(first - m_values.begin(), last - first);
    };
    return {rows(alike.begin(), equal), rows(equal, above), rows(above, alike.end())};
}

ColumnIndex::ColumnIndex(const xlsSheet& sheet, int32_t column) : m_workbook(sheet.workbook()) {
    // These reads are not reported to the chain, so CellReader::findIndex checks first that the
    // column is calculated.
    sheet.cells.forEachCell(xlsCellRange::wholeColumns(column, column),
                            [&](int32_t row, int32_t, const xlsCell& cell) {
                                if (cell.hasValue()) m_values.add(cell.value(), row);
                            });
    m_values.sort();
}

const SortedValues& ColumnIndex::typedTexts() const {
    if (m_typedTexts) return *m_typedTexts;
    SortedValues typedTexts;
    m_values.forEach([&](const xlsOperand& value, int32_t row) {
        if (!value.isText()) return;
        if (const auto typed = parseTextInFormula(value.getText().view(), m_workbook))
            typedTexts.add(typed->value, row);
    });
    typedTexts.sort();
    return m_typedTexts.emplace(std::move(typedTexts));
}

}  // namespace kx::sheet
