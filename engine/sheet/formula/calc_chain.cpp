/*
 * Recalculates the formulas of workbooks in an order that it learns while running. The links form
 * a ring closed by the entry kEnd. When a formula reads cells that are not calculated yet, its
 * result is dropped, those cells are moved before it and calculateChain goes on with the first of
 * them. The order is kept for the next run until reset empties the links. With A1 =B1 and B1 =C1,
 * the chain A1, B1, C1 takes five evaluations at first and three later.
 */
#include "engine/sheet/formula/calc_chain.h"

#include <cmath>

#include "engine/common/task/task.h"
#include "engine/sheet/formula/interpreter.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {
namespace {

constexpr uint32_t kFormulasPerYield = 256;
constexpr int32_t kMostIterations = 32767;

double storeResult(const xlsWorkbook& workbook, xlsCell& cell, xlsOperand result, bool isComplete) {
    // An unfinished result must not replace an earlier value, but a cell that has none yet still
    // gets it.
    if (!isComplete && cell.hasValue()) return 0;
    if (result.isEmpty()) result = 0;
    if (result.isNumber() && workbook.calculation.precisionAsDisplayed)
        result =
            workbook.getNumFormatOfXF(workbook.getXF(cell.getXFIndex())).roundToDisplayed(result.getValue());

    const double before = cell.value().isNumber() ? cell.value().getValue() : 0;
    // A former value that is no number counts as 0, and a result that is no number counts as no
    // change, so it cannot keep an iteration going.
    const double change = result.isNumber() ? std::fabs(result.getValue() - before) : 0;
    cell.setResult(std::move(result));
    return change;
}

// The largest values of all workbooks with iteration.
CalculationSettings iterationOf(std::span<xlsWorkbook* const> workbooks) {
    CalculationSettings all{.iterationCount = 1, .maxChange = 0};
    for (const xlsWorkbook* workbook : workbooks) {
        const CalculationSettings& own = workbook->calculation;
        if (!own.iterate) continue;
        // The clamp works as a maximum with a ceiling: counts of 100 and 50 give 100, and 40000
        // gives 32767.
        all.iterationCount = std::clamp(own.iterationCount, all.iterationCount, kMostIterations);
        all.maxChange = std::max(all.maxChange, own.maxChange);
    }
    return all;
}

}  // namespace

double CalculateFormulaCell(xlsFormulaInterpreter& interpreter, xlsSheet& sheet, CellPosition at) {
    xlsCell* cell = sheet.getCell(at.row, at.col);
    if (!cell || !cell->hasFormula()) return 0;
    const xlsCompiledFormula& formula = *cell->formula();
    const xlsEvaluator result = interpreter.evaluate(formula, FormulaSite(sheet, at.row, at.col));
    // Nothing is stored, since calculateChain evaluates the cell again once the cells that it
    // needs are done.
    if (interpreter.cells().hasReadStale()) return 0;
    const bool isComplete = interpreter.isComplete() && !interpreter.cells().isInCircle();
    if (!formula.isArray()) return storeResult(sheet.workbook(), *cell, ElementOf(result, 0, 0), isComplete);

    const xlsCellRange& block = *formula.arrayBlock();
    double change = 0;
    sheet.cells.forEachCell(block, [&](int32_t row, int32_t column, xlsCell& member) {
        if (!member.hasFormula() || member.formula()->arrayBlock() != block) return;
        const xlsOperand& element = ElementOf(result, row - block.firstRow, column - block.firstCol);
        change = std::max(change, storeResult(sheet.workbook(), member, element, isComplete));
    });
    return change;
}

void CalcChain::reset() { m_links.clear(); }

bool CalcChain::calculate(std::span<xlsWorkbook* const> workbooks) {
    if (m_links.empty()) {
        m_links.emplace_back();
        try {
            for (const xlsWorkbook* workbook : workbooks)
                for (const auto& sheet : workbook->sheets()) collect(*sheet);
        } catch (...) {
            reset();
            throw;
        }
    }
    for (Link& link : std::span(m_links).subspan(1)) {
        link.state = State::Stale;
        link.isInCircle = false;
    }
    m_staleReads.clear();
    m_circularFound = false;

    const CalculationSettings iteration = iterationOf(workbooks);
    m_iterates = iteration.iterationCount > 1;
    xlsFormulaInterpreter interpreter(this);
    std::optional<double> change = calculateChain(interpreter);
    // An empty optional compares as less than any number, so the loop also ends when a pass was
    // broken off.
    for (int32_t pass = 1; m_circularFound && pass < iteration.iterationCount && change > iteration.maxChange;
         ++pass)
        change = calculateChain(interpreter);
    return change.has_value();
}

void CalcChain::collect(xlsSheet& sheet) {
    sheet.cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t column, xlsCell& cell) {
        if (!cell.hasFormula()) return;
        const auto& block = cell.formula()->arrayBlock();
        // The cells of an array formula share the link of its first cell, as one evaluation fills
        // the whole block. For B2:B4, the cells B3 and B4 take over the mark of B2, which must
        // have been set before.
        if (block && block->topLeft() < CellPosition{row, column}) {
            const xlsCell* first = sheet.getCell(block->firstRow, block->firstCol);
            if (first && first->hasFormula() && first->formula()->arrayBlock() == block)
                return cell.setCalcMark(first->calcMark());
        }
        cell.setCalcMark(static_cast<uint32_t>(m_links.size()));
        m_links.push_back({&sheet, {row, column}});
        insertBefore(cell.calcMark(), kEnd);
    });
}

void CalcChain::insertBefore(uint32_t link, uint32_t successor) {
    const uint32_t predecessor = std::exchange(m_links[successor].previous, link);
    m_links[predecessor].chainNext = link;
    m_links[link].previous = predecessor;
    m_links[link].chainNext = successor;
}

void CalcChain::noteUnfinished(uint32_t link) {
    State& state = m_links[link].state;
    if (state == State::Waiting) noteCircle(link);
    if (state != State::Stale) return;
    m_staleReads.push_back(link);
    // This keeps a cell that one formula reads twice from being listed twice.
    state = State::Needed;
}

// The waiting cells between the running one and the one that it reads wait for each other.
void CalcChain::noteCircle(uint32_t link) {
    m_circularFound = true;
    // With iteration no cell is marked as part of a circle, as its results are to be stored for
    // the next pass.
    if (m_iterates || (m_links[link].isInCircle && m_links[m_running].isInCircle)) return;
    for (uint32_t member = m_running; member != kEnd; member = m_links[member].chainNext) {
        m_links[member].isInCircle |= m_links[member].state == State::Waiting;
        if (member == link) break;
    }
}

// Returns the first of them.
uint32_t CalcChain::moveStaleReadsBefore(uint32_t link) {
    for (uint32_t needed : m_staleReads) {
        Link& moved = m_links[needed];
        m_links[moved.previous].chainNext = moved.chainNext;
        m_links[moved.chainNext].previous = moved.previous;
        // The state goes back to Stale because another of the moved cells may read this one, and
        // it must then be listed again.
        moved.state = State::Stale;
        insertBefore(needed, link);
    }
    const uint32_t first = m_staleReads.front();
    m_staleReads.clear();
    return first;
}

std::optional<double> CalcChain::calculateChain(xlsFormulaInterpreter& interpreter) {
    double change = 0;
    uint32_t at = m_links[kEnd].chainNext;
    for (uint32_t steps = 1; at != kEnd; ++steps) {
        Link& link = m_links[at];
        // The state stays Waiting while the needed cells are calculated, so a read that leads back
        // here is recognised as a circle.
        link.state = State::Waiting;
        m_running = at;
        change = std::max(change, CalculateFormulaCell(interpreter, *link.sheet, link.cell));
        if (hasStaleReads()) {
            at = moveStaleReadsBefore(at);
        } else {
            link.state = State::Done;
            at = link.chainNext;
        }
        if (steps % kFormulasPerYield == 0) YieldToNextTask();
        // A task that ran during the yield may have emptied the links. The index in `at` would
        // then lead nowhere, so the pass is broken off and calculate returns false.
        if (m_links.empty()) return std::nullopt;
    }
    return change;
}

}  // namespace kx::sheet
