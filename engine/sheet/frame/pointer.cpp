/*
 * Turns touches and cursor keys into a new selection or scroll position of the sheet. A touch that
 * goes down chooses between extending and scrolling by its distance from the selection handle;
 * moves carry that out, and lifting without a drag selects what lies at the start. Moves and lifts
 * without a preceding down change nothing. Keys keep no state here: their target is computed from
 * the layout and the present selection, then selected or extended to and brought into view.
 */
#include "engine/sheet/frame/pointer.h"

#include "engine/sheet/frame/sheet_page.h"
#include "engine/sheet/model/data_edge.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

constexpr int32_t kHandleReach = 20;  // pixels
constexpr int32_t kTapSlop = 8;

bool IsNear(VxPoint a, VxPoint b, int32_t reach) {
    return std::abs(a.x - b.x) <= reach && std::abs(a.y - b.y) <= reach;
}

void SelectBlockAt(xlsSheet& sheet, CellPosition cell) {
    const xlsCellRange block = sheet.merged.enclose(xlsCellRange(cell));
    sheet.window.selection().select(block.topLeft(), block.bottomRight(), block.topLeft());
}

void SelectAt(SheetView& view, VxPoint point) {
    const SheetLayout& layout = view.layout();
    const std::optional<CellPosition> hit = layout.hitTest(point);
    if (!hit) return;
    const auto [row, col] = *hit;
    if (hit->isValid()) return SelectBlockAt(view.sheet(), *hit);
    // A negative index means a header. A hit of {-1, 3} selects column 3 from row 0 to kLastRow,
    // and two negative indexes select the whole sheet. The third position takes the first row or
    // column laid out, as index 0 may be scrolled away.
    view.sheet().window.selection().select(
        {std::max(row, 0), std::max(col, 0)}, {row < 0 ? kLastRow : row, col < 0 ? kLastColumn : col},
        {row < 0 ? layout.rows.firstLaidOut() : row, col < 0 ? layout.columns.firstLaidOut() : col});
}

// The next shown index behind, or before, a block that reaches from `first` to `last`.
int32_t Step(const xlsScrollAxis& axis, int32_t first, int32_t last, int32_t amount) {
    const int32_t way = amount < 0 ? -1 : 1;
    // Counts from the edge of the block that faces the way: for rows 4 to 6, an amount of 1 leads
    // to 7 and -1 to 3. Hidden indexes are then passed in the same direction.
    int32_t index = std::clamp((amount < 0 ? first : last) + amount, 0, axis.limitIndex());
    while (index >= 0 && index <= axis.limitIndex() && !axis.isShown(index)) index += way;
    // With nothing shown up to the limit, the position falls back to `first`.
    return index >= 0 && index <= axis.limitIndex() ? index : first;
}

CellPosition Neighbour(const SheetLayout& layout, CellPosition from, Direction way, int32_t count = 1) {
    const xlsCellRange block = layout.sheet().merged.enclose(xlsCellRange(from));
    if (way == Direction::up || way == Direction::left) count = -count;
    if (way == Direction::up || way == Direction::down)
        return {Step(layout.rows, block.firstRow, block.lastRow, count), from.col};
    return {from.row, Step(layout.columns, block.firstCol, block.lastCol, count)};
}

CellPosition TargetOf(const SheetLayout& layout, EventCode key, CellPosition from, bool jumps) {
    const auto go = [&](Direction way) {
        return jumps ? findDataEdge(layout.sheet(), way, from) : Neighbour(layout, from, way);
    };
    // Rows 10 to 39 in view give a page of 30. It is at least 1, because 0 or less would stop or
    // reverse the paging.
    const int32_t page = std::max(layout.rows.lastVisible() + 1 - layout.rows.firstLaidOut(), 1);
    switch (key) {
        case EventCode::caretUp:
            return go(Direction::up);
        case EventCode::caretDown:
            return go(Direction::down);
        case EventCode::caretLeft:
            // Columns run from right to left there, so the key for left leads to higher columns.
            return go(layout.isRightToLeft() ? Direction::right : Direction::left);
        case EventCode::caretRight:
            return go(layout.isRightToLeft() ? Direction::left : Direction::right);
        case EventCode::caretPageUp:
            return Neighbour(layout, from, Direction::up, page);
        case EventCode::caretPageDown:
            return Neighbour(layout, from, Direction::down, page);
        case EventCode::caretHome:
            return {jumps ? 0 : from.row, 0};
        default:
            const CellPosition last = getUsedExtent(layout.sheet()).bottomRight();
            return {jumps ? last.row : from.row, last.col};
    }
}

}  // namespace

std::optional<VxPoint> getSelectionHandle(const SheetLayout& layout) {
    const xlsCellRange range = layout.sheet().window.selection().activeRange();
    const SheetRect box = layout.rectOf(range), area = layout.cellArea();
    if (range.spansAllRows() && range.spansAllColumns()) return {};
    // Whole rows have their handle at the side where the columns begin, and whole columns at the
    // top of the cell area, since their far ends can lie well out of view.
    const bool isAtLeft = layout.isRightToLeft() != range.spansAllColumns();
    const SheetRect& across = range.spansAllColumns() ? area : box;
    const VxPoint corner(isAtLeft ? across.x : across.right() - 1,
                         range.spansAllRows() ? area.y : box.bottom() - 1);
    return area.containsPoint(corner.x, corner.y) ? std::optional(corner) : std::nullopt;
}

bool SheetPointer::touch(SheetView& view, const TouchEvent& touch) {
    constexpr int32_t kFar = 1 << 15;
    // Keeps the differences between two points far from overflow.
    const VxPoint point(std::clamp(touch.point.x, -kFar, kFar), std::clamp(touch.point.y, -kFar, kFar));
    switch (touch.kind) {
        case TouchEvent::Kind::down: {
            const std::optional<VxPoint> handle = getSelectionHandle(view.layout());
            m_gesture = handle && IsNear(*handle, point, kHandleReach) ? Gesture::extend : Gesture::scroll;
            m_start = m_last = point;
            m_hasMoved = false;
            return false;
        }
        case TouchEvent::Kind::move:
            return move(view, point);
        case TouchEvent::Kind::up:
            // The tap selects at m_start, so a finger that drifts by up to 8 pixels still gets the
            // cell where it went down.
            if (std::exchange(m_gesture, Gesture::none) != Gesture::none && !m_hasMoved)
                SelectAt(view, m_start);
            return true;
        case TouchEvent::Kind::select:
            SelectAt(view, point);
            [[fallthrough]];
        default:
            m_gesture = Gesture::none;
            return true;
    }
}

bool SheetPointer::move(SheetView& view, VxPoint point) {
    // Once set it stays, so a drag that returns to its start is no tap. m_last remains at the
    // start until then, so the first scroll covers the whole way: from x = 100, a move to 106 is
    // ignored and one to 110 scrolls by 10 pixels.
    m_hasMoved |= !IsNear(point, m_start, kTapSlop);
    if (m_gesture == Gesture::none || !m_hasMoved) return false;
    const VxPoint last = std::exchange(m_last, point);
    if (m_gesture == Gesture::scroll) return view.scrollBy({last.x - point.x, last.y - point.y}) != VxPoint{};
    const CellPosition cell = view.layout().nearestCell(point);
    view.sheet().window.selection().extendTo(cell);
    view.ensureVisible(cell);
    return true;
}

void moveCursor(SheetView& view, EventCode key, bool extends, bool jumps) {
    xlsSelection& selection = view.sheet().window.selection();
    // Without `extends`, a larger selection collapses to the block at the target, which is
    // reckoned from the active cell and not from the dragged corner.
    const CellPosition target =
        TargetOf(view.layout(), key, extends ? selection.cursor() : selection.activeCell(), jumps);
    if (extends)
        selection.extendTo(target);
    else
        SelectBlockAt(view.sheet(), target);
    view.ensureVisible(target);
}

}  // namespace kx::sheet
