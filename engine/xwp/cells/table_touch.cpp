/*
 * Turns a finger's path over a table into a selection of cells or a moved edge. beginTableDrag
 * picks what is dragged and stores it in the editor's m_TableDrag, the state that holding, moving
 * and ending share. It holds a cell id instead of a pointer, so moving and ending look the cell up
 * again and give up once it is gone. Targets up to columns change the selection while the finger
 * moves; from rowEdge on a move only sets a delta and shows a line, and the table changes in
 * endTableDrag. Several tests rely on this order of the Target values.
 */
#include "engine/xwp/cells/table_touch.h"

#include <algorithm>
#include <cstdlib>

#include "engine/common/finger_reach.h"
#include "engine/xwp/cells/cell_texts.h"
#include "engine/xwp/cells/table_edges.h"
#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_pointer.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/object/frame_drag.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

using Target = TableDrag::Target;

CTableCell& LastPiece(CTableCell& cell) {
    CTableCell* piece = &cell;
    while (CTableCell* next = piece->getNextPiece()) piece = next;
    return *piece;
}

VxRect ViewRectOf(const CWpDocument& document, const CTableCell& cell) {
    return document.m_CmdEngine->docToScreenRect(cell.getFrame()->m_pPage, cell.getRect());
}

// The bottom right cell of the block.
CTableCell& EndOf(const CellBlock& block) {
    // The bottom counts before the right side: a cell with bottom 3 and right 1 wins over one with
    // 2 and 4. The block must not be empty, or max has no result.
    return *std::ranges::max(block.cells, {}, [](const GridCell& at) {
                return std::pair(at.rect.bottom, at.rect.right);
            }).cell;
}

bool IsRightToLeft(const CellBlock& block) { return block.cells.front().cell->getTable()->m_bRightToLeft; }

// The cells at the handles of a block's start and end, which are mirrored in a right-to-left table.
std::pair<CTableCell*, CTableCell*> CornersOf(const CellBlock& block) {
    if (!IsRightToLeft(block)) return {block.cells.front().cell, &EndOf(block)};
    // The sign turns the smallest into the largest: of two cells in the top row with right 1 and
    // 3, -3 is less than -1, so the second is taken.
    const auto topRight = [](const GridCell& at) { return std::pair(at.rect.top, -at.rect.right); };
    const auto bottomLeft = [](const GridCell& at) { return std::pair(at.rect.bottom, -at.rect.left); };
    return {std::ranges::min(block.cells, {}, topRight).cell,
            std::ranges::max(block.cells, {}, bottomLeft).cell};
}

// Searches all parts; null when no cell is within the margin, in twips. The point is converted to the cell's
// page.
CTableCell* hitTestCells(const CWpDocument& document, CTable& table, VxPoint& point, int32_t margin) {
    const CPage* page = document.m_CmdEngine->pageAtScreenPoint(point);
    // Changes the caller's point from pixels to page twips. Callers that still need the pixels
    // pass a copy.
    point = document.m_CmdEngine->screenToPagePoint(page, point);
    for (CTable* part = &GetFirstTablePart(table); part; part = GetNextTablePart(*part)) {
        // Coordinates belong to a page, so a part on another page could match by its numbers
        // alone.
        if (part->getPage() != page) continue;
        for (CTableCell* cell : part->getCells()) {
            VxRect reach = cell->getRect();
            reach.inflate(margin, margin);
            if (reach.containsPoint(point)) return cell;
        }
    }
    return nullptr;
}

// At the table's edge a finger points at one column or row, also where a merged cell goes across several: at
// the narrowest cell of that column, or the lowest of that row.
CTableCell& CellInLine(CTableCell& touched, VxPoint onPage, Target target) {
    if (target != Target::columns && target != Target::rows) return touched;
    const bool isColumn = target == Target::columns;
    const Axis axis = isColumn ? kAcross : kDown;
    CTable& own = *touched.getTable();
    CTableCell* found = &touched;
    for (CTable* part = &GetFirstTablePart(own); part; part = GetNextTablePart(*part)) {
        // A row is looked for only in the touched part, since y means nothing on another page. A
        // column goes through all parts.
        if (!isColumn && part != &own) continue;
        // Keeps the distance from the left edge: x 1500 in a part that begins at 1000 becomes 1700
        // in one that begins at 1200.
        const int32_t place = isColumn ? onPage.x - own.getRect().left + part->getRect().left : onPage.y;
        for (CTableCell* cell : part->getCells()) {
            const VxRect& rect = cell->getRect();
            // The end is excluded, so a point on the line between two cells belongs to the second.
            const bool isThere = rect.*axis.start <= place && place < rect.*axis.end && !isGap(*cell);
            if (isThere && axis.sizeOf(rect) < axis.sizeOf(found->getRect())) found = cell;
        }
    }
    return *found;
}

std::optional<TableDrag> hitTestHandles(const CWpDocument& document, VxPoint point) {
    const int32_t reach = FingerReach(25);
    const std::optional<BlockHandles> handles = getBlockHandles(document);
    if (!handles) return {};
    VxRect bounds{handles->start.x, handles->start.y, handles->end.x, handles->end.y};
    bounds.normalize();
    const bool isWithin = bounds.containsPoint(point);
    // Inside the block a handle takes at most a quarter of the size, which leaves room for
    // hitTestBlock and the other handles. With a height of 40 the corners reach up to 10 inward
    // and the handle in the middle covers 10 to 30.
    const auto isNear = [&](int32_t at, int32_t handle, int32_t size) {
        return std::abs(at - handle) <= (isWithin ? std::min(reach, size / 4) : reach);
    };
    auto isAt = [&](std::optional<VxPoint> handle) {
        return handle && isNear(point.x, handle->x, bounds.right - bounds.left) &&
               isNear(point.y, handle->y, bounds.bottom - bounds.top);
    };
    const CTableSelection& selection = *document.m_TableSelection;
    const CellBlock block = selection.getBlock(TableGrid(*selection.getCurrentCell()->getTable()));
    const auto [start, end] = CornersOf(block);
    // A corner drag keeps the opposite corner: the end handle extends the block from the start's
    // cell. Where handles overlap, the order of these tests decides.
    if (isAt(handles->end)) return TableDrag{Target::cells, GetCellId(*start)};
    if (isAt(handles->start)) return TableDrag{Target::cells, GetCellId(*end)};
    if (isAt(handles->column)) return TableDrag{Target::blockEdge, GetCellId(*end)};
    if (isAt(handles->row)) return TableDrag{Target::rowEdge, GetCellId(EndOf(block))};
    return {};
}

// A finger that begins on selected cells selects others.
std::optional<TableDrag> hitTestBlock(const CWpDocument& document, VxPoint point) {
    const CTableSelection& selection = *document.m_TableSelection;
    if (!selection.hasCells()) return {};
    CTableCell* cell = hitTestCells(document, *selection.getCurrentCell()->getTable(), point, 0);
    const std::vector<std::vector<CFrame*>> rows = selection.collectSelectedCells();
    const bool isSelected = cell && std::ranges::any_of(rows, [&](const std::vector<CFrame*>& row) {
                                return std::ranges::find(row, cell->getFrame()) != row.end();
                            });
    // The touched cell becomes the first of a new block, but the old selection stays until the
    // finger moves.
    return isSelected ? std::optional(TableDrag{Target::cells, GetCellId(*cell)}) : std::nullopt;
}

// The margin at the left of a row, as far as it is free of text and of a caret before that.
bool IsBeforeText(const CWpDocument& document, const CTableCell& cell, int32_t x) {
    constexpr int32_t kWidest = 120;
    const int32_t margin = std::min(cell.getFrame()->m_rcTextInset.left, kWidest);
    const int32_t left = cell.getRect().left;
    const bool startsRow = left == cell.getTable()->getRect().left;
    // One pixel in twips is left to the caret. With left 1000, an inset of 200 cut to 120 and 15
    // twips to a pixel, x counts up to 1105.
    const int32_t pixel = document.m_CmdEngine->screenToLength({1, 0}).x;
    return startsRow && !cell.getTable()->m_bRightToLeft && x + pixel <= left + margin;
}

std::optional<TableDrag> hitTestBorders(const CWpDocument& document, CTableCell& current, VxPoint point) {
    constexpr int32_t kOutside = 30, kInside = 59;
    CTableCell* cell = hitTestCells(document, *current.getTable(), point, kOutside);
    if (!cell) return {};
    const VxRect &rect = cell->getRect(), &table = cell->getTable()->getRect();
    const int32_t id = GetCellId(*cell);
    // With right at 2000 this begins at 1941. It is tested first, so the lower right corner of a
    // cell moves the column, not the row.
    if (point.x >= rect.right - kInside) return TableDrag{Target::columnEdge, id};
    // A piece with another one after it ends where the cell is split, not at the row's edge.
    if (point.y >= rect.bottom - kInside && !cell->hasNextPiece()) return TableDrag{Target::rowEdge, id};
    // Columns come first, so the top left corner of the table selects a column.
    for (const Target target : {Target::columns, Target::rows}) {
        const bool isAtEdge =
            target == Target::columns ? point.y < table.top + kOutside : point.x < table.left + kOutside;
        if (isAtEdge) return TableDrag{target, GetCellId(CellInLine(*cell, point, target))};
    }
    if (IsBeforeText(document, *cell, point.x)) return TableDrag{Target::wholeCells, id};
    return {};
}

CTableSelection::Shape ShapeOf(Target target) {
    using Shape = CTableSelection::Shape;
    return target == Target::rows ? Shape::rows : target == Target::columns ? Shape::columns : Shape::block;
}

// The columns of a right-to-left table grow to the left.
ColumnEdge EdgeOf(const TableDrag& drag, CTableCell& cell) {
    // Only a block's handle can sit on a left edge; columnEdge was hit at the right side of its
    // cell in either direction.
    return {cell, drag.target == Target::blockEdge && cell.getTable()->m_bRightToLeft};
}

// Draws a line across the page at the new position of the edge.
void drawResizeFeedback(CWpDocument& document, const TableDrag& drag, CTableCell& cell) {
    constexpr uint8_t kDashed = 2;
    const CPage& page = *cell.getFrame()->m_pPage;
    VxRect rect = GetPageRect(page);
    if (drag.target != Target::rowEdge) {
        rect.left = rect.right = cell.getTable()->getRect().left + EdgeOf(drag, cell).getX() + drag.delta;
    } else {
        rect.top = rect.bottom = cell.getBottom() + drag.delta;
    }
    auto line = std::make_unique<CFrame>(FrameType::line);
    line->createContent();
    line->setRect(rect);
    line->getDrawObject()->m_Stroke.style = kDashed;
    // Relative to the frame: no width and the page's height for a column's edge, the reverse for a
    // row's. setRect must come before, as both sizes are taken from it.
    static_cast<CLineObject*>(line->getDrawObject())->m_ptEnd = {line->getWidth(), line->getHeight()};
    document.m_Editor->m_pPreview = std::make_unique<EditPreview>(page.m_nPageNumber);
    document.m_Editor->m_pPreview->frames.push_back(std::move(line));
    invalidateView(document);
}

void showOperation(CWpDocument& document, const TableDrag& drag) {
    document.m_Editor->setEditState(drag.target >= Target::rowEdge ? EditOperation::dragTable
                                                                   : EditOperation::selectCells);
}

// Null when an edit has removed it meanwhile, or the selection is in another table.
CTableCell* DraggedCell(const CWpDocument& document, const std::optional<TableDrag>& drag) {
    CTableCell* cell = drag ? FindCell(document, drag->cellId) : nullptr;
    const CTableCell* current = document.m_TableSelection->getCurrentCell();
    return cell && current && isSameTable(*current, *cell) ? cell : nullptr;
}

}  // namespace

std::optional<BlockHandles> getBlockHandles(const CWpDocument& document) {
    const CTableSelection& selection = *document.m_TableSelection;
    if (!selection.hasCells()) return {};
    const CellBlock block = selection.getBlock(TableGrid(*selection.getCurrentCell()->getTable()));
    if (block.cells.empty()) return {};
    VxRect bounds = ViewRectOf(document, *block.cells.front().cell);
    // The last cell may be split, so its last piece gives the lower corner. View rectangles can be
    // united across pages, those within pages cannot.
    bounds.unite(ViewRectOf(document, LastPiece(EndOf(block))));
    // For bounds from (100, 50) to (300, 150) these are the two corners, with the column handle at
    // (300, 100) and the row handle at (200, 150). Right to left, start is (300, 50), end (100,
    // 150) and the column handle (100, 100).
    BlockHandles handles{bounds.topLeft(), bounds.bottomRight()};
    handles.isRightToLeft = IsRightToLeft(block);
    if (handles.isRightToLeft) std::swap(handles.start.x, handles.end.x);
    if (block.isRectangular()) {
        handles.column = {handles.isRightToLeft ? bounds.left : bounds.right, bounds.center().y};
        handles.row = {bounds.center().x, bounds.bottom};
    }
    return handles;
}

bool beginTableDrag(CWpDocument& document, VxPoint point) {
    // Null when the document can't be edited, which skips hitTestBorders; handles and selected
    // cells are tested all the same.
    CTableCell* current = IsEditable(document) ? document.m_TableSelection->getCurrentCell() : nullptr;
    std::optional<TableDrag>& drag = document.m_Editor->m_TableDrag;
    drag = hitTestHandles(document, point);
    if (!drag) drag = hitTestBlock(document, point);
    if (!drag && current) {
        drag = hitTestBorders(document, *current, point);
        // No operation is shown before holdTableDrag. moveTableDrag doesn't test this flag, so its
        // caller has to hold back moves until then.
        if (drag) drag->needsRest = true;
    }
    if (!drag) return false;
    drag->down = point;
    if (!drag->needsRest) showOperation(document, *drag);
    return true;
}

bool holdTableDrag(CWpDocument& document) {
    std::optional<TableDrag>& drag = document.m_Editor->m_TableDrag;
    if (!drag) return false;
    drag->needsRest = false;
    showOperation(document, *drag);
    return true;
}

bool selectFromCell(CWpDocument& document, VxPoint point) {
    const CTableSelection& selection = *document.m_TableSelection;
    CTableCell* current = selection.getCurrentCell();
    if (!current) return false;
    if (!selection.hasCells()) {
        // A copy, because hitTestCells converts it and moveTableDrag needs the pixels.
        VxPoint onPage = point;
        CTableCell* under = hitTestCells(document, *current->getTable(), onPage, 0);
        if (!under || GetCellId(*under) == GetCellId(*current)) return false;
        document.m_Editor->m_TableDrag = TableDrag{Target::cells, GetCellId(*current)};
    }
    // Once cells are selected this carries on the drag that is there; without one nothing moves,
    // but the result is still true.
    moveTableDrag(document, point);
    return true;
}

void moveTableDrag(CWpDocument& document, VxPoint point) {
    constexpr int32_t kSnapPixels = 3;
    std::optional<TableDrag>& drag = document.m_Editor->m_TableDrag;
    CTableCell* cell = DraggedCell(document, drag);
    if (!cell) return;
    if (drag->target >= Target::rowEdge) {
        // Measured from where the finger went down, not from the last move, so rounding doesn't
        // add up.
        const VxPoint moved = document.m_CmdEngine->screenToLength(point -= drag->down);
        const int32_t reach = document.m_CmdEngine->screenToLength({kSnapPixels, 0}).x;
        const ColumnEdge edge = EdgeOf(*drag, *cell);
        // Clamped after snapping, so that a snap can't carry the edge beyond its limit.
        drag->delta = drag->target == Target::rowEdge
                          ? moved.y
                          : clampColumnMove(edge, snapColumnEdge(edge, moved.x, reach));
        drag->hasMoved = true;
        return drawResizeFeedback(document, *drag, LastPiece(*cell));
    }
    autoScrollAtEdge(document, point);
    VxPoint onPage = point;
    CTableCell* focus = hitTestCells(document, *cell->getTable(), onPage, 0);
    // In its first cell the finger still selects text. Once cells are selected, going back there
    // shrinks the block to that cell instead.
    const bool staysInText = focus && GetCellId(*focus) == drag->cellId && drag->target == Target::cells;
    if (!focus || (staysInText && !document.m_TableSelection->hasCells())) return;
    drag->hasMoved = true;
    document.m_TableSelection->select(*cell, CellInLine(*focus, onPage, drag->target), ShapeOf(drag->target));
}

bool endTableDrag(CWpDocument& document) {
    // Emptied before anything else, so that no return leaves a drag behind.
    const std::optional<TableDrag> drag = std::exchange(document.m_Editor->m_TableDrag, std::nullopt);
    CTableCell* cell = DraggedCell(document, drag);
    if (drag) clearHandlePreview(document);
    if (!cell) return false;
    if (drag->target == Target::columnEdge) moveColumnEdge(document, EdgeOf(*drag, *cell), drag->delta);
    if (drag->target == Target::blockEdge) moveBlockEdge(document, EdgeOf(*drag, *cell), drag->delta);
    if (drag->target == Target::rowEdge) moveBoundary(document, *cell, drag->delta);
    // A tap before the text or at the table's edge selects at once. One in a text or on a line
    // between cells gives false.
    const bool isTapEnough = drag->target >= Target::wholeCells && drag->target <= Target::columns;
    if (isTapEnough && !drag->hasMoved)
        document.m_TableSelection->select(*cell, *cell, ShapeOf(drag->target));
    return drag->hasMoved || isTapEnough;
}

}  // namespace kx
