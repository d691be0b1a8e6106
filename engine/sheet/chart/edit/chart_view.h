// A chart in a window of its own, where its elements are selected, moved and resized. Points count from the
// window's corner.
#pragma once

#include "engine/sheet/chart/chart_painter.h"
#include "engine/sheet/chart/edit/chart_selection.h"
#include "engine/sheet/chart/edit/chart_undo.h"
#include "engine/sheet/edit/mouse_tracker.h"

namespace kx::chart {

class xlsChartView {
public:
    // Both outlive it. The painter measures, at the window's zoom.
    xlsChartView(xlsChart& chart, Painter& measurer)
        : m_chart(chart), m_measurer(measurer), m_painter(chart) {}

    bool editable = true;
    // Gets a record of each move and resize. Without one, none is made.
    std::function<void(xlsChartUndoRecord)> undoListener;
    std::function<void(const xlsChartSelection&)> selectionListener;

    xlsChart& chart() const { return m_chart; }
    void setBounds(int32_t width, int32_t height) { m_size = {width, height}; }
    const xlsChartLayout& getLayout() { return m_painter.layout(m_measurer, m_size.width, m_size.height); }
    const xlsChartSelection& getSelection() const { return m_selection; }
    bool canEdit() const;

    // With the handles. A selection that is no longer shown is cleared.
    void draw(Painter& painter);
    void onTap(VxPoint point);
    void onEscape();
    // For a press on the selected element or one of its handles; null where that cannot be dragged. The
    // tracker must be destroyed before the view.
    std::unique_ptr<sheet::MouseTrackerBase> onGestureStart(VxPoint point);

private:
    void changeSelection(const std::function<void()>& change);

    xlsChart& m_chart;
    Painter& m_measurer;
    xlsChartPainter m_painter;
    Size m_size;
    xlsChartSelection m_selection;
};

}  // namespace kx::chart
