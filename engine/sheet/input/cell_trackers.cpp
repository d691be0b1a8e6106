// Drags that scroll, select, fill and move cells.
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/input/trackers.h"
#include "engine/sheet/view/sheet_painter.h"

namespace kx::sheet {

namespace {

// Applies to both sides of the border, after FingerReach, so the band that can be touched is twice
// as wide as the reach.
constexpr int32_t kBorderReach = 8;  // pixels

// The selected range, if there is only one: handle and border are shown only then.
std::optional<xlsCellRange> DraggableRange(const xlsFrame& frame) {
    const xlsSelection& selection = frame.selection();
    if (!selection.shapes().empty() || selection.ranges().size() != 1 ||
        selection.activeRange().isWholeLines())
        return {};
    // Takes in the whole of a merged block, so that a drag does not start from a part of one.
    return frame.getActiveSheet().merged.enclose(selection.activeRange());
}

// Asked only for the drags that end in a command, filling and moving. Drags that select work
// without it, on protected sheets too.
bool MayChangeCells(const xlsFrame& frame) {
    return frame.pointer.getHoldFlag() && !frame.controller.isEditing() &&
           !frame.isAnySelectedSheetProtected();
}

// The position of the handle, if the touch is on it.
std::optional<VxPoint> CaughtHandle(xlsFrame& frame, const PointerState& pointer) {
    // getSelectionHandle also gives a corner for whole rows and columns, and does not look at the
    // number of ranges, so DraggableRange has to agree first. The trackers rely on this when they
    // dereference their own DraggableRange.
    const std::optional<VxPoint> handle =
        DraggableRange(frame) ? getSelectionHandle(frame.view().getLayout()) : std::nullopt;
    // Returns the corner itself and not the press. A tracker moves that point along with the
    // finger, so a touch slightly beside the handle does not shift the selection at the start.
    return handle && IsNear(*handle, pointer.press, kHandleReach) ? handle : std::nullopt;
}

// The cell to which a drag of the selection has come. Between the cells that scroll and the frozen ones lie
// those that are scrolled away: they come first.
CellPosition cellUnderDrag(const xlsFrame& frame, const xlsSheetLayout& layout, VxPoint point) {
    const auto nextTo = [](const xlsScrollAxis& axis, int32_t from, int32_t index) {
        const int32_t first = axis.firstAfterFrozen(), seen = axis.firstLaidOut();
        // With two frozen rows, first is 2. If row 10 is the first one seen behind them, a drag
        // from row 12 onto frozen row 1 gives row 9. FollowDrag then scrolls to it, so the next
        // event gives row 8, and so on until row 2 is seen; only then is a frozen row itself
        // returned. A drag that began in the frozen rows is not redirected.
        return index < first && from >= first && seen > first ? seen - 1 : index;
    };
    const CellPosition from = frame.selection().anchor(), cell = layout.nearestCell(point);
    return {nextTo(layout.rows, from.row, cell.row), nextTo(layout.columns, from.col, cell.col)};
}

// For a drag that holds the selection at some point; the view follows it.
CellPosition FollowDrag(xlsFrame& frame, VxPoint held, const PointerState& pointer) {
    // Adds the way of the finger to the held point, so the distance between the two stays the
    // same. The layout is asked for anew with each event, as the previous one may have scrolled
    // the view.
    const CellPosition cell = cellUnderDrag(frame, frame.view().getLayout(),
                                            {held.x + pointer.offset().x, held.y + pointer.offset().y});
    frame.view().ensureCellVisible(cell);
    return cell;
}

class xlsPanTracker final : public MouseTrackerBase {
public:
    // Starting from the press makes the first step include the way that the finger went before the
    // first drag event.
    xlsPanTracker(SheetView& view, VxPoint press) : m_view(view), m_last(press) {}

    void onDrag(const PointerState& pointer) override {
        // The view is scrolled by the step since the last event, not since the press. A finger
        // that goes from x 100 to 105 and then to 107 scrolls by -5 and -2, and the cells stay
        // under it.
        const VxPoint last = std::exchange(m_last, pointer.point);
        m_view.scrollByPixels({last.x - pointer.point.x, last.y - pointer.point.y});
    }
    bool yieldsToClick() const override { return true; }

private:
    SheetView& m_view;
    VxPoint m_last;
};

class xlsHandleCellTracker final : public MouseTrackerBase {
public:
    // There has to be a draggable range, which CaughtHandle has made sure of. Its top left cell is
    // kept for the whole drag, as the selection changes with each event.
    xlsHandleCellTracker(xlsFrame& frame, VxPoint handle)
        : m_frame(frame), m_handle(handle), m_anchor(DraggableRange(frame)->topLeft()) {}

    void onDrag(const PointerState& pointer) override {
        // The first cell stays fixed and active. If the finger goes above or to the left of it,
        // the range extends to that side.
        m_frame.selection().select(m_anchor, FollowDrag(m_frame, m_handle, pointer), m_anchor);
        // Comes after the selection, so that the controller finds the new range.
        m_frame.controller.insertSelectionReference();
    }
    bool yieldsToClick() const override { return true; }

private:
    xlsFrame& m_frame;
    VxPoint m_handle;
    CellPosition m_anchor;
};

// Selects whole rows or columns, from the heading that was touched.
class xlsCellTracker final : public MouseTrackerBase {
public:
    xlsCellTracker(xlsFrame& frame, CellPosition heading) : m_frame(frame), m_heading(heading) {}

    void onDrag(const PointerState& pointer) override {
        // The heading is selected with the first drag event, so a press alone changes nothing.
        // Only this step looks at the pointer's extends and adds; later events just extend what it
        // selected.
        if (!std::exchange(m_hasBegun, true)) selectAt(m_frame, m_heading, pointer);
        const xlsSheetLayout& layout = m_frame.view().getLayout();
        CellPosition cell = cellUnderDrag(m_frame, layout, pointer.point);
        // A negative row means a column heading. Only the column of the cell counts then, and a
        // row that is already laid out keeps ensureCellVisible from scrolling up or down.
        if (m_heading.row < 0)
            cell.row = layout.rows.firstLaidOut();
        else
            cell.col = layout.columns.firstLaidOut();
        m_frame.selection().extendTo(cell);
        m_frame.view().ensureCellVisible(cell);
    }

private:
    xlsFrame& m_frame;
    CellPosition m_heading;
    bool m_hasBegun = false;
};

// During the drag the selection is a preview of the result; it is restored before the command is executed.
class BlockTracker : public MouseTrackerBase {
public:
    // Range and selection are kept before the first event, because show() overwrites the
    // selection. Needs a draggable range, which the hit functions check.
    BlockTracker(xlsFrame& frame, VxPoint held)
        : m_frame(frame), m_held(held), m_source(*DraggableRange(frame)), m_selection(frame.selection()) {}

    void onCancel() override { m_selection.restore(m_frame.selection()); }
    bool dragsHeldCells() const override { return true; }

protected:
    void show(const xlsCellRange& range) {
        m_frame.selection().select(range.topLeft(), range.bottomRight(), range.topLeft());
    }

    xlsFrame& m_frame;
    const VxPoint m_held;
    const xlsCellRange m_source;
    // Empty until a drag has led to a result; a release then executes nothing.
    std::optional<xlsCellRange> m_target;

private:
    SavedSelection m_selection;
};

class xlsFillHandleTracker final : public BlockTracker {
public:
    using BlockTracker::BlockTracker;

    // Fills in the direction in which the finger is further from the source.
    void onDrag(const PointerState& pointer) override {
        const CellPosition cell = FollowDrag(m_frame, m_held, pointer);
        // The distance outside the source, or 0 within it. For source rows 3 to 5, row 8 gives 3,
        // row 1 gives 2 and row 4 gives 0.
        const int32_t rows = std::max({m_source.firstRow - cell.row, cell.row - m_source.lastRow, 0});
        const int32_t columns = std::max({m_source.firstCol - cell.col, cell.col - m_source.lastCol, 0});
        // On an exact diagonal neither direction wins, and the last target and preview stay. With
        // both at 0 the code goes on, so a return into the source clears the target.
        if (rows == columns && rows > 0) return;
        // Unites the source with a cell in its own first column or row, so the range grows in one
        // direction only.
        const xlsCellRange all = m_source.united(rows >= columns ? xlsCellRange(cell.row, m_source.firstCol)
                                                                 : xlsCellRange(m_source.firstRow, cell.col));
        // As the range has grown on one side only, at most one block is left: rows 6 to 8 for
        // source rows 3 to 5 and a drag to row 8. Within the source nothing is left.
        const std::vector<xlsCellRange> added = all.subtract(m_source);
        m_target = added.empty() ? std::nullopt : std::optional(added.front());
        show(all);
    }
    void onRelease(const PointerState& pointer) override {
        onCancel();
        if (m_target) fillCells(m_frame, m_source, *m_target, pointer.adds);
    }
};

class xlsRangeMoveTracker final : public BlockTracker {
public:
    // The cell under the press is kept because the block moves by the difference between cells. It
    // keeps its place relative to the finger, wherever on the border it was taken.
    xlsRangeMoveTracker(xlsFrame& frame, VxPoint press)
        : BlockTracker(frame, press), m_pressed(frame.view().getLayout().nearestCell(press)) {}

    void onDrag(const PointerState& pointer) override {
        const CellPosition cell = FollowDrag(m_frame, m_held, pointer);
        // A block cannot be dragged under the frozen panes.
        const xlsSheetLayout& layout = m_frame.view().getLayout();
        // How far the block can go up before it meets the frozen rows. A block that already begins
        // in them gets 0 and cannot go further up, but still down.
        const int32_t up = std::max(m_source.firstRow - layout.rows.firstAfterFrozen(), 0);
        const int32_t left = std::max(m_source.firstCol - layout.columns.firstAfterFrozen(), 0);
        // Starts from the source with each event, so the offsets do not add up.
        m_target = m_source;
        // A block from row 10 with two frozen rows has up = 8, so a drag by -20 rows ends at row
        // 2. The other limit stops its last row at the end of the sheet. The lower limit is never
        // positive and the upper never negative, as std::clamp needs.
        m_target->offset(std::clamp(cell.row - m_pressed.row, -up, kLastRow - m_source.lastRow),
                         std::clamp(cell.col - m_pressed.col, -left, kLastColumn - m_source.lastCol));
        show(*m_target);
    }
    void onRelease(const PointerState& pointer) override {
        onCancel();
        // A block that was brought back to its place causes no command. The top left cell is
        // enough, since the size does not change.
        if (m_target && m_target != m_source) moveCells(m_frame, m_source, m_target->topLeft(), pointer.adds);
    }

private:
    CellPosition m_pressed;
};

}  // namespace

// Gives the last pixel of the range at its end corner, or nothing if the whole sheet is selected
// or that corner is not in view.
std::optional<VxPoint> getSelectionHandle(const xlsSheetLayout& layout) {
    const xlsCellRange range = shownRangeOf(layout.sheet(), layout.sheet().window.selection().activeRange());
    const SheetRect box = layout.cellRect(range), area = layout.cellArea();
    if ((range.spansAllRows() && range.spansAllColumns()) || !isEndVisible(layout, range)) return {};
    // The end of a range is on the right, or on the left in a right-to-left sheet. Whole rows have
    // no end in view, so their handle is on the opposite side, where they begin.
    const bool isAtLeft = layout.isRightToLeft() != range.spansAllColumns();
    const SheetRect& across = range.spansAllColumns() ? area : box;
    const VxPoint corner(isAtLeft ? across.x : across.right() - 1,
                         range.spansAllRows() ? area.y : box.bottom() - 1);
    return area.containsPoint(corner.x, corner.y) ? std::optional(corner) : std::nullopt;
}

// A negative row stands for a column heading, a negative column for a row heading, and both for
// the whole sheet. A hit of row -1 and column 3 selects column 3 from row 0 to kLastRow.
void selectAt(xlsFrame& frame, CellPosition hit, const PointerState& pointer) {
    const xlsSheetLayout& layout = frame.view().getLayout();
    const auto [row, col] = hit;
    xlsCellRange range(std::max(row, 0), std::max(col, 0), row < 0 ? kLastRow : row,
                       col < 0 ? kLastColumn : col);
    // For a heading the active cell is the first one laid out, not row or column 0, which may be
    // scrolled away.
    CellPosition active{row < 0 ? layout.rows.firstLaidOut() : row,
                        col < 0 ? layout.columns.firstLaidOut() : col};
    if (hit.isValid()) {
        range = frame.getActiveSheet().merged.enclose(range);
        active = range.topLeft();
    }
    xlsSelection& selection = frame.selection();
    // With shapes selected there is no range to extend, so the hit adds to the selection or
    // replaces it.
    if (pointer.extends && selection.shapes().empty())
        selection.extendTo(active);
    else if (pointer.adds)
        selection.addSelection(range.topLeft(), range.bottomRight(), active);
    else
        selection.select(range.topLeft(), range.bottomRight(), active);
}

std::unique_ptr<MouseTrackerBase> makePanTracker(xlsFrame& frame, const PointerState& pointer) {
    return std::make_unique<xlsPanTracker>(frame.view(), pointer.press);
}

std::unique_ptr<MouseTrackerBase> hitSelectionHandle(xlsFrame& frame, const PointerState& pointer) {
    // While a cell is edited the handle works only in point mode, where the selection supplies a
    // reference.
    if (frame.controller.isEditing() && !frame.controller.isPointMode()) return nullptr;
    const std::optional<VxPoint> handle = CaughtHandle(frame, pointer);
    return handle ? std::make_unique<xlsHandleCellTracker>(frame, *handle) : nullptr;
}

std::unique_ptr<MouseTrackerBase> hitHeadings(xlsFrame& frame, const PointerState& pointer) {
    const std::optional<CellPosition> hit = frame.view().getLayout().hitTest(pointer.press);
    // Exactly one of row and column has to be negative. Cells have neither and the corner of the
    // headings has both, so each of these makes the comparison true and is refused.
    if (frame.controller.isEditing() || !hit || (hit->row < 0) == (hit->col < 0)) return nullptr;
    return std::make_unique<xlsCellTracker>(frame, *hit);
}

// Reacts to the same handle as hitSelectionHandle, so one press can suit both. The caller's order
// of asking decides between selecting and filling.
std::unique_ptr<MouseTrackerBase> hitFillHandle(xlsFrame& frame, const PointerState& pointer) {
    if (!MayChangeCells(frame) || !frame.getActiveSheet().window.allowFillHandle) return nullptr;
    const std::optional<VxPoint> handle = CaughtHandle(frame, pointer);
    return handle ? std::make_unique<xlsFillHandleTracker>(frame, *handle) : nullptr;
}

std::unique_ptr<MouseTrackerBase> hitSelectionBorder(xlsFrame& frame, const PointerState& pointer) {
    const std::optional<xlsCellRange> range = DraggableRange(frame);
    if (!range || !MayChangeCells(frame)) return nullptr;
    const xlsSheetLayout& layout = frame.view().getLayout();
    if (!isRangeVisible(layout, *range)) return nullptr;
    SheetRect outer = layout.cellRect(*range), inner = outer;
    const int32_t reach = FingerReach(kBorderReach);
    outer.inflate(reach, reach);
    inner.inflate(-reach, -reach);
    const auto [x, y] = pointer.press;
    // The band lies between the two rectangles. The test against the cell area keeps it from
    // reaching over the headings when the range touches them. The corner with the handle lies in
    // the band as well, so the order of asking matters here too.
    const bool isOnBorder =
        outer.containsPoint(x, y) && !inner.containsPoint(x, y) && layout.cellArea().containsPoint(x, y);
    return isOnBorder ? std::make_unique<xlsRangeMoveTracker>(frame, pointer.press) : nullptr;
}

}  // namespace kx::sheet
