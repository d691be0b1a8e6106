/*
 * Connects a chart, its layout and the selection in one window. Taps change the selection, and a
 * press on the selected element creates a tracker that does the dragging. All changes of the
 * selection made here go through changeSelection, which tells the listener only if the item really
 * differs.
 */
#include "engine/sheet/chart/edit/chart_view.h"

#include "engine/sheet/chart/edit/chart_tracker.h"
#include "engine/sheet/chart/model/chart_host.h"
#include "engine/sheet/paint/painter.h"

namespace kx::chart {

bool xlsChartView::canEdit() const {
    return editable && !(m_chart.getDataSource() && m_chart.getDataSource()->isSheetProtected());
}

void xlsChartView::changeSelection(const std::function<void()>& change) {
    const xlsChartItem before = m_selection.getSelectedItem();
    change();
    if (selectionListener && m_selection.getSelectedItem() != before) selectionListener(m_selection);
}

void xlsChartView::draw(Painter& painter) {
    const xlsChartLayout& layout = getLayout();
    layout.draw(painter, {0, 0});
    const std::vector<SheetRect> handles = m_selection.handles(layout);
    // No handles means that the item was not drawn, for instance because it was deleted or undone.
    // If nothing was selected anyway, the listener hears nothing.
    if (handles.empty()) changeSelection([&] { m_selection.clearSelection(); });
    for (const SheetRect& handle : handles) painter.fillSolidRect(handle, sheet::kAutomaticForeground);
}

void xlsChartView::onTap(VxPoint point) {
    changeSelection([&] {
        // Half a pixel is added to test the middle of the tapped pixel.
        m_selection.selectAt(getLayout().scene().hitTest({point.x + 0.5, point.y + 0.5}));
    });
}

void xlsChartView::onEscape() {
    if (canEdit()) changeSelection([&] { m_selection.clearSelection(); });
}

std::unique_ptr<sheet::MouseTrackerBase> xlsChartView::onGestureStart(VxPoint point) {
    const std::optional<SheetRect> rect = m_selection.movableRect(getLayout());
    const std::optional<sheet::FrameHandle> handle = m_selection.hitHandle(getLayout(), point);
    // Handles reach two pixels beyond the element, so a press on one counts even outside its
    // rectangle.
    if (!canEdit() || !rect || !(handle || rect->containsPoint(point.x, point.y))) return nullptr;
    return std::make_unique<xlsChartTracker>(*this, *rect, handle);
}

}  // namespace kx::chart
