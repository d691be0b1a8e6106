// Adjusts references when cells are inserted, deleted or moved, so that they still refer to the same cells.
// An area grows and shrinks with insertions and deletions inside it. A reference whose cells were all deleted
// or overwritten becomes #REF!.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/sheet/formula/formula_text.h"

namespace kx::sheet {

// Whether the neighbours of inserted or deleted cells move along the columns (down and up) or along the rows.
enum class ShiftAxis : uint8_t { Vertical, Horizontal };

// Neighbouring rows or columns.
struct LineSpan {
    int32_t first;
    int32_t last;

    int32_t count() const { return last + 1 - first; }
    bool contains(int32_t index) const { return index >= first && index <= last; }
    bool contains(LineSpan other) const { return contains(other.first) && contains(other.last); }
    auto operator<=>(const LineSpan&) const = default;
};

class ReferenceChange {
public:
    // Whole rows are a range over all columns that shifts vertically. An area takes in cells that come into
    // its midst. If its lines are among `lists`, in order, it also takes in those right before or behind it.
    static ReferenceChange insertion(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis,
                                     std::vector<LineSpan> lists = {});
    static ReferenceChange deletion(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis) {
        return deletion(sheet, {&cells, 1}, axis);
    }
    // Several blocks at once: of the same columns, from top to bottom, and not adjacent.
    static ReferenceChange deletion(xlsSheet& sheet, std::span<const xlsCellRange> blocks, ShiftAxis axis);
    // Cut and paste: the first of the cells goes to (row, column).
    static ReferenceChange move(xlsSheet& from, const xlsCellRange& cells, xlsSheet& to, int32_t row,
                                int32_t column);
    // The same for cells that had been torn apart before: each part goes to a place of its own.
    struct MovedPart {
        xlsCellRange cells;
        CellPosition to;
    };
    static ReferenceChange move(xlsSheet& from, std::vector<MovedPart> parts, xlsSheet& to);
    // Copies over a range, in which they lie side by side at these distances. Only rules change: the cells
    // there get those of the copied ones. `to` is the place of any one copy.
    static ReferenceChange copy(xlsSheet& from, std::vector<MovedPart> parts, xlsSheet& to,
                                const xlsCellRange& target, CellPosition distance);

    // A table has got other cells, to which these rows of data belong now. No cell moves, but what names all
    // rows that it had before names the new ones behind them, too.
    static ReferenceChange growth(xlsSheet& sheet, const xlsCellRange& before, const xlsCellRange& now);

    // What leads back, in this order.
    std::vector<ReferenceChange> takenBack() const;

    // The sheet where cells are inserted or deleted, or from which they are moved or copied.
    xlsSheet& sheet() const { return *m_sheet; }
    bool concerns(const xlsSheet& sheet) const { return &sheet == m_sheet || &sheet == m_target.sheet; }
    bool isMove() const { return m_kind == Kind::Move; }
    bool isCopy() const { return m_kind == Kind::Copy; }
    // For one that is about to be deleted.
    void replaceSheet(const xlsSheet& leaving, xlsSheet& standIn) {
        if (m_sheet == &leaving) m_sheet = &standIn;
        if (m_target.sheet == &leaving) m_target.sheet = &standIn;
    }
    ShiftAxis axis() const { return m_axis; }

    struct Place {
        xlsSheet* sheet;
        xlsCellRange range;
    };
    // The place of these cells after the change; nothing when they are gone. Also for anchors, filters and
    // merged ranges. With the cells of a formula that refers to them: no move stretches its reference over
    // these.
    std::optional<Place> adjustRange(xlsSheet& sheet, const xlsCellRange& range,
                                     const Place* formula = nullptr) const;
    // The same for the cells of a conditional format or validation, each of which keeps it wherever it goes.
    // Inserted lines get it from the line before them, together with the formats.
    std::vector<Place> placesOfRule(xlsSheet& sheet, const xlsCellRange& range) const;
    // The parts of a range each of which stays together, or goes together.
    std::vector<xlsCellRange> unbrokenParts(xlsSheet& sheet, const xlsCellRange& range) const;

    // Where something goes whose own cell is gone: to the first cell behind the deleted ones.
    CellPosition placeOfLost(CellPosition cell) const;

    // For the formula of a cell; `site` is its position after the change. Both return the same pointer when
    // nothing changes.
    FormulaPtr adjustCellFormula(const FormulaPtr& formula, const FormulaSite& site) const;
    // For a formula without a cell: a name, a chart series, a validation rule. Relative parts do not change.
    FormulaPtr adjustFormula(const FormulaPtr& formula, const FormulaSite& site) const;

private:
    friend struct CopiedCells;

    enum class Kind : uint8_t { Insertion, Deletion, Move, Copy, Growth };

    ReferenceChange(Kind kind, xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis)
        : m_kind(kind), m_sheet(&sheet), m_cells(cells), m_axis(axis), m_target{&sheet, cells} {}

    int32_t countDeletedBefore(int32_t edge) const;
    // Whether the cells shift as one.
    bool isInTheWay(const xlsCellRange& range) const;
    std::vector<xlsCellRange> partsOfRule(xlsSheet& sheet, const xlsCellRange& range) const;
    std::vector<Place> placesOfCopies(xlsSheet& sheet, const xlsCellRange& range) const;
    std::optional<Place> afterShift(const xlsCellRange& range) const;
    // Whether the reference to this range, in a formula at that cell, takes in the new lines at an end of it.
    // A single cell does only if it is summed.
    bool takesInEnd(const xlsSheet& sheet, const xlsCellRange& range, const TokenReference& reference,
                    bool isSummed, const FormulaSite& formula) const;
    std::optional<Place> afterMove(xlsSheet& sheet, const xlsCellRange& range) const;
    std::optional<xlsCellRange> afterMoveOfParts(const xlsCellRange& range) const;
    FormulaSite siteBefore(const FormulaSite& site) const;
    std::optional<TokenReference> adjustReference(TokenReference reference, const FormulaSite& before,
                                                  const FormulaSite& after, const Place* own,
                                                  bool isSummed = false) const;
    // `own` has the cells of the formula, null if it has none.
    FormulaPtr adjust(const FormulaPtr& formula, const FormulaSite& before, const FormulaSite& after,
                      const Place* own) const;

    // Rows or columns, and how many others are deleted before them.
    struct DeletedLines {
        int32_t first;
        int32_t last;
        int32_t before;

        int32_t count() const { return last + 1 - first; }
    };

    Kind m_kind;
    xlsSheet* m_sheet;
    xlsCellRange m_cells;                // around all blocks
    std::vector<xlsCellRange> m_blocks;  // of a deletion
    std::vector<DeletedLines> m_deleted;
    ShiftAxis m_axis;
    std::vector<LineSpan> m_lists;  // that take in the cells at their ends
    Place m_target;
    std::vector<MovedPart> m_parts;  // of a copy, or of a move that has several
    CellPosition m_distance{};       // of copies
};

// A table that was copied with all of its cells. Without `sheet` it is for another workbook, where it becomes
// plain cells; these are also what a copy without an id has.
struct CopiedTable {
    const xlsTable* before;
    xlsTable copy;
    const xlsExternSheet* sheet = nullptr;
};
// A formula that was copied along means the copies.
FormulaPtr ReferringToCopies(const FormulaPtr& formula, CellPosition at, std::span<const CopiedTable> tables);

// The formula of a cell for a copy of it elsewhere. What would refer to cells beyond the edge becomes #REF!.
FormulaPtr CopyOfFormula(const FormulaPtr& formula, CellPosition from, CellPosition to);

}  // namespace kx::sheet
