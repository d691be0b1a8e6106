/*
 * Carries out a command on a table as a change of rectangles followed by a rebuild of the rows.
 * editTable joins the table's parts, stores an undo record and hands the caller a TableEdit, which
 * holds a copy of the grid's cells. The caller changes that list; commit then sorts it by top
 * edge, makes a new row for each distinct top and moves the cells into these rows. The layout
 * comes last, because the grid's coordinates do not outlive it.
 */
#include "engine/xwp/cells/table_edit.h"

#include <algorithm>

#include "engine/common/memory/heap_account.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/tall_tables.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

TableEdit::TableEdit(CWpDocument& document, CTable& whole)
    : table(whole), m_document(document), m_added(std::make_unique<CTableRow>()) {
    const TableGrid grid(table);
    cells = grid.getCells();
    block = document.m_TableSelection->getBlock(grid);
    const CTableRow* body = table.getRow(table.m_nHeaderRows);
    // The heading ends where the first body row begins. Without a body row the whole table is
    // heading, so the grid's bottom is taken.
    m_nHeadingBottom = body && body->getFirst() ? rectOf(body->getFirst()).top : grid.getBounds().bottom;
    m_rowLooks = RowLooks(document, table, cells);
}

TableEdit::~TableEdit() = default;

// The cell must be in `cells`. The reference must not be kept across addCell, which may move the
// vector's storage.
VxRect& TableEdit::rectOf(const CTableCell* cell) {
    return std::ranges::find(cells, cell, &GridCell::cell)->rect;
}

CTableCell* TableEdit::addCell(const CTableCell& model, const VxRect& rect) {
    // The spare row owns the cell, so commit can unlink it from a row like any old cell. Without a
    // commit it is destroyed together with the TableEdit.
    CTableCell* cell = m_added->appendCell(std::make_unique<CTableCell>());
    cell->copyFrom(m_document, model, true);
    cell->m_bFiller = isGap(model);
    m_rowLooks.addCopy(*cell, model);
    cells.push_back({cell, rect});
    return cell;
}

void TableEdit::moveEdges(Axis axis, const std::function<int32_t(int32_t, bool)>& move) {
    std::erase_if(cells, [&](GridCell& at) {
        const int32_t size = axis.sizeOf(at.rect);
        at.rect.*axis.start = move(at.rect.*axis.start, true);
        at.rect.*axis.end = move(at.rect.*axis.end, false);
        // Only a cell that had a size and lost it goes. If the edges 100 and 200 both move to 100,
        // a cell between them shrinks from 100 to 0 and is erased; one that was already empty
        // stays.
        return size > 0 && axis.sizeOf(at.rect) <= 0;
    });
    if (axis.isVertical()) m_nHeadingBottom = move(m_nHeadingBottom, false);
}

void TableEdit::removeCell(const CTableCell* cell) {
    std::erase_if(cells, [&](const GridCell& at) { return at.cell == cell; });
}

void TableEdit::commit() {
    // Leads from grid coordinates back to those of the frames. It is read before the first cell
    // moves.
    const VxPoint corner(table.getRect().left, table.getFirstCell()->getTop());
    for (const CTableCell* cell : table.getCells()) {
        if (std::ranges::find(cells, cell, &GridCell::cell) == cells.end())
            forgetPlacesIn(m_document, *cell->getFrame());
    }
    std::ranges::stable_sort(cells, {}, [&](const GridCell& at) {
        return std::pair(at.rect.top, table.m_bRightToLeft ? -at.rect.left : at.rect.left);
    });
    CTableRow* first = nullptr;
    table.m_nHeaderRows = 0;
    for (size_t i = 0; i < cells.size(); ++i) {
        const auto& [cell, rect] = cells[i];
        if (i == 0 || rect.top != cells[i - 1].rect.top) {
            // New rows are appended behind the old ones, which still own the cells not yet moved.
            // The old rows are dropped only after the loop, along with the cells that were taken
            // off the list.
            CTableRow* row = table.append(std::make_unique<CTableRow>());
            if (!first) first = row;
            // With a heading bottom of 300, the row at 0 is counted and the row at 300 is not.
            table.m_nHeaderRows += rect.top < m_nHeadingBottom;
        }
        cell->getFrame()->moveTo(VxRect(rect).offsetByPoint(corner));
        table.getLastRow()->append(cell->getRow()->unlink(*cell));
        cell->setModified();
    }
    while (table.getFirst() != first) table.remove(*table.getFirst());
    m_rowLooks.restore(m_document, cells);
    table.fitFrameToCells();
}

namespace {

// Restores the table, and selects the cells of the command.
class CUndoTableRecord final : public CUndoRecord {
public:
    CUndoTableRecord(const CWpDocument& document, CFrame& table)
        : m_tableId(getLastingId(table)), m_selection(document.m_TableSelection->takeSnapshot()) {
        CFrameRefList frames;
        frames.append(&table);
        m_table = snapshotFrames(document, frames);
    }

    bool undo(CWpDocument& document) override {
        // The table comes first, since the selection is found by the ids of its cells. If that
        // fails, the caret goes to the start of the first cell.
        if (!m_table->undo(document)) return false;
        if (document.m_TableSelection->restoreSelection(m_selection)) return true;
        CTable& table = *findLastingFrame(document, m_tableId)->getTable();
        editTextAt(document, {getCellFirstLine(*table.getFirstCell()), 0});
        return true;
    }

private:
    int32_t m_tableId;
    CTableSelection::Snapshot m_selection;
    std::unique_ptr<CUndoRecord> m_table;
};

}  // namespace

void recordSelection(CWpDocument& document, UndoType type) {
    CUndoManager* history = GetHistory(document);
    if (!history) return;
    history->addRecord(
        type, MakeSwapRecord([kept = document.m_TableSelection->takeSnapshot()](CWpDocument& edited) {
            edited.m_TableSelection->restoreSelection(kept);
            return true;
        }));
}

CTable* GetEditedTable(CWpDocument& document) {
    const CTableCell* cell = IsEditable(document) ? document.m_TableSelection->getCurrentCell() : nullptr;
    return cell ? cell->getTable() : nullptr;
}

bool editTable(CWpDocument& document, UndoType type, const std::function<void(TableEdit&)>& change) {
    CTable* part = GetEditedTable(document);
    if (!part) return false;
    const UndoGroup step(document);
    CFrame& frame = WholeFrame(document, part->getFrame());
    // The record copies the frame when it is constructed, so it must be made before the commit.
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(type, std::make_unique<CUndoTableRecord>(document, frame));
    TableEdit edit(document, *frame.getTable());
    change(edit);
    // The new cells are there, and the layout of a table that is half changed must not fail.
    const BoundsLifted lifted;
    edit.commit();
    // Only the id is carried across the layout, and the frame is looked up again by it.
    const int32_t id = frame.getId();
    layOutFrame(document, frame);
    keepTablesDivisible(document, document.findFrameById(id));
    return true;
}

}  // namespace kx
