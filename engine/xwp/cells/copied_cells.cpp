/*
 * Builds clips from the selected cells or a whole table, and takes away what a cut removes. For a
 * selection, a clone of the table's frame is trimmed to the block, while texts and row looks are
 * read from the table in the document. AddCells lists the cells row by row with their column and
 * offset, by which a paste later finds their places. A cut runs after the copy and uses the same
 * test for whole rows.
 */
#include "engine/xwp/cells/copied_cells.h"

#include <optional>
#include <vector>

#include "engine/image/bitmap/pixel_copy.h"
#include "engine/xwp/cells/cell_texts.h"
#include "engine/xwp/cells/row_looks.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/frame_records.h"

namespace kx {

static RowLooks LooksOf(CWpDocument& document, CTable& table) {
    return {document, table, TableGrid(table).getCells()};
}

// Those that are not of the block complete it: with their text if they begin there.
static void AddCells(CWpDocument& document, CTable& table, const CellBlock& block, const RowLooks& looks,
                     CClipContent& clip) {
    const TableGrid grid(table);
    const bool isRightToLeft = table.m_bRightToLeft;
    for (const GridRow& row : GetGridRows(grid.getPartsIn(block.lines), isRightToLeft)) {
        auto& cells = clip.cells.emplace_back();
        RowLook& look = clip.rowLooks.emplace_back();
        int32_t column = -1;
        for (const auto& [cell, part] : row.cells) {
            const bool isPlace = !isGap(*cell);
            // A cell that reaches in from above is counted but not listed, so the cells behind it
            // keep their column: behind one such cell, two others get 1 and 2. Gaps do not count.
            column += isPlace;
            if (part.top != row.top) continue;
            const int32_t id = GetCellId(*cell);
            // Parts are cut to the block, so one at the block's top may belong to a cell that
            // begins higher. For a block from 500, a cell from 0 to 1000 has a part at 500, but
            // its real top is 0, and it comes without text.
            const bool beginsThere = part.top != block.lines.top || grid.find(id)->rect.top == part.top;
            std::unique_ptr<CClipContent> text;
            if (beginsThere) {
                // Each cell that begins in the row sets the look again, so the last one decides.
                look = looks.lookOf(*cell);
                text = std::make_unique<CClipContent>(document, TextOf(document, id), &clip);
                text->isWholeText = true;
            }
            cells.push_back(
                {.text = std::move(text),
                 .isCopied = isPlace && block.contains(cell),
                 .column = column,
                 .offset = isRightToLeft ? block.lines.right - part.right : part.left - block.lines.left});
        }
    }
}

// Nothing for single cells.
static std::optional<Band> WholeBandOf(const CTableSelection& selection, const TableGrid& grid) {
    const CellBlock block = selection.getBlock(grid);
    const bool isCell =
        block.cells.size() == 1 && selection.takeSnapshot().shape == CTableSelection::Shape::block;
    if (isCell) return {};
    // Rows are tested first, so a table that is selected as a whole counts as rows.
    if (kAcross.sizeOf(block.lines) == kAcross.sizeOf(grid.getBounds())) return Band::rows;
    return kDown.sizeOf(block.lines) == kDown.sizeOf(grid.getBounds()) ? std::optional(Band::columns)
                                                                       : std::nullopt;
}

std::unique_ptr<CClipContent> copySelectedCells(CWpDocument& document) {
    const CTableSelection& selection = *document.m_TableSelection;
    CFrame& frame = WholeFrame(document, selection.getCurrentCell()->getTable()->getFrame());
    const RowLooks looks = LooksOf(document, *frame.getTable());
    const std::unique_ptr<CFrame> copy = frame.clone();
    copy->m_pAnchorLine = frame.m_pAnchorLine;  // whose format says where the table stands
    // A style that cannot be found becomes 1, in the copy alone.
    if (!FindTableStyle(copy->getTable()->m_nStyleId)) copy->getTable()->m_nStyleId = 1;
    const TableGrid grid(*frame.getTable());
    const CellBlock block = selection.getBlock(grid);
    TableEdit edit(document, *copy->getTable());
    // The loop needs its own list, because edit.cells changes while cells are added and removed.
    for (const auto& [cell, rect] : std::vector(edit.cells)) {
        const VxRect within = Overlap(rect, block.lines);
        // Selected cells and those that begin in the block's rows are cut to the part inside. One
        // that reaches in from above is replaced by an empty cell, and one without any part inside
        // just goes.
        if (edit.block.contains(cell) || (HasInside(within) && rect.top >= block.lines.top)) {
            edit.rectOf(cell) = within;
            continue;
        }
        // Empty cells complete the block to a rectangle.
        if (HasInside(within)) edit.addCell(*cell, within);
        edit.removeCell(cell);
    }
    edit.keepLooks();
    edit.commit();
    const CFrame* const frames[] = {copy.get()};
    auto clip = std::make_unique<CClipContent>(document, frames, CClipContent::Kind::cells);
    AddCells(document, *frame.getTable(), block, looks, *clip);
    clip->wholeBand = WholeBandOf(selection, grid);
    // PasteTexts compares this id with the table at the caret, to know whether cells come back to
    // where they were copied.
    clip->tableId = getLastingId(frame);
    // The layout comes last, after the texts have been read from the cells.
    relayoutTable(document, *frame.getTable());
    return clip;
}

std::unique_ptr<CClipContent> copyTable(CWpDocument& document, CTable& table) {
    const CFrame* const frames[] = {&table.getFrame()};
    auto clip = std::make_unique<CClipContent>(document, frames, CClipContent::Kind::cells);
    const TableGrid grid(table);
    AddCells(document, table, CellBlock(grid, grid.getBounds()), LooksOf(document, table), *clip);
    return clip;
}

bool deleteCutCells(CWpDocument& document) {
    const CellBlock block = CurrentBlock(document);
    if (block.cells.empty()) return false;
    const TableGrid grid(*GetEditedTable(document));
    // Whole columns lose just their texts here, like single cells.
    if (WholeBandOf(*document.m_TableSelection, grid) != Band::rows) return clearCellTexts(document);
    // This has to be noted before the rows go, as the block cannot be compared with the table's
    // end afterwards. LineWhereRowsWereCut reads it to put the rows back behind the last one.
    document.m_Editor->m_CutText.wereLastRows = block.lines.bottom == grid.getBounds().bottom;
    const UndoGroup step(document);
    return deleteRowsOrColumns(document, Band::rows) &&
           (document.m_ObjectSelection.isEmpty() || deleteSelectedFrames(document));
}

}  // namespace kx
