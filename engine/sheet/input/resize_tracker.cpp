// Drags that change the height of rows or the width of columns.
#include "engine/api/protocol/results.h"
#include "engine/common/numbers.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/input/trackers.h"
#include "engine/sheet/paint/painter.h"
#include "engine/sheet/view/auto_fit.h"

namespace kx::sheet {

namespace {

// The reach at edges among the headings, kept small because scrolls begin there too.
constexpr int32_t kEdgeReach = 4;         // pixels
constexpr int32_t kWidestColumn = 65280;  // twips
constexpr ColorValue kGuideColor = ExplicitColor(0x000000);
constexpr uint8_t kGuideOpacity = 80;
constexpr int32_t kResizing = 2;
// In place of a line index: the edge of the headings, which changes the default size.
constexpr int32_t kHeadings = -1;

// The coordinate of a point along the axis, mirrored on a right-to-left sheet. Calling it twice gives the
// pixel on the screen again.
int32_t Along(const xlsSheetLayout& layout, Lines lines, VxPoint point) {
    if (lines == Lines::rows) return point.y;
    // With a width of 500, x 120 becomes 379, and 379 becomes 120.
    return layout.isRightToLeft() ? layout.options().size.x - 1 - point.x : point.x;
}

const xlsScrollAxis& AxisOf(const xlsSheetLayout& layout, Lines lines) {
    return lines == Lines::rows ? layout.rows : layout.columns;
}

// Keeps the size at the press and the size wanted now; the moved edge is always m_start +
// m_newSize. The sheet itself is changed only on release or by a double tap.
class xlsLineResizeTracker final : public MouseTrackerBase {
public:
    // The edge is the last pixel of the line, so m_start is the pixel before its first: an edge at
    // 119 and a size of 20 give 99. The headings begin at pixel 0, so their edge 39 means a size
    // of 40 and a start of -1.
    xlsLineResizeTracker(xlsFrame& frame, Lines lines, int32_t index, int32_t edge, bool isOnHeading)
        : m_frame(frame),
          m_layout(frame.view().getLayout()),
          m_lines(lines),
          m_index(index),
          m_size(index == kHeadings ? edge + 1 : AxisOf(m_layout, lines).sizeInPixels(index)),
          m_start(edge - m_size),
          m_newSize(m_size),
          m_isOnHeading(isOnHeading) {}

    void onDrag(const PointerState& pointer) override {
        // Measures from the press and not from the edge, so the line does not jump to the finger.
        // A size of 20 pressed at 118 and dragged to 110 becomes 12; the result does not fall
        // below 0.
        m_newSize = std::max(
            m_size + Along(m_layout, m_lines, pointer.point) - Along(m_layout, m_lines, pointer.press), 0);
    }
    void onRelease(const PointerState&) override {
        // Returning to the old size issues no command.
        if (m_newSize == m_size) return;
        // While formulas are shown, a column takes twice its stored width on the screen, so the
        // pixels are halved before they are stored: 129 become 64. The default width is not
        // treated this way.
        const bool isDoubled =
            m_lines == Lines::columns && m_index != kHeadings && m_layout.sheet().window.showFormulas;
        // The upper limit is applied in twips, after resolution and zoom are taken out, so it is
        // the same at every zoom.
        const int32_t twips = std::min(
            PixelsToTwips(m_newSize / (isDoubled ? 2 : 1), m_layout.options().dpi, m_layout.options().zoom),
            m_lines == Lines::rows ? AutoFit::kHighestRow : kWidestColumn);
        if (m_index == kHeadings)
            setDefaultLineSize(m_frame, m_lines, twips);
        else
            resizeLine(m_frame, m_lines, m_index, twips);
    }
    bool onDoubleClick() override {
        // Passes no size, leaving it to resizeLine() to find one. False, also when that call
        // fails, makes SheetPointer::doubleTap() go on with a tap and an entry; this is always so
        // for the handle in the cells.
        return m_isOnHeading && m_index != kHeadings &&
               resizeLine(m_frame, m_lines, m_index, std::nullopt) == kDone;
    }

    void paint(Painter& painter) const override {
        // The guide is two pixels thick and ends on the new edge: a start of 99 and a size of 28
        // cover pixels 126 and 127.
        const int32_t edge = m_start + m_newSize;
        painter.fillSolidRect(band({edge - 1, edge}), kGuideColor, kGuideOpacity);
    }
    // How far the selected lines reach then. Nothing while others change their size.
    void report(SelectionReport& report) const override {
        const bool isRows = m_lines == Lines::rows;
        const xlsCellRange line =
            isRows ? xlsCellRange::wholeRows(m_index, m_index) : xlsCellRange::wholeColumns(m_index, m_index);
        // Relies on ReportCells() having filled the kind and the rectangle before.
        if (report.kind == 0 || report.objectMode || !m_frame.selection().activeRange().containsRange(line))
            return;
        const VxRect end = band({m_start + m_newSize, m_start + m_newSize}).corners();
        // Copies the rectangle and then refers to the copy, so the changes below leave the
        // original selection untouched.
        VxRect& changed = report.secondaryRectangle = report.rectangle;
        report.secondaryKind = kResizing;
        if (isRows)
            changed.bottom = end.bottom;
        else if (m_layout.isRightToLeft())
            changed.left = end.left;
        else
            changed.right = end.right;
    }

private:
    // A band across the whole view.
    SheetRect band(PixelSpan span) const {
        const VxPoint size = m_layout.options().size;
        return m_lines == Lines::rows ? m_layout.rectOf(span, {0, size.x - 1})
                                      : m_layout.rectOf({0, size.y - 1}, span);
    }

    xlsFrame& m_frame;
    // Refers to the layout of the view for the whole drag. It must be declared before m_size,
    // whose initial value is read from it, as m_size must be before m_start and m_newSize.
    const xlsSheetLayout& m_layout;
    Lines m_lines;
    int32_t m_index;
    int32_t m_size;
    int32_t m_start;
    int32_t m_newSize;
    bool m_isOnHeading;
};

// Several lines may be selected because a scroll began on their headings.
bool IsSelectedAlone(const xlsFrame& frame, Lines lines, int32_t index) {
    const xlsCellRange line = lines == Lines::rows ? xlsCellRange::wholeRows(index, index)
                                                   : xlsCellRange::wholeColumns(index, index);
    // Only an exact match counts: with rows 3 to 5 selected as one range, row 4 is not selected
    // alone.
    return std::ranges::count(frame.selectedRanges(), line) > 0;
}

// A scroll may begin on the headings too, where no edge is far from the finger.
std::unique_ptr<MouseTrackerBase> HitEdge(xlsFrame& frame, Lines lines, const PointerState& pointer) {
    const xlsSheetLayout& layout = frame.view().getLayout();
    const xlsScrollAxis& axis = AxisOf(layout, lines);
    const int32_t pixel = Along(layout, lines, pointer.press), reach = FingerReach(kEdgeReach);
    // The default size can be changed only by an aimed touch, so a scroll that starts near the
    // corner does not alter it.
    if (pointer.isAimed && std::abs(pixel - axis.headerEnd()) <= reach)
        return std::make_unique<xlsLineResizeTracker>(frame, lines, kHeadings, axis.headerEnd(), true);
    // The first visible line whose end is within reach is taken. Without aim its edge counts only
    // if that line is selected alone.
    for (const xlsScrollAxis::xlsAxisEntry& entry : axis.entries()) {
        if (std::abs(pixel - entry.end) > reach ||
            !(pointer.isAimed || IsSelectedAlone(frame, lines, entry.index)))
            continue;
        // An aimed drag just after the edge shows the hidden lines that follow it.
        int32_t index = entry.index;
        // Stops at the last line of the hidden group: with 5 and 6 hidden after 4, a press beyond
        // the edge of 4 takes index 6. limitIndex() keeps the search on the sheet.
        while (pointer.isAimed && pixel > entry.end && index < axis.limitIndex() && !axis.isShown(index + 1))
            ++index;
        return std::make_unique<xlsLineResizeTracker>(frame, lines, index, entry.end, true);
    }
    return nullptr;
}

std::unique_ptr<MouseTrackerBase> HitHandle(xlsFrame& frame, VxPoint point, int32_t reach) {
    const xlsSheetLayout& layout = frame.view().getLayout();
    const xlsCellRange range = frame.selection().activeRange();
    const std::optional<VxPoint> handle = getSelectionHandle(layout);
    // The equality is true for plain cells and for the whole sheet alike; exactly one of the two
    // must hold, so that there is one direction to resize in.
    if (range.spansAllRows() == range.spansAllColumns() || !frame.selection().shapes().empty() || !handle ||
        !IsNear(*handle, point, reach))
        return nullptr;
    const Lines lines = range.spansAllColumns() ? Lines::rows : Lines::columns;
    // The handle belongs to the last row or column of the selection, and its own position serves
    // as the edge.
    return std::make_unique<xlsLineResizeTracker>(frame, lines,
                                                  lines == Lines::rows ? range.lastRow : range.lastCol,
                                                  Along(layout, lines, *handle), false);
}

}  // namespace

// ReportCells() uses this test too, so the app is offered a handle on rows or columns only when a
// drag of it can be accepted.
bool canResizeLines(const xlsFrame& frame) {
    return !frame.controller.isEditing() && !frame.isAnySelectedSheetProtected();
}

std::unique_ptr<MouseTrackerBase> hitLineEdge(xlsFrame& frame, const PointerState& pointer) {
    if (!canResizeLines(frame)) return nullptr;
    const std::optional<CellPosition> hit = frame.view().getLayout().hitTest(pointer.press);
    for (const Lines lines : {Lines::columns, Lines::rows}) {
        // A negative row means the column headings and a negative column the row headings. In the
        // corner both apply, and columns are tried first.
        const bool isOnHeadings = hit && (lines == Lines::rows ? hit->col : hit->row) < 0;
        if (auto edge = isOnHeadings ? HitEdge(frame, lines, pointer) : nullptr) return edge;
    }
    // A plain touch on the headings may be the start of a scroll, so there the handle has to be
    // hit closely.
    const bool mayBeScroll = !pointer.isAimed && hit && !hit->isValid();
    return HitHandle(frame, pointer.press, mayBeScroll ? kEdgeReach : kHandleReach);
}

}  // namespace kx::sheet
