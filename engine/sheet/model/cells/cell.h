// A cell: a value and a format, and for the few that have them a formula or rich text.
//
// It is a value of 32 bytes without a reference to its sheet or row, so cells can simply be copied and moved.
// It notifies nobody; for that use the operations of xlsSheet.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/sheet/formula/formula_ptr.h"
#include "engine/sheet/formula/operand.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/style/xf.h"

namespace kx::sheet {

// From `start` on the text has this font of the workbook. Text before the first run has the font of the
// cell's format.
struct RichRun {
    uint16_t start = 0;
    uint16_t font = 0;
    friend bool operator==(const RichRun&, const RichRun&) = default;
};
using RichRuns = std::shared_ptr<const std::vector<RichRun>>;

// A formula of an XLSX file that cannot be compiled. Its cell keeps the stored result, and both are saved.
struct StoredFormula {
    RefString text;                          // without the "="
    std::optional<xlsCellRange> arrayBlock;  // of an array formula, in its first cell
};

class xlsCell {
public:
    static constexpr int32_t kMaxTextLength = 32767;

    explicit xlsCell(XFIndex xf = kDefaultXF) : m_xf(xf) {}
    xlsCell(const xlsCell& other);
    xlsCell(xlsCell&&) noexcept = default;
    // A cell that is in a row keeps its column.
    xlsCell& operator=(const xlsCell& other) { return *this = xlsCell(other); }
    xlsCell& operator=(xlsCell&& other) noexcept;

    // The column of a cell that belongs to a row.
    int32_t column() const { return m_column; }

    XFIndex getXFIndex() const { return m_xf; }
    void setXFIndex(XFIndex xf) { m_xf = xf; }

    // The value of the cell; for a formula, its last result.
    const xlsOperand& value() const { return m_value; }
    bool hasValue() const { return !m_value.isEmpty(); }
    // Replaces the whole content of the cell, but not its format.
    void setValue(xlsOperand value) {
        m_value = std::move(value);
        m_extra.reset();
    }
    void setRichText(RefString text, RichRuns runs);
    void clearValue() { setValue({}); }
    std::span<const RichRun> richRuns() const;
    RichRuns sharedRichRuns() const { return m_extra ? m_extra->runs : nullptr; }

    const FormulaPtr& formula() const { return m_extra ? m_extra->formula : kNoFormula; }
    bool hasFormula() const { return m_extra && m_extra->formula; }
    bool isArrayFormula() const;
    // The value is kept as the result until the formula is calculated.
    void setFormula(FormulaPtr formula);
    void setResult(xlsOperand result) { m_value = std::move(result); }

    const StoredFormula* storedFormula() const { return m_extra ? m_extra->stored.get() : nullptr; }
    void setStoredFormula(StoredFormula formula);

    // Used by the formula engine for ordering the cells. Not copied.
    uint32_t calcMark() const { return m_calcMark; }
    void setCalcMark(uint32_t mark) { m_calcMark = mark; }

private:
    friend class xlsRow;

    struct Extra {
        FormulaPtr formula;
        RichRuns runs;
        std::shared_ptr<const StoredFormula> stored;
    };
    static const FormulaPtr kNoFormula;

    xlsOperand m_value;
    std::unique_ptr<Extra> m_extra;
    uint32_t m_calcMark = 0;
    XFIndex m_xf;
    uint16_t m_column = 0;
};

}  // namespace kx::sheet
