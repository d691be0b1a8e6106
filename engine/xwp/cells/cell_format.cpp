/*
 * Changes borders, shading and styles of tables in a text document, and summarizes the format of
 * the selected cells. Both directions share one mapping, which assigns each side of a cell to an
 * outer or inner line of the selected block, so that a single wanted line serves all sides in the
 * same position. Changes run inside editTable or changeSelectedFrames, under an undo type.
 */
#include "engine/xwp/cells/cell_format.h"

#include <algorithm>

#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/object/line_codes.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/tableflow/border_segments.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

namespace {

// Calls `visit` with the line of the block for each side of a cell, which may reach beyond it.
template <typename Visit>
void ForEachSide(const GridCell& at, const VxRect& block, Visit visit) {
    // In a block of 2 by 2 cells, the top left one gets kLeftLine and kTopLine for its outer
    // sides, and kInnerVertical and kInnerHorizontal for the right and bottom ones.
    CCellBorders& borders = at.cell->m_Borders;
    visit(borders.left, at.rect.left <= block.left ? kLeftLine : kInnerVertical);
    visit(borders.top, at.rect.top <= block.top ? kTopLine : kInnerHorizontal);
    visit(borders.right, at.rect.right >= block.right ? kRightLine : kInnerVertical);
    visit(borders.bottom, at.rect.bottom >= block.bottom ? kBottomLine : kInnerHorizontal);
}

// The same for the side of a neighbour that is adjacent to the block.
template <typename Visit>
void ForTouchingSide(const GridCell& at, const VxRect& block, Visit visit) {
    CCellBorders& borders = at.cell->m_Borders;
    // The neighbour must lie within the block's height, or below within its width. A merged cell
    // that reaches further is left out, since its one line would also change beyond the block.
    if (at.rect.top >= block.top && at.rect.bottom <= block.bottom) {
        if (at.rect.right == block.left) visit(borders.right, kLeftLine);
        if (at.rect.left == block.right) visit(borders.left, kRightLine);
    }
    if (at.rect.left >= block.left && at.rect.right <= block.right) {
        if (at.rect.bottom == block.top) visit(borders.bottom, kTopLine);
        if (at.rect.top == block.bottom) visit(borders.top, kBottomLine);
    }
}

}  // namespace

bool applyCellFormat(CWpDocument& document, const CellFormatRecord& format) {
    auto setLine = [&](CBorderLine& line, CellLine which) {
        // Bit `which` of the mask selects the line: for number 2 this tests the value 4. Kind,
        // width and colour are then set independently, so a new width keeps the old colour.
        if (!(format.mask >> which & 1)) return;
        const CBorderLine& wanted = format.lines[which];
        if (format.setsKind) {
            line.dashStyle = wanted.dashStyle;
            line.compoundKind = wanted.compoundKind;
        }
        if (format.setsWidth) line.width = wanted.width;
        if (format.setsColor) line.color = wanted.color;
        // Where there was no line, the file has not given it a colour either.
        else if (format.setsKind && line.color == kNoColor && IsDrawn(line))
            line.color = CBorderLine().color;
    };
    auto setDiagonal = [&](std::optional<CBorderLine>& line, CellLine which) {
        // A colour alone makes no line.
        if (!(format.mask >> which & 1) || (!line && !format.setsKind)) return;
        // A missing diagonal is created first and filled like any other line. If it ends up
        // without colour or kind, it is removed again, which is also how a request for no line
        // deletes one.
        setLine(line ? *line : line.emplace(), which);
        if (line->color == kNoColor || line->compoundKind == 0) line.reset();
    };
    return editTable(document, UndoType::cellFormat, [&](TableEdit& edit) {
        const VxRect outline = edit.block.getOutline();
        // Each cell stores its own line for a shared edge, so the neighbours must get the block's
        // outer lines too, or the two sides would disagree.
        for (const GridCell& at : edit.cells) ForTouchingSide(at, outline, setLine);
        for (const GridCell& at : edit.block.cells) {
            ForEachSide(at, outline, setLine);
            setDiagonal(at.cell->m_Diagonals.down, kDownDiagonal);
            setDiagonal(at.cell->m_Diagonals.up, kUpDiagonal);
            if (format.shading) setCellShading(*at.cell->getFrame(), *format.shading);
        }
    });
}

bool setTableStyle(CWpDocument& document, int32_t styleId) {
    // An unknown style is refused before any change begins.
    if (!FindTableStyle(styleId)) return false;
    const CFrame* selected = document.m_ObjectSelection.getFirstFrame();
    if (!selected) {
        const bool isDone = editTable(document, UndoType::tableStyle, [&](TableEdit& edit) {
            applyTableStyle(document, edit.table, styleId);
        });
        // The new style can change the text format at the caret, so this comes after it, and only
        // if it was applied.
        if (isDone) document.m_Caret->updateTypingAttr();
        return isDone;
    }
    // The first selected object decides: if it is not a table, nothing happens. Otherwise objects
    // without a table are skipped.
    return selected->getTable() && changeSelectedFrames(document, UndoType::tableStyle, [&](CFrame& frame) {
               if (frame.getTable()) applyTableStyle(document, *frame.getTable(), styleId);
           });
}

std::optional<CellFormatSummary> summarizeForQuery(CWpDocument& document) {
    const CTableCell* current =
        document.m_TableSelection ? document.m_TableSelection->getCurrentCell() : nullptr;
    if (!current) return {};
    const CellBlock block = document.m_TableSelection->getBlock(TableGrid(*current->getTable()));
    CellFormatSummary summary;
    // `existing` marks lines that occurred, `mask` those that are equal throughout. The first
    // occurrence sets both bits; a different line clears the mask bit for good, since `existing`
    // prevents setting it again. Lines A, A, B thus end with the bit cleared, and so does a line
    // of kind 0.
    auto add = [&](const CBorderLine& line, CellLine which) {
        const uint32_t bit = 1u << which;
        if (!(summary.existing & bit)) {
            summary.lines[which] = line;
            summary.mask |= bit;
        }
        summary.existing |= bit;
        if (line != summary.lines[which] || line.compoundKind == 0) summary.mask &= ~bit;
    };
    summary.shading = getCellShading(*current->getFrame());
    for (const GridCell& at : block.cells) {
        ForEachSide(at, block.getOutline(), add);
        // A cell without the diagonal counts as having no line instead of being skipped, so a
        // diagonal that only some cells have is not reported as common.
        add(at.cell->m_Diagonals.down.value_or(BorderFromLineCode(kLineNone)), kDownDiagonal);
        add(at.cell->m_Diagonals.up.value_or(BorderFromLineCode(kLineNone)), kUpDiagonal);
        // Starts with the current cell's shading. The first cell that differs empties it, and it
        // is not filled again.
        if (summary.shading != getCellShading(*at.cell->getFrame())) summary.shading.reset();
    }
    return summary;
}

}  // namespace kx
