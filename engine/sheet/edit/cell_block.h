// A copy of a range that is independent of its sheet, and can be pasted over other cells: shared by the
// clipboard, filling and moving. It refers to formats by index, so it is valid only within its own workbook.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/sheet/formula/moved_cells.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/model/source_cells.h"

namespace kx::sheet {

class xlsSSUndoableEdit;

enum class CopyMode : uint8_t {
    contents,    // values and formulas
    formats,     // of whole rows and columns also their sizes
    cells,       // both, and merged blocks
    everything,  // also comments and links
};

// Where cells were cut.
struct CutFrom {
    xlsSheet& sheet;
    std::vector<SourceCells::Part> parts;  // without what was deleted meanwhile
    std::vector<ReferenceChange> since;    // what has shifted meanwhile
    // The formulas elsewhere that read some of these cells when they were cut. They go on with them even if
    // the emptied cells were deleted meanwhile.
    struct Reader {
        FormulaSite site;
        FormulaPtr formula;
    };
    std::vector<Reader> readers;
};

class CellBlock {
public:
    CellBlock(const xlsSheet& sheet, const xlsCellRange& range);
    // Without the rows that the sheet's filter hides; the others join. Array formulas become values then.
    static CellBlock ofSeenRows(xlsSheet& sheet, const xlsCellRange& range);

    const xlsCellRange& range() const { return m_range; }
    size_t cellCount() const { return m_cells.size(); }
    int32_t lastUsedRow() const { return m_cells.empty() ? m_range.firstRow : m_cells.back().at.row; }
    // The same for the workbook of another sheet. `home` is any sheet of this one.
    CellBlock convertedFor(xlsSheet& target, const xlsSheet& home) const;

    void forEachKeptCell(const std::function<void(xlsCell&)>& visit) {
        for (HeldCell& held : m_cells) visit(held.cell);
    }
    void forEachKeptLink(const std::function<void(xlsHyperlink&)>& visit) {
        std::ranges::for_each(m_links, visit);
    }

    // Whether the number of copies is reasonable, and the target may be changed.
    bool fits(const xlsSheet& sheet, const xlsCellRange& target) const;
    // The same for the block in one piece. It must not cover rows that a filter hides, unless it stays in its
    // own rows.
    bool fitsWhole(const CutFrom& from, const xlsSheet& sheet, const xlsCellRange& target) const;
    // Side by side over the whole target, with one copy's first cell at `origin`, which may lie outside.
    // Relative references are shifted. A part of an array formula is pasted as values.
    void pasteOver(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin, CopyMode mode,
                   xlsSSUndoableEdit& edit) const;
    // The same over parts that lie below each other, as if there were nothing between them.
    void pasteInto(xlsSheet& sheet, std::span<const xlsCellRange> parts, CopyMode mode,
                   xlsSSUndoableEdit& edit) const;
    // For a block that was cut: its formulas keep referring to the same cells, references to the block are
    // updated to its new position, and a filter on these cells moves along.
    void moveTo(const CutFrom& from, xlsSheet& sheet, CellPosition first, xlsSSUndoableEdit& edit) const;

    // The range of the same size that begins there; invalid where it would leave the sheet.
    xlsCellRange placedAt(CellPosition first) const;

private:
    void clearTarget(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin, CopyMode mode) const;
    void pasteRuns(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin) const;
    void pasteCopies(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin, CopyMode mode) const;
    void pasteCells(xlsSheet& sheet, const xlsCellRange& target, CellPosition shift, CopyMode mode) const;
    void pasteRanges(xlsSheet& sheet, const xlsCellRange& target, CellPosition shift, CopyMode mode) const;
    void putDown(const MovedCells& move) const;
    static void reconnectReaders(const CutFrom& from, const MovedCells& move, xlsSSUndoableEdit& edit);
    void copyRules(xlsSheet& sheet, const xlsCellRange& target, CellPosition origin,
                   xlsSSUndoableEdit& edit) const;
    void defineNames(const xlsSheet& sheet, CellPosition first, xlsSSUndoableEdit& edit) const;

    struct HeldCell {
        CellPosition at;    // in the range
        CellPosition from;  // where the references of its formula count from
        xlsCell cell;
    };
    std::optional<CopiedCells> changesSince() const;
    // Nothing for a cell without one.
    static std::optional<HeldCell> formulaToday(const HeldCell& copied, const CopiedCells& since,
                                                size_t madeRoom);

    xlsCellRange m_range;
    std::vector<HeldCell> m_cells;         // row by row
    std::optional<xlsSegmentList> m_rows;  // of whole rows
    std::optional<xlsSegmentList> m_columns;
    std::vector<xlsCellRange> m_merged;
    std::vector<xlsTable> m_tables;  // of which all cells are here
    std::vector<CellCommentRecord> m_comments;
    std::vector<xlsHyperlink> m_links;
    std::vector<xlsEditContext::NewName> m_names;  // which the formulas bring from another workbook

    // What has shifted since: copied formulas follow it, and copies get the conditional formats and
    // validation of the cells where these are today, which only the file has.
    struct Origin {
        explicit Origin(xlsSheet& sheet) : shifts(sheet.workbook()), place(shifts.addSheet({&sheet})) {}

        SourceCells shifts;
        const SourceSheet& place;
    };
    std::shared_ptr<const Origin> m_origin;           // null for cells of another workbook
    std::vector<ReferenceChange::MovedPart> m_parts;  // from the cells of the sheet to those of the block
};

// Copies of the tables, so many cells further on this sheet. One that lies on a table of the same size is
// that one, and one that is not whole within `target` becomes plain cells.
std::vector<CopiedTable> copyTables(std::span<const xlsTable> tables, xlsSheet& sheet, CellPosition shift,
                                    const xlsCellRange& target = xlsCellRange::wholeSheet());

// Removes from the range everything that a CellBlock of it holds.
void cutBlock(xlsSheet& sheet, const xlsCellRange& range, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
