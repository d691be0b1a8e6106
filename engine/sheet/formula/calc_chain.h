// The order in which formula cells are calculated: each after those that it reads.
//
// The chain finds this order while it calculates. When a formula reads a cell that was not calculated yet,
// that cell is moved in front of it, and the formula is calculated again afterwards. So computed references
// (OFFSET, INDIRECT) work like all others, deep dependencies need no recursion, and the next calculation
// starts with the right order. A formula that reads a waiting cell is part of a circular reference. Unless a
// workbook is set to iterate these, all cells of the circle keep the results that they have: calculating them
// once more would change them again each time.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsFormulaInterpreter;
class xlsSheet;
class xlsWorkbook;

class CalcChain {
public:
    // The formula cells are collected again before the next calculation. A running calculation stops.
    void reset();
    // False when it was stopped.
    bool calculate(std::span<xlsWorkbook* const> workbooks);
    bool circularFound() const { return m_circularFound; }
    // Whether the formula cell with this mark is part of a circle that is not iterated.
    bool isInCircle(uint32_t mark) const { return mark < m_links.size() && m_links[mark].isInCircle; }
    bool isRunningInCircle() const { return isInCircle(m_running); }

    // Called by CellReader for each formula cell that is read, with its mark.
    void noteRead(uint32_t mark) {
        if (!isCalculated(mark)) noteUnfinished(mark);
    }
    // Whether the formula cell with this mark has its final result.
    bool isCalculated(uint32_t mark) const {
        return mark >= m_links.size() || m_links[mark].state == State::Done;
    }
    bool hasStaleReads() const { return !m_staleReads.empty(); }

private:
    enum class State : uint8_t { Stale, Needed, Waiting, Done };

    // A formula cell, or all the cells of an array formula. A cell's mark is the index of its link. The links
    // form a ring that begins and ends at kEnd.
    struct Link {
        xlsSheet* sheet = nullptr;
        CellPosition cell;
        uint32_t previous = 0;
        uint32_t chainNext = 0;
        State state = State::Done;
        bool isInCircle = false;
    };
    static constexpr uint32_t kEnd = 0;

    void collect(xlsSheet& sheet);
    void insertBefore(uint32_t link, uint32_t successor);
    void noteUnfinished(uint32_t link);
    void noteCircle(uint32_t link);
    uint32_t moveStaleReadsBefore(uint32_t link);
    // The largest change of a number; nothing when the chain was reset meanwhile.
    std::optional<double> calculateChain(xlsFormulaInterpreter& interpreter);

    // Empty until the cells are collected. Not on the engine heap, where caches could leave no room for it:
    // then nothing could be edited or saved.
    std::vector<Link> m_links;
    std::vector<uint32_t> m_staleReads;
    uint32_t m_running = kEnd;
    bool m_iterates = false;
    bool m_circularFound = false;
};

// Calculates the formula of a cell, or all cells of an array formula, and stores the result unless it depends
// on a stale one. Returns the largest change of a number.
double CalculateFormulaCell(xlsFormulaInterpreter& interpreter, xlsSheet& sheet, CellPosition at);

}  // namespace kx::sheet
