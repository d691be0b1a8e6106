#include "engine/xwp/cells/copied_cells.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <set>
#include <string>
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
#include "engine/xwp/edit/caret.h"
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
static void AddCellTexts(CWpDocument& document, CTable& copied, const RowLooks& looks, CClipContent& clip) {
    for (const std::vector<int32_t>& row : RowsOf(TableGrid(copied).getCells())) {
        auto& texts = clip.cellTexts.emplace_back();
        RowLook& look = clip.rowLooks.emplace_back();
        for (const int32_t id : row) {
            const CTableCell* cell = FindCell(document, id);
            if (cell) look = looks.lookOf(*cell);
            texts.push_back(cell ? std::make_unique<CClipContent>(document, TextOf(document, id), &clip)
                                 : nullptr);
        }
    }
}

static RowLooks LooksOf(CWpDocument& document, CTable& table) {
    return {document, table, TableGrid(table).getCells()};
}

// Of the selected cells. That of columns leaves out what a heading has beyond them.
static VxRect BoundsOf(const CTableSelection& selection, const TableGrid& grid) {
    VxRect bounds = selection.getBlock(grid).bounds;
    if (selection.takeSnapshot().shape != CTableSelection::Shape::columns) return bounds;
    VxRect columns = grid.find(GetCellId(*selection.getCurrentCell()))->rect;
    columns.unite(grid.find(GetCellId(*selection.getFocusCell()))->rect);
    bounds.left = columns.left;
    bounds.right = columns.right;
    return bounds;
}

// Nothing for single cells.
static std::optional<Band> WholeBandOf(const CTableSelection& selection, const TableGrid& grid) {
    const VxRect bounds = BoundsOf(selection, grid), &table = grid.getBounds();
    const bool isCell = selection.getBlock(grid).cells.size() == 1 &&
                        selection.takeSnapshot().shape == CTableSelection::Shape::block;
    if (isCell) return {};
    if (kAcross.sizeOf(bounds) == kAcross.sizeOf(table)) return Band::rows;
    return kDown.sizeOf(bounds) == kDown.sizeOf(table) ? std::optional(Band::columns) : std::nullopt;
}

std::unique_ptr<CClipContent> copySelectedCells(CWpDocument& document) {
    const CTableSelection& selection = *document.m_TableSelection;
    CFrame& frame = WholeFrame(document, selection.getCurrentCell()->getTable()->getFrame());
    const RowLooks looks = LooksOf(document, *frame.getTable());
    const std::unique_ptr<CFrame> copy = frame.clone();
    if (!FindTableStyle(copy->getTable()->m_nStyleId)) copy->getTable()->m_nStyleId = 1;
    const VxRect bounds = BoundsOf(selection, TableGrid(*frame.getTable()));
    TableEdit edit(document, *copy->getTable());
    for (const auto& [cell, rect] : std::vector(edit.cells)) {
        const VxRect within = Overlap(rect, bounds);
        if (edit.block.contains(cell)) {
            edit.rectOf(cell) = within;
            continue;
        }
        // Empty cells complete the block to a rectangle.
        if (HasInside(within)) edit.addCell(*cell, within);
        edit.removeCell(cell);
    }
    edit.keepLooks();
    edit.commit();
    edit.table.m_nHeaderRows = 0;
    const CFrame* const frames[] = {copy.get()};
    auto clip = std::make_unique<CClipContent>(document, frames, CClipContent::Kind::cells);
    AddCellTexts(document, edit.table, looks, *clip);
    clip->wholeBand = WholeBandOf(selection, TableGrid(*frame.getTable()));
    relayoutTable(document, *frame.getTable());
    return clip;
}

std::unique_ptr<CClipContent> copyTable(CWpDocument& document, CTable& table) {
    const CFrame* const frames[] = {&table.getFrame()};
    auto clip = std::make_unique<CClipContent>(document, frames, CClipContent::Kind::cells);
    AddCellTexts(document, table, LooksOf(document, table), *clip);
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

// What pastes the text of each cell at the caret, which is in the cell with this id. Row by row.
using CellPaste = std::function<void(int32_t cell)>;
using CellPastes = std::vector<std::vector<CellPaste>>;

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

// Adds rows or columns behind the last ones.
void Extend(CWpDocument& document, const CellRows& cells, size_t missing, Band band) {
    const int32_t last = band == Band::rows ? cells.back().front() : cells.front().back();
    placeCaretAtCellStart(document, last);
    const InsertSide behind =
        CellOf(document, last).getTable()->m_bRightToLeft ? InsertSide::left : InsertSide::right;
    insertRowsOrColumns(document, band == Band::rows ? InsertSide::below : behind,
                        static_cast<int32_t>(missing));
}

CellRows MakeRoomFrom(CWpDocument& document, int32_t first, size_t rows, size_t columns) {
    for (;;) {
        const CellRows cells = CellsFrom(document, first);
        const size_t width = cells.front().size();
        if (const size_t wanted = std::min<size_t>(columns, kMostTableColumns); width < wanted) {
            Extend(document, cells, wanted - width, Band::columns);
        } else if (cells.size() < rows) {
            Extend(document, cells, rows - cells.size(), Band::rows);
        } else {
            return cells;
        }
    }
}

void PasteInto(CWpDocument& document, int32_t cell, const CellPaste& paste) {
    deleteRange(document, TextOf(document, cell));
    placeCaretAtCellStart(document, cell);
    paste(cell);
}

// Behind the words that it has.
void AddTo(CWpDocument& document, int32_t cell, const CellPaste& paste) {
    const CRange text = TextOf(document, cell);
    const bool hasText = HasText(text);
    editTextAt(document, text.end);
    if (hasText) insertText(document, u"\n");
    paste(cell);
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
                AddTo(document, cells[row].back(), pastes[row][i]);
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
        const bool isAtEnd = below == edit.cells.end();
        const CBorderLine inner = InnerLineOf(edit, model, kDown),
                          above = isAtEnd ? inner : model.cell->m_Borders.top;
        edit.moveEdges(kDown, [&](int32_t edge, bool isStart) {
            return edge > line || (edge == line && isStart) ? edge + height : edge;
        });
        for (const auto& [cell, rect] : edit.cells) {
            if (rect.bottom == line && isAtEnd) cell->m_Borders.bottom = inner;
            if (rect.top == line + height) cell->m_Borders.top = inner;
        }
        for (const auto& [cell, rect] : source.getCells()) {
            const int32_t one = columnAt(rect.left), other = columnAt(rect.right);
            const VxRect place{std::min(one, other), line + rect.top, std::max(one, other),
                               line + rect.bottom};
            CTableCell& copy = *edit.addCell(*cell, place);
            if (rect.top == 0) copy.m_Borders.top = above;
            if (rect.bottom == height && !isAtEnd) copy.m_Borders.bottom = inner;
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

// ---- Columns

// The cells of each row from the left edge of the first one to the right edge of the last, also those that go
// beyond.
CellRows ColumnsWith(const CellBlock& block, CTable& table) {
    const TableGrid grid(table);
    VxRect columns = block.bounds;
    columns.top = grid.getBounds().top;
    columns.bottom = grid.getBounds().bottom;
    return RowsOf(CellBlock(grid, columns).cells);
}

// New columns beside the caret's. Where a merged cell goes across them, it gets the words that it lacks.
bool PasteColumns(CWpDocument& document, const CClipContent& clip, const CellPastes& pastes) {
    const CUndoNestedList step(document, UndoType::rowsInserted);
    recordSelection(document, UndoType::rowsInserted);
    const int32_t beside = CurrentBlock(document).cells.front().cell->getFrame()->getId();
    const CellRows all = RowsOf(TableGrid(*GetEditedTable(document)).getCells());
    if (all.size() < pastes.size()) Extend(document, all, pastes.size() - all.size(), Band::rows);
    placeCaretAtCellStart(document, beside);
    const bool isRightToLeft = GetEditedTable(document)->m_bRightToLeft;
    insertRowsOrColumns(document, isRightToLeft ? InsertSide::right : InsertSide::left,
                        static_cast<int32_t>(WidthOf(pastes)));
    const CellBlock added = CurrentBlock(document);
    const int32_t first = added.cells.front().cell->getFrame()->getId();
    const CellRows cells = ColumnsWith(added, *GetEditedTable(document));
    for (size_t row = 0; row < std::min(cells.size(), pastes.size()); ++row) {
        for (size_t i = 0; i < pastes[row].size(); ++i) {
            const int32_t cell = cells[row][std::min(i, cells[row].size() - 1)];
            const auto& text = clip.cellTexts[row][i];
            const CRange present = TextOf(document, cell);
            const bool isThere = text && HasText(present) &&
                                 CClipContent(document, present, &clip).toPlainText() == text->toPlainText();
            if (text && !isThere) AddTo(document, cell, pastes[row][i]);
        }
    }
    placeCaretAtCellStart(document, first);
    return true;
}

}  // namespace

static bool PasteTexts(CWpDocument& document, const CClipContent& clip, const CellPastes& pastes) {
    const bool isSelected = document.m_TableSelection->hasCells();
    if (!isSelected && clip.wholeBand == Band::rows) return PasteRows(document, clip, pastes);
    if (!isSelected && clip.wholeBand == Band::columns) return PasteColumns(document, clip, pastes);
    if (!isSelected && pastes.size() == 1 && pastes.front().size() == 1) {
        const CellPaste& pasteAtCaret = pastes.front().front();
        pasteAtCaret(CurrentBlock(document).cells.front().cell->getFrame()->getId());
        return true;
    }
    PasteOver(document, pastes);
    return true;
}

bool pasteCells(CWpDocument& document, const CClipContent& clip) {
    CTable* table = GetEditedTable(document);
    if (!table || clip.cellTexts.empty()) return false;
    const RowLooks looks = LooksOf(document, *table);
    std::unordered_map<int32_t, RowLooks::Copy> copies;
    const bool areRows = !document.m_TableSelection->hasCells() && clip.wholeBand == Band::rows;
    CellPastes pastes;
    for (size_t row = 0; row < clip.cellTexts.size(); ++row) {
        auto& texts = pastes.emplace_back();
        for (const auto& text : clip.cellTexts[row])
            texts.push_back([&, row](int32_t cell) {
                copies[cell] = {clip.rowLooks[row], areRows};
                if (text) pasteClip(document, *text);
            });
    }
    if (!PasteTexts(document, clip, pastes)) return false;
    table = GetEditedTable(document);
    if (table && looks.adopt(document, TableGrid(*table).getCells(), copies)) {
        relayoutTable(document, *table);
        if (document.m_Caret->isInText()) document.m_Caret->updateTypingAttr();
    }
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
        for (const std::u16string& field : row)
            texts.push_back([&](int32_t) { pastePlainText(document, field); });
    }
    PasteOver(document, pastes);
    return true;
}

}  // namespace kx
