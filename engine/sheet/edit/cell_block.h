// A copy of a range that stands apart from its sheet, and laying it over cells again: what the clipboard,
// filling and moving share. It names formats by index, so it serves within its workbook only.
#pragma once

#include <optional>
#include <vector>

#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

class xlsSSUndoableEdit;

enum class CopyMode : uint8_t {
    contents,    // values and formulas
    formats,     // of whole rows and columns also their sizes
    cells,       // both, and merged blocks
    everything,  // also comments and links
};

class CellBlock {
public:
    CellBlock(const xlsSheet& sheet, const xlsCellRange& range);

    const xlsCellRange& range() const { return m_range; }

    void forEachKeptCell(const std::function<void(xlsCell&)>& visit) {
        for (auto& [at, cell] : m_cells) visit(cell);
    }

    // Whether so many copies are within reason, and the target may be changed.
    bool fits(const xlsSheet& sheet, const xlsCellRange& target) const;
    // Side by side over the whole target, with one copy's first cell at `origin`, which may lie outside.
    // Relative references move along. A part of an array formula leaves its values.
    void pasteOver(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin, CopyMode mode,
                   xlsSSUndoableEdit& edit) const;
    // For a block that was cut out of `source`: its formulas go on naming the cells that they named, and the
    // references to it follow it.
    void moveTo(xlsSheet& source, xlsSheet& sheet, CellPosition first, xlsSSUndoableEdit& edit) const;

    // The range of the same size that begins there; invalid where it would leave the sheet.
    xlsCellRange placedAt(CellPosition first) const;

private:
    void clearTarget(xlsSheet& sheet, const xlsCellRange& target, CopyMode mode,
                     xlsSSUndoableEdit& edit) const;
    void pasteRuns(xlsSheet& sheet, const xlsCellRange& target) const;
    void pasteCells(xlsSheet& sheet, const xlsCellRange& target, CellPosition shift, CopyMode mode) const;
    void pasteRanges(xlsSheet& sheet, const xlsCellRange& target, CellPosition shift, CopyMode mode) const;

    xlsCellRange m_range;
    std::vector<std::pair<CellPosition, xlsCell>> m_cells;  // row by row
    std::optional<xlsSegmentList> m_rows;                   // of whole rows
    std::optional<xlsSegmentList> m_columns;
    std::vector<xlsCellRange> m_merged;
    std::vector<CellCommentRecord> m_comments;
    std::vector<xlsHyperlink> m_links;
};

// Takes all out of the range that a CellBlock holds.
void cutBlock(xlsSheet& sheet, const xlsCellRange& range, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
