/*
 * Follows one drag of a selected chart element and writes the result into the model on release.
 * While dragging, only the outline m_rect changes, computed afresh from the old rectangle and kept
 * within m_bounds. On release the matching layout record is looked up, filled with fractions of
 * the chart's size, and listeners are told; the undo record has to be made before that, as it
 * copies the model.
 */
#include "engine/sheet/chart/edit/chart_tracker.h"

#include "engine/common/scoped_value.h"
#include "engine/sheet/paint/painter.h"

namespace kx::chart {

xlsChartTracker::xlsChartTracker(xlsChartView& view, const SheetRect& rect,
                                 std::optional<sheet::FrameHandle> handle)
    : m_view(view),
      m_item(view.getSelection().getSelectedItem()),
      m_Handle(handle),
      m_OldRect(rect),
      m_bounds(view.getLayout().area()),
      m_leastSize(std::max(view.getLayout().inset(), 1)),
      m_rect(rect) {
    // Keeps a margin of half the least size free at the chart's edge; with a least size of 7 it is
    // 3.
    m_bounds.inflate(-m_leastSize / 2, -m_leastSize / 2);
}

SheetRect xlsChartTracker::resized(VxPoint offset) const {
    using enum sheet::FrameHandle;
    const auto isOneOf = [&](auto... handles) { return ((m_Handle == handles) || ...); };
    VxRect edges = m_OldRect.corners();
    const VxRect limits = m_bounds.corners();
    // Only the edges that belong to the handle move. The limit is applied first and the least size
    // last: with edges 10 and 100 and a least size of 8, dragging the left edge by 200 stops it at
    // 92.
    if (isOneOf(topLeft, left, bottomLeft))
        edges.left = std::min(std::max(edges.left + offset.x, limits.left), edges.right - m_leastSize);
    if (isOneOf(topLeft, top, topRight))
        edges.top = std::min(std::max(edges.top + offset.y, limits.top), edges.bottom - m_leastSize);
    if (isOneOf(topRight, right, bottomRight))
        edges.right = std::max(std::min(edges.right + offset.x, limits.right), edges.left + m_leastSize);
    if (isOneOf(bottomLeft, bottom, bottomRight))
        edges.bottom = std::max(std::min(edges.bottom + offset.y, limits.bottom), edges.top + m_leastSize);
    return SheetRect::fromCorners(edges);
}

void xlsChartTracker::onDrag(const sheet::PointerState& pointer) {
    SheetRect moved = m_OldRect;
    moved.offset(pointer.offset().x, pointer.offset().y);
    // Starts from m_OldRect each time, so that offsets do not add up over several calls.
    m_rect = m_Handle ? resized(pointer.offset()) : MovedInto(moved, m_bounds);
}

void xlsChartTracker::paint(Painter& painter) const {
    const ScopedValue dashed(painter.lineAttr, {.style = kPenDash});
    painter.frameRect(m_rect);
}

RefString xlsChartTracker::undoName() const {
    const char* element = m_item.kind == ItemKind::plot     ? "Plot"
                          : m_item.kind == ItemKind::legend ? "Legend"
                          : m_item.kind == ItemKind::title  ? "Title"
                                                            : "Data Label";
    return RefString(m_Handle ? "Resize " : "Move ") + element;
}

// Points into the live model, so it is asked for only on release, when series, axis or label may
// be gone.
xlsChartManualLayout* xlsChartTracker::getLayoutRecord() const {
    xlsChart& chart = m_view.chart();
    if (m_item.kind == ItemKind::plot) return &chart.data.plotLayout;
    if (m_item.kind == ItemKind::legend) return &chart.legend.layout;
    if (m_item.kind == ItemKind::dataLabel) {
        xlsChartSeries* series = chart.data.getItem(m_item.series);
        // The label of a trendline is stored with the series itself, those of other series with
        // their points.
        xlsChartDataLabel* label = !series             ? nullptr
                                   : series->trendline ? &series->label
                                                       : series->getPointLabel(m_item.point);
        return label ? &label->layout : nullptr;
    }
    // Only titles are left here. One without an axis is the chart's own; the label of display
    // units is treated as a title of its axis.
    if (!m_item.axis) return &chart.title.layout;
    xlsChartAxis* axis = chart.data.getAxis(*m_item.axis);
    if (axis && m_item.isUnitsLabel)
        return axis->valueScale.displayUnitsLabel ? &axis->valueScale.displayUnitsLabel->layout : nullptr;
    return axis && axis->title ? &axis->title->layout : nullptr;
}

void xlsChartTracker::storeManualLayout(xlsChartManualLayout& record) const {
    const SheetRect area = m_view.getLayout().area();
    // Read before the record is overwritten. A legend that is only moved and had an automatic size
    // keeps it; the plot always stores one.
    const bool hasSize = m_item.kind == ItemKind::plot || m_Handle || !record.isAutoSize();
    // In a chart 400 wide, a left edge at 100 is stored as 0.25.
    record = {{LayoutMode::edge, 1.0 * m_rect.x / area.width},
              {LayoutMode::edge, 1.0 * m_rect.y / area.height}};
    record.innerPlotArea = m_item.kind == ItemKind::plot;
    if (!hasSize) return;
    record.width = {LayoutMode::factor, 1.0 * m_rect.width / area.width};
    record.height = {LayoutMode::factor, 1.0 * m_rect.height / area.height};
}

// Files store a label's offset from its automatic position, which is known only after a layout.
void xlsChartTracker::storePosition(xlsChartManualLayout& record) const {
    // With the offset set to zero and the layout thrown away, the next layout shows the automatic
    // position. If that is 40 in a chart 400 wide and the label was dropped at 60, the offset is
    // 0.05.
    record = {{LayoutMode::factor, 0}, {LayoutMode::factor, 0}};
    m_view.chart().invalidate();
    const xlsChartLayout& layout = m_view.getLayout();
    const SheetRect automatic = layout.scene().boundsOf(m_item).value_or(m_OldRect);
    record.x.value = 1.0 * (m_rect.x - automatic.x) / layout.area().width;
    record.y.value = 1.0 * (m_rect.y - automatic.y) / layout.area().height;
}

void xlsChartTracker::onRelease(const sheet::PointerState& pointer) {
    onDrag(pointer);
    // A press without movement leaves the model alone and makes no undo step.
    if (m_rect == m_OldRect) return;
    std::optional<xlsChartUndoRecord> undo;
    // The copy of the whole model is made only if someone takes it, and before any record is
    // written.
    if (m_view.undoListener) undo.emplace(m_view.chart(), undoName());
    xlsChartManualLayout* record = getLayoutRecord();
    if (!record) return;
    if (m_item.kind == ItemKind::dataLabel)
        storePosition(*record);
    else
        storeManualLayout(*record);
    m_view.chart().notifyListeners();
    if (undo) m_view.undoListener(std::move(*undo));
}

}  // namespace kx::chart
