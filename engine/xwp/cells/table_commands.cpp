/*
 * Changes the geometry of a table in callbacks that get a TableEdit: they shift edges with
 * moveEdges, add or remove cells and then mend the lines between them. Texts, objects and list
 * numbers are dealt with around that callback, because they are edits of the document and not of
 * the grid. Cells are therefore passed from one stage to the next by id and looked up again with
 * CellOf. The order within a command matters: widths, lines and lists are read before the edges or
 * texts that they come from are changed. The commands with several edits open an undo list first,
 * and record the selection in it before they touch a text.
 */
#include "engine/xwp/cells/table_commands.h"

#include <algorithm>
#include <memory>
#include <set>
#include <vector>

#include "engine/image/bitmap/pixel_copy.h"
#include "engine/xwp/cells/cell_lines.h"
#include "engine/xwp/cells/cell_texts.h"
#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_order.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/page/page_objects.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/format_records.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

// To be called before cells are deleted. The record of the table includes their plain text, but not the
// objects that the document owns for it.
void ClearObjectsIn(CWpDocument& document, const std::vector<int32_t>& ids) {
    // Only cells that hold something other than text are emptied here. Cells of plain text keep it
    // until they are removed, since the record of the table brings it back.
    for (int32_t id : ids) {
        const CRange text = TextOf(document, id);
        auto isObject = [](const CTextChar& cell) { return cell.getKind() != CharKind::text; };
        if (HasText(text) && std::ranges::any_of(copyCells(text).cells, isObject))
            deleteRange(document, text);
    }
}

// Of its longest word, or of a picture that the text goes around. That would hide the next column. Files
// round the width of a cell and its margins, by up to a quarter of a point together.
int32_t LeastWidthOf(const CWpDocument& document, const CTableCell& cell) {
    // The margin for rounding keeps a word that just fits in the file from being judged too wide
    // or broken at the fitted width.
    constexpr int32_t kRounding = 5;
    int32_t least = measureCellContentWidth(document, cell, 1) + kRounding;
    for (const CFrame* object : cell.getFrame()->getHeldFrames(document))
        if (!object->isInline() && object->m_nWrapMode != WrapMode::none)
            least = std::max(least, object->getWidth() + getRoomAroundText(cell));
    return least;
}

// Gives the table this width: its columns stay in proportion, but none cuts a word for which it has room now.
void FitColumnsTo(CWpDocument& document, TableEdit& edit, int32_t width) {
    // Works on the distinct edges of all cells, so two rows with different divisions give narrow
    // columns between their edges. A column may be given less than 120 only if it is narrower
    // already.
    constexpr int32_t kNarrowest = 120;
    std::vector<int32_t> edges;
    for (const GridCell& at : edit.cells) edges.insert(edges.end(), {at.rect.left, at.rect.right});
    std::ranges::sort(edges);
    edges.erase(std::ranges::unique(edges).begin(), edges.end());
    std::vector<ColumnShare::Column> columns;
    for (size_t i = 1; i < edges.size(); ++i) {
        const int32_t present = edges[i] - edges[i - 1];
        columns.push_back({.wanted = present, .least = std::min(present, kNarrowest)});
    }
    // Only a cell that fills exactly one column can raise its least width. One that spans several
    // says nothing about which of them needs the room. The present width is the upper limit: a
    // word that is cut already doesn't make its column claim more.
    for (const GridCell& at : edit.cells) {
        const auto column = std::ranges::lower_bound(edges, at.rect.left) - edges.begin();
        if (edges[column + 1] != at.rect.right || isGap(*at.cell)) continue;
        ColumnShare::Column& own = columns[column];
        own.least = std::max(own.least, std::min(own.wanted, LeastWidthOf(document, *at.cell)));
    }
    std::vector<int32_t> fitted = edgesAtWidth(columns, width);
    // Where not even the words have room, they all lose some. A cell without a width would go with its text.
    const int32_t total = std::max(fitted.back(), 1);
    // Scales the edges so that the last one lands on the width, and keeps them at least 1 apart.
    // If the least widths add up to 1200 and the width is 1000, an edge at 600 goes to 500. Where
    // the edges add up to the width already, nothing changes.
    for (size_t i = 1; i < fitted.size(); ++i)
        fitted[i] = std::max(MulDivRound(fitted[i], width, total), fitted[i - 1] + 1);
    // Each edge of a cell is in the sorted list, so the search finds its exact index. The left
    // side of the table stays where it is.
    edit.moveEdges(kAcross, [&](int32_t edge, bool) {
        return edges.front() + fitted[std::ranges::lower_bound(edges, edge) - edges.begin()];
    });
}

// A cell that a deletion of columns may narrow, with the width to give back to it. It is measured
// before the edges move, and WidenTo uses it after that.
struct CellWidth {
    const CTableCell* cell = nullptr;
    int32_t least = 0;  // for its words, as far as they have room now
};

// Of the cells that are partly between two edges. In files, those of a column often differ from row to row.
std::vector<CellWidth> LeastWidthsAcross(CWpDocument& document, const TableEdit& edit, int32_t from,
                                         int32_t to) {
    // Touching the band with an edge isn't enough: the cell has to reach into it. The present
    // width limits the result, so WidenTo never makes a cell wider than it was before the deletion
    // for its own sake.
    std::vector<CellWidth> widths;
    for (const auto& [cell, rect] : edit.cells)
        if (rect.left < to && rect.right > from && !isGap(*cell))
            widths.push_back({cell, std::min(kAcross.sizeOf(rect), LeastWidthOf(document, *cell))});
    return widths;
}

// The table gets no wider than `most`.
void WidenTo(const std::vector<CellWidth>& widths, TableEdit& edit, int32_t most) {
    // The rectangle and the right side of the table are read anew for each cell, as widening one
    // cell may have widened or shifted the next. With the right side at 1900 and `most` at 2000, a
    // cell that lacks 200 gets only 100, and those after it get nothing.
    for (const auto& [cell, least] : widths) {
        const VxRect rect = edit.rectOf(cell);
        int32_t right = 0;
        for (const GridCell& at : edit.cells) right = std::max(right, at.rect.right);
        const int32_t lacking = std::min(least - kAcross.sizeOf(rect), most - right);
        if (lacking > 0)
            edit.moveEdges(kAcross,
                           [&](int32_t edge, bool) { return edge >= rect.right ? edge + lacking : edge; });
    }
}

// A cell of a new row goes on with the list in its column. Above the first item it begins that.
void ContinueList(const CTableCell& model, const CTableCell& cell, bool isAbove, std::set<int32_t>& lists) {
    // A bullet id of 0 means that the model is in no list, and the new cell then stays without
    // one. The ids are collected so that the caller can renumber these lists once the table is
    // finished.
    CLine *item = model.getFrame()->getFirstLine(), *line = cell.getFrame()->getFirstLine();
    if (!item || !line || item->m_nBulletId == 0) return;
    lists.insert(item->m_nBulletId);
    line->m_nBulletId = item->m_nBulletId;
    line->m_nLevel = item->m_nLevel;
    line->m_nOutlineOrder = std::max(item->m_nOutlineOrder, 1);
    if (!isAbove) return;
    // The new item now comes before the model, so a restart of the numbering moves to it. If the
    // model kept it, the numbers would start again at the second item.
    line->m_bRestartsNumbering = item->m_bRestartsNumbering;
    item->m_bRestartsNumbering = false;
}

}  // namespace

// ---- Rows and columns

bool insertRowsOrColumns(CWpDocument& document, InsertSide side, std::optional<int32_t> wanted) {
    // Rows and columns share one path: the axis selects the pair of sides that is read and moved.
    // The undo group holds the change of the table and the renumbering after it together.
    const bool isRows = side == InsertSide::above || side == InsertSide::below;
    const bool isBefore = side == InsertSide::above || side == InsertSide::left;
    const Axis axis = isRows ? kDown : kAcross;
    int32_t first = 0, last = 0;
    const UndoGroup step(document);
    ListProgress items;
    const bool isDone = editTable(document, UndoType::rowsInserted, [&](TableEdit& edit) {
        const int32_t line = edit.block.lines.*(isBefore ? axis.start : axis.end);
        const int32_t selected =
            isRows ? static_cast<int32_t>(edit.block.getRowEdges().size()) : edit.block.countColumns();
        const int32_t count = wanted.value_or(selected);
        // The cells along the line are the models; those that cross it grow. What comes behind the first row,
        // which may be a heading, looks like the rows after it, and so with a first column that is set apart.
        const auto isAtStart = [&](const GridCell& at) { return at.rect.*axis.start == line; };
        const CTableStyle* style =
            edit.table.m_bRightToLeft ? nullptr : FindTableStyle(edit.table.m_nStyleId);
        // Needs a cell that starts at the line, thus a row or column behind the heading to copy
        // from. With the heading alone in the table, it has to be the model itself.
        const bool isBehindHeading = !isBefore && edit.block.lines.*axis.start == 0 &&
                                     (isRows || (style && style->firstColumn)) &&
                                     std::ranges::any_of(edit.cells, isAtStart);
        const bool modelsFollow = isBefore || isBehindHeading;
        std::vector<GridCell> models = edit.cells;
        // Keeps only the cells that touch the line with the side towards the new ones. Sorting
        // them in reading order makes the first and the last new cell the opposite corners of the
        // later selection.
        std::erase_if(models, [&](const GridCell& at) {
            return at.rect.*(modelsFollow ? axis.start : axis.end) != line;
        });
        std::ranges::stable_sort(models, {}, [&](const GridCell& at) {
            return !isRows ? at.rect.top : edit.table.m_bRightToLeft ? -at.rect.right : at.rect.left;
        });
        // The lines between the models and their neighbours are read while the grid is still
        // unchanged. Once the new cells are in between, those neighbours no longer touch.
        std::vector<CBorderLine> innerLines;
        for (const GridCell& model : models) innerLines.push_back(InnerLineOf(edit, model, axis));
        // Merged cells can make the models differ in size. The smallest one sets the size for all
        // new cells, so a tall merged cell doesn't lead to tall new rows.
        const GridCell smallest =
            std::ranges::min(models, {}, [&](const GridCell& at) { return axis.sizeOf(at.rect); });
        const int32_t size = std::max(axis.sizeOf(smallest.rect), 1),
                      width = edit.table.getFrame().getWidth();
        // Makes room at the line. With the line at 600 and two rows of 300, a cell that starts at
        // 600 goes to 1200, while one that ends at 600 stays. A cell from 400 to 800 becomes 400
        // to 1400, which is how crossing cells grow over the new rows.
        edit.moveEdges(axis, [&](int32_t edge, bool isStart) {
            return edge > line || (edge == line && isStart) ? edge + count * size : edge;
        });
        for (size_t at = 0; at < models.size(); ++at) {
            const auto& [model, place] = models[at];
            std::vector<CTableCell*> together;
            for (int32_t i = 0; i < count; ++i) {
                VxRect rect = place;
                rect.*axis.start = line + i * size;
                rect.*axis.end = line + (i + 1) * size;
                CTableCell* cell = together.emplace_back(edit.addCell(*model, rect));
                if (isRows) cell->m_nMinHeight = smallest.cell->m_nMinHeight;
                // Gaps are added like other cells, so that the grid has no holes, but they take no
                // part in lists or in the selection.
                if (isGap(*cell)) continue;
                if (isRows) ContinueList(*model, *cell, modelsFollow, items.lists);
                last = GetCellId(*cell);
                if (first == 0) first = last;
            }
            // ShareLines gets the cells in their order along the axis, so the model goes to the
            // end when it follows the new cells and to the front otherwise.
            together.insert(modelsFollow ? together.end() : together.begin(), model);
            ShareLines(together, axis, innerLines[at]);
        }
        // The new columns have made the grid wider by count times their size. This brings it back
        // to the width that was read before the edges moved.
        if (!isRows) FitColumnsTo(document, edit, width);
    });
    // A list is only collected for a cell that isn't a gap, and that same pass sets `first`, so
    // the id is valid here.
    if (!items.lists.empty()) {
        items.start.assign({CellOf(document, first).getFrame()->getFirstLine(), 0});
        finishRenumbering(document, items);
    }
    if (isDone) SelectCells(document, first, last);
    return isDone;
}

// Compares the selected block with the whole grid. With only a caret, a cell as wide as the table,
// as in a table of one column, allows rows alone, since its column would be the whole table. A
// cell as high as the table allows columns alone. Selected cells allow both unless they cover
// everything.
Deletable classifySelection(CWpDocument& document) {
    CTable* table = GetEditedTable(document);
    if (!table) return Deletable::nothing;
    const TableGrid grid(*table);
    const VxRect block = document.m_TableSelection->getBlock(grid).lines;
    const bool isWide = kAcross.sizeOf(block) == kAcross.sizeOf(grid.getBounds());
    const bool isHigh = kDown.sizeOf(block) == kDown.sizeOf(grid.getBounds());
    if (isWide && isHigh) return Deletable::wholeTable;
    if (document.m_TableSelection->hasCells()) return Deletable::both;
    return isWide ? Deletable::rows : isHigh ? Deletable::columns : Deletable::both;
}

// Removes the cells that lie wholly within the band and closes the gap; those that reach beyond it
// lose only the part inside. The work on texts, lists and objects comes before the edit of the
// grid, the caret and the numbering after it.
bool deleteRowsOrColumns(CWpDocument& document, Band band) {
    const Axis axis = band == Band::rows ? kDown : kAcross;
    CTable* table = GetEditedTable(document);
    if (!table) return false;
    const TableGrid grid(*table);
    const VxRect lines = document.m_TableSelection->getBlock(grid).lines;
    std::vector<GridCell> going = grid.getCells();
    std::erase_if(going, [&](const GridCell& at) {
        return at.rect.*axis.start < lines.*axis.start || at.rect.*axis.end > lines.*axis.end;
    });
    // If no cell would be left, there would be no table to edit and no place for the caret. The
    // frame of the first part is selected instead, before any undo step is opened.
    if (going.size() == grid.getCells().size()) {
        selectFrame(document, GetFirstTablePart(*table).getFrame());
        return true;
    }

    const CUndoNestedList step(document, UndoType::rowsDeleted);
    recordSelection(document, UndoType::rowsDeleted);
    // Ids and emptiness have to be read now, because ClearObjectsIn may delete texts below. A
    // column with just a picture would otherwise count as empty afterwards.
    const std::vector<int32_t> ids = IdsOf(going);
    const bool areEmpty =
        std::ranges::none_of(ids, [&](int32_t id) { return HasText(TextOf(document, id)); });
    const CTableSelection& selection = *document.m_TableSelection;
    // Turns the caret into a selection of its cell, so the block that the edit works with remains
    // that cell.
    if (!selection.hasCells())
        document.m_TableSelection->select(*selection.getCurrentCell(), *selection.getCurrentCell());
    // The lists are noted while their paragraphs still exist. The items that stay in them need new
    // numbers at the end.
    ListProgress items;
    for (int32_t id : ids)
        for (const CLine* first : getParagraphs(TextOf(document, id)))
            if (first->m_nBulletId != 0) items.lists.insert(first->m_nBulletId);
    ClearObjectsIn(document, ids);
    PageObjects place(document, GetEditedTable(document)->getFrame());  // laid out anew, maybe in other parts
    int32_t heir = 0;
    editTable(document, UndoType::rowsDeleted, [&](TableEdit& edit) {
        const int32_t from = edit.block.lines.*axis.start, to = edit.block.lines.*axis.end;
        // Holds the bounds of the table and the places of the removed cells as they were.
        // JoinLines gets them for the lines along the seam, and the old right side later limits
        // how far the table may widen.
        RemovedBand removed{TableGrid(edit.table).getBounds(), {}};
        for (int32_t id : ids) {
            CTableCell& cell = CellOf(document, id);
            removed.cells.push_back({&cell, edit.rectOf(&cell)});
            edit.removeCell(&cell);
        }
        std::vector<CellWidth> narrowed;
        // Measured after the band's own cells are gone, but before the edges move, so it covers
        // just the cells that are about to shrink and still knows their full widths.
        if (band == Band::columns) narrowed = LeastWidthsAcross(document, edit, from, to);
        // Edges within the band fall onto its start, and those behind move up by its size. With a
        // band from 300 to 700, a cell from 100 to 500 shrinks to 100 to 300, and one from 700 to
        // 900 goes to 300 to 500.
        edit.moveEdges(axis, [&](int32_t edge, bool) {
            return edge <= from ? edge : std::max(from, edge - (to - from));
        });
        JoinLines(edit, axis, from, removed);
        WidenTo(narrowed, edit, removed.table.right);
        // The caret goes to the cell whose top is nearest to that of the deleted block, and among
        // equals to the one nearest from the side. Rows count before columns, as the pair is
        // compared from its first value on.
        const VxPoint gap = edit.block.lines.topLeft();
        const GridCell nearest = std::ranges::min(edit.cells, {}, [&](const GridCell& at) {
            return std::pair(std::abs(at.rect.top - gap.y), std::abs(at.rect.left - gap.x));
        });
        heir = GetCellId(*nearest.cell);
        // Only columns without text hand their width to the others. After a column with text the
        // table stays narrower, apart from what WidenTo gave back.
        if (band == Band::columns && areEmpty) FitColumnsTo(document, edit, edit.table.getFrame().getWidth());
    });
    placeCaretAtCellStart(document, heir);
    place.adapt();
    // The table may have been divided anew, so its first part is found through the cell that has
    // the caret.
    CTable& left = GetFirstTablePart(*CellOf(document, heir).getTable());
    if (const CTableCell* first = items.lists.empty() ? nullptr : getCellAtEdge(left, Side::after)) {
        items.start.assign({getCellFirstLine(*first), 0});
        finishRenumbering(document, items);
    }
    return true;
}

// ---- Cells

bool canMergeCells(CWpDocument& document) {
    // The rectangle is required because the merged cell takes the union of all the places. With a
    // block of another shape it would cover cells that aren't selected.
    const CellBlock block = CurrentBlock(document);
    return block.cells.size() > 1 && block.isRectangular();
}

// Appends the text of one cell to that of another. The paragraphs keep their formats and their notes.
static void MoveCellText(CWpDocument& document, int32_t from, int32_t to) {
    // The text is copied before it is deleted. The ranges are asked for again after each step,
    // since every edit can shift their ends.
    const CClipContent text(document, joinTablesIn(document, TextOf(document, from)));
    deleteRange(document, TextOf(document, from));
    if (HasText(TextOf(document, to))) {
        editTextAt(document, TextOf(document, to).end);
        insertText(document, u"\n");
    }
    CClipContent::Imported moved = text.importInto(document);
    // The moved text continues the last paragraph of the target, which is empty here: it is the
    // new one, or that of a cell without text. It takes the format of the first moved paragraph by
    // hand, after its own has been recorded for undo.
    CLine& first = *TextOf(document, to).end.line->getParaFirstLine();
    recordParagraphs(document, UndoType::paraFormat, first, first);
    moved.firstHead.applyTo(replaceLabel(document, first, {}));
    insertAt(document, TextOf(document, to).end, std::move(moved.text));
    renumberLabels(document, TextOf(document, to));
}

// The first cell of the block survives. It collects the texts in the order of the block, and then
// takes over the places and outer borders of the others.
bool mergeCells(CWpDocument& document) {
    if (!canMergeCells(document)) return false;
    const CUndoNestedList step(document, UndoType::cellsMerged);
    recordSelection(document, UndoType::cellsMerged);
    const std::vector<int32_t> ids = IdsOf(CurrentBlock(document).cells);
    for (int32_t id : ids) {
        if (id != ids.front() && HasText(TextOf(document, id))) MoveCellText(document, id, ids.front());
    }
    // Puts the caret into the cell that stays, before the others are removed. From here on the
    // block would be that cell alone, so the callback goes by the ids.
    placeCaretAtCellStart(document, ids.front());
    editTable(document, UndoType::cellsMerged, [&](TableEdit& edit) {
        CTableCell& merged = CellOf(document, ids.front());
        const VxRect own = edit.rectOf(&merged);
        const auto start = edit.table.m_bRightToLeft ? &VxRect::right : &VxRect::left;
        VxRect rect = own;
        for (int32_t id : ids) {
            const CTableCell& cell = CellOf(document, id);
            if (&cell == &merged) continue;
            const VxRect other = edit.rectOf(&cell);
            // Only cells that start at the same side as the first one are stacked with it, so only
            // their least heights add up. Three rows of 300 give 900, however many columns are
            // merged.
            if (other.*start == own.*start) merged.m_nMinHeight += cell.m_nMinHeight;
            // The comparison is with the union so far, so the border comes from the cell that
            // reaches farthest on that side.
            if (other.right > rect.right) merged.m_Borders.right = cell.m_Borders.right;
            if (other.left < rect.left) merged.m_Borders.left = cell.m_Borders.left;
            if (other.bottom > rect.bottom) merged.m_Borders.bottom = cell.m_Borders.bottom;
            rect.unite(other);
            edit.removeCell(&cell);
        }
        edit.rectOf(&merged) = rect;
    });
    placeCaretAtCellStart(document, ids.front());
    return true;
}

// The last piece gets the remainder of the division. The table grows if the pieces would be too small.
static std::vector<CTableCell*> SplitAlong(TableEdit& edit, const std::vector<CTableCell*>& cells, Axis axis,
                                           int32_t count) {
    constexpr int32_t kNarrowest = 120;
    if (count == 1) return cells;
    // All cells get enough room before any is divided. The rectangle is read anew each time: once
    // a column has grown for one cell, the next cell in it lacks nothing. A cell of 300 in four
    // pieces needs 480, so the edges from its right side on move by 180.
    for (const CTableCell* cell : cells) {
        const CFrame& frame = *cell->getFrame();
        const CLine* line = frame.getFirstLine();
        const int32_t lowest = frame.m_rcTextInset.top + frame.m_rcTextInset.bottom +
                               (line ? line->m_nAscent + line->m_nDescent : 0);
        const VxRect rect = edit.rectOf(cell);
        const int32_t lacking =
            count * (axis.isVertical() ? std::max(lowest, 1) : kNarrowest) - axis.sizeOf(rect);
        if (lacking > 0)
            edit.moveEdges(
                axis, [&](int32_t edge, bool) { return edge >= rect.*axis.end ? edge + lacking : edge; });
    }
    // Read after the growth but before the division, while each cell still has its old neighbours.
    std::vector<CBorderLine> innerLines;
    for (CTableCell* cell : cells) innerLines.push_back(InnerLineOf(edit, {cell, edit.rectOf(cell)}, axis));
    std::vector<CTableCell*> pieces;
    for (size_t at = 0; at < cells.size(); ++at) {
        CTableCell* cell = cells[at];
        const VxRect whole = edit.rectOf(cell);
        // The piece with the last place keeps the end of the whole cell, and so gets the
        // remainder: 1000 in three gives 333, 333 and 334.
        const int32_t size = axis.sizeOf(whole) / count;
        const bool isMirrored = !axis.isVertical() && edit.table.m_bRightToLeft;
        // Set before the pieces are added, as this cell is their model.
        if (axis.isVertical()) cell->m_nMinHeight = size;
        for (int32_t i = 0; i < count; ++i) {
            // In a table from right to left the first piece is the rightmost, so with three pieces
            // the places run 2, 1, 0. The original cell, with its text, is thus the first in
            // reading order either way.
            const int32_t place = isMirrored ? count - 1 - i : i;
            VxRect rect = whole;
            rect.*axis.start += place * size;
            if (place + 1 < count) rect.*axis.end = rect.*axis.start + size;
            if (i == 0) edit.rectOf(cell) = rect;
            pieces.push_back(i == 0 ? cell : edit.addCell(*cell, rect));
        }
        const std::span<CTableCell*> own = std::span(pieces).last(count);
        // ShareLines needs the pieces from left to right, but the caller needs them in reading
        // order, so the order is turned for this call and then turned back.
        if (isMirrored) std::ranges::reverse(own);
        ShareLines(own, axis, innerLines[at]);
        if (isMirrored) std::ranges::reverse(own);
    }
    return pieces;
}

// Values below 1 count as 1. The product is taken in 64 bits and checked alone first, so the
// second product can't overflow. Eight cells in 2 by 3 make 48 pieces and pass; ten would make 60
// and are refused.
bool splitCells(CWpDocument& document, int32_t rows, int32_t columns) {
    constexpr int64_t kMostPieces = 50;
    rows = std::max(rows, 1);
    columns = std::max(columns, 1);
    const int64_t each = int64_t{rows} * columns;
    if (each == 1 || each > kMostPieces || std::ssize(CurrentBlock(document).cells) * each > kMostPieces)
        return false;
    int32_t first = 0, last = 0;
    const bool isDone = editTable(document, UndoType::cellsSplit, [&](TableEdit& edit) {
        std::vector<CTableCell*> cells;
        for (const GridCell& at : edit.block.cells) cells.push_back(at.cell);
        // Divides into rows first and then each of those across. One cell in 2 by 3 becomes two
        // pieces and then six, with the first and last in opposite corners for the selection.
        cells = SplitAlong(edit, SplitAlong(edit, cells, kDown, rows), kAcross, columns);
        first = GetCellId(*cells.front());
        last = GetCellId(*cells.back());
    });
    if (isDone) SelectCells(document, first, last);
    return isDone;
}

// Takes the ids before any text goes. The result says whether there were cells, not whether they
// had text.
bool clearCellTexts(CWpDocument& document) {
    const CUndoNestedList step(document, UndoType::cellTexts);
    const std::vector<int32_t> ids = IdsOf(CurrentBlock(document).cells);
    if (!ids.empty()) recordSelection(document, UndoType::cellTexts);
    for (int32_t id : ids) deleteRange(document, TextOf(document, id));
    return !ids.empty();
}

}  // namespace kx
