#include "engine/xwp/cells/copied_cells.h"

#include <algorithm>
#include <functional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/common/text/tabbed_text.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/xwp/cells/cell_lines.h"
#include "engine/xwp/cells/cell_texts.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

// ---- Copy

// Of the cells of `copied`, which have the ids of those in the document.
static void AddCellTexts(CWpDocument& document, CTable& copied, CClipContent& clip) {
    for (const std::vector<int32_t>& row : RowsOf(TableGrid(copied).getCells())) {
        auto& texts = clip.cellTexts.emplace_back();
        for (const int32_t cell : row)
            texts.push_back(FindCell(document, cell)
                                ? std::make_unique<CClipContent>(document, TextOf(document, cell), &clip)
                                : nullptr);
    }
}

std::unique_ptr<CClipContent> copySelectedCells(CWpDocument& document) {
    const CTableSelection& selection = *document.m_TableSelection;
    CFrame& frame = WholeFrame(document, selection.getCurrentCell()->getTable()->getFrame());
    const std::unique_ptr<CFrame> copy = frame.clone();
    if (!FindTableStyle(copy->getTable()->m_nStyleId)) copy->getTable()->m_nStyleId = 1;
    TableEdit edit(document, *copy->getTable());
    for (const auto& [cell, rect] : std::vector(edit.cells)) {
        if (edit.block.contains(cell)) continue;
        // Empty cells complete the block to a rectangle.
        if (const VxRect gap = Overlap(rect, edit.block.bounds); HasInside(gap)) edit.addCell(*cell, gap);
        edit.removeCell(cell);
    }
    edit.commit();
    edit.table.m_nHeaderRows = 0;
    const CFrame* const frames[] = {copy.get()};
    auto clip = std::make_unique<CClipContent>(document, frames, CClipContent::Kind::cells);
    const TableGrid grid(*frame.getTable());
    const CellBlock block = selection.getBlock(grid);
    AddCellTexts(document, edit.table, *clip);
    clip->hasWholeRows =
        kAcross.sizeOf(block.bounds) == kAcross.sizeOf(grid.getBounds()) &&
        (block.cells.size() > 1 || selection.takeSnapshot().shape != CTableSelection::Shape::block);
    relayoutTable(document, *frame.getTable());
    return clip;
}

std::unique_ptr<CClipContent> copyTable(CWpDocument& document, CTable& table) {
    const CFrame* const frames[] = {&table.getFrame()};
    auto clip = std::make_unique<CClipContent>(document, frames, CClipContent::Kind::cells);
    AddCellTexts(document, table, *clip);
    return clip;
}

bool deleteCutCells(CWpDocument& document) {
    const CellBlock block = CurrentBlock(document);
    if (block.cells.empty()) return false;
    const TableGrid grid(*GetEditedTable(document));
    const bool hasWholeRows =
        block.isRectangular() && kAcross.sizeOf(block.bounds) == kAcross.sizeOf(grid.getBounds());
    if (!hasWholeRows) return clearCellTexts(document);
    const UndoGroup step(document);
    return deleteRowsOrColumns(document, Band::rows) &&
           (document.m_ObjectSelection.isEmpty() || deleteSelectedFrames(document));
}

// ---- Paste

namespace {

// What pastes the text of each cell at the caret, row by row.
using CellPastes = std::vector<std::vector<std::function<void()>>>;

size_t WidthOf(const auto& rows) {
    size_t width = 0;
    for (const auto& row : rows) width = std::max(width, row.size());
    return width;
}

// From this cell to the end of the table.
CellRows CellsFrom(CWpDocument& document, int32_t first) {
    CTable& table = *CellOf(document, first).getTable();
    const TableGrid grid(table);
    const VxRect start = grid.find(first)->rect;
    std::vector<GridCell> cells = grid.getCells();
    std::erase_if(cells, [&](const GridCell& at) {
        const bool isBefore = table.m_bRightToLeft ? at.rect.right > start.right : at.rect.left < start.left;
        return at.rect.top < start.top || isBefore || isGap(*at.cell);
    });
    return RowsOf(cells);
}

// Adds rows or columns behind the last ones, at most as many as there are.
void Extend(CWpDocument& document, const CellRows& cells, size_t missing, Band band) {
    const std::vector<int32_t>& row = cells.front();
    if (band == Band::columns) {
        SelectCells(document, row[row.size() - std::min(row.size(), missing)], row.back());
        const bool isRightToLeft = CellOf(document, row.back()).getTable()->m_bRightToLeft;
        insertRowsOrColumns(document, isRightToLeft ? InsertSide::left : InsertSide::right);
    } else {
        SelectCells(document, cells[cells.size() - std::min(cells.size(), missing)].front(),
                    cells.back().front());
        insertRowsOrColumns(document, InsertSide::below);
    }
}

CellRows MakeRoomFrom(CWpDocument& document, int32_t first, size_t rows, size_t columns) {
    for (;;) {
        const CellRows cells = CellsFrom(document, first);
        const size_t width = cells.front().size();
        if (width < std::min<size_t>(columns, kMostTableColumns)) {
            Extend(document, cells, columns - width, Band::columns);
        } else if (cells.size() < rows) {
            Extend(document, cells, rows - cells.size(), Band::rows);
        } else {
            return cells;
        }
    }
}

void PasteInto(CWpDocument& document, int32_t cell, const std::function<void()>& paste) {
    deleteRange(document, TextOf(document, cell));
    placeCaretAtCellStart(document, cell);
    paste();
}

void RepeatOver(CWpDocument& document, const CellRows& cells, const CellPastes& pastes) {
    for (size_t row = 0; row < cells.size(); ++row) {
        const auto& texts = pastes[row % pastes.size()];
        for (size_t i = 0; i < cells[row].size(); ++i)
            PasteInto(document, cells[row][i], texts[i % texts.size()]);
    }
    SelectCells(document, cells.front().front(), cells.back().back());
}

// A row that has fewer cells takes the rest in its last one.
void FillFrom(CWpDocument& document, int32_t first, const CellPastes& pastes) {
    const CellRows cells = MakeRoomFrom(document, first, pastes.size(), WidthOf(pastes));
    for (size_t row = 0; row < pastes.size(); ++row) {
        for (size_t i = 0; i < pastes[row].size(); ++i) {
            if (i < cells[row].size()) {
                PasteInto(document, cells[row][i], pastes[row][i]);
            } else {
                editTextAt(document, TextOf(document, cells[row].back()).end);
                insertText(document, u"\n");
                pastes[row][i]();
            }
        }
    }
}

void PasteOver(CWpDocument& document, const CellPastes& pastes) {
    const CUndoNestedList step(document, UndoType::cellTexts);
    const CellRows cells = RowsOf(CurrentBlock(document).cells);
    recordSelection(document, UndoType::cellTexts);
    const bool isSelected = document.m_TableSelection->hasCells();
    if (isSelected && pastes.size() <= cells.size() && WidthOf(pastes) <= WidthOf(cells))
        RepeatOver(document, cells, pastes);
    else
        FillFrom(document, cells.front().front(), pastes);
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
    return [=](int32_t edge) {
        if (isMirrored) edge = from.front() + from.back() - edge;
        const auto at = std::ranges::lower_bound(from, edge) - from.begin();
        const bool isSameWidth = from.back() - from.front() == to.back() - to.front();
        return !isSameWidth && from.size() == to.size()
                   ? to[at]
                   : to.front() + MulDivRound(edge - from.front(), to.back() - to.front(),
                                              std::max(from.back() - from.front(), 1));
    };
}

// New rows stand above the cell's, but below the heading rows and not within a merged cell.
int32_t PlaceForRows(TableEdit& edit) {
    const int32_t styled = StyledRows::fromStyleId(edit.table.m_nStyleId).hasHeader ? 1 : 0;
    const int32_t headings = std::max<int32_t>(edit.table.m_nHeaderRows, styled);
    const CTableRow* body = edit.table.getRow(headings);
    int32_t line = edit.block.bounds.top;
    if (headings > 0 && body && body->getFirst()) line = std::max(line, edit.rectOf(body->getFirst()).top);
    for (bool isClear = false; !std::exchange(isClear, true);)
        for (const GridCell& at : edit.cells)
            if (at.rect.top < line && at.rect.bottom > line) {
                line = at.rect.top;
                isClear = false;
            }
    return line;
}

CellRows InsertRowsLike(CWpDocument& document, CTable& model) {
    const TableGrid source(model);
    std::vector<GridCell> added;
    editTable(document, UndoType::rowsInserted, [&](TableEdit& edit) {
        const int32_t line = PlaceForRows(edit), height = kDown.sizeOf(source.getBounds());
        const auto columnAt = ColumnsFor(edit, source, model.m_bRightToLeft != edit.table.m_bRightToLeft);
        const auto below =
            std::ranges::find(edit.cells, line, [](const GridCell& at) { return at.rect.top; });
        const GridCell& model = below == edit.cells.end() ? edit.cells.back() : *below;
        const CBorderLine inner = InnerLineOf(edit, model, kDown), outer = model.cell->m_Borders.top;
        edit.moveEdges(kDown, [&](int32_t edge, bool isStart) {
            return edge > line || (edge == line && isStart) ? edge + height : edge;
        });
        for (const auto& [cell, rect] : edit.cells) {
            if (rect.bottom == line) cell->m_Borders.bottom = inner;
            if (rect.top == line + height) cell->m_Borders.top = inner;
        }
        for (const auto& [cell, rect] : source.getCells()) {
            const int32_t one = columnAt(rect.left), other = columnAt(rect.right);
            const VxRect place{std::min(one, other), line + rect.top, std::max(one, other),
                               line + rect.bottom};
            CTableCell& copy = *edit.addCell(*cell, place);
            if (rect.top == 0) copy.m_Borders.top = line > 0 ? inner : outer;
            if (rect.bottom == height && below != edit.cells.end()) copy.m_Borders.bottom = inner;
            added.push_back({&copy, place});
        }
    });
    return RowsOf(added);
}

bool PasteRows(CWpDocument& document, const CClipContent& clip, const CellPastes& pastes) {
    const CUndoNestedList step(document, UndoType::rowsInserted);
    recordSelection(document, UndoType::rowsInserted);
    const CClipContent::Imported copy = clip.importInto(document);
    const int32_t id = copy.text.cells.getAt(0)->code;
    const auto table =
        std::ranges::find(copy.text.frames, id, [](const auto& held) { return held.frame->getId(); });
    const CellRows cells = InsertRowsLike(document, *table->frame->getTable());
    for (size_t row = 0; row < std::min(cells.size(), pastes.size()); ++row)
        for (size_t i = 0; i < std::min(cells[row].size(), pastes[row].size()); ++i)
            PasteInto(document, cells[row][i], pastes[row][i]);
    placeCaretAtCellStart(document, cells.front().front());
    return true;
}

}  // namespace

bool pasteCells(CWpDocument& document, const CClipContent& clip) {
    if (!GetEditedTable(document) || clip.cellTexts.empty()) return false;
    CellPastes pastes;
    for (const auto& row : clip.cellTexts) {
        auto& texts = pastes.emplace_back();
        for (const auto& text : row)
            texts.push_back([&] {
                if (text) pasteClip(document, *text);
            });
    }
    const bool isSelected = document.m_TableSelection->hasCells();
    if (!isSelected && clip.hasWholeRows) return PasteRows(document, clip, pastes);
    if (!isSelected && pastes.size() == 1 && pastes.front().size() == 1)
        return pasteClip(document, *clip.cellTexts.front().front());
    PasteOver(document, pastes);
    return true;
}

bool pasteFields(CWpDocument& document, std::u16string_view text) {
    if (!GetEditedTable(document)) return false;
    std::vector<std::vector<std::u16string>> fields;
    ForEachField(text, [&](int32_t line, int32_t, std::u16string_view field) {
        fields.resize(line + 1);
        fields.back().emplace_back(field);
    });
    if (fields.empty() || (fields.size() == 1 && fields.front().size() == 1)) return false;
    CellPastes pastes;
    for (const auto& row : fields) {
        auto& texts = pastes.emplace_back();
        for (const std::u16string& field : row) texts.push_back([&] { pastePlainText(document, field); });
    }
    PasteOver(document, pastes);
    return true;
}

}  // namespace kx
