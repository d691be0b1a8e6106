// The values of a column in sorted order, for formulas that search the same column again and again.
#pragma once

#include <optional>
#include <span>

#include "engine/common/memory/heap_allocator.h"
#include "engine/sheet/formula/operand.h"

namespace kx::sheet {

class xlsSheet;
class xlsWorkbook;

class SortedValues {
public:
    using Rows = std::span<const int32_t>;
    // All rows with a value of one type. The parts are adjacent, and each is ordered by the values.
    struct Division {
        Rows below;
        Rows equal;
        Rows above;
    };

    void add(xlsOperand value, int32_t row) { m_cells.push_back({std::move(value), row}); }
    // To be called once, after all values have been added.
    void sort();
    size_t size() const { return m_rows.size(); }
    // Compares like xlsOperand::compare.
    Division divideAt(const xlsOperand& value) const;
    template <typename Visit>
    void forEach(Visit visit) const {
        for (size_t i = 0; i < m_rows.size(); ++i) visit(m_values[i], m_rows[i]);
    }

private:
    struct Cell {
        xlsOperand value;
        int32_t row;
    };

    HeapVector<Cell> m_cells;  // until they are sorted
    HeapVector<xlsOperand> m_values;
    HeapVector<int32_t> m_rows;
};

class ColumnIndex {
public:
    // It keeps copies of the values.
    ColumnIndex(const xlsSheet& sheet, int32_t column);

    const SortedValues& values() const { return m_values; }
    // What the texts of the column mean if they are typed, such as 7 for "007". Parsed on first use.
    const SortedValues& typedTexts() const;

private:
    const xlsWorkbook& m_workbook;
    SortedValues m_values;
    mutable std::optional<SortedValues> m_typedTexts;
};

}  // namespace kx::sheet
