/*
 * Pastes copied cells, or the fields of tabbed text, into the table being edited. Both sources
 * become PastedRows; for a clip, PasteTexts then chooses between new rows, new columns, existing
 * cells and the text at the caret. Existing cells are described as places and matched with the
 * pasted cells by offset if the columns agree, else by counting. Places and corners hold cell ids,
 * because insertions can lay out the table anew, and places are read again after the table has
 * grown. At the end, pasteCells carries over the looks of the copied rows.
 */
#include "engine/xwp/cells/pasted_cells.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/common/text/tabbed_text.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/xwp/cells/cell_lines.h"
#include "engine/xwp/cells/cell_texts.h"
#include "engine/xwp/cells/row_looks.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/clip/paste_plan.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

// One of the cells that are pasted (CClipContent::Cell).
struct PastedCell {
    // Cells that reach in from above are counted, too, so the numbers in a row can have holes.
    int32_t column = 0;
    std::optional<int32_t> offset;  // fields have none
    bool isCopied = true;
    // AddTo asks no more than whether there are any.
    std::u16string_view words;
    std::function<void(int32_t cell)> paste;  // at the caret, which is in the cell with this id
};
using PastedRows = std::vector<std::vector<PastedCell>>;

// This is the number of columns up to the last listed cell, not the number of cells: a row with
// columns 1 and 2 has width 3.
int32_t WidthOf(const std::vector<PastedCell>& row) { return row.empty() ? 0 : row.back().column + 1; }

int32_t WidthOf(const PastedRows& rows) {
    int32_t width = 0;
    for (const auto& row : rows) width = std::max(width, WidthOf(row));
    return width;
}

// ---- Places

// A cell into which others are pasted.
struct Place {
    int32_t cell = 0;
    int32_t offset = 0;      // from the left of the places, on the right in a right-to-left table
    bool beginsHere = true;  // else it reaches into this row from above
    bool isMeant = true;     // else it only reaches into the selected rows or columns
};
using PlaceRows = std::vector<std::vector<Place>>;

PlaceRows PlacesOf(std::vector<GridCell> cells, const VxRect& area, bool isRightToLeft) {
    // Gaps are no targets, and must not count as columns when places are matched by number.
    std::erase_if(cells, [](const GridCell& at) { return isGap(*at.cell); });
    PlaceRows rows;
    for (const GridRow& row : GetGridRows(cells, isRightToLeft)) {
        rows.emplace_back();
        for (const auto& [cell, rect] : row.cells)
            rows.back().push_back({.cell = GetCellId(*cell),
                                   .offset = isRightToLeft ? area.right - rect.right : rect.left - area.left,
                                   .beginsHere = rect.top == row.top});
    }
    return rows;
}

int32_t WidthOf(const PlaceRows& rows) {
    size_t width = 0;
    for (const auto& row : rows) width = std::max(width, row.size());
    return static_cast<int32_t>(width);
}

// Whether the pasted cells have their columns there, as they have where they were copied. Merged cells make
// no difference then.
bool HaveColumnsOf(const PastedRows& pasted, const PlaceRows& places) {
    // The offsets of all rows are pooled, so a cell may find its column in another row than its
    // own, where no merged cell hides it. A copied cell without an offset makes the answer false.
    // As fields are all copied, callers may read an offset once the answer is true.
    std::vector<int32_t> offsets;
    for (const auto& row : places)
        for (const Place& place : row) offsets.push_back(place.offset);
    return std::ranges::all_of(pasted, [&](const auto& row) {
        return std::ranges::all_of(row, [&](const PastedCell& cell) {
            return !cell.isCopied ||
                   (cell.offset && std::ranges::find(offsets, *cell.offset) != offsets.end());
        });
    });
}

// A row that has fewer cells takes the rest in its last one.
const Place& PlaceFor(const PastedCell& cell, const std::vector<Place>& row, bool isSameGrid) {
    // The row must not be empty. By number, columns 2 and 3 both go to the second place of a row
    // that has two. By offset, the last place that does not begin behind the cell takes it: with
    // places at 0 and 2000, a cell at 1000 goes to the one at 0.
    if (!isSameGrid) return row[std::min<size_t>(cell.column, row.size() - 1)];
    const auto behind =
        std::ranges::find_if(row, [&](const Place& place) { return place.offset > *cell.offset; });
    return behind == row.begin() ? *behind : *std::prev(behind);
}

// Where places begin: with the left edge of one cell, and the top edge of another.
struct Corner {
    // Both are cell ids, not positions, so the corner can be found again after rows or columns
    // were added.
    int32_t column = 0;
    int32_t row = 0;
};

Corner CornerOf(const VxRect& area, CTable& table) {
    const TableGrid grid(table);
    const auto start = table.m_bRightToLeft ? &VxRect::right : &VxRect::left;
    const auto idOf = [&](int32_t VxRect::*edge) {
        // The result of the search is used unchecked, so the area's edges must be edges of cells
        // in this table.
        return GetCellId(*std::ranges::find(grid.getCells(), area.*edge, [&](const GridCell& at) {
                              return at.rect.*edge;
                          })->cell);
    };
    return {idOf(start), idOf(&VxRect::top)};
}

// The rows to the end of the table, in the columns that are needed.
PlaceRows PlacesFrom(CWpDocument& document, const Corner& corner, const PastedRows& pasted) {
    // The table is reached through the cell's id each time, as an insertion may have laid it out
    // anew.
    CTable& table = *CellOf(document, corner.row).getTable();
    const TableGrid grid(table);
    const VxRect &column = grid.find(corner.column)->rect, &row = grid.find(corner.row)->rect;
    const auto offsetOf = [&](const GridCell& at) {
        return table.m_bRightToLeft ? column.right - at.rect.right : at.rect.left - column.left;
    };
    std::vector<GridCell> cells = grid.getCells();
    // Cells that begin above the corner's row or before its column are no targets, even if they
    // reach into the area.
    std::erase_if(cells, [&](const GridCell& at) { return at.rect.top < row.top || offsetOf(at) < 0; });
    const PlaceRows all = PlacesOf(cells, column, table.m_bRightToLeft);
    const bool isSameGrid = HaveColumnsOf(pasted, all);
    // The offset of the furthest column that is needed. In the same grid it is the largest pasted
    // offset. Else each row adds the offset of its place at the pasted width, or of its last
    // place: for three pasted columns, a row of two gives its second.
    int32_t last = 0;
    for (size_t i = 0; i < std::min(all.size(), pasted.size()); ++i) {
        if (isSameGrid)
            for (const PastedCell& cell : pasted[i]) last = std::max(last, *cell.offset);
        else
            last = std::max(last, all[i][std::min<size_t>(WidthOf(pasted), all[i].size()) - 1].offset);
    }
    std::erase_if(cells, [&](const GridCell& at) { return offsetOf(at) > last; });
    return PlacesOf(std::move(cells), column, table.m_bRightToLeft);
}

// Adds rows or columns behind the last ones.
void Extend(CWpDocument& document, int32_t last, int32_t missing, Band band) {
    // The insertion works where the caret is, so the caret goes into the last cell first.
    placeCaretAtCellStart(document, last);
    const InsertSide behind =
        CellOf(document, last).getTable()->m_bRightToLeft ? InsertSide::left : InsertSide::right;
    insertRowsOrColumns(document, band == Band::rows ? InsertSide::below : behind, missing);
}

// Columns are added before rows, and the places are read again after each step. There must be at
// least one place, which PasteOver checks beforehand.
PlaceRows MakeRoomFrom(CWpDocument& document, const Corner& corner, const PastedRows& pasted) {
    PlaceRows places = PlacesFrom(document, corner, pasted);
    // Only rows that will get text count for the width.
    const auto end = places.begin() + std::min(std::ssize(places), std::ssize(pasted));
    const auto widest = std::max_element(
        places.begin(), end, [](const auto& row, const auto& other) { return row.size() < other.size(); });
    // Five pasted columns and a widest row of three places give two new columns. The limit of the
    // table's columns cuts the wish; what is left over then goes into the last place of its row.
    const int32_t columns =
        std::min(WidthOf(pasted), kMostTableColumns) - static_cast<int32_t>(widest->size());
    // In the same grid no column is missing, even where merged cells make the rows look shorter.
    if (columns > 0 && !HaveColumnsOf(pasted, places)) {
        Extend(document, widest->back().cell, columns, Band::columns);
        places = PlacesFrom(document, corner, pasted);
    }
    if (const auto rows = static_cast<int32_t>(std::ssize(pasted) - std::ssize(places)); rows > 0) {
        Extend(document, places.back().front().cell, rows, Band::rows);
        places = PlacesFrom(document, corner, pasted);
    }
    return places;
}

// ---- Texts

void PasteInto(CWpDocument& document, int32_t cell, const PastedCell& pasted) {
    // The old text goes first, and the caret must be in the cell when `paste` is called, since
    // that inserts at the caret.
    deleteRange(document, TextOf(document, cell));
    placeCaretAtCellStart(document, cell);
    pasted.paste(cell);
}

// Behind the words that it has.
void AddTo(CWpDocument& document, int32_t cell, const PastedCell& pasted) {
    // An empty cell adds nothing, else it would leave an empty paragraph behind the words.
    if (pasted.words.empty()) return;
    const CRange text = TextOf(document, cell);
    // This is asked before anything is inserted: a new paragraph is needed just where there are
    // words already.
    const bool hasText = HasText(text);
    editTextAt(document, text.end);
    if (hasText) insertText(document, u"\n");
    pasted.paste(cell);
}

// Without what only completes the block.
PastedRows OnlyCopied(PastedRows rows) {
    // The smallest column and offset that remain become 0: copied cells in columns 2 and 3 end up
    // in 0 and 1. Looking at the first cell of a row is enough, since the cells stand in reading
    // order.
    int32_t column = INT32_MAX, offset = INT32_MAX;
    for (auto& row : rows) {
        std::erase_if(row, [](const PastedCell& cell) { return !cell.isCopied; });
        if (row.empty()) continue;
        column = std::min(column, row.front().column);
        offset = std::min(offset, row.front().offset.value_or(0));
    }
    // Rows without copied cells vanish, so the ones below them move up.
    std::erase_if(rows, [](const auto& row) { return row.empty(); });
    for (auto& row : rows)
        for (PastedCell& cell : row) {
            cell.column -= column;
            if (cell.offset) *cell.offset -= offset;
        }
    return rows;
}

bool HaveSameGrid(const PastedRows& pasted, const PlaceRows& places) {
    return pasted.size() == places.size() && WidthOf(places) == WidthOf(pasted) &&
           HaveColumnsOf(pasted, places);
}

void RepeatOver(CWpDocument& document, const PlaceRows& places, const PastedRows& pasted) {
    // In the same grid, cells are matched by equal offsets and do not repeat sideways; rows repeat
    // in both cases.
    const bool isSameGrid = WidthOf(places) == WidthOf(pasted) && HaveColumnsOf(pasted, places);
    std::vector<int32_t> filled;
    for (size_t row = 0; row < places.size(); ++row) {
        // Two pasted rows over five selected ones are used in the order 0, 1, 0, 1, 0. Columns
        // repeat likewise: with a width of two, the fourth place takes column 1.
        const auto& texts = pasted[row % pasted.size()];
        for (size_t i = 0; i < places[row].size(); ++i) {
            const Place& place = places[row][i];
            const auto text = std::ranges::find_if(texts, [&](const PastedCell& cell) {
                return isSameGrid ? *cell.offset == place.offset
                                  : cell.column == static_cast<int32_t>(i) % std::max(WidthOf(texts), 1);
            });
            // A cell that reaches in from above had its turn in the row where it begins. Cells
            // that were not selected, or for which nothing was copied, keep their text.
            if (!place.beginsHere || !place.isMeant || text == texts.end() || !text->isCopied) continue;
            PasteInto(document, place.cell, *text);
            filled.push_back(place.cell);
        }
    }
    // Pasting moves the caret, so the filled cells are selected again at the end.
    if (!filled.empty()) SelectCells(document, filled.front(), filled.back());
}

void FillFrom(CWpDocument& document, const Corner& corner, const PastedRows& pasted) {
    const PlaceRows places = MakeRoomFrom(document, corner, pasted);
    const bool isSameGrid = HaveColumnsOf(pasted, places);
    // The first text in a cell replaces what was there, and later ones follow as paragraphs of
    // their own. If three texts end up in one cell, the second and third are added behind the
    // first. A cell that reaches in from above keeps its words in any case.
    std::set<int32_t> filled;
    for (size_t row = 0; row < pasted.size(); ++row) {
        for (const PastedCell& text : pasted[row]) {
            if (!text.isCopied) continue;
            // Should there still be fewer rows than pasted ones, the rest goes into the last row.
            const Place& place = PlaceFor(text, places[std::min(row, places.size() - 1)], isSameGrid);
            if (filled.insert(place.cell).second && place.beginsHere)
                PasteInto(document, place.cell, text);
            else
                AddTo(document, place.cell, text);
        }
    }
}

// Whether all cells that would be filled are empty.
bool AreFree(CWpDocument& document, const PlaceRows& places, const PastedRows& pasted) {
    // Rows that the table does not have yet are not looked at, as they would be new.
    for (size_t row = 0; row < std::min(places.size(), pasted.size()); ++row)
        for (const PastedCell& text : pasted[row])
            if (HasText(TextOf(document, PlaceFor(text, places[row], false).cell))) return false;
    return true;
}

bool PasteOver(CWpDocument& document, PastedRows pasted, bool replacesTexts) {
    const CellBlock block = CurrentBlock(document);
    CTable& table = *GetEditedTable(document);
    const Corner corner = CornerOf(block.getOutline(), table);
    const bool isSelected = document.m_TableSelection->hasCells();
    const PlaceRows room = PlacesFrom(document, corner, pasted);
    // The refusal comes before the undo step begins, so nothing has changed then. Texts that may
    // not replace others need free cells, unless the user has selected the cells to fill.
    if (room.empty() || (!replacesTexts && !isSelected && !AreFree(document, room, pasted))) return false;
    const bool isRightToLeft = table.m_bRightToLeft;
    // These places include cells that reach into the block without being selected. They are needed
    // to compare the whole rectangle, and isMeant keeps RepeatOver from filling them.
    PlaceRows places = PlacesOf(TableGrid(table).getPartsIn(block.lines), block.lines, isRightToLeft);
    const std::vector<int32_t> selected = IdsOf(block.cells);
    for (auto& row : places)
        for (Place& place : row) place.isMeant = std::ranges::find(selected, place.cell) != selected.end();
    const CUndoNestedList step(document, UndoType::cellTexts);
    recordSelection(document, UndoType::cellTexts);
    // If the selection has the same grid as the whole copied rectangle, everything keeps its
    // position, with the holes in it. Otherwise just the copied cells count, moved to the corner
    // of the selected ones.
    if (!isSelected || !HaveSameGrid(pasted, places)) {
        pasted = OnlyCopied(std::move(pasted));
        places = PlacesOf(block.cells, block.getOutline(), isRightToLeft);
    }
    // One copied cell fills all six of a selection of three rows by two columns. Three copied rows
    // over two selected ones do not fit, so they start at the corner and go beyond the selection.
    if (isSelected && pasted.size() <= places.size() && WidthOf(pasted) <= WidthOf(places))
        RepeatOver(document, places, pasted);
    else
        FillFrom(document, corner, pasted);
    return true;
}

// ---- Rows

// Where the rows of another table get their cells in this one: at the same columns if there are as many, else
// in proportion.
std::function<int32_t(int32_t)> ColumnsFor(const TableEdit& edit, const TableGrid& source, bool isMirrored) {
    const auto edgesOf = [](const std::vector<GridCell>& cells) {
        std::set<int32_t> edges;
        for (const GridCell& at : cells) edges.insert({at.rect.left, at.rect.right});
        return std::vector(edges.begin(), edges.end());
    };
    const std::vector<int32_t> from = edgesOf(source.getCells()), to = edgesOf(edit.cells);
    // The edges are captured by value, because the returned function outlives them.
    return [=](int32_t edge) {
        // In a table with the other direction the columns run the other way: between 0 and 3000,
        // 1000 becomes 2000.
        if (isMirrored) edge = from.front() + from.back() - edge;
        const auto at = std::ranges::lower_bound(from, edge) - from.begin();
        // At the same total width, the proportion keeps each column as wide as it was. At another
        // width with as many edges, the edge of the same number is taken. Else the position is
        // scaled: from 0-2000 to 0-3000, 1000 becomes 1500.
        const bool isSameWidth = from.back() - from.front() == to.back() - to.front();
        return !isSameWidth && from.size() == to.size()
                   ? to[at]
                   : to.front() + MulDivRound(edge - from.front(), to.back() - to.front(),
                                              std::max(from.back() - from.front(), 1));
    };
}

// A cell of new rows, whose columns are those of this table.
struct NewCell {
    const CTableCell* model = nullptr;
    // Top and bottom count from the first pasted row until the cell is added.
    VxRect rect;
    bool isCopied = true;
};

// A cell that just touches the line with its top or bottom is not across it.
bool IsAcross(const GridCell& merged, int32_t line) {
    return merged.rect.top < line && merged.rect.bottom > line;
}

bool AreBelowEachOther(const VxRect& a, const VxRect& b) { return a.left < b.right && a.right > b.left; }

// New rows stand above the cell's, but below the heading rows.
int32_t LineForNewRows(TableEdit& edit) {
    // A style with a header makes the first row a heading even if the table counts no heading
    // rows.
    const int32_t styled = StyledRows::fromStyleId(edit.table.m_nStyleId).hasHeader ? 1 : 0;
    const CTableRow* body = edit.table.getRow(std::max<int32_t>(edit.table.m_nHeaderRows, styled));
    const int32_t top = edit.block.lines.top;
    // With one heading row from 0 to 500 and the caret in it, the new rows go to 500. A table
    // without rows below the heading takes them at the caret's row.
    return body && body->getFirst() ? std::max(top, edit.rectOf(body->getFirst()).top) : top;
}

int32_t LineWhereRowsWereCut(const CWpDocument& document, const TableEdit& edit) {
    // When the last rows were cut, the caret is in a row that stood above them, so they return
    // below it.
    return document.m_Editor->m_CutText.wereLastRows ? edit.block.lines.bottom : edit.block.lines.top;
}

// A merged cell goes on through new rows where they have nothing of their own, else they stand above it.
int32_t PlaceForRows(TableEdit& edit, const std::vector<NewCell>& added, int32_t line) {
    // A merged cell is in the way if a new cell under it was copied, or sticks out at its sides.
    // It can go on through cells that merely completed the copied block and lie within its width.
    const auto isInTheWay = [&](const GridCell& merged) {
        return IsAcross(merged, line) && std::ranges::any_of(added, [&](const NewCell& cell) {
                   const bool isWithin =
                       cell.rect.left >= merged.rect.left && cell.rect.right <= merged.rect.right;
                   return AreBelowEachOther(cell.rect, merged.rect) && (cell.isCopied || !isWithin);
               });
    };
    for (auto merged = edit.cells.begin(); merged != edit.cells.end();) {
        if (!isInTheWay(*merged)) {
            ++merged;
            continue;
        }
        // With a merged cell from 500 to 1500, a line at 1000 moves to 500. The search starts
        // again, because the new line may cut cells that were passed before. It ends, as the line
        // moves up each time.
        line = merged->rect.top;
        merged = edit.cells.begin();
    }
    return line;
}

// Returns their ids in the order of reading, 0 where a merged cell goes on.
std::vector<int32_t> InsertRowsLike(CWpDocument& document, CTable& model, const PastedRows& pasted,
                                    bool isBack) {
    const TableGrid source(model);
    std::vector<int32_t> ids;
    editTable(document, UndoType::rowsInserted, [&](TableEdit& edit) {
        const auto columnAt = ColumnsFor(edit, source, model.m_bRightToLeft != edit.table.m_bRightToLeft);
        std::vector<NewCell> added;
        for (const auto& [cell, rect] : source.getCells()) {
            // Mirroring swaps left and right, hence the smaller one is taken as the left edge.
            const int32_t one = columnAt(rect.left), other = columnAt(rect.right);
            added.push_back({cell, {std::min(one, other), rect.top, std::max(one, other), rect.bottom}});
        }
        // Cells and pasted entries are matched by their order alone, so both must list the same
        // cells row by row.
        size_t next = 0;
        for (const auto& row : pasted)
            for (const PastedCell& cell : row)
                if (next < added.size()) added[next++].isCopied = cell.isCopied;

        const int32_t wanted = isBack ? LineWhereRowsWereCut(document, edit) : LineForNewRows(edit),
                      line = PlaceForRows(edit, added, wanted), height = kDown.sizeOf(source.getBounds());
        // The merged cells are collected before the edges move, while their positions can still be
        // compared with the line.
        std::vector<GridCell> across = edit.cells;
        std::erase_if(across, [&](const GridCell& at) { return !IsAcross(at, line); });
        const auto below =
            std::ranges::find(edit.cells, line, [](const GridCell& at) { return at.rect.top; });
        const GridCell& beside = below == edit.cells.end() ? edit.cells.back() : *below;
        const bool isAtEnd = below == edit.cells.end();
        // The lines, too, are read before the edges move. If rows follow, the first new row takes
        // over the upper line of the row it pushes down, which may be the table's outline.
        const CBorderLine inner = InnerLineOf(edit, beside, kDown),
                          above = isAtEnd ? inner : beside.cell->m_Borders.top;
        // With the line at 1000 and a height of 500, a cell from 500 to 1000 stays, one from 1000
        // to 1500 goes to 1500-2000, and a merged one from 500 to 1500 grows to 500-2000.
        edit.moveEdges(kDown, [&](int32_t edge, bool isStart) {
            return edge > line || (edge == line && isStart) ? edge + height : edge;
        });
        // Heading rows that return to where they were cut become headings again.
        if (isBack && model.m_nHeaderRows > 0) edit.addHeading(line + getHeadingRowsHeight(model));
        for (const auto& [cell, rect] : edit.cells) {
            // The old last row is no longer at the table's edge and gets an inner line. In the
            // other case, the row that was pushed down gets it at its top.
            if (rect.bottom == line && isAtEnd) cell->m_Borders.bottom = inner;
            if (rect.top == line + height) cell->m_Borders.top = inner;
        }
        for (const NewCell& cell : added) {
            const bool isTaken = std::ranges::any_of(
                across, [&](const GridCell& merged) { return AreBelowEachOther(cell.rect, merged.rect); });
            if (isTaken) {
                // The 0 keeps the ids in step with the pasted entries.
                ids.push_back(0);
                continue;
            }
            CTableCell& copy = *edit.addCell(*cell.model, VxRect(cell.rect).offsetBy(0, line));
            if (cell.rect.top == 0) copy.m_Borders.top = above;
            if (cell.rect.bottom == height && !isAtEnd) copy.m_Borders.bottom = inner;
            ids.push_back(GetCellId(copy));
        }
    });
    return ids;
}

bool PasteRows(CWpDocument& document, const CClipContent& clip, const PastedRows& pasted) {
    const CUndoNestedList step(document, UndoType::rowsInserted);
    recordSelection(document, UndoType::rowsInserted);
    const CClipContent::Imported copy = clip.importInto(document);
    // The first character of the clip stands for the table, and its code is the id of the table's
    // frame among the imported ones.
    const int32_t id = copy.text.cells.getAt(0)->code;
    const auto table =
        std::ranges::find(copy.text.frames, id, [](const auto& held) { return held.frame->getId(); });
    const std::vector<int32_t> ids =
        InsertRowsLike(document, *table->frame->getTable(), pasted, isWhereItWasCut(document, clip));
    auto cell = ids.begin();
    for (const auto& row : pasted)
        for (const PastedCell& text : row)
            if (cell != ids.end() && *cell++ != 0) PasteInto(document, *std::prev(cell), text);
    placeCaretAtCellStart(document, *std::ranges::find_if(ids, [](int32_t each) { return each != 0; }));
    return true;
}

// ---- Columns

// New columns beside the caret's. Where a merged cell goes across them, the words that belong there come into
// the new cell above.
bool PasteColumns(CWpDocument& document, const PastedRows& pasted) {
    const CUndoNestedList step(document, UndoType::rowsInserted);
    recordSelection(document, UndoType::rowsInserted);
    const int32_t beside = GetCellId(*CurrentBlock(document).cells.front().cell);
    const CellRows all = RowsOf(TableGrid(*GetEditedTable(document)).getCells());
    // Missing rows are added first. That moves the caret, which is why it is put back before the
    // columns are inserted.
    if (all.size() < pasted.size())
        Extend(document, all.back().front(), static_cast<int32_t>(pasted.size() - all.size()), Band::rows);
    placeCaretAtCellStart(document, beside);
    // The ids from before tell new cells from merged ones that now go across the new columns.
    const std::vector<int32_t> before = IdsOf(TableGrid(*GetEditedTable(document)).getCells());
    const bool isRightToLeft = GetEditedTable(document)->m_bRightToLeft;
    insertRowsOrColumns(document, isRightToLeft ? InsertSide::right : InsertSide::left, WidthOf(pasted));
    // This relies on the insertion leaving the new cells as the current block.
    const CellBlock added = CurrentBlock(document);
    const int32_t first = GetCellId(*added.cells.front().cell);
    const TableGrid grid(*GetEditedTable(document));
    // The area spans the table's full height, so its rows can be counted from the top like the
    // pasted ones.
    const VxRect columns{added.lines.left, grid.getBounds().top, added.lines.right, grid.getBounds().bottom};
    const PlaceRows places = PlacesOf(grid.getPartsIn(columns), columns, isRightToLeft);
    // It starts with the first new cell, so there is a target even if the top row has a merged
    // cell across the columns.
    int32_t last = first;
    for (size_t row = 0; row < std::min(places.size(), pasted.size()); ++row) {
        for (const PastedCell& text : pasted[row]) {
            const int32_t cell = PlaceFor(text, places[row], false).cell;
            const bool isNew = std::ranges::find(before, cell) == before.end();
            if (isNew) last = cell;
            // Several texts can come to the same new cell, so they are added and do not replace
            // each other.
            if (isNew || text.isCopied) AddTo(document, last, text);
        }
    }
    placeCaretAtCellStart(document, first);
    return true;
}

// Text may stand in a table of one cell as in a frame. For what comes from elsewhere that is no grid.
bool IsInFrame(CWpDocument& document) {
    const std::vector<GridCell> cells = TableGrid(*GetEditedTable(document)).getCells();
    return cells.size() == 1 && HasText(TextOf(document, GetCellId(*cells.front().cell)));
}

bool PasteTexts(CWpDocument& document, const CClipContent& clip, const PastedRows& pasted) {
    const CFrame& table = GetFirstTablePart(*GetEditedTable(document)).getFrame();
    // Cells that return to their own table may replace texts there; those from elsewhere may not,
    // unless cells are selected.
    const bool isFromHere = clip.isFrom(document) && clip.tableId == getLastingId(table);
    // A selection comes before the kind of clip: even whole rows then go over the selected cells
    // and are not inserted.
    if (document.m_TableSelection->hasCells()) return PasteOver(document, pasted, isFromHere);
    // A single cell is pasted like ordinary text at the caret, and the cell there keeps its words.
    if (!clip.wholeBand && pasted.size() == 1 && pasted.front().size() == 1) {
        pasted.front().front().paste(GetCellId(*CurrentBlock(document).cells.front().cell));
        return true;
    }
    if (!isFromHere && IsInFrame(document)) return false;
    if (clip.wholeBand == Band::rows) return PasteRows(document, clip, pasted);
    if (clip.wholeBand == Band::columns) return PasteColumns(document, pasted);
    return PasteOver(document, pasted, isFromHere);
}

}  // namespace

bool pasteCells(CWpDocument& document, const CClipContent& clip) {
    CTable* table = GetEditedTable(document);
    if (!table || clip.cells.empty()) return false;
    // The looks are taken before anything changes, to be compared with the cells that the table
    // has after the paste.
    const RowLooks looks(document, *table, TableGrid(*table).getCells());
    // Filled while the texts are pasted, by the id of the target. If several texts go into one
    // cell, the last one's row decides.
    std::unordered_map<int32_t, RowLooks::Copy> copies;
    const bool areRows = !document.m_TableSelection->hasCells() && clip.wholeBand == Band::rows;
    PastedRows pasted;
    for (size_t row = 0; row < clip.cells.size(); ++row) {
        auto& cells = pasted.emplace_back();
        for (const CClipContent::Cell& cell : clip.cells[row])
            cells.push_back({.column = cell.column,
                             .offset = cell.offset,
                             .isCopied = cell.isCopied,
                             .words = cell.text ? cell.text->toPlainText() : std::u16string_view(),
                             .paste = [&, row](int32_t target) {
                                 // This runs after the loop has ended, hence the copy of `row`,
                                 // and possibly several times when RepeatOver uses a cell again.
                                 copies[target] = {clip.rowLooks[row], areRows};
                                 if (cell.text) pasteClip(document, *cell.text);
                             }});
    }
    if (!PasteTexts(document, clip, pasted)) return false;
    // The table is fetched again, since the paste may have replaced it.
    table = GetEditedTable(document);
    if (table && looks.adopt(document, TableGrid(*table).getCells(), copies)) {
        relayoutTable(document, *table);
        // The looks may have changed the format at the caret, so what is typed next has to follow
        // it.
        if (document.m_Caret->isInText()) document.m_Caret->updateTypingAttr();
    }
    return true;
}

bool pasteFields(CWpDocument& document, std::u16string_view text) {
    if (!GetEditedTable(document)) return false;
    std::vector<std::vector<std::u16string>> fields;
    ForEachField(text, [&](int32_t line, int32_t, std::u16string_view field) {
        // The lines must come in ascending order: each field goes into the last row, and a line
        // that was skipped becomes an empty one.
        fields.resize(line + 1);
        fields.back().emplace_back(field);
    });
    // A single field is no table and is not pasted here.
    if (fields.empty() || (fields.size() == 1 && fields.front().size() == 1)) return false;
    // The rows refer to the strings in `fields`, which must not change from here on.
    PastedRows pasted;
    for (const auto& row : fields) {
        auto& cells = pasted.emplace_back();
        for (const std::u16string& field : row)
            cells.push_back({.column = static_cast<int32_t>(cells.size()),
                             .words = field,
                             .paste = [&](int32_t) { pastePlainText(document, field); }});
    }
    // Fields come from elsewhere, so without selected cells they go just into free ones.
    return PasteOver(document, std::move(pasted), false);
}

}  // namespace kx
