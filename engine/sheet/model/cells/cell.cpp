/*
 * Manages the separately allocated part of a cell: formula, rich text or stored formula. The
 * setters here replace that whole part, so a cell has at most one of the three.
 */
#include "engine/sheet/model/cells/cell.h"

#include "engine/sheet/formula/compiled_formula.h"

namespace kx::sheet {

const FormulaPtr xlsCell::kNoFormula;

xlsCell::xlsCell(const xlsCell& other)
    : m_value(other.m_value),
      m_extra(other.m_extra ? std::make_unique<Extra>(*other.m_extra) : nullptr),
      m_xf(other.m_xf),
      m_column(other.m_column) {}

// Leaves the column alone, since the order of a row depends on it. Copy assignment passes a fresh
// copy, whose mark is 0.
xlsCell& xlsCell::operator=(xlsCell&& other) noexcept {
    m_value = std::move(other.m_value);
    m_extra = std::move(other.m_extra);
    m_calcMark = other.m_calcMark;
    m_xf = other.m_xf;
    return *this;
}

void xlsCell::setRichText(RefString text, RichRuns runs) {
    // This drops the old extra part, so the runs must follow.
    setValue(std::move(text));
    if (runs && !runs->empty()) m_extra.reset(new Extra{.runs = std::move(runs)});
}

std::span<const RichRun> xlsCell::richRuns() const {
    if (!m_extra || !m_extra->runs) return {};
    return *m_extra->runs;
}

bool xlsCell::isArrayFormula() const { return hasFormula() && formula()->isArray(); }

void xlsCell::setFormula(FormulaPtr formula) {
    m_extra.reset(formula ? new Extra{.formula = std::move(formula)} : nullptr);
}

void xlsCell::setStoredFormula(StoredFormula formula) {
    m_extra.reset(new Extra{.stored = std::make_shared<const StoredFormula>(std::move(formula))});
}

}  // namespace kx::sheet
